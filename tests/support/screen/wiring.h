#pragma once

#include <set>

#include "support/project_settings.h"
#include "support/screen/screen_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/values/control_value.h"
#include "ui/gui/caption_button.h"

// Moves every control of a window, and tells what each has changed in the project, one in a line:
//
//     EXPECT_EQ(Wiring(*this, changes, save).Of(*TopWindow()), R"(
//     General_Speed: Echo/Speed
//     General_Depth: Echo/Depth
//     )");
//
// So a control that leads nowhere, or to its neighbour, fails the test of its window. A control is named by its parent's
// ID and its own. Nothing follows the colon when a project doesn't keep what the control does. When the host isn't told
// of a change, the line says so: that host would take the project for saved.
//
// A new control fails the test until it has its line: take that from the test's output, once you have seen that the
// setting is the right one.
class Wiring {
public:
    // `changes` counts what the host is told, `save` gives the project as a host keeps it.
    Wiring(Screen& screen, const int& changes, std::function<std::vector<uint8_t>()> save)
        : screen_(screen), changes_(changes), save_(std::move(save)) {}

    std::string element;            // what the names of its settings don't repeat: "Echo/"
    std::set<std::string> skipped;  // IDs of the controls that have tests of their own

    std::string Of(YControl& root) const {
        std::vector<YControl*> controls;
        Collect(root, controls);
        std::string lines = "\n";
        for (YControl* control : controls) {
            const std::string parent = control->Parent() ? control->Parent()->GetID().UTF8() : "";
            if (const auto move = MoveOf(*control)) {
                lines += parent + "_" + control->GetID().UTF8() + ":" + ChangedBy(move) + "\n";
            }
            for (const auto& button : control->CaptionButtons()) {
                if (!button->stateful) continue;
                const auto click = [&] { button->Click(!button->state.Get()); };
                lines += control->GetID().UTF8() + "_" + button->GetID().UTF8() + ":" + ChangedBy(click) + "\n";
            }
        }
        return lines;
    }

private:
    void Collect(YControl& control, std::vector<YControl*>& controls) const {
        const std::string id = control.GetID().UTF8();
        if (id == "CaptionPanel" || skipped.contains(id)) return;  // a caption's own buttons are the style's copies
        controls.push_back(&control);
        for (YControl* child : control.Children()) Collect(*child, controls);
    }

    static std::function<void()> MoveOf(YControl& control) {
        if (auto* value = dynamic_cast<YControlValue*>(&control); value && value->GetValue()) {
            return [value] { value->SetNormalizedValue(value->GetValue()->GetNormalized() < 0.5 ? 0.8 : 0.2); };
        }
        if (auto* box = dynamic_cast<YCheckBox*>(&control)) return [box] { box->Toggle(); };
        if (auto* button = dynamic_cast<YButton*>(&control); button && button->switchable) {
            return [button] { button->Click(); };
        }
        return {};
    }

    std::string ChangedBy(const std::function<void()>& move) const {
        const ProjectSettings before = ReadProjectSettings(save_());
        const int told_before = changes_;
        move();
        screen_.Tick(3);
        const ProjectSettings after = ReadProjectSettings(save_());
        std::vector<std::pair<std::string, std::string>> differences;
        std::ranges::set_symmetric_difference(before, after, std::back_inserter(differences));
        std::set<std::string> names;
        for (const auto& [name, value] : differences) names.insert(name);
        std::string text;
        for (const std::string& name : names) {
            text += " " + (name.starts_with(element) ? name.substr(element.size()) : name);
        }
        if (!names.empty() && changes_ == told_before) text += " (the host isn't told)";
        return text;
    }

    Screen& screen_;
    const int& changes_;
    const std::function<std::vector<uint8_t>()> save_;
};
