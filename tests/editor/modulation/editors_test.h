/*
 * Provides the fixture for tests of the modulation editors: a plug-in, a window with its strips,
 * and the fixture itself as the plug-in's host. The constructor connects these and opens the
 * window; from then on each tick updates the plug-in's editor side and then the editors. Tests
 * drive sound through Play, MIDI through Send and the user's part through the helpers for tabs,
 * menus and values. What the plug-in reports to its host is gathered in automated and changes,
 * which tests reset before the step they want to observe.
 */
#pragma once

#include <numeric>
#include <set>

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"
#include "base/core/module_identity.h"
#include "base/values/value.h"
#include "editor/modulation/modulation_editors.h"
#include "support/screen/help_check.h"
#include "support/screen/screen_test.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/rows/string_list_with_tree.h"
#include "ui/controls/values/control_value.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"
#include "ui/styles/textured/textured_style.h"

// A plug-in's strips in a window in memory, in the real skin, and a host that notes which parameters it is told of.
class ModulationEditorsTest : public ScreenTest, private YAudioPluginAdapter {
protected:
    using Adapter = YAudioEffectPluginToAudioPluginAdapter;
    // Integer division makes this 1102 samples, about 25 ms at 44100 samples a second.
    static constexpr int kSamplesPerTick = 44100 / 40;

    explicit ModulationEditorsTest(std::unique_ptr<YAudioPlugin> (*create)())
        : ScreenTest({.make_style = YCreateStyle}), instance(create()) {
        static constexpr YProductIdentity kWithHelpTexts{"Veltrim", "DocEffects"};
        YSetProductIdentity(kWithHelpTexts);
        plugin.SetHostAdapter(this);
        // Play hands over blocks of this length, so it is set before the processing is
        // initialized.
        plugin.HostSetup().longest_block = kSamplesPerTick;
        plugin.InitProcessing();

        auto& column = window.AddLayout<YLayoutVertical>();
        editors->FillMultiParameters(column.Add(window.Add<YContainer>("MultiParameters")));
        editors->FillModulators(column.Add(window.Add<YContainer>("LFOs")));
        // The editors may be gone before the window is, hence the check at each tick.
        Module()->OnTick.AddHandler(window, [this] {
            plugin.UpdateEditor();
            if (editors) editors->Update();
        });
        window.minimal_client_size.width = 260;
        Open(window);
    }

    // One tick's sound; the answer is its level in dB.
    double Play(std::vector<float> left = std::vector<float>(kSamplesPerTick)) {
        std::vector<float> right = left, silence(left.size());
        float* channels[kYMaxChannels];
        // The channels beyond the first two share one silent buffer, so no pointer is left unset.
        std::ranges::fill(channels, silence.data());
        channels[0] = left.data(), channels[1] = right.data();
        plugin.ProcessBlock(channels, channels, kSamplesPerTick, true);
        Tick();
        // Ten times the logarithm of the mean square: samples of 1 give 0 dB. The tiny start value
        // keeps the logarithm finite for silence, which comes out near -230 dB, and makes the sum
        // run in double.
        return 10 * std::log10(std::inner_product(left.begin(), left.end(), left.begin(), 1e-20) / kSamplesPerTick);
    }
    // The block played afterwards gives the plug-in the occasion to act on the message.
    void Send(std::array<uint8_t, 3> message) {
        plugin.ProcessMIDIEvent(0, message.data());
        Play();
    }
    int32_t Index(const YString& id) { return plugin.FindParameterByName(id); }
    YMultiParameter& Multi(int32_t index = 0) { return plugin.Modulation().MultiParameters()[index]; }
    std::vector<uint8_t> Save() {
        std::vector<uint8_t> chunk;
        EXPECT_TRUE(plugin.StoreToChunk(chunk));
        return chunk;
    }

    void Choose(int32_t row) {  // of the open menu
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(row).Center()));
        Tick(2);
    }
    void ClickTab(const YString& id, int32_t tab) {
        auto& tabs = Find<YTabSet>(id);
        Click(At(tabs, tabs.GetItemRect(tab).Center()));
    }
    // Call it before the action that opens the selector, since the step waits for that modal
    // window, picks the row and ends it with Ok.
    void ThenSelectParameter(int32_t index) {
        Then([this, index] {
            dynamic_cast<YStringListBoxWithTree&>(*TopWindow()).SetSelectedItem(index);
            Screenshot("selector");
            TopWindow()->EndModal(YModalValue::Ok);
        });
    }
    void Enter(const YString& id, const YString& text) {
        Find<YControlValue>(id).Change(YLimit::Lower, [&](YValue& value) { return value.SetValueText(text); });
        Tick(2);
    }
    std::string Shown(const YString& id) { return Find<YControlContent>(id).GetContent().GetText().UTF8(); }

    // Of the top window, which must fit a small screen and explain its controls.
    void Inspect(const std::string& name) {
        Screenshot(name + "-" + kYEditorModeNames.ToIdentifier(YWindows::EditorMode).UTF8());
        EXPECT_LE(TopWindow()->GetSize().width, 1366) << name;
        EXPECT_LE(TopWindow()->GetSize().height, 768) << name;
        EXPECT_TRUE(IsFullyPainted(*TopWindow())) << name;
        EXPECT_TRUE(IsExplained(*TopWindow())) << name;
    }
    static void Visit(YControl& control, const std::function<void(YControl&)>& visit) {
        visit(control);
        // Walks over a copy of the list, so that a visit may add or fold away children without
        // upsetting the loop. The parent is visited before its children.
        for (YControl* child : std::vector(control.Children().begin(), control.Children().end())) Visit(*child, visit);
    }

    // The order of these members matters: the editors are destroyed first, then the window, then
    // the plug-in that both refer to. The cast requires that create returns an adapter.
    std::unique_ptr<YAudioPlugin> instance;
    Adapter& plugin = static_cast<Adapter&>(*instance);
    YWindow window{nullptr, "Editor", "Editor"};
    std::optional<YModulationEditors> editors{std::in_place, plugin, window};
    std::set<int32_t> automated;
    int changes = 0;  // that the host was told of

private:
    // Counts each call but keeps each index once, so tests can ask both how often and for which
    // parameters the host was told.
    void SendAutomation(int32_t index, double) override {
        automated.insert(index);
        ++changes;
    }
    void ReportValuesChanged() override { ++changes; }
    void SendAllAutomation() override {}
    void SendBypassAutomation(bool) override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }
};
