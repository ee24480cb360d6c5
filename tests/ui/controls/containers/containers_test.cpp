#include <gmock/gmock.h>

#include "base/core/text/format.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/controls/containers/splitter.h"
#include "ui/controls/window_test.h"

namespace {

class Containers : public WindowTest {
public:
    static YButton& Fill(YControl& parent, const YString& id, YSize least) {
        YButton& button = parent.Add<YButton>(id, id);
        button.minimal_client_size = least;
        parent.SetClientControl(&button);
        return button;
    }
    YTabSet& AddTabs(int count) {
        auto& tabs = Place(window->Add<YContainerWithTabSet>());
        for (int i = 0; i < count; ++i) {
            YContainer& page = tabs.GetContainer().Add<YContainer>(YFormat("Page{0}", i));
            Fill(page, YFormat("Inside{0}", i), {50, 50});
            tabs.AddPage(YFormat("Long caption {0}", i), &page);
        }
        return tabs.GetTabSet();
    }
    static YPoint AtTab(const YTabSet& tabs, int index) { return At(tabs, tabs.GetItemRect(index).Center()); }
};

TEST(TabRow, FittedTabsOverlapAndEndWithTheRow) {
    constexpr YTabRow kRow{{0, 0, 99, 19}, 10, 10, 2};
    EXPECT_EQ(kRow.FittedTab(0, 3), (YRect{0, 0, 34, 19}));
    EXPECT_EQ(kRow.FittedTab(1, 3), (YRect{32, 0, 66, 19}));
    EXPECT_EQ(kRow.FittedTab(2, 3), (YRect{64, 0, 99, 19}));
    EXPECT_EQ(kRow.FittedWidth(3, 40), 176);
}

TEST_F(Containers, ATabShowsItsPageAlone) {
    YTabSet& tabs = AddTabs(3);
    int32_t selection = 5;
    tabs.SetSelectionVariable(&selection);
    const int& changes = Count(tabs.Parent()->OnNotify);
    Open(*window);
    EXPECT_EQ(selection, 2);

    Click(AtTab(tabs, 1));
    EXPECT_TRUE(Look("Inside1") && !Look("Inside0") && !Look("Inside2"));
    for (int i = 0; i < 2; ++i) Key(YKey::Left);
    EXPECT_TRUE(Look("Inside0"));
    EXPECT_EQ(changes, 2);
    tabs.LoadState(*Element({{"selected", "7"}}));
    EXPECT_TRUE(Look("Inside2"));
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(Containers, ATornOffPageComesBackWhenItsWindowCloses) {
    YTabSet& tabs = AddTabs(2);
    Open(*window);
    Click(AtTab(tabs, 1), YKeyFlag::RightButton);
    YControl& inside = Find("Inside1");
    EXPECT_EQ(&inside.Window(), tabs.GetItemPopup(1));
    tabs.SetSelectionVariable(1);
    EXPECT_EQ(tabs.GetSelection(), 0);

    inside.Window().RequestClose();
    Tick();
    EXPECT_EQ(tabs.GetItemPopup(1), nullptr);
    Click(AtTab(tabs, 1));
    EXPECT_EQ(&Find("Test_Inside1"), &inside);
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(Containers, ScrollingTabsReachEveryTabByButtonsAndMenu) {
    YTabSet& tabs = AddTabs(9);
    tabs.SetFitAllButtons(false);
    const int& extra_clicks = Count(tabs.AddItemButton(tabs.GetItem(8), "Dice", YStdIcon::Randomize).OnButtonClick);
    Open(*window);
    EXPECT_FALSE(Find("Left").IsEnabled());
    for (int i = 0; i < 9; ++i) Click("Right");
    EXPECT_EQ(tabs.GetItemRect(8).right, tabs.GetRectangle().right);
    EXPECT_FALSE(Find("Right").IsEnabled());
    Click("Dice");
    EXPECT_EQ(extra_clicks, 1);
    EXPECT_TRUE(IsFullyPainted(*window));
    for (int i = 0; i < 9; ++i) Click("Left");
    EXPECT_EQ(tabs.GetItemRect(0).left, tabs.GetRectangle().left);

    Click(AtTab(tabs, 0), YKeyFlag::RightButton);
    Key(YKey::End);
    Key(YKey::Return);
    EXPECT_EQ(tabs.GetSelection(), 8);
    EXPECT_TRUE(tabs.GetRectangle().Contains(tabs.GetItemRect(8)));
    Click(AtTab(tabs, 8), YKeyFlag::RightButton);
    Key(YKey::Return);
    EXPECT_EQ(tabs.GetSelection(), 8) << "is current in the menu.";
}

TEST_F(Containers, CollapsingTakesFromTheWindowWhatExpandingGivesBack) {
    bool collapsed = false;
    Place(window->Add<YSpacer>("Above", YSize{10, 30})).layout_ratio = {100, 100};
    auto& panel = Place(window->Add<YCollapsableContainer>("Panel", YSide::Top, YDirection::Vertical));
    Fill(panel.GetContainer(), "Inside", {50, 100});
    panel.BindCollapsed(&collapsed);
    Open(*window);
    const YSize open = window->GetSize();

    Click("Collapse");
    EXPECT_TRUE(collapsed && !Look("Inside"));
    const YSize closed = window->GetSize();
    EXPECT_LT(closed.height, open.height - 100);
    Click("Collapse");
    EXPECT_EQ(window->GetSize(), open);
    Click("Collapse");
    EXPECT_EQ(window->GetSize(), closed);
    EXPECT_TRUE(IsFullyPainted(*window));

    collapsed = false;
    panel.Invalidate();
    EXPECT_TRUE(panel.GetContainer().HasVisibleFlag());
}

TEST(SplitterAxis, SharesItsLengthAboveTheMinimums) {
    using Records = std::vector<YSplitterAxis::Record>;
    const struct {
        Records records;
        int length;
        std::vector<double> sizes;
    } cases[] = {
        {{{100, 1, true}, {100, 1, true}}, 403, {201.5, 201.5}},
        {{{1000, 1, true}, {20, 20, true}}, 102, {82, 20}},
        {{{100, 1, true}, {500, 30, false}}, 300, {270, 30}},
        {{{9, 1, false}, {9, 1, false}, {9, 1, false}}, 11, {3, 4, 4}},
        {{{100, 80, true}, {100, 80, true}}, 100, {50, 50}},
    };
    for (const auto& test : cases) {
        YSplitterAxis axis;
        axis.records = test.records;
        axis.Distribute(test.length);
        for (int i = 0; i < axis.Count(); ++i) EXPECT_NEAR(axis.records[i].size, test.sizes[i], 1e-9) << test.length;
    }
}

TEST_F(Containers, ASplittersBarFollowsThePointerAsFarAsItsNeighboursAllow) {
    YSplitter& splitter = Place(window->Add<YSplitter>("Splitter"));
    splitter.SetDimensions({2, 1});
    YButton& left = splitter.Add<YButton>("Left", "Left");
    auto& right = splitter.Add<YCollapsableContainer>("Right", YSide::Left, YDirection::Horizontal);
    Fill(right.GetContainer(), "Inside", {40, 40});
    splitter.SetControl({0, 0}, &left);
    splitter.SetControl({1, 0}, &right);
    right.linked_splitter = &splitter;
    right.splitter_cell = {1, 0};
    right.resize_window = false;
    Open(*window);
    const auto bar = [&] { return At(left, {left.GetSize().width + 3, 5}); };

    const int width = left.GetSize().width;
    Drag(bar(), {40, 0});
    EXPECT_EQ(left.GetSize().width, width + 40);
    EXPECT_EQ(Cursor(splitter), YStdCursor::ArrowLR);
    YXMLItem state;
    splitter.SaveState(state);
    Drag(bar(), {-280, 0});
    EXPECT_EQ(left.GetSize().width, left.minimal_size.width + 1);
    splitter.LoadState(state);
    splitter.Actualise();
    EXPECT_EQ(left.GetSize().width, width + 40);

    Wait(500);
    MoveTo(bar());
    Press();
    splitter.SetEnabled(false);
    splitter.SetEnabled(true);
    MoveBy({-2, 0});
    Release();
    EXPECT_EQ(left.GetSize().width, width + 40) << "the drag has outlived its capture";

    Click("Collapse");
    EXPECT_LE(right.GetSize().width, Find("Collapse").minimal_size.width + 1);
    EXPECT_TRUE(IsFullyPainted(*window));
}

}  // namespace
