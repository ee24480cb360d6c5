#include "ui/controls/rows/list_box.h"

#include <random>

#include "base/core/text/format.h"
#include "ui/controls/rows/rows_test.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ListBox : public RowsTest<YListBox> {
protected:
    ListBox() {
        const auto note = [this](const char* what) {
            return [=, this](const YOnItemParams<YPoint>& move) {
                log.push_back(YFormat("{0} {1}>{2}", what, move.item.x, move.item.y).UTF8());
            };
        };
        list.OnItemMove.AddHandler(window, note("move"));
        list.OnItemMoveEnd.AddHandler(window, note("moved"));
        list.OnItemCheck.AddHandler(window, [this](const YOnItemParams<YListBoxItem*>& check) {
            log.push_back("check " + check.item->GetText().UTF8());
        });
    }

    void Fill(std::string_view letters) {
        for (const char letter : letters) list.AddItem(std::make_unique<YStringListBoxItem>(YString(char16_t(letter))));
    }
    YPoint Row(int32_t index) { return At(list, list.GetItemRect(index).Center()); }
    void ClickRow(int32_t index, YKeyFlags modifiers = 0) {
        Hold(modifiers);
        Click(Row(index));
        Hold(0);
    }
    std::string Letters(const std::function<bool(const YListBoxItem&)>& wanted = [](auto&) { return true; }) {
        std::string letters;
        for (const auto& item : list.AllItems()) letters += wanted(*item) ? item->GetText().UTF8() : "";
        return letters;
    }
    std::string Marked() {
        return Letters([](auto& item) { return item.features.selected; });
    }
    std::string Checked() {
        return Letters([](auto& item) { return item.GetCheck() != 0; });
    }

    YListBox& list = control;
};

struct TallItem : YListBoxItem {
    explicit TallItem(int height) : height(height) {}
    int GetHeight(YDrawer&, int) const override { return height; }
    int height;
};

TEST_F(ListBox, RowsOfOneHeightFillTheColumnsFromLeftToRight) {
    Fill("abcdefghij");
    list.SetColumnCount(2);
    Show({100, 70});
    const YPoint corner = list.GetContentRect().TopLeft();
    EXPECT_EQ(list.GetPageCount(), 6);
    EXPECT_EQ(list.GetVisibleCount(), 8);
    EXPECT_EQ(list.GetItemRect(3), YRect::At(corner + YPoint{50, 20}, {50, 20}));
    EXPECT_TRUE(list.GetItemRect(8).IsEmpty());
    EXPECT_EQ(list.ScrollBar().GetMaximum(), 9);

    list.SetFirstVisible(7);
    EXPECT_EQ(list.GetFirstVisible(), 4);
    EXPECT_EQ(list.ItemAt(corner + YPoint{60, 5}), 5);
    EXPECT_EQ(list.ItemAt(corner + YPoint{0, -25}), 2);
    EXPECT_EQ(list.ItemAt(corner + YPoint{0, 500}), 9);

    list.Clear();
    EXPECT_EQ(list.ItemAt(corner), -1);
    EXPECT_EQ(list.GetVisibleCount(), 0);
    EXPECT_FALSE(list.ScrollBar().IsEnabled());
}

TEST_F(ListBox, RowsOfTheirOwnHeightFillTheColumnsDownwards) {
    for (const int height : {30, 30, 30, 10, 50, 20, 20}) list.AddItem(std::make_unique<TallItem>(height));
    list.SetItemHeight(0);
    list.SetColumnCount(2);
    Show({100, 70});
    const YPoint corner = list.GetContentRect().TopLeft();
    EXPECT_EQ(list.GetItemRect(2), YRect::At(corner + YPoint{50, 0}, {50, 30}));
    EXPECT_EQ(list.GetPageCount(), 4);
    EXPECT_EQ(list.GetVisibleCount(), 5);
    EXPECT_EQ(list.ItemAt(corner + YPoint{60, 35}), 3);

    Key(YKey::Right);
    EXPECT_EQ(list.GetSelected(), 2);
    Key(YKey::End);
    EXPECT_EQ(list.GetFirstVisible(), 3);
    for (int i = 0; i < 3; ++i) list.RemoveAt(4);
    EXPECT_EQ(list.GetFirstVisible(), 0);  // all fits again
}

TEST_F(ListBox, KeysMoveTheSelectionAndStopAtTheEnds) {
    Fill("abcdefghij");
    Show({100, 70});
    const std::tuple<int32_t, int32_t, int32_t> steps[] = {
        {YKey::Up, 0, 0},     {YKey::Down, 1, 0},     {YKey::PageDown, 5, 3}, {YKey::End, 9, 7},
        {YKey::Up, 8, 7},     {YKey::PageDown, 9, 7}, {YKey::Right, 9, 7},    {YKey::PageUp, 5, 5},
        {YKey::PageUp, 1, 1}, {YKey::PageUp, 0, 0},   {YKey::End, 9, 7},      {YKey::Home, 0, 0},
    };
    for (const auto& [key, selected, first] : steps) {
        Key(key);
        EXPECT_EQ(list.GetSelected(), selected) << key;
        EXPECT_EQ(list.GetFirstVisible(), first) << key;
    }
    EXPECT_EQ(Events().size(), 10u);
    EXPECT_THAT(desktop.keys_for_host, IsEmpty());
}

