#include "ui/controls/rows/tree_control.h"

#include <random>

#include "base/streams/failure.h"
#include "ui/controls/rows/rows_test.h"
#include "ui/controls/rows/string_list_with_tree.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Without an end: each has the children "0" to "2", whose names follow its own.
struct LazyItem : YTreeControlItem {
    LazyItem(const YString& name, std::string& listed) : YTreeControlItem(LeftAligned(name)), listed(listed) {
        features.open = false;
    }
    bool HasChildren() override { return true; }
    void LoadChildren() override {
        listed += GetText().UTF8() + " ";
        for (int i = 0; i < 3; ++i) AddChild(std::make_unique<LazyItem>(GetText() + YString::FromInt(i), listed));
    }
    void OnClosed() override { ClearChildren(); }

    std::string& listed;
};

class Tree : public RowsTest<YTreeControl> {
protected:
    using Item = YTreeControlItem;

    Tree() {
        const auto note = [this](std::string what) {
            return [=, this](const YOnItemParams<Item*>& event) { log.push_back(what + event.item->GetText().UTF8()); };
        };
        tree.OnItemOpen.AddHandler(window, note("open "));
        tree.OnItemCheck.AddHandler(window, note("check "));
    }

    void LoadKits() {
        Load(R"(<treecontrol><item text="All"><item text="Kits"><item text="Drums"/><item text="Bells"/></item>
                <item text="Pads" open="0"><item text="Warm"/></item><item text="Keys"/></item></treecontrol>)");
    }
    std::string Rows() {
        std::string rows;
        for (Item* item = tree.GetFirstRow(); item; item = tree.GetNextRow(*item)) {
            rows += (rows.empty() ? "" : " ") + item->GetText().UTF8();
        }
        return rows;
    }
    Item& Named(const YString& text) {
        Item* item = tree.GetFirstRow();
        while (item->GetText() != text) item = tree.GetNextRow(*item);
        return *item;
    }
    std::string Selected() { return tree.GetSelected() ? tree.GetSelected()->GetText().UTF8() : "none"; }
    YPoint On(const YString& text, int x) {
        const YRect row = tree.GetItemRect(&Named(text));
        return At(tree, {row.left + x, row.Center().y});
    }

    YTreeControl& tree = control;
    std::string listed;
};

TEST_F(Tree, TheMouseOpensChecksAndSelects) {
    LoadKits();
    tree.item_checks = true;
    Show({200, 200});
    EXPECT_EQ(Rows(), "All Kits Drums Bells Pads Keys");
    Click(On("Pads", 20));
    Click(On("Keys", 35));
    EXPECT_EQ(Selected(), "All");
    Click(On("Keys", 20));  // nothing opens there
    EXPECT_EQ(Selected(), "Keys");
    Click(On("Drums", 100));
    Click(On("Kits", 20));
    EXPECT_EQ(Selected(), "Kits");
    DoubleClick(On("Pads", 100));
    EXPECT_EQ(Rows(), "All Kits Pads Keys");
    EXPECT_THAT(Events(), ElementsAre("open Pads", "check Keys", "selection", "selection", "open Kits", "selection",
                                      "open Pads"));
}

TEST_F(Tree, ADoubleClickReachesNoItemThatTheFirstPressHasScrolledUnderThePointer) {
    LoadKits();
    Show({200, 100});
    DoubleClick(On("Pads", 20));
    EXPECT_EQ(Rows(), "All Kits Drums Bells Pads Warm Keys");
    EXPECT_EQ(Selected(), "All");
}

TEST_F(Tree, AHiddenRootIsNeverSelected) {
    LoadKits();
    tree.show_root = false;
    Show({200, 200});
    for (const int32_t key : {YKey::Up, YKey::PageUp, YKey::Home}) {
        Key(key);
        EXPECT_EQ(Selected(), "Kits");
    }
    tree.LoadState(*Loaded("<state/>"));
    EXPECT_EQ(Selected(), "Kits");
    tree.RemoveItem(Named("Kits"));
    EXPECT_EQ(Selected(), "Pads");
    tree.GetRoot()->ClearChildren();
    EXPECT_EQ(Selected(), "none");
    Key(YKey::End);
}

TEST_F(Tree, ScrollsAsLittleAsItCanAndKeepsTheViewFilled) {
    Item& root = tree.CreateRoot();
    for (int i = 1; i < 30; ++i) root.AddChild(std::make_unique<Item>(YString::FromInt(i)));
    Show({100, 200});
    const auto top = [&] { return tree.GetRowIndex(tree.GetFirstVisibleItem()); };
    tree.SetFirstVisibleItem(tree.GetRowItem(25));
    EXPECT_EQ(top(), 20);
    tree.EnsureVisible(tree.GetRowItem(3));
    EXPECT_EQ(top(), 3);
    tree.EnsureVisible(tree.GetRowItem(15));
    EXPECT_EQ(top(), 6);
    Key(YKey::End);
    EXPECT_EQ(top(), 20);
    Key(YKey::PageUp);
    EXPECT_EQ(Selected(), "19");
    EXPECT_EQ(tree.ScrollBar().GetPosition(), 19);

    Item& full = Named("22");
    full.features.open = false;
    for (int i = 0; i < 20; ++i) full.AddChild(std::make_unique<Item>());
    tree.ToggleOpen(full);
    EXPECT_EQ(top(), 22);
}

