#pragma once

#include "editor/midi/source_panel.h"

class YListBox;

// All MIDI controllers or all note controllers in a list, and beside it the settings of the selected one.
template <typename Controller>
class YControllerPage final : public YPanel {
public:
    YControllerPage(YControl* parent, YAudioPlugin& plugin, YMIDIControl& midi, std::deque<Controller>& controllers,
                    YShared<bool>& enabled);

    void Select(int32_t index, bool learn);

private:
    void AddList();
    void AddValues(YControl& panel);
    YControl& AddPlace(YControl& panel, const YControlText& text, YParameterInfo YControllerBase::*field);
    template <typename Field>
    YModelVariable* Variable(Field field);  // of the selected one
    Controller& Current() const;
    void ChooseParameter();
    void Refresh();

    YAudioPlugin& plugin_;
    std::deque<Controller>& controllers_;
    std::vector<YString> names_;  // of their parameters

    YModelControls controls_;
    YListBox* list_ = nullptr;
    YButton* parameter_ = nullptr;
    YMIDISourcePanel* source_ = nullptr;
    YControl *max_value_ = nullptr, *depth_ = nullptr;  // a range uses one of them; notes have no range
};
