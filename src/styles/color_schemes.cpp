#include "styles/color_schemes.h"

#include "core/boundary.h"
#include "core/module_identity.h"
#include "streams/files/data_paths.h"
#include "styles/description.h"
#include "styles/installed_styles.h"

namespace {

void ReadSettings(const YXMLItem& preset, YXMLItem& settings) {
    if (!YHasAttribute(preset, "compressed")) return settings.Assign(preset);
    YXMLItem packed;
    packed.SetText(preset.GetAttribute("compressed"));
    YMemoryStream document;
    packed.GetBinaryValue(document, true);
    settings.LoadFromStream(document);
}

}  // namespace

YString YColorSchemeSetName(const YString& style) { return "StyleSettings_" + style; }

YList<YXMLItem, 2> YLoadColorSchemes(const YString& style) {
    YXMLItem root;
    YGuardBoundary([&] {
        if (!YIsStyleName(style)) return;
        if (const auto file = YOpenUserDataFile(YColorSchemeSetName(style) + "presets.xml", YGetProductName()))
            root.LoadFromStream(*file);
    });

    YList<YXMLItem, 2> schemes;
    YXMLItemIterator presets(root, "preset");
    while (const YXMLItem* preset = presets.Next()) {
        auto settings = std::make_unique<YXMLItem>();
        YGuardBoundary([&] { ReadSettings(*preset, *settings); });
        schemes.Append(std::move(settings));
    }
    return schemes;
}
