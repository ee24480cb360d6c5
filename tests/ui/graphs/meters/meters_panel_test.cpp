#include <future>
#include <thread>

#include "base/dsp/meters/loudness_source.h"
#include "base/streams/xml/storable.h"
#include "support/allocations.h"
#include "support/screen/controls_test.h"
#include "support/screen/wiring.h"
#include "ui/controls/basic/button.h"
#include "ui/graphs/meters/bar_meter.h"
#include "ui/graphs/meters/meters_test.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/styles/skin_test.h"

namespace {

class Meters : public MetersTest {
public:
    YString TextOf(const YString& meter) { return Find<YButton>(meter + "_Content").GetContent().GetText(); }

    // The share of the bar's height up to which it differs from that picture.
    double LitHeight(const YControl& bar, const YBitmap& dark) {
        const YRect rect = bar.GetContentRect().Moved(bar.GetWindowOrigin());
        const YBitmap now = Picture(bar);
        int y = rect.top;
        while (y < rect.bottom && now.Row(y)[rect.left + 1] == dark.Row(y)[rect.left + 1]) ++y;
        return static_cast<double>(rect.bottom - y) / (rect.Height() - 1);
    }

    YMeters::YTimeGraph& Graph(int view) { return *views[view]->TimeGraph(); }
};

TEST_F(Meters, AToneOfMinus20StandsAtItsMarkAndInTheText) {
    Show();
    const YBitmap dark = Picture(window);
    EXPECT_EQ(TextOf("In"), YString("silence"));
    Play(0.1f);
    EXPECT_EQ(TextOf("In"), YString("-20.0"));
    EXPECT_EQ(TextOf("Width"), YString("mono"));
    const YControl &bar = Find("In_Channel1"), &scale = Find("dB");
    EXPECT_NEAR(LitHeight(bar, dark), 0.75, 0.012);
    EXPECT_EQ(At(bar, bar.GetContentRect().TopLeft()).y, At(scale, scale.GetContentRect().TopLeft()).y);
    EXPECT_EQ(bar.GetContentRect().Height(), scale.GetContentRect().Height());
    EXPECT_FALSE(Look("In_Channel2"));
    EXPECT_TRUE(IsFullyPainted(window));

    const YSize size = window.GetSize();
    Click("TimeGraphSwitch");
    EXPECT_EQ(window.GetSize(), size);
    for (const auto& [axis, height] : {std::pair{YAxisRendererLevelGeneralizedType::Minus80dB, 0.75},
                                       std::pair{YAxisRendererLevelGeneralizedType::Minus40dB, 0.5}}) {
        panel->settings.left_axis = axis;
        panel->ApplySettings();
        Play(0.1f);
        EXPECT_NEAR(Graph(0).points[10], height, 0.001);
        EXPECT_NEAR(Find<YGraphEditor>("TimeGraphEditor").y_axis.range.At(height), -20, 1e-9);
    }
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(Meters, AClickOnATextResetsAllAndWithShiftOne) {
    Show();
    Play(0.1f);
    Hold(YKeyFlag::Shift);
    Click("In_Content");
    Hold(0);
    EXPECT_EQ(TextOf("In"), YString("silence"));
    EXPECT_EQ(TextOf("Out"), YString("-20.0"));
    Click("In_Content");
    EXPECT_EQ(TextOf("Out"), YString("silence"));
}

TEST_F(Meters, OnlyWhatIsSeenIsFed) {
    Show();
    const auto live = [&] {
        Play(0, 1);
        std::string marks;
        for (size_t i = 0; i < views.size(); ++i) marks += taps[i].IsLive() ? 'x' : '-';
        return marks;
    };
    EXPECT_EQ(live(), "xx-x");
    Click("TimeGraphSwitch");
    EXPECT_EQ(live(), "x---");
    Click("TimeGraphSettings");
    ClickInCaption(*TopWindow(), "ProcessHiddenGraphs");
    Click("closebutton");
    EXPECT_EQ(live(), "xxxx");
    for (const YString& button : {YString("Freeze"), YString("Enable")}) {
        Click(button);
        EXPECT_EQ(live(), "----");
        Click(button);
    }
    Click("MetersPopup");
    panel->visible = false;
    EXPECT_EQ(live(), "xxxx");
    Key(YKey::Escape);
    EXPECT_EQ(live(), "----");
    EXPECT_EQ(&Find("TimeGraphEditor").Window(), &window);
    panel->visible = true;
    Click("MetersPopup");
    panel.reset();
    EXPECT_FALSE(taps[0].IsLive());
    EXPECT_EQ(TopWindow(), &window);
}

TEST_F(Meters, ThePopUpReturnsToTheHostThatThePanelWasMovedTo) {
    Show();
    YWindow other_window(nullptr, "Other", "Other");
    YControl& other_host = other_window.Add<YControl>("OtherHost");
    other_window.SetClientControl(&other_host);
    for (YControl* next : {&other_host, &host}) {
        if (next == &host) panel->TogglePopup();
        panel->MoveTo(*next);
        if (next == &host) panel->TogglePopup();
        Open(next->Window());
        Play(0.1f);
        EXPECT_EQ(&Find("In_Content").Window(), &next->Window());
        EXPECT_EQ(TextOf("In"), YString("-20.0"));
    }
}

TEST_F(Meters, StaticGraphsStayInStepAndScrollingOnesEndAtTheRight) {
    Show();
    Play(0.1f, 3);  // the bars' sources have run ahead
    Click("TimeGraphSwitch");
    Play(0.1f, 2);
    Click("TimeGraphSettings");
    Click("GlobalGraphs_Waveform");
    Play(1, 1);
    EXPECT_EQ(Graph(0).history.Position(), 15);
    EXPECT_EQ(Graph(2).history.Position(), 15);
    EXPECT_NEAR(Graph(2).second_points[14], 1, 1e-3);
    EXPECT_EQ(Graph(2).second_points[9], Graph(2).second_points[100]);

    ClickInCaption(*TopWindow(), "TimeGraphStatic");
    Play(1, 1);
    EXPECT_NEAR(Graph(0).points.back(), 1, 1e-3);
    EXPECT_EQ(Graph(0).points.front(), 0);
}

TEST_F(Meters, GroupsAndMenusChangeWhatIsStored) {
    AddView({.type = Kind::Loudness, .name = "LU", .groups = "Loudness", .section = "Output"});
    Show();
    Click("LU_Channel0", YKeyFlag::RightButton);
    for (const int key : {YKey::Home, YKey::Down, YKey::Return}) Key(key);
    EXPECT_EQ(changes, 1);
    Click("LU_Channel0", YKeyFlag::RightButton);
    Key(YKey::Return);  // keeps the mode, which is marked
    Click("TimeGraphSwitch");
    Click("TimeGraphEditor", YKeyFlag::RightButton);
    const auto row = [&](const YString& group, const YString& id) -> YControl& {
        const auto cells = Find("Groups").Children();
        return **std::ranges::find(std::ranges::find(cells, group, &YControl::GetID), cells.end(), id,
                                   &YControl::GetID);
    };
    Click(row("Waveform", "Solo"));
    EXPECT_TRUE(Graph(2).visible && !Graph(0).visible);
    Click(row("Peak meter", "Show"));
    EXPECT_TRUE(Graph(0).visible && Graph(1).visible && Graph(2).visible && !Graph(3).visible);

    YXMLItem stored("Meters");
    panel->StoreSettings({true, &stored});
    panel.emplace(host, lock);
    views.clear();
    AddView({.type = Kind::Loudness, .name = "LU"});
    panel->FinishGUI();
    panel->StoreSettings({false, &stored});
    EXPECT_TRUE(Look("TimeGraphEditor"));
    EXPECT_FALSE(Graph(0).visible);
    EXPECT_EQ(dynamic_cast<YMeters::YLoudnessSource&>(views[0]->Source()).mode, YMeters::YLoudnessMode::ShortTerm);
}

TEST_F(Meters, TheControlsOfTheTimeGraphsChangeTheirOwnSettings) {
    Show();
    Click("TimeGraphSwitch");
    Click("TimeGraphSettings");
    const auto save = [this] {
        YXMLItem settings("Meters");
        panel->StoreSettings({true, &settings});
        YMemoryStream stream;
        settings.SaveToStreamCompressed(stream);
        return std::vector<uint8_t>(stream.Bytes().begin(), stream.Bytes().end());
    };
    EXPECT_EQ(Wiring(*this, changes, save).Of(*TopWindow()), R"(
TimeGraphSettings_TimeGraphStatic: TimeGraphStatic
TimeGraphSettings_ProcessHiddenGraphs: ProcessHiddenGraphs
TimeGraphSettings_Resolution: SecondsPerPixel
TimeGraphSettings_Axis1: Axis1
TimeGraphSettings_Axis2: Axis2
GlobalGraphs_Input: TInput/Visible
GlobalGraphs_Opacity: TInput/Alpha
GlobalGraphs_Output: TOutput/Visible
GlobalGraphs_Opacity: TOutput/Alpha
GlobalGraphs_Waveform: TWaveform/Visible
GlobalGraphs_Opacity: TWaveform/Alpha
GlobalGraphs_Width: TWidth/Visible
GlobalGraphs_Opacity: TWidth/Alpha
)");
}

TEST_F(Meters, TimeGraphsStandOutInEveryColourScheme) {
    Show();
    Click("TimeGraphSwitch");
    const auto& view = Find<YGraphEditor>("TimeGraphEditor");
    for (int scheme = 0; scheme < kSchemeCount; ++scheme) {
        SkinTest::UseScheme(scheme);
        const YColor ground = Picture(view).Pixel(view.GetWindowOrigin() + view.Plot().TopLeft() + YPoint{3, 3});
        YMeasuringDrawer drawer(view);
        for (const YColor color : {kYWhite, YColor::FromRGB(255, 255, 0), YColor::FromRGB(255, 100, 0)}) {
            Graph(0).color = color;
            EXPECT_GE(Contrast(Graph(0).GetColor(drawer), ground), 3) << scheme << ", " << color.ToText().UTF8();
        }
    }
}

TEST_F(Meters, EveryTypeIsShownWhileAnotherThreadFeedsIt) {
    panel.emplace(host, lock, YMeters::YPanelOptions{.horizontal = true, .per_channel_value_text = true});
    views.clear();
    panel->AddAxisGainReduction();
    for (int type = 0; type <= static_cast<int>(Kind::LoudnessRange); ++type) {
        AddView({.type = Kind{type}, .name = YString("Type") + YString::FromInt(type)});
    }
    panel->SetFormat(2, kRate, kBlock);
    Show({600, 600});
    Play(0.5f);
    const auto level = [&](const YString& meter) { return Find<YBarMeter>(meter + "_Channel0").ranges[0]; };
    EXPECT_NEAR(level("Type4").from, 0.5 - 6.02 / 96 + 0.01, 1e-3);  // a gain, down from the middle
    EXPECT_EQ(level("Type4").to, 0.5);
    EXPECT_GT(level("Type6").from, 1);  // no saturation
    EXPECT_EQ(Find<YButton>("Type0_Channel1_text").GetContent().GetText(), YString("-6.02"));

    std::jthread audio([&](std::stop_token stop) {
        for (int block = 0; !stop.stop_requested(); ++block) {
            Feed(block % 3 ? 0.5f : NAN);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    });
    for (int round = 0; round < 12; ++round) {
        panel->SetFormat(1 + round % 3, 44100 * (1 + round % 2), 64);
        panel->settings.time_graph_mode = round % 4 > 1;
        panel->ApplySettings();
        panel->Reset();
        panel->UpdateDisplay();
        Tick();
    }
}

TEST_F(Meters, WidthIsMeasuredBetweenBothChannelsWhenTheEffectGetsOne) {
    Show();
    panel->SetFormat(1, kRate, kBlock);
    const std::array<float, kBlock> right = {};
    Feed(1);
    const float* channels[] = {tone.data(), right.data()};
    for (int block = 0; block < 20; ++block) taps[3].FeedChannels(channels, kBlock, 2);
    EXPECT_EQ(views[3]->Source().GetValueText(views[3]->Source().GetValue()), YString("100.0%"));
}

TEST_F(Meters, FramesNeedNeitherTheLockNorMemory) {
    Show();
    for (int page = 0; page < 2; ++page) {
        Play(1, 2);
        Play(0.1f, 2);
        Feed(0);
        std::promise<void> locked, done;
        std::jthread audio([&] {
            const YLockGuard guard(lock);
            locked.set_value();
            done.get_future().wait();
        });
        locked.get_future().wait();
        const int before = allocations;
        panel->UpdateDisplay();
        window.UpdateWindow();
        EXPECT_EQ(allocations, before) << page;
        done.set_value();
        audio.join();
        Click("TimeGraphSwitch");
    }
}

TEST_F(ControlsTest, ABarLightsWholeCellsInTheirZonesAndRestsWhileTheyStay) {
    struct CountingBar : YBarMeter {
        using YBarMeter::YBarMeter;
        void Paint(YDrawer& drawer) override { ++paints, YBarMeter::Paint(drawer); }
        int paints = 0;
    };
    YWindow window(nullptr, "Window", "Bar");
    auto& bar = window.Add<CountingBar>("Bar");
    bar.minimal_client_size = {20, 201};
    bar.cell_step = 2;
    const YColor low = YColor::FromRGB(0, 0, 255), high = YColor::FromRGB(255, 0, 0);
    bar.zones = {{0, {}, low}, {0.5, {}, high}};
    window.SetClientControl(&bar);
    Open(window);
    const auto show = [&](std::vector<YBarMeter::Range> ranges) {
        bar.ranges = ranges;
        bar.Update();
        Tick();
    };
    const auto cell = [&](int index) {
        const YColor color = Pixel(At(bar, bar.GetContentRect().BottomLeft() + YPoint{5, -2 * index}));
        return color.g > 5 ? '-' : color.r > 250 ? 'h' : color.b > 250 ? 'l' : '-';
    };
    show({{0, 0.75}, {0.9, 0.9}});
    EXPECT_EQ((std::string{cell(0), cell(49), cell(50), cell(75), cell(76), cell(90), cell(91)}), "llhh-h-");
    const int paints = bar.paints;
    show({{0, 0.751}, {0.9, 0.9}});
    EXPECT_EQ(bar.paints, paints);
    show({{0, 0}, {0, NAN}, {NAN, 1}, {0.6, 0.4}, {1.01, INFINITY}});
    for (int i = 0; i <= 100; ++i) EXPECT_EQ(cell(i), '-') << i;
}

}  // namespace
