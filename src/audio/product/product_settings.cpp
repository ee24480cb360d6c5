#include "audio/product/product_settings.h"

#include "audio/analyzer/stored_spectrum.h"
#include "audio/equalizer/band.h"
#include "base/presets/preset_tree.h"
#include "base/streams/xml/store_limited.h"

namespace {

constexpr YString kTarget = "TargetAnalysis", kSource = "SourceAnalysis";

void StoreAnalysis(YAnalysis& analysis, const YString& name, const YStoreContext& context) {
    bool defined = analysis.defined;
    YStoreAlways(context, name + "Defined", defined);
    if (defined) YStoreSpectrum(analysis.spectrum, YSubContext(context, name));
    // A preset without one leaves the user's. Slots and projects bring back that there was none.
    if (defined || !YIsPreset(*context.item)) analysis.defined = defined;
}

void StoreHiddenComparison(YAnalyzerSettings& analyzer, const YStoreContext& context) {
    if (!context.store) analyzer.comparison = {};  // else the last slot's would stay
    const bool exists = context.store ? analyzer.comparison != YSpectrum{} : context.item->HasSubItem("Comparison");
    if (exists) analyzer.StoreComparison(context);
}

}  // namespace

YEditedSettings::YEditedSettings() : drawn_source(BandPoint::kMinX, BandPoint::kMaxX, analyzer.ResolutiondB, 0) {
    transformation.AddBoundaryPoints(0, 1);
    drawn_source.AddBoundaryPoints(-20, -40);
    drawn_source.points.insert(drawn_source.points.begin() + 1, {{.x = 2}, {.x = 3}});
    analyzer.Alpha = 0.5;
    for (auto& processor : analyzer.Processors) {
        processor.style.Fill = false;
        processor.style.OverrideColor = true;
        processor.style.Color = kInputColor;
    }
}

void YProductSettings::Store(const YStoreContext& context) {
    const auto stored_analyzer = YSubContext(context, "Analyzer");
    analyzer.Store(stored_analyzer);
    // Presets neither have one nor touch the user's.
    if (!analyzer.ComparisonEnable && !YIsPreset(*context.item)) StoreHiddenComparison(analyzer, stored_analyzer);
    StoreAnalysis(target, kTarget, context);
    StoreAnalysis(source, kSource, context);
    matching.Store(context);
    if (context.store || context.item->HasSubItem("VeltrimEnvelope")) {
        transformation.Store(YSubContext(context, "VeltrimEnvelope"));
    }
    areas.Store(YSubContext(context, "Areas"));
    drawn_source.MinY = -180;  // the analyzer's lowest level: no curve is cut
    drawn_source.Store(YSubContext(context, "SourceAnalysisEnvelope"));
    drawn_source.MinY = analyzer.ResolutiondB;
}

// An item without settings stays empty.
void YForgetAnalyses(YXMLItem& settings) {
    for (const YString& name : {kTarget, kSource}) {
        if (settings.HasAttribute(name + "Defined")) settings.SetAttributeInt(name + "Defined", 0);
        settings.RemoveSubItems(name);
    }
    YXMLItem* analyzer = settings.FindSubItem("Analyzer");
    if (analyzer && !analyzer->HasAttribute("ComparisonEnable")) analyzer->RemoveSubItems("Comparison");
}
