// Handlers may destroy anything. These tests mean most under the address sanitizer.

#include <random>
#include <set>

#include "base/streams/xml/xml_item.h"
#include "gallery/pages.h"
#include "support/screen/screen_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/piano.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/controls/containers/splitter.h"
#include "ui/controls/menus/menu_bar.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/documentation/help_text.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// Joins the pages into one list, because the suite takes one exhibit per instance and names the
// instance after it. Two exhibits of the same name, even on different pages, would therefore
// clash.
std::vector<Exhibit> AllExhibits() {
    std::vector<Exhibit> all;
    for (const Page& page : GalleryPages()) all.insert(all.end(), page.exhibits.begin(), page.exhibits.end());
    return all;
}

// What the user can't change, or what tells of it by other events.
const std::set<std::string_view> kWithoutOnNotify = {"Button",    "Repeater", "ColorButton", "Static",      "Label",
                                                     "MultiLine", "MarkUp",   "ColorBox",    "ProgressBar", "TimeLine",
                                                     "ListBox",   "Tree",     "Viewer",      "Splitter"};

class EveryControl : public ScreenTest, public YEventTarget, public testing::WithParamInterface<Exhibit> {
public:
    // An edit's menu reaches for the clipboard. It must not be the developer's, and the box that says so is closed.
    EveryControl() : ScreenTest({.make_style = YCreateStyle}) {
        unsetenv("DISPLAY");
        Module()->OnTick.AddHandler(*this, [this] {
            if (auto* box = dynamic_cast<YMessageDialogWindow*>(TopWindow())) box->Close();
        });
    }

    // May be called again and again: the assignment destroys the window of the round before, if a
    // handler has not done so already, and panel and control then point into the new one.
    void Build() {
        window = std::make_unique<YWindow>(nullptr, u"Test", u"Test");
        // Escape is among the keys that Fidget presses, and it must not close the window under
        // test.
        window->flags.auto_save_state = window->flags.close_on_escape = false;
        panel = &window->Add<YPanel>("Panel", true);
        panel->minimal_client_size.width = 200;
        window->SetClientControl(panel);
        control = &GetParam().make(*panel, "Text");
        control->layout_ratio = {100, 100};
        panel->SetClientControl(control);
        Open(*window);
        Wait(500);
    }

    // A single event of a hasty user, mostly aimed at the control or at the window that it has opened.
    void Fidget() {
        // Null once the control is destroyed and no other window is on top, hence the check before
        // moving.
        const YControl* aim = TopWindow() == window.get() ? control.Get() : TopWindow();
        const YKeyFlags button =
            Any<YKeyFlags>({YKeyFlag::LeftButton, YKeyFlag::LeftButton, YKeyFlag::RightButton, YKeyFlag::MiddleButton});
        // Of eight draws two move the pointer, three work a button, and one each presses a key,
        // sets the modifiers and waits.
        switch (random() % 8) {
            case 0:
            case 1:
                if (aim) MoveTo(At(*aim, {Below(aim->GetSize().width), Below(aim->GetSize().height)}));
                return;
            case 2:
            case 3:
            // Flipping the bit makes presses and releases of one button alternate. With held at 0,
            // the left button sets its bit and is pressed; drawn again, it clears the bit and is
            // released. Different buttons may be down together.
            case 4: return (held ^= button) & button ? Press(button) : Release(button);
            case 5:
                return Key(
                    Any<int32_t>({YKey::Return, YKey::Escape, YKey::Right, YKey::Down, YKey::Home, YKey::Tab, '7'}));
            case 6: return Hold(Any<YKeyFlags>({0, 0, YKeyFlag::Ctrl, YKeyFlag::Shift}));
            default: return Wait(Any({25, 250, 500}));
        }
    }
    // Releases just the buttons that held records as pressed and then clears the modifiers, so
    // that the next round starts with nothing down and held in step with that.
    void LetGo() {
        for (const YKeyFlags button : {YKeyFlag::LeftButton, YKeyFlag::RightButton, YKeyFlag::MiddleButton}) {
            if (held & button) Release(button);
        }
        Hold(held = 0);
        Tick(2);
    }

