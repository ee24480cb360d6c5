#include "ui/dialogs/color/color_editor.h"

#include "base/presets/preset_library.h"
#include "base/streams/clipboard.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/tracker.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/dialogs/color/color_field.h"
#include "ui/dialogs/skinned_test.h"
#include "ui/gui/layout/layouts.h"

namespace {

class ColorEditor : public SkinnedTest {
protected:
    ColorEditor() {
        window.AddLayout<YLayoutTop>().Add(button);
        window.minimal_client_size = {200, 100};
        button.OnNotify.AddHandler(window, [this] { heard.push_back(color); });
        Open(window);
    }

    void Edit(std::function<void()> steps, const YString& ending = "buttonok") {
        Then([&] {
            steps();
            Click(ending);
        });
        Click(button);
        Tick();
    }
    YColorEditor& Editor() { return Find<YColorEditor>("ColorEditor"); }
    int Level(const YString& slider) {
        return static_cast<int>(Find<YTracker>(slider).GetValue()->GetText().ToInteger());
    }
    void Slide(const YString& slider, int level) {
        Find<YTracker>(slider).SetNormalizedValue(level / 255.0);
        Tick(2);
    }

    YColor color = YColor::FromRGB(40, 120, 200, 180);
    std::vector<YColor> heard;
    YWindow window{nullptr, "Owner", "Owner"};
    YColorSelectButton& button = window.Add<YColorSelectButton>("Color", &color);
};

TEST_F(ColorEditor, AColourCanBeTypedDigitByDigit) {
    Edit([&] {
        Screenshot("color");
        Find("hex").SetFocus();
        Find<YEdit>("hex").SelectAll();
        for (const char* digit : {"1", "2", "a", "B", "5", "6", "7", "8"}) Type(YString::Widen(digit));
        EXPECT_EQ(Find<YEdit>("hex").GetText().UTF8(), "12aB5678");
        EXPECT_EQ(Level("Green"), 0xAB);
        EXPECT_TRUE(IsFullyPainted(Editor()));
        Key(YKey::Return);
        EXPECT_EQ(Editor().GetModalValue(), YModalValue::Ok);
    });
    EXPECT_EQ(color, YColor::FromRGB(0x12, 0xAB, 0x56, 0x78));
}

TEST_F(ColorEditor, AColourIsPastedAsOtherProgramsWriteItAndNonsenseChangesNothing) {
    const std::pair<const char*, YColor> pasted[] = {
        {"#FF8800", YColor::FromRGB(255, 136, 0)},          {" #12ab5678\r\n", YColor::FromRGB(0x12, 0xAB, 0x56, 0x78)},
        {"hello", YColor::FromRGB(0x12, 0xAB, 0x56, 0x78)}, {"background", YColor::FromRGB(0x12, 0xAB, 0x56, 0x78)},
        {"FF8800FF\n", YColor::FromRGB(255, 136, 0)},       {"#1aF", YColor::FromRGB(0x11, 0xAA, 0xFF)},
    };
    const auto paste_over_hex = [&] {
        Find<YEdit>("hex").SelectAll();
        Find<YEdit>("hex").Paste();
    };
    for (const bool with_button : {false, true}) {
        Edit([&] {
            YColor before;
            for (const auto& [text, expected] : pasted) {
                YClipboard::PutText(YString::Widen(text));
                const bool is_refused = std::exchange(before, expected) == expected;
                if (with_button && is_refused) Then([this] { Key(YKey::Escape); });  // the message that says so
                if (with_button) {
                    Click("hex_paste");
                } else {
                    paste_over_hex();
                }
                Tick();
                EXPECT_EQ(Editor().GetColor(), expected) << text;
            }
        });
    }
}

TEST_F(ColorEditor, NoSliderMovesAnotherOfItsGroup) {
    Edit([&] {
        Slide("Hue", 100);
        Slide("Saturation", 200);
        for (const int value : {255, 90, 11, 0, 11}) Slide("Value", value);
        Slide("Alpha", 30);
        EXPECT_EQ(Level("Hue"), 100);
        EXPECT_EQ(Level("Saturation"), 200);

        Editor().SetColor(YColor::Grey(77, 30));
        EXPECT_EQ(std::tuple(Level("Hue"), Level("Saturation"), Level("Value")), std::tuple(100, 0, 77));
        Slide("Red", 201);
        EXPECT_EQ(Find<YEdit>("hex").GetText().UTF8(), "C94D4D1E");
    });
}

TEST_F(ColorEditor, TheFieldSetsTwoLevelsAndItsSliderTheThird) {
    Edit([&] {
        YControl& field = Find("field");
        const auto at = [&](int x, int y) { return At(field, field.GetRectangle().TopLeft() + YPoint{x, y}); };
        Drag(at(100, 55), {300, 0});
        EXPECT_EQ(std::tuple(Level("Hue"), Level("Saturation"), Level("Value")), std::tuple(255, 200, 200));
        Click("Huelabel");
        Click(at(280, 170));
        Tick();
        EXPECT_EQ(std::tuple(Level("Hue"), Level("Saturation"), Level("Alpha")), std::tuple(85, 200, 180));
        EXPECT_EQ(Pixel(at(200, 55)).WithAlpha(180), color);
    });
    Edit([&] { EXPECT_EQ(Find<YColorEditorField>("field").GetMode(), YColorEditorField::Mode::Hue); });
}

TEST_F(ColorEditor, CancelRestoresTheColourAndNoStateFileHoldsIt) {
    const YColor before = color;
    const auto is_swatch = [](YControl* child) { return dynamic_cast<YColorButton*>(child) != nullptr; };
    Edit([&] { Click(**std::ranges::find_if(Editor().Children(), is_swatch)); }, "buttoncancel");
    EXPECT_THAT(heard, testing::ElementsAre(kYBlack, before));

    YXMLItem state;
    state.SetAttribute("color", "FF0000FF");
    button.LoadState(state);
    Edit([&] { Slide("Red", 0); });
    color = before;
    Edit([&] { EXPECT_EQ(Editor().GetColor(), before); });
}

TEST_F(ColorEditor, ACopiedColourIsTextForOtherProgramsAndIsPastedWithItsAlpha) {
    YWindows::CloseOnDeactivate = true;
    for (const auto& [copied, text] : {std::pair{color, "#2878C8B4"}, {color.WithAlpha(255), "#2878C8"}}) {
        color = copied;
        Edit([&] { Click("hex_copy"); });
        EXPECT_EQ(YClipboard::GetText().UTF8(), text);
        color = kYBlack;
        Edit([&] {
            ClickOtherProgram();
            Click("hex_paste");
        });
        EXPECT_EQ(color, copied);
    }
}

TEST_F(ColorEditor, ItsPresetsArePicturesWithoutNames) {
    YPresetLibrary("ycolor").Change([](YXMLItem& root) {
        for (const char* value : {"FF0000", "00FF0080", "FFC040"}) {
            root.AddSubItem("preset")->SetAttribute("value", YString::Widen(value));
        }
        YXMLItem& damaged = *root.AddSubItem("preset");
        damaged.SetAttribute("compressed", "1");
        damaged.SetText("zz");
    });
    Edit([&] {
        ClickInCaption(Editor(), "PresetsButton");
        Click("listbox_add");
        ClickInCaption(Editor(), "PresetsButton");
        auto& list = Find<YListBox>("listbox");
        EXPECT_EQ(list.Count(), 5);
        EXPECT_EQ(list.GetSelected(), 4);
        EXPECT_EQ(Look("listbox_rename"), nullptr);
        Screenshot("color_presets");
        DoubleClick(At(list, list.GetItemRect(1).Center()));
        Click("closebutton");
    });
    EXPECT_EQ(heard.front(), YColor::FromRGB(0, 255, 0, 128));
}

// The figures are Python's: colorsys.rgb_to_hsv, times 255.
TEST(ColorLevels, AgreeWithColorsys) {
    const struct {
        uint8_t r, g, b;
        double hue, saturation, value;
    } cases[] = {
        {255, 0, 0, 0.0, 255.0, 255},      {40, 120, 200, 148.8, 204.0, 200}, {18, 171, 86, 103.9, 228.2, 171},
        {200, 30, 140, 227.5, 216.8, 200}, {250, 240, 90, 39.8, 163.2, 250},  {60, 20, 90, 194.3, 198.3, 90},
    };
    for (const auto& c : cases) {
        const YHSV hsv = YColor::FromRGB(c.r, c.g, c.b).GetHSV();
        EXPECT_NEAR(hsv.hue, c.hue, 2);
        EXPECT_NEAR(hsv.saturation, c.saturation, 1);
        EXPECT_EQ(hsv.value, c.value);
    }
}

}  // namespace
