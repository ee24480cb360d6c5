#pragma once

#include <optional>

#include "ui/controls/basic/control_content.h"
#include "ui/controls/control_doc.h"
#include "ui/controls/variable.h"

enum class YStdButton { Ok, Cancel, Close, Yes, No, Process };
YString YGetUsage(YStdButton kind);

// A push button: the left mouse button or Enter clicks it, on the release. Its settings make it one that ends its
// dialog, a switch, or a member of a radio group:
//
//     YButton& mute = panel.Add<YButton>("Mute", YStdIcon::Mute);
//     mute.switchable = true;
//     mute.SetSwitchedVariable(&settings.mute);
//     mute.OnButtonClick.AddHandler<&YMixer::Update>(*this);
class YButton : public YControlWithForwardGenerateDocCallback<YControlContent> {
public:
    static constexpr int kDialogHeight = 24;  // minimal height, without the frame, of the buttons that end a dialog

    explicit YButton(YControl* parent, const YString& id = {}, YContent content = {});
    YButton(YControl* parent, const YString& id, YStdButton kind);

    // Posted for every click, after a switch's OnNotify. YControl::OnClick knows neither Enter nor repeats.
    YEvent<YOnClickParams> OnButtonClick;

    YModalValue modal_value = YModalValue::None;  // a click ends the dialog with it
    bool switchable = false;                      // a click turns the switch over
    bool unswitchable = false;                    // a click on a group's selected member leaves none selected
    bool double_click_is_one = false;             // for a switch that throws something away when it is turned back
    YString usage;                                // mark-up that only F1 shows, not the window's help or the manual

    // A button of the type NoBackground is filled with this colour while it is hot or pressed.
    YStdColor highlight_color = YStdColor::Shape;
    bool idle_highlight = false;  // and faintly always
    bool no_press_highlight = false;
    void ShowBackground(bool show);  // chooses between the two types

    void SetDefault();  // gets the Enter that no other control takes
    bool IsDefault() const { return default_; }

    bool IsSwitched() const;
    void SetSwitched(bool on);  // a group's member ignores the argument and acts as if clicked
    void SetSwitchedVariable(YVariablePointer<bool> variable);
    void SetSwitchedContent(YContent content);  // shown while that variable is true
    void ClearSwitchedContent();

    // Members of a group share a variable: the one whose value it holds is switched. Their owner repaints the others.
    void SetGroupVariable(YVariablePointer<int32_t> variable);
    void SetSwitchedValue(int32_t value);
    void SetUnswitchedValue(int32_t value);

    virtual void Click(YPoint position = {});

    YContent GetContent() const override;
    void LoadFromXml(YXMLItem& element) override;
    void GenerateDoc(YXMLItem& doc) override;
    YDrawState GetDrawState() const override;
    bool PaintBackground(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    bool OnWindowMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint, YCursor*&) override { return YStdCursor::Link; }
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

protected:
    // Called when the mouse or Enter presses the button and lets it go. A release that `completes` makes a click.
    virtual void OnHold(YPoint /*position*/) {}
    virtual void OnRelease(YPoint position, bool completes);
    bool IsHeldTwice() const { return mouse_holds_ && key_holds_; }

    void OnContentChanged(YContent& content) override { content.Edit().alignment = YAlignment::Center; }

private:
    bool HandleEnter(const YSystemEvent& event);
    bool RepeatsLastPress(const YSystemEvent& press);
    void Hold(bool& holds, YPoint position);
    void Release(bool& holds, YPoint position, bool completes);

    std::optional<YContent> switched_content_;
    YControlVariable<bool> switched_;
    YControlVariable<int32_t> group_;
    int32_t switched_value_ = 0;
    int32_t unswitched_value_ = -1;
    bool default_ = false;
    std::optional<uint32_t> pressed_at_;  // by the mouse: the event's time
    bool mouse_holds_ = false;
    bool key_holds_ = false;
};

// Shows an icon, and beside it a bold title above an explanation. Both are mark-up.
class YButtonWithInfo : public YButton {
public:
    YButtonWithInfo(YControl* parent, const YString& id, const YString& title, const YString& explanation,
                    YStdIcon icon);
};
