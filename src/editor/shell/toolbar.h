#pragma once

#include <functional>

#include "audio/plugin/processing/processing_settings.h"
#include "editor/panels/model_controls.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/popup.h"
#include "ui/gui/content.h"

class YButton;
class YKorvaneAudioEffectPlugin;

// The strip at the editor's right edge that all products share: what happens around the effect, and the slots A to H.
class YToolbar : public YContainer {
public:
    // Without the function there is no button "MIDI".
    YToolbar(YControl* parent, YKorvaneAudioEffectPlugin& plugin, std::function<void()> open_midi_editor);

    void Update();  // each tick
    void CloseWindows() { menu_.Cancel(); }

private:
    struct State {
        int32_t upsampling = 1;
        YChannelMode channel_mode = YChannelMode::LeftRight;
        bool agc = false, limiter = false;
        int32_t slot = 0;

        bool operator==(const State&) const = default;
    };

    void AddUpsampling();
    void AddSwitches();
    void AddSlots();
    void AddClipboard();
    template <typename Control>
    Control& AddRow(Control& control, const YString& topic);
    YButton& AddButton(YControl& parent, const YString& id, YContent content, std::function<void()> command);
    YButton& AddSwitch(const YString& name, bool& shown, bool YProcessingSettings::*setting);
    template <typename T, typename Command>
    YModelVariable* Variable(T& shown, Command command);
    void Choose(std::function<void()> command);

    State ReadState() const;
    void Show(const State& state);

    YKorvaneAudioEffectPlugin& plugin_;
    State shown_;      // the plug-in's, but for the user's choices that wait
    int waiting_ = 0;  // of those
    YEvent<YOnItemParams<std::function<void()>>> choices_;
    YModelControls controls_;
    YButton* channel_mode_ = nullptr;
    YPopup menu_;
};
