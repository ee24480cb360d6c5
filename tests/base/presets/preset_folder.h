#pragma once

#include <gmock/gmock.h>

#include "base/core/module_identity.h"
#include "base/presets/preset_library.h"
#include "base/presets/preset_tree.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/temporary_folder.h"

// Data folders of the test's own, with the presets file of the owner "Test".
class PresetFolder : public testing::Test {
protected:
    std::filesystem::path File() const { return YToSystemPath(library.GetPresetsFileName()); }
    void Store(std::string_view text) const { std::ofstream(File(), std::ios::binary) << text; }
    std::string Stored() const { return home.Stored(File()); }

    // The identifiers of what a new reader finds in the file.
    static std::vector<std::string> Listed() {
        const auto contents = YPresetLibrary("Test").Read();
        const YPresetList list = YCollectPresets(contents->root);
        std::vector<std::string> ids;
        for (const YXMLItem* preset : list) ids.push_back(YGetPresetID(*preset, list).Narrow());
        return ids;
    }
    static YString Add(YPresetLibrary& to, const YString& name) {
        return to.Change([&](YXMLItem& root) { root.AddSubItem("preset")->SetAttribute("name", name); });
    }

    TemporaryFolder home;
    EnvironmentSetting user{"XDG_DATA_HOME", home.path / "user"}, common{"XDG_DATA_DIRS", home.path / "common"};
    YPresetLibrary library{"Test"};
};
