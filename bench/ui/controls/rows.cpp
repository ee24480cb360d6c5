// Lists and trees of a hundred thousand items.

#include "base/streams/xml/xml_item.h"
#include "bench.h"
#include "support/screen/screen.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"

namespace {

constexpr int kCount = 100'000;

// The control in a window in memory, in the real skin.
template <typename Control>
struct Stage : Screen {
    explicit Stage(std::string name) : name(std::move(name)) {
        YWindows::CreateInstance({.make_style = YCreateStyle});
        window = std::make_unique<YWindow>(nullptr, u"Bench", u"Bench");
        // The window owns the control, and this pointer is valid only as long as the window lives.
        control = &window->Add<Control>("It");
        window->SetClientControl(control);
        window->Show();
        window->SetWindowSize({400, 600});
        window->ActivateWindow();
        control->SetFocus();
        Tick();
    }

    // With the tick that delivers its events and paints.
    void Measure(const std::string& what, double goal_seconds, const std::function<void()>& work) {
        const auto with_tick = [&] {
            work();
            Tick();
        };
        // The goal stands in for the reference's time, so a ratio above 1 means that the goal is
        // met.
        Report(name + ", " + what, {BestSeconds(with_tick, 5), goal_seconds}, "the goal", "ms", 1e-3);
    }

    void MeasureRows() {
        // Going to the end and back in one call leaves the selection where it began, so repeated
        // calls do the same work.
        Measure("two keys", 0.02, [this] {
            Key(YKey::End);
            Key(YKey::Home);
        });
        YScrollBar& bar = control->ScrollBar();
        // A point in the middle of the bar's width and 2 pixels inside the thumb, in screen
        // coordinates, so that the press grabs the thumb and not the track.
        const YPoint thumb = bar.GetScreenOrigin() + YPoint{bar.GetSize().width / 2, bar.GetThumb().start + 2};
        MoveTo(thumb);
        Press();
        int moves = 0;
        // Odd calls go to 100 pixels below the start and even ones to 300, since a move to the
        // same place would scroll nothing. The button stays down throughout, and Release ends the
        // drag only after the measurement.
        Measure("a drag of the thumb", 0.01, [&] { MoveTo(thumb + YPoint{0, ++moves % 2 ? 100 : 300}); });
        Release();
        // Steps in alternating directions cancel out, so the wheel doesn't run into an end of the
        // list.
        Measure("a wheel step", 0.01, [&] { Wheel(thumb, ++moves % 2 ? 1 : -1); });

        YXMLItem state;
        Measure("saving all checks", 1, [&] {
            // Without this, the checks of earlier calls would pile up in the item.
            state.Clear();
            control->SaveState(state);
        });
        // Reads what the last save left in `state`, so it has to follow that measurement.
        Measure("restoring them", 1, [&] { control->LoadState(state); });
    }

    std::string name;
    std::unique_ptr<YWindow> window;
    Control* control;
};

YString Name(int number) { return "Entry " + YString::FromInt(number); }

const Benchmark lists("controls: a list of 100,000", [](const std::string& name) {
    Stage<YListBox> stage(name);
    YListBox& list = *stage.control;
    list.item_checks = list.multi_select = true;
    stage.Measure("filling", 0.2, [&] {
        // Each call starts from an empty list, and removing the previous call's items is part of
        // its time.
        list.Clear();
        for (int i = 0; i < kCount; ++i) list.AddItem(std::make_unique<YStringListBoxItem>(Name(i)));
    });
    // An empty handler makes the event have a listener, so notifying it is part of what is
    // measured.
    list.OnItemCheck.AddHandler(list, [] {});
    // SetCheckOfSelected works on the selection, so everything is selected beforehand, untimed.
    list.SelectAll(true);
    stage.Measure("unchecking and checking all", 2, [&] {
        // Both changes belong to one call, so each call ends with all items checked and the next
        // has something to change.
        list.SetCheckOfSelected(YItemFeatures::kUnchecked);
        list.SetCheckOfSelected(YItemFeatures::kChecked);
    });
    stage.MeasureRows();
});

const Benchmark trees("controls: a tree of 100,000", [](const std::string& name) {
    Stage<YTreeControl> stage(name);
    YTreeControl& tree = *stage.control;
    tree.item_checks = true;
    stage.Measure("filling", 0.2, [&] {
        YTreeControlItem& root = tree.CreateRoot();
        for (int i = 0; i < kCount; ++i) root.AddChild(std::make_unique<YStringTreeControlItem>(Name(i)));
    });
    // Toggles the items' checks outside the timed work, before MeasureRows saves and restores
    // them.
    for (const auto& item : tree.GetRoot()->GetChildren()) tree.ToggleCheck(*item);
    stage.MeasureRows();
});

}  // namespace
