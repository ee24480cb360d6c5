#include "ui/controls/basic/button.h"
#include "ui/controls/rows/list_box.h"
#include "ui/dialogs/categorizer/save_dialog.h"
#include "ui/dialogs/categorizer/state_editor.h"
#include "ui/dialogs/skinned_test.h"

namespace {

class Categorizer : public SkinnedTest {
protected:
    Categorizer() {
        std::filesystem::create_directories(DataFolder() / "Active" / "Drums");
        set.folder = YString::FromUTF8((DataFolder() / "Active").string());
        set.filters = YMakeFileFilters("Active presets", "preset");
        AddCategory("Source", "Voice Drums Bass", false);
        AddCategory("Mood", "Warm Bright Hard", true);
    }

    void AddCategory(const YString& name, const YString& values, bool multiple_choice) {
        YCategoryCache::Category category{name, {}, YCategoryCache::Category::Match::AllOf, multiple_choice};
        values.SplitWords(category.values);
        set.categories.Append(std::move(category));
    }
    void Save(const YString& name, YCategoryCache::Masks masks) {
        YXMLItem settings("Settings");
        ASSERT_TRUE(set.Save(name, masks, 0, {}, settings));
    }
    YButton& Button(const YString& category, int value) {
        return dynamic_cast<YButton&>(*Find(category).Children()[value + 1]);
    }

    YCategoryCache set;
    YCategoryCache::Masks state{};
};

TEST_F(Categorizer, ButtonsChangeTheMasksAndTheListFollows) {
    Save("Choir.preset", {1, 1});
    Save("Drums/Kick.preset", {2, 5});
    Save("Drums/Snare.preset", {2, 6});
    YWindow window(nullptr, "Window", "Presets");
    auto& selector = window.Add<YCategorizerItemSelector>("Selector", &set, &state);
    selector.minimal_client_size = {360, 140};
    window.SetClientControl(&selector);
    YString chosen;
    selector.ItemChosen.AddHandler(window, [&] { chosen = selector.GetSelectedItemName(); });
    Open(window);
    auto& list = Find<YListBox>("ListBox");
    EXPECT_EQ(list.Count(), 3);

    for (const int value : {0, 1, 1}) Click(Button("Source", value));
    EXPECT_EQ(state[0], 2u);
    EXPECT_TRUE(Button("Source", 1).IsSwitched() && !Button("Source", 0).IsSwitched());
    EXPECT_EQ(list.Count(), 2);
    selector.SelectByName("/elsewhere/SNARE.x");
    for (const int bright : {1, 1}) {
        Click(Button("Mood", bright));
        EXPECT_EQ(selector.GetSelectedItemName(), YString("Drums/Snare.preset")) << "of " << list.Count();
    }

    for (const int value : {1, 0, 2, 1}) Click(Button("Mood", value));
    EXPECT_EQ(state[1], 5u);
    Click(At(list, list.GetItemRect(0).Center()));
    EXPECT_EQ(chosen, YString("Drums/Kick.preset"));
    EXPECT_TRUE(IsFullyPainted(window));
    Screenshot("categorizer");
}

TEST_F(Categorizer, WhatAMaskHasNoRoomForIsLeftOutAndWithoutMasksAllIsDisabled) {
    for (int i = 0; i < 70; ++i) set.categories[0].values.Append(YString::FromInt(i));
    for (int i = 0; i < 20; ++i) AddCategory(YString::FromInt(i), "One", false);
    YWindow window(nullptr, "Window", "Presets");
    const auto& editor = window.Add<YCategorizerStateEditor>("Editor", &set, &state);
    EXPECT_EQ(editor.Children().size(), 16u);
    dynamic_cast<YButton&>(*editor.Children()[0]->Children().back()).Click();
    Tick();
    EXPECT_EQ(state[0], uint64_t{1} << 63);

    const auto& idle = window.Add<YCategorizerStateEditor>("Idle", &set, nullptr);
    EXPECT_FALSE(idle.Children()[1]->Children().back()->IsEnabled());
}

TEST_F(Categorizer, TheSaveDialogEditsTheCallersRecordsAndBringsNoneOfTheLastRun) {
    YCategorizerItemInfo info{.author = "Ann", .www = {}, .email = {}, .info = {}};
    Then([&] {
        Click(Button("Mood", 1));
        Click("WWW");
        Type("example.com");
        Screenshot("categorizer-save");
        Key(YKey::Escape);
    });
    YCategorizerSaveDialog("Active", "Save active preset", &set, &state, &info).ShowModal();
    EXPECT_EQ(state[1], 2u);
    EXPECT_EQ(info.author + info.www, YString("Annexample.com"));

    state = {};
    info = {};
    Then([&] {
        EXPECT_FALSE(Button("Mood", 1).IsSwitched());
        Click("Author");
        Type("B");
        Key(YKey::Escape);
    });
    YCategorizerSaveDialog("Active", "Save active preset", &set, &state, &info).ShowModal();
    EXPECT_EQ(info.author + info.www, YString("B"));
}

}  // namespace
