#include <future>
#include <thread>

#include "editor/product/editor_test.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/controls/values/control_value.h"

namespace {

using YAudioFilters::FilterType;
using Names = std::set<std::string>;

class BandEditor : public ProductEditorTest {
protected:
    std::string Text(const YString& id) { return Find<YControlValue>(id).GetContent().GetText().UTF8(); }
    void UnfoldBands() {
        Find("eq").SetCollapsed(false);
        Tick();
    }
};

TEST_F(BandEditor, ADraggedBandIsHeardAndTheHostHearsOfNothingElse) {
    Screenshot("open");
    MoveTo(Handle(6));
    Press();
    MoveTo(Place(1000, 12));
    Tick();
    Screenshot("drag");
    Release();
    EXPECT_NEAR(HeardDb(1000), 12, 0.15);
    EXPECT_EQ(automated, (Names{"Frequency 6", "Gain 6"}));
    EXPECT_TRUE(IsFullyPainted(*window));
    Screenshot("tone");
}

TEST_F(BandEditor, ShiftHoldsTheFrequencyOfADraggedBandAltItsGainAndCtrlMovesItFinely) {
    const BandPoint start = Band(6);
    const auto drag = [&](YKeyFlags key) {
        effect.Equalizer().EditBand(5, [&](BandPoint& band) { band = start; });
        Wait(1000);  // or the press would be a double click
        MoveTo(Handle(6));
        Press();
        Hold(key);
        MoveBy({40, -40});
        Release();
        Hold(0);
        return std::pair(Band(6).X - start.X, Band(6).Y - start.Y);
    };
    const auto [way_x, way_y] = drag(0);
    EXPECT_GT(way_x, 0.1);
    EXPECT_GT(way_y, 1);
    EXPECT_EQ(drag(YKeyFlag::Shift), std::pair(0.0, way_y));
    EXPECT_EQ(drag(YKeyFlag::Alt), std::pair(way_x, 0.0));
    const auto [fine_x, fine_y] = drag(YKeyFlag::Ctrl);
    EXPECT_TRUE(fine_x > 0 && fine_x < way_x / 2 && fine_y > 0 && fine_y < way_y / 2);
}

TEST_F(BandEditor, ABandGoesOnlyAsFarAsThePointerWhereverItIsHeldAndWhicheverKeyIsLetGo) {
    const YPoint start = Handle(6);
    MoveTo(start + YPoint{6, -6});
    Press();
    MoveBy({0, -20});
    EXPECT_EQ(automated, Names{"Gain 6"});
    MoveBy({30, 0});
    EXPECT_EQ(Handle(6) - start, (YPoint{30, -20}));
    for (const YKeyFlags key : {YKeyFlag::Ctrl, YKeyFlag::Shift, YKeyFlag::Alt}) {
        Hold(key);
        MoveBy({40, -40});
        Hold(0);
        const YPoint before = Handle(6);
        MoveBy({-10, 10});
        EXPECT_EQ(Handle(6) - before, (YPoint{-10, 10})) << int{key};
    }
    const YPoint before = Handle(6);
    MoveBy({1000, 1000});
    EXPECT_EQ(Handle(6), Place(20000, -24));
    MoveBy({-1000, -1000});
    EXPECT_EQ(Handle(6), before);
}

TEST_F(BandEditor, TheWheelOverABandWidensIt) {
    const double q = Band(6).q;
    Wheel(Handle(6), 2);
    EXPECT_GT(Band(6).q, q);
    Wheel(Handle(6), -4);
    EXPECT_LT(Band(6).q, q);
}

TEST_F(BandEditor, ABandIsAsWideAsItsBarIsDraggedWithMouseAndPen) {
    for (const bool with_pen : {false, true}) {
        pen = with_pen;
        for (const int side : {-1, 1}) {
            const double q = Band(6).q;
            Drag(Handle(6) + YPoint{20 * side, 0}, {-20 * side, 0});
            EXPECT_NEAR(Band(6).q, q - 0.1, 1e-9) << pen << side;
        }
    }
}

TEST_F(BandEditor, ASecondNarrowCutIsMadeBesideTheFirst) {
    Drag(Handle(6), {0, 60});
    Drag(Handle(6) + YPoint{20, 0}, {-200, 0});
    const BandPoint narrow = Band(6);
    EXPECT_EQ(narrow.q, 0);
    DoubleClick(Handle(6) + YPoint{25, 0});
    EXPECT_EQ(Band(6), narrow);
    EXPECT_TRUE(Band(7).Enabled);
    Drag(Handle(6) + YPoint{15, 0}, {20, 0});
    EXPECT_NEAR(Band(6).q, 0.1, 1e-9);
}

TEST_F(BandEditor, EscapeTakesADragBackAndADoubleClickWhatItsFirstPressHasMoved) {
    const BandPoint before = Band(6);
    for (const int beside : {0, 20}) {
        Wait(1000);
        MoveTo(Handle(6) + YPoint{beside, 0});
        Press();
        MoveBy({-30, -20});
        EXPECT_NE(Band(6), before);
        Key(YKey::Escape);
        MoveBy({-30, -20});
        EXPECT_EQ(Band(6), before);
        Release();
    }
    Wait(1000);
    MoveTo(Handle(6));
    Press();
    MoveBy({1, 1});
    Release();
    Press();
    Release();
    EXPECT_FALSE(Band(6).Enabled);
    EXPECT_EQ(std::pair(Band(6).X, Band(6).Y), std::pair(before.X, before.Y));
}

TEST_F(BandEditor, ADoubleClickSwitchesABandOrMakesOne) {
    DoubleClick(Handle(6));
    EXPECT_FALSE(Band(6).Enabled);
    DoubleClick(Place(20, 12) - YPoint{5, 0});  // in the margin
    EXPECT_TRUE(Band(1).Enabled);
    EXPECT_EQ(Band(1).type, FilterType::Peak);
    EXPECT_EQ(Band(1).X, BandPoint::kMinX);
    EXPECT_NEAR(Band(1).Y, 12, 0.2);
}

TEST_F(BandEditor, ABandThatWasZoomedOutOfThePlotIsNeitherSeenNorTouchedAndOneOnItsEdgeIsWhole) {
    Viewer().ZoomerX().SetRange(0, 1, 0.25, 0.5);
    Viewer().ZoomerY().SetRange(0, 1, 0.25, 0.5);
    Viewer().OnZoomChanged();
    const YRect plot = Viewer().Plot();
    const auto put = [&](YPoint pixel) {
        YGraphMapping mapping;
        mapping.Update(kYEqualizerRanges, Viewer().View(), plot);
        const YPointF place = mapping.ToValue(pixel);
        // One that is switched off leaves the curve as it is.
        effect.Equalizer().EditBand(5,
                                    [&](BandPoint& band) { band.X = place.x, band.Y = place.y, band.Enabled = false; });
        Tick();
        return Picture(Viewer());
    };
    constexpr int kRadius = 7, kFarAway = 400;
    const YPoint middle = plot.Center();
    const std::pair<YPoint, YPoint> sides[] = {{{plot.left, middle.y}, {-1, 0}},
                                               {{plot.right, middle.y}, {1, 0}},
                                               {{middle.x, plot.top}, {0, -1}},
                                               {{middle.x, plot.bottom}, {0, 1}}};
    for (const auto& [edge, outwards] : sides) {
        const auto beyond = [&, edge = edge, outwards = outwards](int by) {
            return edge + YPoint{by * outwards.x, by * outwards.y};
        };
        const YBitmap without = put(beyond(kFarAway));
        EXPECT_TRUE(std::ranges::equal(put(beyond(3)).Pixels(), without.Pixels())) << edge.x << ", " << edge.y;
        const BandPoint before = Band(6);
        Wait(1000);
        Drag(At(Viewer(), edge), {-5 * outwards.x, -5 * outwards.y});
        EXPECT_EQ(Band(6), before);

        const YPoint rim = Viewer().GetWindowOrigin() + beyond(kRadius);
        EXPECT_NE(put(edge).Pixel(rim), without.Pixel(rim)) << edge.x << ", " << edge.y;
        Wait(1000);
        Drag(At(Viewer(), edge), {-5 * outwards.x, -5 * outwards.y});
        EXPECT_NE(Band(6), before);
    }
}

TEST_F(BandEditor, ABandThatIsDraggedOutOfTheZoomedPlotComesBackWithThePointer) {
    Viewer().ZoomerX().SetRange(0, 1, 0.25, 0.5);
    Viewer().OnZoomChanged();
    const YPoint start = Handle(6);
    MoveTo(start);
    Press();
    MoveTo(At(Viewer(), Viewer().Plot().BottomRight() + YPoint{20, 0}));
    Tick();
    EXPECT_TRUE(IsFullyPainted(*window));
    const YPoint back = start + YPoint{10, 0};
    MoveTo(back);
    Release();
    EXPECT_EQ(Handle(6), back);
}

TEST_F(BandEditor, TheCurveLiesWhereTheSoundIs) {
    plugin.SetParameter(0, 0.5, false);  // Dry/wet
    effect.Equalizer().EditBand(5, [](BandPoint& band) { band.Y = 20; });
    const double heard = HeardDb(500);
    Play(std::vector<float>(3 * kRate));
    const YPoint expected = Place(500, heard);
    const auto brightness = [&](int dy) { return Pixel(expected + YPoint{0, dy}).Brightness(); };
    EXPECT_GT(std::max({brightness(-1), brightness(0), brightness(1)}), std::max(brightness(-4), brightness(4)) + 30);

    plugin.SetParameter(0, 0, false);
    Tick();
    EXPECT_NEAR(effect.Equalizer().ResponseDb(500), 0, 0.01) << "also while the host stands still";
}

TEST_F(BandEditor, AtALowRateFrequenciesAreTrueAndTheCurveEndsAtHalfOfIt) {
    plugin.HostSetup().sample_rate = kRate / 2;
    plugin.InitProcessing();
    Play(Tone(10000));
    const auto is_green = [&](YPoint point) { return Pixel(point).g > Pixel(point).b + 12; };
    EXPECT_TRUE(is_green(Place(5000, 15)) && !is_green(Place(8500, 15)));
    const auto has_curve = [&](double frequency) {
        const auto brightness = [&](int dy) { return Pixel(Place(frequency, 0) + YPoint{0, dy}).Brightness(); };
        return std::max({brightness(-1), brightness(0), brightness(1)}) > 128;
    };
    EXPECT_TRUE(has_curve(8500));
    EXPECT_FALSE(has_curve(16000));
}

TEST_F(BandEditor, ADragLeavesWhatTheHostSetsMeanwhile) {
    MoveTo(Handle(6));
    Press();
    plugin.SetParameter(10 + 5 * 7 + 3, 0.25, false);  // Q 6
    const double q = Band(6).q;
    MoveBy({0, -30});
    Release();
    EXPECT_GT(Band(6).Y, 1);
    EXPECT_EQ(Band(6).q, q);
    EXPECT_FALSE(automated.contains("Q 6"));
}

TEST_F(BandEditor, RowsAndWindowFollowTheHostWithoutAnEcho) {
    UnfoldBands();
    Screenshot("bands");
    Click(Handle(6), YKeyFlag::RightButton);
    plugin.SetParameter(10 + 5 * 7 + 2, 0.75, false);
    Tick(2);
    EXPECT_EQ(Text("gain6"), "+12.00 dB");
    EXPECT_EQ(Text("EqBandSettings_Gain"), "+12.00 dB");
    EXPECT_EQ(automated, Names{});
}

TEST_F(BandEditor, AFrequencyIsTypedInHertzOrKilohertz) {
    Click(Handle(6), YKeyFlag::RightButton);
    const auto shown_after = [&](const YString& id, const YString& typed) {
        Find<YControlValue>(id).EditValueText();
        Tick();
        Type(typed);
        Key(YKey::Return);
        Tick();
        return Text(id);
    };
    const std::pair<const char*, const char*> rows[] = {
        {"1k", "1000 Hz"}, {"2.5 kHz", "2500 Hz"}, {"440", "440 Hz"}, {"3,2K", "3200 Hz"}, {"11.7 kHz", "11.7 kHz"},
    };
    for (const auto& [typed, shown] : rows) {
        EXPECT_EQ(shown_after("EqBandSettings_freq", YString::FromUTF8(typed)), shown) << typed;
    }
    EXPECT_EQ(shown_after("EqBandSettings_Gain", "1k"), "+1.00 dB");
}

TEST_F(BandEditor, ARowIsLiveOnlyWhileItsBandIsOn) {
    UnfoldBands();
    EXPECT_FALSE(Find("gain2").IsEnabled());
    Click("enable2");
    Drag(At("gain2"), {0, -30});
    Tick();
    EXPECT_GT(Band(2).Y, 0);
    EXPECT_EQ(automated, (Names{"Enable 2", "Gain 2"}));
}

TEST_F(BandEditor, TheWindowSetsTypeAndOrder) {
    for (const YEditorMode mode : {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons}) {
        YWindows::EditorMode = mode;
        const auto before = Save();
        Click(Handle(6), YKeyFlag::RightButton);
        EXPECT_TRUE(Look("EqBandSettings"));
        Screenshot("band_window" + std::to_string(static_cast<int>(mode)));
        Key(YKey::Escape);
        EXPECT_EQ(Look("EqBandSettings"), nullptr);
        EXPECT_EQ(Save(), before);
    }
    Click(Handle(6), YKeyFlag::RightButton);
    EXPECT_FALSE(Find("Order").IsEnabled());
    Click("HighPass");
    EXPECT_FALSE(Find("EqBandSettings_Gain").IsEnabled());
    Find<YControlValue>("Order").StepItem(1);
    Tick(2);
    const int slope = kLinearPhaseEdition ? 48 : 24;
    EXPECT_EQ(Text("Order"), std::to_string(slope) + " dB/oct");
    EXPECT_NEAR(effect.Equalizer().ResponseDb(100) - effect.Equalizer().ResponseDb(50), slope, 0.2);

    Click("Notch");
    EXPECT_TRUE(Find("Order").IsEnabled()) << "a notch has as many sections";
    DoubleClick(At("Notch"));
    Tick(2);
    EXPECT_EQ(Band(6).type, FilterType::Notch);
    EXPECT_EQ(Look("EqBandSettings"), nullptr);
}

TEST_F(BandEditor, ListeningLastsAsLongAsThePress) {
    const auto listen = [&] {
        Wait(1000);
        Hold(YKeyFlag::Shift);
        MoveTo(Place(5000, -20));
        Press();
        Hold(0);
        EXPECT_LT(effect.Equalizer().ResponseDb(100), -30);
        EXPECT_NEAR(effect.Equalizer().ResponseDb(5000), 0, 0.5);
    };
    listen();
    Release();
    EXPECT_NEAR(effect.Equalizer().ResponseDb(100), 0, 0.01);
    listen();
    window->Hide();
    EXPECT_NEAR(effect.Equalizer().ResponseDb(100), 0, 0.01);
}

TEST_F(BandEditor, AQuickSecondPressWithShiftListensAgainAndPlacesNoBand) {
    const auto before = Save();
    Hold(YKeyFlag::Shift);
    Click(Place(5000, 20));
    Press();
    EXPECT_LT(effect.Equalizer().ResponseDb(20), -1);
    Release();
    EXPECT_EQ(Save(), before);
}

TEST_F(BandEditor, WithAutoListenADraggedBandIsHeardAlone) {
    Click("AutoListen");
    MoveTo(Handle(6));
    Press();
    EXPECT_LT(effect.Equalizer().ResponseDb(20), -20);
    CloseEditor();
    EXPECT_NEAR(effect.Equalizer().ResponseDb(20), 0, 0.01);
}

TEST_F(BandEditor, ALoadEndsADrag) {
    const auto project = Save();
    MoveTo(Handle(6));
    Press();
    MoveBy({0, -30});
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    MoveBy({0, -30});  // before the editor has heard of it
    Tick();
    MoveBy({0, -30});
    Release();
    EXPECT_EQ(Band(6).Y, 0);
}

TEST_F(BandEditor, APaintNeedsNoLockOfThePlugIn) {
    Play(Tone(1000));
    std::promise<void> locked, painted;
    const std::jthread loading([&] {
        const YAudioPlugin::ConfigurationGuard guard(plugin);
        locked.set_value();
        EXPECT_EQ(painted.get_future().wait_for(std::chrono::seconds(30)), std::future_status::ready);
    });
    locked.get_future().wait();
    Viewer().Repaint();
    Tick();
    painted.set_value();
}

}  // namespace
