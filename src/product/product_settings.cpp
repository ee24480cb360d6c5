/*
 * Saves or loads both analyses and then the matching settings; one context sets the direction for
 * all three, so reading and writing share their names and order.
 */
#include "product/product_settings.h"

#include "analyzer/stored_spectrum.h"

namespace {

void StoreAnalysis(YAnalysis& analysis, const YString& name, const YStoreContext& context) {
    YXMLItem& item = *context.item;
    const YString flag = name + "Defined";
    // When loading finds no flag, `defined` keeps its value.
    if (context.store)
        item.SetAttributeInt(flag, analysis.defined);
    else if (item.HasAttribute(flag))
        analysis.defined = item.GetCachedAttribute().ToInteger() != 0;
    if (analysis.defined) YStoreSpectrum(analysis.spectrum, {context.store, item.GetOrAddSubItem(name)});
}

}  // namespace

void YProductSettings::Store(const YStoreContext& context) {
    StoreAnalysis(target, "TargetAnalysis", context);
    StoreAnalysis(source, "SourceAnalysis", context);
    matching.Store(context);
}