TEST_F(Tree, RemovingAnItemSelectsTheRowAboveAndWithdrawsItsEvents) {
    LoadKits();
    Show({200, 200});
    Item& pads = Named("Pads");
    tree.ToggleOpen(pads);
    tree.SetSelected(&Named("Warm"));
    tree.ToggleCheck(Named("Warm"));
    tree.RemoveItem(pads);
    EXPECT_EQ(Selected(), "Bells");
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(Tree, ItsStateFindsTheItemsByTheirTexts) {
    LoadKits();
    tree.item_checks = true;
    Show({200, 200});
    tree.SetSelected(&Named("Drums"));
    Named("Pads").FindChild("Warm")->features.check_state = 2;
    const std::string state = State();

    Load(R"(<treecontrol><item text="Top"><item text="New"><item/></item><item text="pads"><item text="Warm"/></item>
            <item text="KITS" open="0"><item text="drums"/></item></item></treecontrol>)");
    tree.LoadState(*Loaded(state));
    EXPECT_EQ(Rows(), "Top New pads KITS drums");
    EXPECT_EQ(Selected(), "drums");
    EXPECT_EQ(Named("pads").FindChild("Warm")->features.check_state, 1);
    EXPECT_THAT(Events(), ElementsAre("selection"));

    tree.RemoveItem(Named("drums"));
    tree.LoadState(*Loaded(state));
    EXPECT_EQ(Selected(), "KITS");
}

TEST_F(Tree, NeverListsAClosedItem) {
    tree.SetRoot(std::make_unique<LazyItem>(YString("r"), listed));
    tree.item_checks = true;
    Show({200, 200});
    EXPECT_EQ(listed, "");
    for (const int32_t key : {YKey::Return, YKey::Down, YKey::Down, YKey::Return, YKey::Down}) Key(key);
    const std::string state = State();
    EXPECT_EQ(std::exchange(listed, {}), "r r1 ");

    tree.LoadState(*Loaded(state));
    EXPECT_EQ(Rows(), "r r0 r1 r10 r11 r12 r2");
    EXPECT_EQ(Selected(), "r10");
    EXPECT_EQ(listed, "r r1 ");

    Events();
    tree.ToggleCheck(Named("r11"));
    tree.ToggleOpen(Named("r1"));
    EXPECT_THAT(Events(), ElementsAre("open r1"));
}

TEST_F(Tree, ShowsAllThatRandomInputChanges) {
    tree.SetRoot(std::make_unique<LazyItem>(YString("r"), listed));
    tree.item_checks = true;
    Show({160, 110});
    std::mt19937 random(2);
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    for (int step = 0; step < 400; ++step) {
        const YPoint point = At(tree, {below(tree.GetSize().width), below(tree.GetSize().height)});
        constexpr int32_t kKeys[] = {YKey::Return, YKey::Return, YKey::Space, YKey::PageUp, YKey::End, YKey::Down};
        switch (below(8)) {
            case 0: Click(point); break;
            case 1: DoubleClick(point); break;
            case 2: Wheel(point, below(2) ? 1 : -1); break;
            case 3:
                if (Item* item = tree.GetRowItem(1 + below(20))) tree.RemoveItem(*item);
                break;
            default: Key(kKeys[below(std::size(kKeys))]);
        }
        ASSERT_TRUE(IsFullyPainted(window)) << step;
    }
}

using ListWithTree = ControlsTest;

TEST_F(ListWithTree, AnswersTheVeryEntryThatWasPreselectedOrChosen) {
    YStringListBoxWithTreeWindow window("Selector", "Select", "All");
    window.AddItem({"A", "B", "x"}, 1);
    window.AddItem({"A#B", "y"}, 2);
    window.AddItem({"A", "B", "x"}, 3);
    EXPECT_EQ(FailureOf([&] { window.SetSelectedItem(4); }), "Unknown item to set.");
    window.SetSelectedItem(3);
    Then([&] { Click("okbutton"); });
    EXPECT_EQ(window.ShowModal(nullptr), YModalValue::Ok);
    EXPECT_EQ(window.GetSelectedValue(), 3);

    Then([&] {
        auto& tree = Find<YTreeControl>("tree");
        auto& list = Find<YListBox>("list");
        EXPECT_EQ(tree.GetRowCount(), 4);
        Click(At(tree, tree.GetItemRect(tree.GetLastRow()).Center()));
        DoubleClick(At(list));  // below the rows
        EXPECT_EQ(window.GetModalValue(), YModalValue::None);
        DoubleClick(At(list, list.GetItemRect(0).Center()));
    });
    EXPECT_EQ(window.ShowModal(nullptr), YModalValue::Ok);
    EXPECT_EQ(window.GetSelectedValue(), 2);
}

TEST_F(ListWithTree, IsASingleListWithoutCategories) {
    YStringListBoxWithTreeWindow window("Selector", "Select", "All");
    window.AddItem({"x"}, 1);
    window.AddItem({"y"}, 2);
    Open(window);
    EXPECT_EQ(Find<YListBox>("listsingle").Count(), 2);
    EXPECT_FALSE(Look("tree"));
}

}  // namespace
