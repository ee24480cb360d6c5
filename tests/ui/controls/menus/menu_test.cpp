#include "ui/controls/menus/menu.h"

#include <gmock/gmock.h>

#include "base/streams/documents.h"
#include "support/screen/controls_test.h"
#include "ui/controls/menus/menu_bar.h"

namespace {

using testing::ElementsAre;

class Menu : public ControlsTest {
protected:
    Menu() {
        editor->minimal_client_size = {400, 300};
        editor->flags.auto_save_state = false;
        Open(*editor);
        MoveTo(At(*editor));
    }

    void LoadNested() {
        menu->LoadFromXml(*Loaded(R"(<menu><item text="One" id="1"/><item text="More"><item text="Two" id="2"/>
                                     <item text="Deep"><item text="Three" id="3" icon="bell"/></item></item></menu>)"));
    }
    void Fill(int count) {
        for (int i = 0; i < count; ++i) menu->AddItem(YContent("Entry " + YString::FromInt(i, 10, 4, u'0')), i);
    }
    void Show() {
        menu->ShowModeless(editor.get());
        Tick();
    }
    static YPoint Row(YMenu& menu, int32_t index) { return At(menu, menu.GetItemRect(index).Center()); }
    YMenu& Hover(YMenu& over, int32_t index) {
        MoveTo(Row(over, index));
        Tick();
        return *over.GetItem(index).GetSubMenu();
    }
    static YRect Place(const YControl& window) { return YRect::At(At(window, {}), window.GetSize()); }
    int ShownMenus() const {
        return static_cast<int>(
            std::ranges::count_if(desktop.windows, [](auto* window) { return window->shown && window->role.menu; }));
    }

    std::unique_ptr<YWindow> editor = std::make_unique<YWindow>(nullptr, u"Editor", u"Editor");
    std::unique_ptr<YMenu> menu = std::make_unique<YMenu>();
};

TEST_F(Menu, AChoiceTwoLevelsDownEndsTheChain) {
    LoadNested();
    YEventTarget* activated = nullptr;
    Then([&] {
        YMenu& deep = Hover(Hover(*menu, 1), 1);
        EXPECT_EQ(ShownMenus(), 3);
        deep.GetItem(0).OnActivate.AddHandler(*editor, [&](const YOnNotifyParams& event) { activated = event.sender; });
        Click(Row(deep, 0));
    });
    EXPECT_EQ(menu->ShowModal(editor.get()), YModalValue::Ok);
    EXPECT_EQ(menu->ChosenId(), 3);
    EXPECT_EQ(activated, menu->ChosenItem());
    EXPECT_EQ(ShownMenus(), 0);
    EXPECT_TRUE(editor->WindowHasFocus());
}

TEST_F(Menu, SubMenusFollowThePointer) {
    LoadNested();
    Show();
    YMenu& more = Hover(*menu, 1);
    EXPECT_EQ(Place(more).TopLeft(), (YPoint{Place(*menu).right + 1, At(*menu, menu->GetItemRect(1).TopLeft()).y}));
    Hover(more, 1);
    MoveTo(Row(*menu, 0));
    Tick();
    EXPECT_EQ(ShownMenus(), 1);
    Hover(*menu, 1);
    EXPECT_EQ(ShownMenus(), 2);
}

TEST_F(Menu, KeysGoInAndOut) {
    LoadNested();
    Show();
    for (const int32_t key : {YKey::Left, YKey::Down, YKey::Return, YKey::Right, YKey::Down, YKey::Right}) Key(key);
    EXPECT_EQ(ShownMenus(), 3);
    Key(YKey::Left);
    EXPECT_EQ(ShownMenus(), 2);
    Key(YKey::Up);
    Key(YKey::Space);
    EXPECT_EQ(menu->ChosenId(), 2);
    EXPECT_EQ(ShownMenus(), 0);
}

TEST_F(Menu, ASeparatorIsThinAndNeverChosen) {
    menu->AddSeparator();
    menu->AddItem("One", kYNoIcon, 1);
    menu->AddSeparator();
    menu->AddItem("Two", kYNoIcon, 2);
    ASSERT_EQ(menu->Count(), 3);
    Show();
    EXPECT_LT(menu->GetItemRect(1).Height(), menu->GetItemRect(0).Height());
    EXPECT_EQ(menu->GetItemRect(2).bottom, menu->GetContentRect().bottom);
    Click(Row(*menu, 1));
    EXPECT_EQ(menu->GetSelected(), 0);
    Key(YKey::Down);
    Key(YKey::Return);
    EXPECT_EQ(menu->GetSelected(), 1);
    EXPECT_EQ(ShownMenus(), 1);
}

TEST_F(Menu, NoWayOfClosingLeavesAMenuOrAGrab) {
    const std::function<void()> ways[] = {
        [&] { Key(YKey::Escape); }, [&] { ClickOtherProgram(); }, [&] { Click(At(*editor, {5, 50})); },
        [&] { editor->Hide(); },    [&] { editor->Close(); },     [&] { menu.reset(); },
        [&] { editor.reset(); },
    };
    for (const bool modal : {false, true}) {
        for (const auto& close : ways) {
            SCOPED_TRACE(&close - ways + 10 * modal);
            editor = std::make_unique<YWindow>(nullptr, u"Editor", u"Editor");
            editor->minimal_client_size = {400, 300};
            Open(*editor);
            MoveTo(At(*editor));
            menu = std::make_unique<YMenu>();
            LoadNested();
            const auto play = [&] {
                Hover(Hover(*menu, 1), 1);
                close();
            };
            if (modal) Then(play);
            modal ? (void)menu->ShowModal(editor.get()) : (Show(), play());
            if (editor) editor->Show();
            Tick(2);
            EXPECT_EQ(ShownMenus(), 0);
            EXPECT_FALSE(desktop.grab);
            EXPECT_TRUE(!menu || menu->ChosenId() == YMenu::kNothing);
        }
    }
}

TEST_F(Menu, OpensInsideTheMonitorUnderThePointer) {
    desktop.monitors = {{0, 0, 1920, 1080}, {1920, 100, 800, 500}};
    LoadNested();
    Fill(38);
    const YRect second = YRect::At({1920, 100}, {800, 500});
    for (const YPoint corner : {second.TopLeft(), second.TopRight(), second.BottomLeft(), second.BottomRight()}) {
        MoveTo(corner);
        Show();
        EXPECT_TRUE(second.Contains(Place(*menu)));
        EXPECT_EQ(menu->GetColumnCount(), 2);
        EXPECT_EQ(menu->GetPageCount(), 40);
        const YRect sub_menu = Place(Hover(*menu, 1));
        EXPECT_TRUE(second.Contains(sub_menu));
        EXPECT_FALSE(sub_menu.Intersects(Place(*menu)));
        menu->SetSelected(0);
        Key(YKey::Escape);
    }
}

TEST_F(Menu, ScrollsOnlyWhenTheScreenIsTooSmall) {
    Fill(2000);
    Show();
    EXPECT_TRUE(YRect::Of({1920, 1080}).Contains(Place(*menu)));
    EXPECT_TRUE(menu->ScrollBar().IsVisible());
    std::vector<bool> reached(2000);
    for (int32_t first = -1; std::exchange(first, menu->GetFirstVisible()) != menu->GetFirstVisible();) {
        for (int32_t i = first; i < std::min(first + menu->GetPageCount(), 2000); ++i) {
            reached[i] = menu->ItemAt(menu->GetItemRect(i).Center()) == i;
        }
        Wheel(At(*menu), -10);
    }
    EXPECT_EQ(std::ranges::count(reached, true), 2000);
    Click(Row(*menu, 1999));
    EXPECT_EQ(menu->ChosenId(), 1999);

    menu->Clear();
    Fill(3);
    Show();
    EXPECT_FALSE(menu->ScrollBar().IsVisible());
}

TEST_F(Menu, ATextWiderThanTheScreenWraps) {
    desktop.monitors = {{0, 0, 300, 600}};
    menu->AddItem("a text of many words that is far too long for the narrow screen of this test", kYNoIcon, 1);
    Show();
    EXPECT_LE(menu->GetSize().width, 300);
    EXPECT_GE(menu->GetItemHeight(), 2 * BlockFont::kHeight);
}

class MenuBar : public Menu {
protected:
    MenuBar() {
        bar->LoadFromXml(*Loaded(R"(<menubar><item text="File"><item text="Load" id="1"/></item>
                                    <item text="Edit"><item text="Undo" id="2"/></item><item text="Help"/></menubar>)"));
        editor->AddLayout<YLayoutTop>().Add(*bar);
        editor->RecomputeMinimalSize();
        bar->OnMenu.AddHandler(*editor, [this](const YOnMenuParams& choice) {
            chosen.push_back(choice.menu ? static_cast<YMenuItem*>(choice.item)->id : -1);
        });
    }

    YPoint Label(int32_t index) { return At(*bar, bar->GetItemRect(index).Center()); }
    YMenu& DropDown(int32_t index) { return *bar->GetItem(index).menu; }

    YWeak<YMenuBar> bar = &editor->Add<YMenuBar>("Bar");
    std::vector<int64_t> chosen;
};

TEST_F(MenuBar, APressOpensItAndThePointerSwitchesMenus) {
    Click(Label(0));
    EXPECT_EQ(Place(DropDown(0)).TopLeft(), At(*bar, {bar->GetItemRect(0).left, bar->GetSize().height}));
    MoveTo(Label(1));
    EXPECT_FALSE(DropDown(0).IsOSWindowVisible());
    Click(Row(DropDown(1), 0));
    EXPECT_EQ(bar->GetHot(), -1);
    Click(Label(2));
    EXPECT_THAT(chosen, ElementsAre(2, -1));
    EXPECT_EQ(ShownMenus(), 0);
}

TEST_F(MenuBar, KeysMoveFromMenuToMenu) {
    bar->SetFocus();
    for (const int32_t key : {YKey::Return, YKey::Left, YKey::Right}) Key(key);
    EXPECT_TRUE(DropDown(1).IsOSWindowVisible());
    Key(YKey::Escape);
    EXPECT_EQ(bar->GetHot(), 1);
    EXPECT_EQ(ShownMenus(), 0);
    Key(YKey::Return);
    Key(YKey::Return);
    EXPECT_THAT(chosen, ElementsAre(2));
}

TEST_F(MenuBar, EveryWayOutClosesItsMenu) {
    const std::function<void()> ways[] = {
        [&] { Click(Label(0)); },        [&] { ClickOtherProgram(); }, [&] { Click(At(*editor)); },
        [&] { bar->SetEnabled(false); }, [&] { delete bar.Get(); },
    };
    for (const auto& close : ways) {
        SCOPED_TRACE(&close - ways);
        bar->SetEnabled(true);
        Click(Label(0));
        ASSERT_EQ(ShownMenus(), 1);
        close();
        EXPECT_EQ(ShownMenus(), 0);
        EXPECT_FALSE(desktop.grab);
        EXPECT_FALSE(bar && bar->IsOpen());
    }
}

}  // namespace
