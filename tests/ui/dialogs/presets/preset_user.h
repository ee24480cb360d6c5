/*
 * Drives the preset buttons in an editor's caption with real clicks and checks the plug-in's
 * setting after each step. The caller describes one owner of presets in an offer; TryAll then
 * empties that owner's library, adds two presets at different settings and loads them back by
 * button, clipboard, window and chance. Change and Now are the two ends of each check: one moves
 * the setting, the other reads it with the text shown. Whatever opens a modal menu or prompt needs
 * its answer queued beforehand.
 */
#pragma once

#include <gmock/gmock.h>

#include "base/presets/preset_library.h"
#include "base/presets/preset_tree.h"
#include "base/streams/clipboard.h"
#include "support/desktop/x_desktop.h"
#include "support/screen/screen_test.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/control_value.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/style.h"

// What one owner of presets should offer, and one of its settings.
struct PresetOffer {
    YString name;                     // of its file
    std::string buttons;              // R: Random, S: the strip, M: the strip with a menu, C: Copy and Paste
    std::function<double()> setting;  // as the plug-in has it
    YString control{};                // the value control that changes and shows it, else:
    std::function<void(double fraction)> change{};
    YSize picture{};  // where presets have that in place of a name
};

// Tries all the preset buttons in an editor's caption.
class PresetUser {
public:
    PresetUser(ScreenTest& screen, YControl& editor, PresetOffer offer)
        : screen_(screen), editor_(editor), offer_(std::move(offer)) {}

    void TryAll() {
        SCOPED_TRACE(offer_.name.UTF8());
        // Compares letters in caption order, so "RSC" and "SRC" differ. A mismatch ends the trial
        // here, before a missing button is looked up.
        ASSERT_EQ(Buttons(), offer_.buttons);
        // Presets left by an earlier run would upset the count of two and the rows used below.
        YPresetLibrary(offer_.name).Change([](YXMLItem& root) { root.Clear(); });
        const State first = Change(0.25);
        Add();
        const State second = Change(0.75);
        Add();
        // With equal settings, Expect could not tell which of the two presets was loaded.
        ASSERT_NE(first.setting, second.setting);
        const auto file = YPresetLibrary(offer_.name).Read();
        ASSERT_EQ(YPresetsIn(file->root).size(), 2u);
        EXPECT_EQ(YIsNamedPreset(*YPresetsIn(file->root)[0]), HasNames());

        // The second preset was added last, so the next one after it is the first again.
        Press("PresetNext");
        Expect(first);
        EXPECT_EQ(Button("PresetsButton").content.GetText().UTF8(), HasNames() ? "Preset 1" : "Presets");
        if (Has('C')) TryClipboard(first);
        LoadSecondInWindow();
        Expect(second);
        TryChance("PresetRandom");
        if (Has('R')) TryChance("Random");
    }

private:
    struct State {
        double setting;
        YString shown;
    };

    bool Has(char button) const { return offer_.buttons.find(button) != std::string::npos; }
    // An offer without a picture size is one whose presets carry names.
    bool HasNames() const { return offer_.picture == YSize{}; }
    std::string Buttons() const {
        std::string letters;
        for (const auto& button : editor_.CaptionButtons()) {
            if (button->GetID() == "Random") letters += 'R';
            // Both kinds of strip have the same ID, so the letter comes from the offer; Add and
            // LoadSecondInWindow then use the button accordingly.
            if (button->GetID() == "PresetsButton") letters += Has('M') ? 'M' : 'S';
            if (button->GetID() == "Copy") letters += 'C';
        }
        return letters;
    }
    // The ID must exist, since the search result is dereferenced without a check.
    YCaptionButton& Button(const YString& id) const {
        return **std::ranges::find(editor_.CaptionButtons(), id, &YCaptionButton::GetID);
    }
    void Press(const YString& id) {
        screen_.Click(*editor_.GetStyle().GetCaptionButtonControl(Button(id)));
        screen_.Wait(200);
    }

