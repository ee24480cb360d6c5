/*
 * Walks a tree of controls and gathers a line of text for each fault in their help, so that one
 * assertion reports them together. Check resolves a control to the subject whose help answers for
 * it, has FaultOf judge that help, and then goes on to the children. Subjects found sound are
 * remembered in a set shared by the whole walk, so their markup is parsed once.
 */
#include "support/screen/help_check.h"

#include <set>

#include "base/core/exception.h"
#include "ui/gui/content.h"
#include "ui/gui/control/control.h"
#include "ui/gui/documentation/help_text.h"

namespace {

// Returns an empty string for a sound help, else the end of a sentence that Check puts behind the
// control's path. The first fault found is the one reported.
std::string FaultOf(const YString& help) {
    if (help.IsEmpty()) return "has no help";
    const std::string text = help.UTF8(), opening = "<img icon=";
    for (size_t at = 0; (at = text.find(opening, at)) != std::string::npos;) {
        at += opening.size();
        // The name ends at a space, a slash or a closing bracket. Without any of them the length
        // is huge, and substr takes the rest of the text.
        const std::string icon = text.substr(at, text.find_first_of(" />", at) - at);
        if (kYStdIconNames.Index().Find(YString::Widen(icon)) < 0) return "shows the unknown icon " + icon;
    }
    try {
        YContent::FromSTML(help);
        return {};
    } catch (const YException& failure) {
        return failure.Message().UTF8();
    }
}

void Check(YControl& control, std::set<const YControl*>& sound, std::string& faults) {
    const YControlHelp help(YFindHelpSubject(control));
    if (!sound.contains(help.control)) {
        const std::string fault = FaultOf(help.markup);
        if (fault.empty()) {
            // Faulty subjects are not stored, so controls that share a bad help are each reported
            // with their own path.
            sound.insert(help.control);
        } else {
            faults += "\n" + control.GetIDPath().UTF8() + " " + fault;
        }
    }
    if (control.flags.use_parent_help && !control.IsWindow() && !control.GetHelp().IsEmpty()) {
        faults += "\n" + control.GetIDPath().UTF8() + " has a help that is never shown";
    }
    const bool has_help_button = control.IsVisible() && control.GetCaptionType() != YCaptionType::None &&
                                 !control.flags.use_parent_help && (control.GetCaptionButtonFlags() & kYHelpButton);
    // Asks for the help of the control itself, not of the subject found above.
    if (has_help_button && YControlHelp(control).markup.IsEmpty()) {
        faults += "\n" + control.GetIDPath().UTF8() + " has a help button without any help";
    }
    for (YControl* child : control.Children()) Check(*child, sound, faults);
}

}  // namespace

testing::AssertionResult IsExplained(YControl& control) {
    std::set<const YControl*> sound;
    std::string faults;
    Check(control, sound, faults);
    return faults.empty() ? testing::AssertionSuccess() : testing::AssertionFailure() << faults;
}