TEST_F(ListBox, TheWheelScrollsOrWithoutABarSelects) {
    Fill("abcdefghij");
    list.SetColumnCount(2);
    Show({100, 40});
    Wheel(Row(0), -1);
    EXPECT_GE(list.GetFirstVisible(), 2);
    EXPECT_EQ(list.GetSelected(), 0);
    list.ScrollBar().SetVisible(false);
    Wheel(At(list), -2);
    EXPECT_EQ(list.GetSelected(), 4);
}

TEST_F(ListBox, ShiftAndCtrlSelectSeveral) {
    list.multi_select = true;
    Fill("abcdefgh");
    Show({100, 160});
    EXPECT_EQ(Marked(), "a");
    ClickRow(2);
    ClickRow(5, YKeyFlag::Shift);
    EXPECT_EQ(Marked(), "cdef");
    ClickRow(1, YKeyFlag::Shift);
    EXPECT_EQ(Marked(), "bc");
    ClickRow(6, YKeyFlag::Ctrl);
    ClickRow(2, YKeyFlag::Ctrl);
    EXPECT_EQ(Marked(), "bg");
    ClickRow(7);
    EXPECT_EQ(Marked(), "h");
    Key('A', YKeyFlag::Ctrl);
    EXPECT_EQ(Marked(), "abcdefgh");
}

TEST_F(ListBox, ACheckBoxSwitchesItsItemOrAllSelectedOnes) {
    list.item_checks = list.multi_select = true;
    Fill("abcd");
    list.GetItem(1).features.enabled = false;
    Show({100, 80});
    const auto click_box = [&](int32_t index) { Click(At(list, list.GetCheckBoxRect(index).Center())); };
    click_box(3);
    click_box(1);
    EXPECT_EQ(Cursor(list), YStdCursor::No);
    EXPECT_THAT(Events(), ElementsAre("check d"));
    list.SelectAll(true);
    click_box(0);
    EXPECT_EQ(Checked(), "acd");
}

TEST_F(ListBox, TheSpaceBarSwitchesACheckBoxAndElseIsTheHosts) {
    list.item_checks = true;
    Fill("ab");
    list.GetItem(0).features.has_check_box = false;
    Show({100, 80});
    const auto takes_space = [&](YSystemEvent::Kind kind) {
        return list.OnMessage({.kind = kind, .key_code = YKey::Space});
    };
    EXPECT_FALSE(takes_space(YSystemEvent::KeyDown) || takes_space(YSystemEvent::KeyUp));
    Key(YKey::Down);
    Key(YKey::Space);
    EXPECT_EQ(Checked(), "b");
    EXPECT_TRUE(takes_space(YSystemEvent::KeyDown) && takes_space(YSystemEvent::KeyUp));
    EXPECT_EQ(Checked(), "");
}

