/*
 * Drives the plug-in from three sides: the host's parameters, MIDI and saved project, the controls
 * and windows on the screen, and the user's clicks and keys. A test acts on one side and checks on
 * another, such as a click and then the stored attribute. The plug-in may answer later, so Hears,
 * Stores, ShowsSlot and HasSize poll until the state is reached or time runs out, while
 * IsSwitched, IsChecked and Stored look once. Boost and Hears meet at 1 kHz: a boost of 12 is
 * heard as 12 dB as long as nothing else changes the level.
 */
#pragma once

#include <gmock/gmock.h>

#include <cmath>
#include <fstream>

#include "audio/adapter/effect_adapter.h"
#include "journeys/journey.h"
#include "support/screen/control_search.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/values/selector.h"

// A journey through what stands around the equalizer. Band 6 at 1 kHz tells the ear which settings are live.
class ShellJourney : public Journey {
protected:
    static constexpr YString kOk = "Button0", kYes = "Button0", kNo = "Button1";  // of message boxes

    using Journey::Journey;

    // --- the host ---
    void Boost(double gain) {
        // Both values are places from 0 to 1. The frequency covers three decades from 20 Hz, so 1
        // kHz is log10(50) / 3 = 0.566. The gain goes from -24 to 24 dB, so 12 dB is 0.75 and 0 dB
        // is 0.5.
        Set("Frequency 6", std::log10(1000 / 20.0) / 3);
        Set("Gain 6", (gain + 24) / 48);
    }
    testing::AssertionResult Hears(double gain, double tolerance = 0.1) {
        double heard = 0;
        // The last measurement is kept outside the lambda, so that a failure can say what was
        // heard instead.
        if (Soon([&] { return std::abs((heard = HeardDb(1000)) - gain) < tolerance; })) {
            return testing::AssertionSuccess();
        }
        return testing::AssertionFailure() << "It is " << heard << " dB.";
    }
    std::string Stored(const YString& attribute) { return Project()->GetAttribute(attribute).UTF8(); }
    testing::AssertionResult Stores(const YString& attribute, const std::string& value) {
        if (Soon([&] { return Stored(attribute) == value; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "It is \"" << Stored(attribute) << "\".";
    }
    // Searches from the newest entry back. It is empty if the list holds nothing for this
    // parameter, for example after a test has cleared it.
    std::optional<double> LastSent(const std::string& parameter) {
        const auto& sent = plugin->automation;
        const auto last =
            std::ranges::find(sent.rbegin(), sent.rend(), Parameter(parameter), &std::pair<int, double>::first);
        return last == sent.rend() ? std::nullopt : std::optional(last->second);
    }
    // 0xC0 is a program change on the first MIDI channel. It has a single data byte, so the third
    // byte stays 0.
    void ChangeProgram(uint8_t program) {
        BetweenBlocks([&] { plugin->midi_in.push_back({0, {0xC0, program, 0}}); });
    }

    // Counts how often processing was prepared anew, each of which interrupts the linear-phase edition's sound.
    int32_t Restarts() const { return Adapter().MeterFeed().Restarts(); }
    YAudioEffectPluginToAudioPluginAdapter& Adapter() const {
        return dynamic_cast<YAudioEffectPluginToAudioPluginAdapter&>(Plugin());
    }

    // --- the screen ---
    bool ShowsSlot(int slot) {
        return Soon([&] { return Ask<YSelector>("container_presets", std::mem_fn(&YSelector::GetSelection)) == slot; });
    }
    bool IsSwitched(const YString& button) { return Ask<YButton>(button, std::mem_fn(&YButton::IsSwitched)); }
    bool IsChecked(const YString& box) { return Ask<YCheckBox>(box, std::mem_fn(&YCheckBox::IsChecked)); }
    bool HasSize(int width, int height) {  // the editor, and the host's window with it
        return Soon([&] {
            return std::ranges::all_of(std::array{editor, window->Id()}, [&](xcb_window_t each) {
                return desktop.Rect(each).width == width && desktop.Rect(each).height == height;
            });
        });
    }

    // --- the user ---
    void TypeBoost(const std::string& gain) {
        Click("eq_Collapse");
        Enter("freq6", "1000");
        Enter("gain6", gain);
    }
    void SelectSlot(int slot) {
        Click(AtItem("container_presets", slot));
        ASSERT_TRUE(Stores("PresetIndex", std::to_string(slot)));
    }
    void RaiseUpsampling() {
        Click(At(200, 20));  // the wheel counts only in the active window
        // Button 4 is one notch of the wheel upwards in X11.
        Click(At("upsampling"), 4);
    }
    void ClickAGC() {  // above "Set"
        Click(At("AGC", [](YControl&) { return YPoint{8, 8}; }));
    }
    void ChooseFrom(const YString& menu_button, const std::string& words) {
        Click(menu_button);
        Choose(words);
    }
    void ChooseSetting(const std::string& words) {  // other captions have a button "settings" too
        Click(At("settingsinfo", [](YControl& neighbour) {
            // The place is given relative to the neighbour: with its corner at (100, 10) and the
            // button's centre at (180, 20), this returns (80, 10).
            const YControl& button = *SearchControl(*neighbour.Parent(), u"settings");
            return button.GetRect().Center() - neighbour.GetRect().TopLeft();
        }));
        Choose(words);
    }
    void Answer(const std::string& words, const YString& button) {  // in the box that says them
        AwaitDialog(words);
        Click(button);
        WaitFor("the end of \"" + words + "\"", [&] { return !Says(words); });
    }
    // Waits for the keyboard as well as the words, since keys sent earlier could still go to the
    // window behind.
    void AwaitDialog(const std::string& words) {
        WaitFor("\"" + words + "\"", [&] { return Says(words) && TopHasKeyboard(); });
    }
    void DragPadHalfway() {  // from A to B
        const auto along = [this](int halves) {
            return At("Pad", [halves](YControl& pad) {
                // In a field 201 wide, 0 halves give the left corner and 1 gives 100, the middle
                // of the upper edge.
                const YRect field = pad.GetRectangle().Deflated(8);
                return field.TopLeft() + YPoint{halves * (field.Width() - 1) / 2, 0};
            });
        };
        const YPixelPoint middle = along(1);
        Press(along(0));
        User(XDesktop::MoveTo(middle) + "mouseup 1");
    }

    std::filesystem::path DataFile(const std::string& name) const { return home / "Korvane/Korvane Veltrim" / name; }
};
