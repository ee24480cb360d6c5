#include "audio/adapter/active_presets.h"

#include <algorithm>

#include "audio/modulation/modulation.h"
#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/text/case_folding.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/memory_stream.h"
#include "base/streams/xml/store_values.h"

void YActivePresets::Load(const YString& edition) {
    YGuardBoundary([&] {
        const YString name = edition + "presets.active";
        const auto file = YOpenDataFile(YFile::CombinePath(YGetCommonDataPath(), name), name);
        YXMLItem root;
        if (!file || !YLoadWholeDocument(*file, root)) return;
        for (YXMLItemIterator each(root, "preset"); const YXMLItem* preset = each.Next();) {
            list_.push_back({root.GetAttribute("NamePrefix") + preset->GetAttribute("Name"), preset->GetText()});
        }
    });
}

void YActivePresets::Decode(int32_t index, YXMLItem& settings) const {
    YXMLItem digits;
    digits.SetText(list_.at(static_cast<size_t>(index)).settings);
    YMemoryStream bytes;
    digits.GetBinaryValue(bytes, false);
    if (!YLoadWholeDocument(bytes, settings)) throw YException(YTranslate("The preset is damaged."));
    // The preset manager doesn't know these presets, so none of its own is the current one.
    settings.RemoveAttribute("CurrentPresetIndex");
    settings.RemoveAttribute("CurrentPresetID");
    settings.SetAttribute("CurrentPresetName", {});
}

void YActivePresets::Select(int32_t index) {
    selected_ = index;
    current_name_ = list_[static_cast<size_t>(index)].name;
    edit_screen = false;
}

void YActivePresets::Store(const YStoreContext& context) {
    if (!Exist()) return;
    const YString element = "ActivePreset", name = "CurrentActivePresetName";
    YXMLItem* item = context.store ? context.item->GetOrAddSubItem(element) : context.item->FindSubItem(element);
    if (!item) {
        edit_screen = true;
        return;
    }
    YStoreFlag({context.store, item}, "Edit", edit_screen, !easy_screen_first);
    if (context.store) return item->SetAttribute(name, current_name_);

    selected_ = -1;
    if (!item->HasAttribute(name)) return;
    current_name_ = item->GetCachedAttribute();
    const auto found = std::ranges::find_if(
        list_, [&](const YActivePreset& preset) { return YCompareNoCase(preset.name, current_name_) == 0; });
    if (found != list_.end()) selected_ = static_cast<int32_t>(found - list_.begin());
}

void YAssignControllersToMultiParameters(YModulation& modulation) {
    constexpr int32_t kFirstFreeNumber = 20;  // MIDI defines none from here to 31
    auto& controllers = modulation.MIDI().controllers;
    auto& multi_parameters = modulation.MultiParameters();
    size_t next = 0;
    const auto assign = [&](size_t multi_parameter) {
        const size_t index = next++;
        if (index >= controllers.size() || controllers[index].IsInUse()) return;
        YMIDIController& controller = controllers[index];
        controller.Value.value = 0;
        controller.MaxValue.value = 1;
        controller.RangeMode = YRangeMode::Interval;
        if (index > 0) controller.Controller = kFirstFreeNumber + static_cast<int32_t>(index);
        controller.SetParameterName("MultiParameter " + YString::FromUInt(multi_parameter + 1));
    };
    assign(0);
    for (size_t i = 0; i < multi_parameters.size(); ++i) {
        if (!multi_parameters[i].GetOptions().Name.IsEmpty()) assign(i);
    }
}