TEST_F(ListBox, AnItemThatGoesTakesItsEventsAlong) {
    Fill("abc");
    for (int32_t i = 0; i < 3; ++i) list.SetItemCheck(i, 1);
    list.RemoveAt(1);
    EXPECT_THAT(Events(), ElementsAre("check a", "check c"));
    list.SetItemCheck(0, 0);
    list.Clear();
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(ListBox, DraggingChangesTheOrder) {
    list.item_movable = true;
    Fill("abcdef");
    Show({100, 120});
    Drag(Row(0), {0, 45});
    EXPECT_EQ(Letters(), "bcadef");
    EXPECT_THAT(Events(), ElementsAre("move 0>1", "move 0>2", "moved 0>2"));

    list.multi_select = true;
    list.SetSelected(1);
    for (const int32_t index : {1, 4}) list.SetItemSelected(index, true);
    Wait(500);
    MoveTo(Row(1));
    Press();
    MoveTo(Row(4));
    EXPECT_EQ(Letters(), "badfce");
    list.SetEnabled(false);  // the release never comes
    EXPECT_EQ(Events().back(), "moved 1>4");
}

TEST_F(ListBox, AHandThatTremblesSelectsTheRowUnderItAndMovesNone) {
    list.item_movable = true;
    Fill("abcdefgh");
    Show({100, 70});  // of row 3 a half is seen
    const YPoint inside_cut_row = At(list, list.GetItemRect(3).TopLeft() + YPoint{5, 5});
    const YPoint at_upper_edge = At(list, list.GetItemRect(2).TopLeft());
    for (const auto& [place, selected] : {std::pair(inside_cut_row, 3), std::pair(at_upper_edge, 2)}) {
        Wait(500);
        MoveTo(place);
        Press();
        MoveBy({1, -1});
        Release();
        EXPECT_EQ(list.GetSelected(), selected);
        EXPECT_EQ(list.GetFirstVisible(), 0);
    }
    Drag(Row(0), At(list, list.GetItemRect(3).TopLeft() + YPoint{5, 8}) - Row(0));
    EXPECT_EQ(Letters(), "bcdaefgh");
    Drag(Row(0), {0, 300});  // below the list, which scrolls along
    EXPECT_EQ(Letters(), "cdaefghb");
    EXPECT_EQ(list.GetFirstVisible(), 5);
}

TEST_F(ListBox, ItsStateFindsTheItemsByTheirTexts) {
    list.item_checks = true;
    Fill("abc");
    list.SetItemCheck(0, 1);
    list.SetItemCheck(1, 2);
    list.SetSelected(1);
    const std::string state = State();

    list.Clear();
    Fill("cAaB");
    list.SetItemCheck(0, 1);
    list.LoadState(*Loaded(state));
    EXPECT_EQ(Checked(), "aB");
    EXPECT_EQ(list.GetSelected(), 3);
    EXPECT_EQ(list.GetItem(3).GetCheck(), 2);
}

TEST_F(ListBox, AStateFileLeavesTheProjectsChecksAlone) {
    struct Controller : YStringListBoxItem {
        using YStringListBoxItem::YStringListBoxItem;
        bool OwnsCheck() const override { return false; }
    };
    list.item_checks = true;
    list.AddItem(std::make_unique<Controller>(YString("a"))).SetCheck(1);
    list.AddItem(std::make_unique<Controller>(YString("b")));
    list.LoadState(*Loaded(R"(<state><item id="b" check="1"/></state>)"));
    EXPECT_EQ(Checked(), "a");
}

TEST_F(ListBox, IsBuiltFromXml) {
    Load(R"(<listbox selected="1" checkboxes="1" columncount="0" columnwidth="0" computecolumncount="2">
              <item text="a" check="5"><item text="x"/></item><ITEM text="b" enabled="0"/><other/>
              <item text="c" hascheckbox="256"/></listbox>)");
    Show({100, 60});
    EXPECT_EQ(Letters(), "abc");
    EXPECT_EQ(Checked(), "a");
    EXPECT_EQ(list.GetSelected(), 1);
    EXPECT_TRUE(list.item_checks);
    EXPECT_FALSE(list.GetItem(1).features.enabled);
    EXPECT_FALSE(list.GetItem(2).features.has_check_box);
}

TEST_F(ListBox, APaintAsksOnlyTheShownRows) {
    static int asked;
    struct Counted : YListBoxItem {
        YContent GetContent() const override { return ++asked, YContent("row"); }
    };
    for (int i = 0; i < 100'000; ++i) list.AddItem(std::make_unique<Counted>());
    Show({100, 100});
    asked = 0;
    Key(YKey::End);
    EXPECT_EQ(asked, 5);
}

TEST_F(ListBox, ShowsAllThatRandomInputChanges) {
    list.item_checks = list.item_movable = true;
    Fill("abcdefghijklmnopqrstuvwxyz");
    Show({120, 90});
    std::mt19937 random(1);
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    for (int step = 0; step < 400; ++step) {
        const YPoint point = At(list, {below(list.GetSize().width), below(list.GetSize().height)});
        switch (below(7)) {
            case 0: Click(point); break;
            case 1: Drag(point, {below(60) - 30, below(200) - 100}); break;
            case 2: Wheel(point, below(2) ? 2 : -2); break;
            case 3: list.SetColumnCount(1 + below(3)); break;
            case 4:
                list.multi_select = below(2);
                list.SetItemHeight(below(2) * 20);
                list.Invalidate();
                break;
            default: Key(YKey::PageUp + below(8), below(2) ? YKeyFlag::Shift : 0);
        }
        ASSERT_TRUE(IsFullyPainted(window)) << step;
    }
}

TEST_F(ListBox, AnyOfItsHandlersMayDeleteIt) {
    using Trigger = void (*)(YListBox&, YEventTarget&, std::function<void()>);
    const Trigger triggers[] = {
        [](YListBox& list, YEventTarget& target, std::function<void()> work) {
            list.OnSelectionChange.AddHandler(target, work);
        },
        [](YListBox& list, YEventTarget& target, std::function<void()> work) {
            list.OnScroll.AddHandler(target, work);
        },
        [](YListBox& list, YEventTarget& target, std::function<void()> work) {
            list.OnItemMove.AddHandler(target, work);
        },
    };
    for (const Trigger trigger : triggers) {
        auto other = std::make_unique<YWindow>(nullptr, u"Other", u"Other");
        const YWeak doomed(&other->Add<YListBox>());
        other->SetClientControl(doomed);
        doomed->item_movable = true;
        doomed->minimal_client_size = {100, 60};
        for (int i = 0; i < 9; ++i) doomed->AddItem(std::make_unique<YListBoxItem>());
        trigger(*doomed, window, [&] { other.reset(); });
        Open(*other);
        Wait(500);
        MoveTo(At(*doomed));
        Press();
        for (int i = 0; i < 4; ++i) MoveBy({0, 20}), Tick();
        Release();
        EXPECT_FALSE(doomed);
    }
}

}  // namespace
