#include <gmock/gmock.h>

#include <cmath>

#include "base/streams/xml/xml_item.h"
#include "support/allocations.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphs/graph_test.h"
#include "ui/gui/drawer_using_style.h"

namespace {

using testing::ElementsAre;

// Writes down what it is asked.
class Probe : public YGraph {
public:
    Probe(std::string name, std::vector<std::string>& log) : name_(std::move(name)), log_(log) {}

    void Paint(YGraphEditor&, YDrawer&) override { log_.push_back(name_); }
    bool OnMessage(YGraphEditor&, const YSystemEvent& event) override {
        if (event.kind != YSystemEvent::LeftButtonDown) return false;
        log_.push_back(name_ + " pressed");
        pressed_at = event.position;
        return takes_presses;
    }
    bool SaveState(YXMLItem& state) override { return state.SetAttribute("note", note), true; }
    void LoadState(YXMLItem& state) override { note = state.GetAttribute("note"); }
    void GenerateDoc(YXMLItem& doc) override { YDescribeControl(doc, note, "Shows.", {"Drag it."}); }

    bool takes_presses = false;
    YPoint pressed_at;
    YString note;

private:
    std::string name_;
    std::vector<std::string>& log_;
};

// A handle. It counts what would change it: notches, presses, and releases that open a menu.
class Handle : public YGraph {
public:
    bool OnMessage(YGraphEditor&, const YSystemEvent& event) override {
        const bool acts = event.IsButtonDown() || event.IsDoubleClick() || event.kind == YSystemEvent::RightButtonUp ||
                          event.kind == YSystemEvent::MouseWheel;
        const bool hit = YRect::Around(Mapping().ToPixel(place), 9).Contains(event.position);
        touched += acts && hit;
        return acts && hit;
    }

    YPointF place{0.5, 0.5};
    int touched = 0;
};

class GraphEditor : public GraphTest {
protected:
    void ExpectView(YGraphRange x, YGraphRange y) const {
        EXPECT_NEAR(editor.View().x.min, x.min, 1e-6);
        EXPECT_NEAR(editor.View().x.max, x.max, 1e-6);
        EXPECT_NEAR(editor.View().y.min, y.min, 1e-6);
        EXPECT_NEAR(editor.View().y.max, y.max, 1e-6);
    }

