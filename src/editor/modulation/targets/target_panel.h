#pragma once

#include "audio/modulation/targets/target_list.h"
#include "editor/panels/model_controls.h"

class YListBox;

// The parameters that a modulator or multiparameter drives, and the range of the selected one. It shows a copy of them
// and names a target to the model by its position.
template <typename Target>
class YTargetPanel final : public YPanel {
public:
    struct Kind {
        YControlText text;
        YSide list_side;  // left or top
        YString shape_window_id;
    };

    YTargetPanel(YControl* parent, const Kind& kind, YAudioPlugin& plugin, YParameterToEditContainer<Target>& list);

    YEvent<YOnNotifyParams> OnRefresh;  // raised when the copy or the selection is new

    std::span<const Target> Targets() const { return targets_; }
    int32_t Selected() const { return selected_; }
    void Edit(int32_t position, const std::function<void(Target&)>& change);
    void Refresh();

    // For a page that may take the place of the range.
    YControl& Pages() const { return *pages_; }
    YControl& RangePage() const { return *range_page_; }
    YCheckBox& AddCheckBox(YControl& page, const YControlText& text, bool Target::*field);  // of the selected target

private:
    void MakeList();
    YControl& MakeSettings();
    void FillRangePage(YControl& page);
    template <typename Field>
    YModelVariable* Variable(Field field);
    const Target& Current() const { return targets_[selected_]; }
    void FillList();
    void EnableRange();

    void ChooseParameter();
    void AddParameter();
    void DeleteParameter();
    void EditShape();

    YAudioPlugin& plugin_;
    YParameterToEditContainer<Target>& model_;
    const YString shape_window_id_;
    std::vector<Target> targets_;  // never empty
    int32_t selected_ = 0;

    YModelControls controls_;
    YListBox* list_ = nullptr;
    YButton* parameter_ = nullptr;
    YControl *pages_ = nullptr, *range_page_ = nullptr;
    YControl *range_mode_ = nullptr, *value_ = nullptr, *max_value_ = nullptr, *depth_ = nullptr;
    YControl* use_first_range_ = nullptr;
};