    // The control's events are counted through; false beyond the last. There are only those that a user can cause.
    bool HandleEvent(int index, const std::function<void()>& handler) {
        // Each event offered lowers index by one, and the one that finds it at 0 gets the handler.
        // With index 2, OnNotify lowers it to 1, OnClick to 0, and OnRightClick is taken, leaving
        // -1. A control without OnNotify starts counting at OnClick, so an index means different
        // events for different controls.
        const auto offer = [&](auto&... events) {
            ((index-- == 0 ? void(events.AddHandler(*this, handler)) : void()), ...);
        };
        YControl* it = control;
        if (!kWithoutOnNotify.contains(GetParam().name)) offer(it->OnNotify);
        const bool covered = dynamic_cast<YContainerWithTabSet*>(it);  // by its children
        if (!covered) offer(it->OnClick, it->OnRightClick, it->OnDoubleClick);
        if (dynamic_cast<YControlValue*>(it) && !dynamic_cast<YSelector*>(it)) offer(it->OnAuxiliaryNotify);
        if (auto* button = dynamic_cast<YButton*>(it)) offer(button->OnButtonClick);
        if (auto* edit = dynamic_cast<YEdit*>(it)) {
            offer(edit->OnAuxiliaryNotify);
            if (!edit->IsMultiLine()) offer(edit->OnEnter);
        }
        if (auto* piano = dynamic_cast<YPiano*>(it)) offer(piano->OnKey);
        if (auto* bar = dynamic_cast<YMenuBar*>(it)) {
            offer(bar->OnMenu, bar->GetItem(1).OnActivate, bar->GetItem(0).menu->GetItem(0).OnActivate);
        }
        if (auto* rows = dynamic_cast<YListBoxBase*>(it)) offer(rows->OnSelectionChange, rows->OnScroll);
        if (auto* list = dynamic_cast<YListBox*>(it)) {
            offer(list->OnItemCheck, list->OnItemMove, list->OnItemMoveEnd);
            // index is 0 here just when OnItemActivate, offered next, is the one to be handled.
            // For the other events the checks stay as they are.
            if (index == 0) list->item_checks = false;  // or Enter would check the item
            offer(list->OnItemActivate);
        }
        if (auto* tree = dynamic_cast<YTreeControl*>(it)) {
            tree->item_checks = true;
            offer(tree->OnItemCheck, tree->OnItemOpen);
        }
        // Negative if some event took the handler; otherwise index was beyond the last one, which
        // ends the caller's loop.
        return index < 0;
    }

    // The victims are the control, the panel around it and the whole window. A second call does no
    // harm, because the weak pointers are null by then and deleting null does nothing.
    std::function<void()> Destroyer(int victim) {
        return [this, victim] {
            if (victim == 0) delete control.Get();
            if (victim == 1) delete panel.Get();
            if (victim == 2) window.reset();
        };
    }

    std::unique_ptr<YWindow> window;
    // They turn null when their object is destroyed, and by that the tests see that a handler has
    // run.
    YWeak<YControl> panel, control;

private:
    // From 0 to limit - 1. A limit of 0 counts as 1, since a remainder by zero is undefined.
    int Below(int limit) { return static_cast<int>(random() % std::max(limit, 1)); }
    template <typename T>
    T Any(std::initializer_list<T> choices) {
        return choices.begin()[random() % choices.size()];
    }

    // The fixed seed gives each test the same draws in every run, so a failure can be repeated.
    std::minstd_rand random{1};
    YKeyFlags held = 0;
};

TEST_P(EveryControl, MayBeDestroyedByEachOfItsHandlers) {
    for (int victim = 0; victim < 3; ++victim) {
        // Each pass builds a fresh window and attaches the destroyer to one event. The same event
        // is tried again, with further draws, until the control is gone; only then comes the next
        // event.
        for (int event = 0, tries = 0; Build(), HandleEvent(event, Destroyer(victim));) {
            YXMLItem state;
            window->SaveState(state);
            window->LoadState(state);
            for (int i = 0; i < 150 && control; ++i) Fidget();
            // A release may itself cause the event, so control is looked at only after this.
            LetGo();
            if (control) {
                ASSERT_LT(++tries, 300) << "No gesture causes the event " << event << " of HandleEvent.";
            } else {
                ++event;
                tries = 0;
            }
        }
    }
}

TEST_P(EveryControl, DescribesItselfInValidMarkUp) {
    Build();
    control->SetHelp("<b>What</b> this one is for");
    YXMLItem doc;
    control->GenerateDoc(doc);
    EXPECT_EQ(doc.GetAttribute("info"), control->GetHelp());
    const bool describes_its_kind = control->HasHelpContent() && !dynamic_cast<YSplitter*>(control.Get());
    EXPECT_EQ(doc.HasAttribute("controlname"), describes_its_kind);
    EXPECT_NO_THROW(YContent::FromSTML(YControlHelp(*control).markup));
}

TEST_P(EveryControl, MayBeDestroyedByATickDuringAnyGestureOrMenu) {
    for (int round = 0; round < 30; ++round) {
        Build();
        for (int i = 0; i < 5 + round; ++i) Fidget();
        // Posted, so the victim goes during a tick and not inside one of its own handlers, while
        // buttons may still be down. Each victim has ten of the thirty rounds, after 5 to 34
        // gestures.
        YGuiThread::Post(Destroyer(round % 3));
        Tick();
        // If the window was the victim, both sides must be null. Otherwise whatever the control
        // had opened must have gone with it.
        EXPECT_EQ(TopWindow(), window.get());
        EXPECT_EQ(desktop.grab, nullptr);
        for (int i = 0; i < 5; ++i) Fidget();
        LetGo();
    }
}

TEST_P(EveryControl, InvalidatesAllThatItChangesAndRestoresItsState) {
    Build();
    for (int round = 0; round < 10; ++round) {
        for (int i = 0; i < 30; ++i) Fidget();
        ASSERT_TRUE(IsFullyPainted(*window)) << round;
    }
    LetGo();
    YXMLItem saved, saved_again;
    control->SaveState(saved);
    // The state is loaded into a newly built control, so that nothing is left over from the
    // gestures that led to it.
    Build();
    control->LoadState(saved);
    control->SaveState(saved_again);
    for (const YAttribute& attribute : saved.Attributes()) {
        EXPECT_EQ(saved_again.GetAttribute(attribute.name), attribute.value);
    }
}

INSTANTIATE_TEST_SUITE_P(Gallery, EveryControl, testing::ValuesIn(AllExhibits()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
