/*
 * Opens a style's presets file among the user's data and decodes each preset into an element of
 * settings. A scheme's position in the list is the number that YBaseStyle::ApplyColorScheme looks
 * it up by.
 */
#include "ui/styles/color_schemes.h"

#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/presets/preset_tree.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/stream.h"
#include "ui/styles/installed_styles.h"

YString YColorSchemeSetName(const YString& style) { return "StyleSettings_" + style; }

YList<YXMLItem, 2> YLoadColorSchemes(const YString& style) {
    YXMLItem root;
    YGuardBoundary([&] {
        // The name becomes part of a file name, so one with a path separator gives an empty list.
        if (!YIsStyleName(style)) return;
        if (const auto file = YOpenUserDataFile(YColorSchemeSetName(style) + "presets.xml", YGetProductName())) {
            root.LoadFromStream(*file);
        }
    });

    YList<YXMLItem, 2> schemes;
    YXMLItemIterator presets(root, "preset");
    while (const YXMLItem* preset = presets.Next()) {
        auto settings = std::make_unique<YXMLItem>();
        YGuardBoundary([&] { YDecompressPreset(*preset, *settings); });
        // Appended even when decoding failed, so that the schemes after it keep their numbers.
        schemes.Append(std::move(settings));
    }
    return schemes;
}
