#pragma once

#include <cmath>
#include <map>
#include <numbers>

#include "base/core/threads/lock.h"
#include "ui/dialogs/skinned_test.h"
#include "ui/graphs/graph_editor.h"
#include "ui/graphs/meters/meters_panel.h"

// A window with the meters that an equalizer has, and a stereo tone to feed them.
class MetersTest : public SkinnedTest {
public:
    using Kind = YMeters::YViewType;
    static constexpr int kRate = 48000, kBlock = kRate / 40;

    MetersTest() {
        window.SetClientControl(&host);
        panel.emplace(host, lock);
        panel->settings.left_axis = YAxisRendererLevelGeneralizedType::Minus80dB;
        panel->SetFormat(2, kRate, kBlock);
        panel->AddAxisPeak();
        AddView({.name = "In",
                 .long_name = "Input",
                 .graph = {.color = YColor::FromRGB(255, 100, 0)},
                 .groups = "Global,Peak meter"});
        AddView({.name = "Out", .long_name = "Output", .graph = {.visible = false}, .groups = "Global,Peak meter"});
        AddView({.type = Kind::Waveform, .name = "Waveform", .graph = {.visible = false}, .groups = "Global,Waveform"});
        panel->AddAxisStereo();
        AddView({.type = Kind::Stereo, .name = "Width", .graph = {.visible = false}, .groups = "Global,Stereo"});
        panel->OnSettingsChanged.AddHandler(window, [this] { ++changes; });
    }

    void AddView(const YMeters::YViewSetup& setup) { views.push_back(&panel->AddView(taps.at(views.size()), setup)); }

    void Show(YSize size = {500, 400}) {
        panel->FinishGUI();
        Open(window);
        window.SetWindowSize(size);
        Play(0, 1);
    }

    void Feed(float amplitude) {
        for (int i = 0; i < kBlock; ++i) tone[i] = amplitude * static_cast<float>(std::sin(i * std::numbers::pi / 24));
        const float* channels[] = {tone.data(), tone.data()};
        const YLockGuard guard(lock);
        for (const YMeters::YTap& tap : taps) tap.FeedChannels(channels, kBlock, 2);
    }
    void Play(float amplitude, int ticks = 4) {
        for (int i = 0; i < ticks; ++i) {
            Feed(amplitude);
            panel->UpdateDisplay();
            Tick();
        }
    }

    YLock lock;
    std::array<YMeters::YTap, 16> taps;
    std::array<float, kBlock> tone;
    YWindow window{nullptr, "Editor", "Editor"};
    YControl& host = window.Add<YControl>("Host");
    std::optional<YMeters::Panel> panel;
    std::vector<YMeters::YView*> views;
    int changes = 0;
};