    State Now() const {
        // With a change function there is no control to read, so the text stays empty on both
        // sides of Expect.
        if (offer_.change) return {offer_.setting(), {}};
        return {offer_.setting(), screen_.Find<YControlValue>(offer_.control).GetContent().GetText()};
    }
    State Change(double fraction) {
        // The cast to void gives both branches the same type.
        offer_.change ? offer_.change(fraction)
                      : void(screen_.Find<YControlValue>(offer_.control).SetNormalizedValue(fraction));
        screen_.Wait(200);
        return Now();
    }
    void Expect(const State& state) {
        EXPECT_NEAR(Now().setting, state.setting, 1e-4);
        EXPECT_EQ(Now().shown.UTF8(), state.shown.UTF8());
        EXPECT_TRUE(screen_.IsFullyPainted(*screen_.TopWindow()));
    }

    // Counts from the end, so entries before it don't matter: with 6 items, place 3 is row 3.
    // Queue it before the press that opens the menu.
    void ThenChooseFromEnd(int32_t place) {
        screen_.Then([this, place] {
            auto& menu = dynamic_cast<YMenu&>(*screen_.TopWindow());
            Photograph("menu");
            screen_.Click(ScreenTest::At(menu, menu.GetItemRect(menu.Count() - place).Center()));
        });
    }
    // With a menu, both answers are queued in the order they are needed, menu first and then name,
    // before the one press. Without it, the press opens the list first and only the name prompt is
    // queued.
    void Add() {
        Has('M') ? ThenChooseFromEnd(3) : Press("PresetsButton");
        if (HasNames()) screen_.Then([this] { screen_.Click("Ok"); });
        Has('M') ? Press("PresetsButton") : screen_.Click("listbox_add");
    }
    void LoadSecondInWindow() {
        if (Has('M')) ThenChooseFromEnd(2);
        Press("PresetsButton");
        auto& list = screen_.Find<YListBox>("Presets_" + offer_.name + "_listbox");
        if (!HasNames()) ExpectTellingPictures(list);
        screen_.DoubleClick(ScreenTest::At(list, list.GetItemRect(1).Center()));
        Photograph("window");
        screen_.Click("closebutton");
        screen_.Wait(200);
        Photograph("editor");
    }
    void ExpectTellingPictures(YListBox& list) const {
        const auto picture = [&](int row) { return std::get<const YBitmap*>(list.GetItem(row).content.Data().image); };
        // Pixels with alpha below 128 count as equal, so two pictures that differ only in faint
        // traces still fail.
        const auto as_seen = [](YColor pixel) { return pixel.a < 128 ? kYTransparent : pixel; };
        EXPECT_EQ(picture(0)->Size(), offer_.picture);
        EXPECT_FALSE(std::ranges::equal(picture(0)->Pixels(), picture(1)->Pixels(), {}, as_seen, as_seen));
    }
    void TryClipboard(const State& copied) {
        XDesktop::Get();
        Press("Copy");
        // Moves away from the copied setting, so that only a working paste can bring it back.
        Change(0.5);
        Press("Paste");
        Expect(copied);

        // Content of another window, under either format name, must raise a message and leave the
        // setting as it was.
        for (const char* format : {"YPresetManager", "YAudioPluginSettings"}) {
            YClipboard::PutXML(YClipboard::RegisterFormat(YString::Widen(format)), YXMLItem("AnotherWindow"));
            screen_.Then([this] { screen_.Click("Button0"); });  // which says so
            Press("Paste");
            Expect(copied);
        }
    }
    void TryChance(const YString& button) {
        // Starts from 0.5, which neither stored preset has (0.25 and 0.75), so whichever one
        // chance picks is a visible change.
        const double own = Change(0.5).setting;
        Press(button);
        EXPECT_NE(Now().setting, own) << button.UTF8();
    }
    void Photograph(const std::string& what) { screen_.Screenshot(offer_.name.UTF8() + "-" + what); }

    ScreenTest& screen_;
    YControl& editor_;
    const PresetOffer offer_;
};
