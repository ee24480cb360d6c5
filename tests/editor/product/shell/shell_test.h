/*
 * Drives a complete plug-in from two sides: as a user who clicks and types in its editor, and as a
 * host that automates, saves and plays audio. Begin comes first, because the editor and host
 * helpers go through the instance it leaves in plugin. The fixture is itself the host adapter, so
 * what the plug-in reports while a test runs comes back as a count in changes.
 */
#pragma once

#include <cmath>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/shell/korvane_plugin.h"
#include "audio/product/veltrim_effect.h"
#include "base/streams/memory_stream.h"
#include "editor/hosting/editor_hosting.h"
#include "editor/shell/initialize_windows.h"
#include "support/screen/screen_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/markup/stml.h"

// The whole plug-in with its whole editor on a display in memory, and a host that grants every size.
class ShellTest : public ScreenTest, private YAudioPluginAdapter {
protected:
    using Plugin = YKorvaneAudioEffectPlugin;
    // Integer division: 44100 / 40 gives 1102 samples, just under 25 ms.
    static constexpr int kRate = 44100, kSamplesPerTick = kRate / 40;

    static constexpr YString kOk = "Button0", kNo = "Button1";  // of message boxes

    ShellTest() : ScreenTest(YMakeWindowsServices()) {}

    static std::unique_ptr<Plugin> NewInstance() {
        std::unique_ptr<Plugin> instance(static_cast<Plugin*>(CreatePluginObject().release()));
        // PlayBlock sends exactly this many samples per call, so the two must change together.
        instance->HostSetup().longest_block = kSamplesPerTick;
        instance->InitProcessing();
        return instance;
    }
    void Begin() {  // with a new instance
        plugin = NewInstance();
        // Set before the editor opens, so that requests made during opening already reach this
        // fixture.
        plugin->SetHostAdapter(this);
        OpenEditor();
    }
    void OpenEditor() {
        // A failure leaves only this method, before Editor() is asked for a window; the caller
        // carries on.
        ASSERT_TRUE(plugin->EditorHost()->Open(0));
        Editor().ActivateWindow();
        Tick(2);
    }
    // Looked up on each call, so it still holds after the editor is reopened. The cast is
    // unchecked and needs an open editor.
    YControl& Editor() { return *static_cast<YEditorHosting*>(plugin->EditorHost())->Window(); }
    VeltrimAudioEffectPlugin& Effect() { return static_cast<VeltrimAudioEffectPlugin&>(plugin->Effect()); }

    // --- the user ---
    using ScreenTest::ClickInCaption;
    void ClickInCaption(const YString& id) { ClickInCaption(Editor(), id); }
    void Choose(const YString& title) {  // in the open menu
        // Throws std::bad_cast if the topmost window is not a menu.
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        for (int32_t i = 0; i < menu.Count(); ++i) {
            const auto& markup = menu.GetItem(i).content.Data().markup;
            YString text = markup ? markup->PlainText() : YString();
            text.Trim();
            // The title must be the whole first line, with more text below: "Gain" does not pick
            // "Gain 6". Items without markup have empty text and are skipped.
            if (text.Find(title + "\n") != 0) continue;
            Click(At(menu, menu.GetItemRect(i).Center()));
            return Tick();
        }
        FAIL() << "The menu has no " << title.UTF8();
    }
    void ChooseSetting(const YString& title) {
        ClickInCaption("settings");
        Screenshot("settings-menu");
        Choose(title);
    }
    void ClickItem(const YString& selector, int index) {
        Click(At(Find(selector), Find<YSelector>(selector).GetItemRect(index).Center()));
        Tick();
    }
    void TypeBand(const YString& frequency, const YString& gain) {  // band 6, the one that is on
        // The fields can only be typed into while the section is expanded.
        if (Find("eq").IsShownCollapsed()) Click("eq_Collapse");
        Enter("freq6", frequency);
        Enter("gain6", gain);
    }
    double Reading(const YString& meter) {  // dB
        // stod stops at the first character after the number, so "-3.5 dB" reads as -3.5; text
        // without a number throws.
        return std::stod(Find<YButton>(meter + "_Content").GetContent().GetText().UTF8());
    }

    // --- the host ---
    int32_t IndexOf(const std::string& name) {  // by the last words of the name: "Gain 6"
        for (int32_t i = 0; i < plugin->GetParameterCount(); ++i) {
            // The first match wins, so pass enough words: "6" alone would fit both "Frequency 6"
            // and "Gain 6".
            if (plugin->GetParameterName(i).UTF8().ends_with(name)) return i;
        }
        throw std::runtime_error("No parameter is " + name);
    }
    void Automate(const std::string& name, const YString& text) {
        // The plug-in's own parser turns the text into a value, so write it as a user would.
        plugin->SetParameter(IndexOf(name), plugin->ParseParameterValueName(IndexOf(name), text), false);
    }
    void Boost(const YString& gain) {  // band 6, at 1 kHz
        Automate("Frequency 6", "1000");
        Automate("Gain 6", gain);
    }
    std::vector<uint8_t> Save() {
        std::vector<uint8_t> chunk;
        EXPECT_TRUE(plugin->StoreToChunk(chunk));
        return chunk;
    }
    std::string Stored(const YString& attribute) {
        // Saves afresh on each call, so the answer reflects the current state.
        const std::vector<uint8_t> chunk = Save();
        YMemoryStream stream;
        stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
        YXMLItem project;
        project.LoadFromStreamCompressed(stream);
        return project.GetAttribute(attribute).UTF8();
    }

    // A tick's worth of a mono sine of 1 kHz at -20 dB. Answers the peak that comes out, relative to that.
    double PlayBlock() {
        std::vector<float> left(kSamplesPerTick);
        // played_ runs on across calls, which keeps the phase continuous; restarting it would add
        // a click at block borders.
        for (float& sample : left) sample = static_cast<float>(0.1 * std::sin(2 * M_PI * 1000 / kRate * played_++));
        std::vector<float> right = left;
        // Input and output share these buffers, so left holds the result afterwards. The remaining
        // channels are null.
        float* channels[kYMaxChannels] = {left.data(), right.data()};
        plugin->ProcessBlock(channels, channels, kSamplesPerTick, true);
        // Left channel only, highest positive sample: a peak of 0.2 gives 20 * log10(2), about 6
        // dB.
        return 20 * std::log10(*std::ranges::max_element(left) / 0.1);
    }
    double HeardDb() {
        // Discards 60 blocks, about 1.5 s, so that the measured one comes after changes have
        // settled.
        for (int i = 0; i < 60; ++i) PlayBlock();
        return PlayBlock();
    }

    // Destroyed before the base classes, so the display and the adapter outlast it.
    std::unique_ptr<Plugin> plugin;
    int changes = 0;  // that the host was told of

private:
    // Single, full and value reports count alike; bypass reports do not count.
    void SendAutomation(int32_t, double) override { ++changes; }
    void SendAllAutomation() override { ++changes; }
    void ReportValuesChanged() override { ++changes; }
    void SendBypassAutomation(bool) override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return true; }

    int played_ = 0;
};