    std::vector<std::string> log;
    Probe a{"a", log}, b{"b", log}, c{"c", log};
};

TEST_F(GraphEditor, TheFirstGraphSetsTheRangesIsAskedFirstAndPaintedLast) {
    b.ranges.x = {3, 4};
    editor.AddGraph(b);
    editor.AddGraph(c);
    editor.AddGraphFirst(a);
    EXPECT_EQ(editor.x_axis.range, (YGraphRange{3, 4}));
    EXPECT_TRUE(a.Mapping().IsValid());
    c.top_layer = b.takes_presses = true;
    Tick();
    EXPECT_THAT(log, ElementsAre("b", "a", "c"));

    MoveTo(InPlot(10, 0));
    log.clear();
    Press();
    EXPECT_THAT(log, ElementsAre("a pressed", "b pressed"));
    EXPECT_EQ(b.pressed_at, editor.Plot().BottomLeft() + (YPoint{10, 0}));
}

TEST_F(GraphEditor, GraphAndEditorMayGoInAnyOrderEvenWithinAMessage) {
    struct Closer : YGraph {
        bool OnMessage(YGraphEditor& editor, const YSystemEvent& event) override {
            if (event.IsButtonDown()) delete &editor;
            return false;
        }
    } closer;
    editor.AddGraph(closer);
    editor.AddGraph(a);
    editor.AddGraph(*std::make_unique<YGraph>());
    EXPECT_EQ(editor.Graphs().size(), 2u);
    Click(InPlot(5, 5));
    EXPECT_EQ(a.Editor(), nullptr);
    EXPECT_THAT(log, testing::Not(testing::Contains("a pressed")));
}

TEST_F(GraphEditor, TheWheelZoomsAroundThePointerAndArrowsScroll) {
    Wheel(InPlot(100, 150), 1);
    ExpectView({0.05, 0.85}, {0.15, 0.95});
    Click(InPlot(5, 5));
    Key(YKey::Right);
    Key(YKey::Down);
    Tick(2);
    ExpectView({0.17, 0.97}, {0.03, 0.83});
    Wheel(InPlot(100, 150), -1);
    ExpectView({0, 1}, {0, 1});
    Click("ZoomerX_ZoomIn");
    Tick();
    ExpectView({0.1, 0.9}, {0, 1});
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(GraphEditor, TheWheelGoesOnWithWhatItHasBegunUntilThePointerMovesOnPurpose) {
    Handle handle;
    editor.AddGraph(handle);
    const YPoint beside = InPlot(215, 100), rim = InPlot(191, 100);
    Wheel(beside, 10);
    Wheel(beside + YPoint{5, 0}, -4);
    for (int drift = 5; drift > -15; --drift) Wheel(beside + YPoint{drift, 0}, -1);
    ExpectView({0, 1}, {0, 1});
    EXPECT_EQ(handle.touched, 0);

    MoveTo(beside);
    Wheel(rim, 1);
    Wheel(rim - YPoint{2, 0}, 1);
    EXPECT_EQ(handle.touched, 2);
    handle.place = {0.1, 0.1};
    Wheel(rim, 1);
    ExpectView({0, 1}, {0, 1});
    Click(rim);
    Wheel(rim, 1);
    EXPECT_EQ(editor.View().x.Span(), 0.8);
}

TEST_F(GraphEditor, ADoubleClickWithAltZoomsAndDoesNothingElse) {
    Handle handle;
    editor.AddGraph(handle);
    Hold(YKeyFlag::Alt);
    DoubleClick(InPlot(200, 100), YKeyFlag::RightButton);
    ExpectView({0.1, 0.9}, {0.1, 0.9});
    Drag(InPlot(200, 100), {2, 2});  // the hand shakes
    Press();
    Release();
    ExpectView({0, 1}, {0, 1});
    EXPECT_EQ(handle.touched, 0);
}

TEST_F(GraphEditor, DraggingWithAltZoomsAndWithCtrlTooItPans) {
    Hold(YKeyFlag::Alt);
    Drag(InPlot(300, 50), {-200, -50});
    ExpectView({0.25, 0.75}, {0.25, 0.5});
    EXPECT_EQ(Cursor(editor), YStdCursor::Cross);
    Drag(InPlot(300, 50), {-200, 0});
    ExpectView({0.25, 0.75}, {0.25, 0.5});

    Hold(YKeyFlag::Alt | YKeyFlag::Ctrl);
    Drag(InPlot(200, 100), {80, 40});
    ExpectView({0.15, 0.65}, {0.3, 0.55});
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(GraphEditor, AZoomRectangleEndsWhereThePlotDoes) {
    Hold(YKeyFlag::Alt);
    Drag(InPlot(200, 100), {500, 300});
    ExpectView({0.5, 1}, {0, 0.5});
}

TEST_F(GraphEditor, ALostCaptureEndsTheZoomRectangle) {
    Hold(YKeyFlag::Alt);
    MoveTo(InPlot(100, 50));
    Press();
    MoveTo(InPlot(200, 150));
    editor.SetEnabled(false);
    editor.SetEnabled(true);
    Release();
    ExpectView({0, 1}, {0, 1});
}

TEST_F(GraphEditor, AHiddenZoomersAxisStaysAndItsRoomGoesToThePlot) {
    editor.show_zoomer_y = false;
    editor.Invalidate();
    EXPECT_GT(editor.Plot().Width(), 401);
    Wheel(InPlot(0, 100), 1);
    ExpectView({0, 0.8}, {0, 1});
}

TEST_F(GraphEditor, ACurveMeetsItsGridLineAndSnapsToIt) {
    const YAxisRendererPercents percents(0, 100, 50);
    editor.x_axis.renderer = editor.y_axis.renderer = &percents;
    editor.x_axis.subdivisions = editor.y_axis.subdivisions = 2;
    editor.RequestPaint();
    Tick();
    const YColor ground = Pixel(InPlot(7, 7));
    std::vector<int> lines;
    for (int up = 1; up < 201; ++up) {
        if (Pixel(InPlot(7, up)) != ground) lines.push_back(up);
    }
    EXPECT_THAT(lines, ElementsAre(50, 100, 150));

    Formula level([](double) { return 0.75; });
    level.color = YColor::FromRGB(255, 0, 0);
    level.drawing_mode = YDrawingMode::ThinLine;
    editor.AddGraph(level);
    Tick();
    EXPECT_EQ(Pixel(InPlot(7, 150)).WithAlpha(255), YColor::FromRGB(254, 0, 0));
    EXPECT_EQ(Pixel(InPlot(7, 151)), ground);

    for (const auto& [from, to] : {std::pair{0.3, 0.25}, {0.375, 0.5}, {-3, 0}, {7, 1}}) {
        EXPECT_EQ(editor.SnapX(from), to);
    }
    EXPECT_NEAR(level.SnapPixelX(editor.Plot().left + 110), editor.Plot().left + 100, 1e-9);
    editor.ZoomerX().SetPageSize(0.05);
    editor.OnZoomChanged();
    Tick();
    EXPECT_EQ(editor.SnapX(0.03), 0.03);
}

TEST_F(GraphEditor, AnEvenlyDividedAxisHasAsManyLabelsAtEveryZoom) {
    int labels = 0;
    editor.x_axis.SetFormatter([&](double) {
        ++labels;
        return YString("0");  // the tests' font doesn't grow
    });
    editor.RequestPaint();
    Tick();
    const int usual = std::exchange(labels, 0);
    Style().zoom_percent = 250;
    YWindows::Get().RecomputeStyleWindows();
    Tick();
    EXPECT_NEAR(labels, usual, 1);  // the margins don't grow
}

TEST_F(GraphEditor, TheLastLabelLeavesRoomForTheOneBefore) {
    const YString label = "10.4 kHz, F#6";
    double last = 0;
    editor.x_axis.SetFormatter([&](double value) {
        if (value < 1) last = std::max(last, value);
        return label;
    });
    editor.RequestPaint();
    Tick();
    EXPECT_LT(last * 400 + 1.5 * Style().GetFont(YStdFont::Small, nullptr, {}).MeasureText(label).width, 400);
}

TEST_F(GraphEditor, TheReadoutFollowsThePointerAndLeavesWithIt) {
    YString shown;
    editor.show_value_readout = true;
    editor.x_axis.range = {0, 40};
    editor.y_axis.SetFormatter(YGraphFormatSignedDecibel);
    EXPECT_EQ(editor.GetValueText({0.25, 3}).UTF8(), "25.0%\n+3.00 dB");
    editor.point_formatter = [&](YPointF at) { return shown = YGraphFormatLoudnessUnits(at.x); };
    editor.RequestPaint();
    Tick();
    const YColor ground = Pixel(InPlot(369, 101));

    MoveTo(InPlot(390, 100));
    Tick();
    EXPECT_EQ(shown.UTF8(), "39.00 LU");
    EXPECT_NE(Pixel(InPlot(369, 101)), ground) << "near the edge the box lies to the left";
    MoveTo(InPlot(900, 100));
    Tick();
    EXPECT_EQ(Pixel(InPlot(369, 101)), ground);
}

TEST_F(GraphEditor, WhatLiesBehindTheReadoutHardlyShows) {
    Formula area([](double) { return 1; });
    area.drawing_mode = YDrawingMode::OpaqueFill;
    editor.AddGraph(area);
    editor.show_value_readout = true;
    MoveTo(InPlot(200, 100));
    const auto beside_text = [&](YColor behind) {
        area.color = behind;
        editor.RequestPaint();
        Tick();
        return Pixel(InPlot(221, 100)).Brightness();
    };
    EXPECT_NEAR(beside_text(kYBlack), beside_text(kYWhite), 80);
}

TEST_F(GraphEditor, AGraphInAnOverlayLooksTheSameAndIsRepaintedAlone) {
    Formula slope([](double x) { return x; });
    editor.AddGraph(slope);
    const YBitmap direct = Picture(window);

    const bool had_gpu = std::exchange(YWindows::GPUEnabled, false);
    slope.use_overlay = true;
    editor.AddGraph(slope);
    YWindows::GPUEnabled = had_gpu;
    EXPECT_EQ(editor.Children().size(), 3u);
    EXPECT_TRUE(std::ranges::equal(Picture(window).Pixels(), direct.Pixels()));
    slope.formula = [](double x) { return x * x; };
    slope.RequestPaint();
    EXPECT_TRUE(IsFullyPainted(window));
    editor.RemoveGraph(slope);
    EXPECT_EQ(editor.Children().size(), 2u);
}

TEST_F(GraphEditor, ItsStateHoldsTheViewAndEachGraphsOwn) {
    for (Probe* graph : {&a, &b}) editor.AddGraph(*graph);
    a.note = "first";
    Wheel(InPlot(0, 0), 1);
    YXMLItem state("state");
    ASSERT_TRUE(editor.SaveState(state));

    Wheel(InPlot(0, 0), -1);
    a.note = b.note = "changed";
    state.RemoveSubItems("graph1");
    editor.LoadState(state);
    ExpectView({0, 0.8}, {0, 0.8});
    EXPECT_EQ(a.note, YString("first"));
    EXPECT_EQ(b.note, YString("changed"));

    for (const auto& item : state.SubItems()) {
        for (const char* name : {"mmax", "pagesize"}) item->SetAttribute(YString::Widen(name), "1e300");
    }
    editor.LoadState(state);
    ExpectView({0, 1}, {0, 1});
}

TEST_F(GraphEditor, ItsHelpHasASectionForEachNamedGraph) {
    a.note = "Curve";
    for (Probe* graph : {&a, &b}) editor.AddGraph(*graph);
    editor.SetHelp("Look.");
    YXMLItem doc;
    editor.GenerateDoc(doc);
    EXPECT_EQ(doc.GetAttribute("info").UTF8(), "Look.<header1>Curve</header1>Shows.<li>Drag it.</li>");
    EXPECT_EQ(doc.SubItems().Count(), 4);
}

TEST_F(GraphEditor, ARepeatedFrameAllocatesNothing) {
    const YAxisRendererFrequencyLog frequencies;
    editor.x_axis.renderer = &frequencies;
    Formula wave([](double x) { return 0.5 + 0.4 * std::sin(90 * x); });
    editor.AddGraph(wave);
    YBitmap picture(editor.GetSize());
    YDrawerToYBitmap software(picture);
    YDrawerUsingStyle<YDrawer> drawer(editor);
    drawer.Attach(software);
    editor.Paint(drawer);
    const int before = allocations;
    editor.Paint(drawer);
    EXPECT_EQ(allocations, before);
}

}  // namespace
