#pragma once

#include "base/core/events/event.h"
#include "base/core/weak.h"
#include "base/values/binding.h"
#include "ui/gui/content.h"

class YControl;
class YDocumentationContext;

// A button that a control wants in its caption strip, beside the style's own. It is only a description: the style makes
// a real button of it whenever it lays the strip out, so Actualise the control after a change.
//
//     auto& copy = panel.AddCaptionButton(std::make_unique<YCaptionButton>("Copy", YStdIcon::ClipboardCopy));
//     copy.OnClick.AddHandler<&YBandPanel::Copy>(*this);
class YCaptionButton : public YEventTarget, public YWeakTarget {
public:
    // A stateful button is a switch. Its state is its own or its maker's variable, and the state file keeps it.
    YCaptionButton(YString id, YContent shown, bool is_stateful = false, YValueBinding<bool> its_state = false)
        : content(std::move(shown)), state(its_state), stateful(is_stateful), id_(std::move(id)) {}

    YContent content;
    std::optional<YContent> switched_content;  // while it is on
    YValueBinding<bool> state;
    bool stateful;
    bool switchable_off = true;  // by a click
    bool visible = true;
    bool enabled = true;
    bool gap_after = false;  // between it and the buttons to its right
    bool documented = true;  // with its owner
    bool upper_case_text = true;
    bool auto_size = true;  // grows with its content
    YSize minimal_client_size;

    YEvent<YOnItemParams<YCaptionButton*>> OnClick;  // raised at once
    YEvent<YOnItemParams<YDocumentationContext*>> OnDocumentation;

    const YString& GetID() const { return id_; }
    YControl* Owner() const { return owner_; }
    const YString& GetHelp() const { return help_; }
    void SetHelp(const YString& markup) { help_ = markup; }

    // For the style: its real button was clicked, and is now on or off.
    void Click(bool switched);
    std::unique_ptr<YObject> style_data;

private:
    friend class YControl;

    virtual void StateChanged() {}  // by a click or a state file

    YString id_;
    YString help_;
    YControl* owner_ = nullptr;
};

// The switch "Enable" of a panel.
class YCaptionButtonEnable : public YCaptionButton {
public:
    enum class Mode {
        Enable,    // the target is disabled with it
        SwitchOn,  // only the target's children are, and it collapses if it has flags.collapse_when_off
    };

    YCaptionButtonEnable(YValueBinding<bool> its_state, YControl* target, Mode mode, YContent shown = YStdIcon::Enable);

    // Brings the target up to date after the variable was changed from elsewhere.
    void StateChanged() override;

private:
    void Apply();

    YWeak<YControl> target_;
    Mode mode_;
};
