#include <cmath>
#include <random>
#include <set>

#include "base/streams/xml/xml_item.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/graphs/envelope/envelope_editor.h"
#include "ui/graphs/envelope/envelope_test.h"

namespace {

using Shape = YEnvelope::SegmentType;
constexpr double kPixel = 0.006;

TEST_F(EnvelopeTest, APointFollowsThePointerAndWithShiftFinely) {
    Drag(On(0.5, 0.5), {40, -40});
    EXPECT_NEAR(points[1].x, 0.6, 1e-9);
    EXPECT_NEAR(points[1].y, 0.7, 1e-9);
    EXPECT_GT(changes, 0);

    Hold(YKeyFlag::Shift);
    Drag(On(0.6, 0.7), {50, 20});
    EXPECT_NEAR(points[1].x, 0.605, 1e-9);
    EXPECT_NEAR(points[1].y, 0.698, 1e-9);
    Hold(0);

    Drag(On(0, 0), {40, -40});
    EXPECT_EQ(points[0].x, 0);
    EXPECT_NEAR(points[0].y, 0.2, 1e-9);
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(EnvelopeTest, APointGoesOnlyAsFarAsThePointerWhereverItIsHeldAndWhenShiftIsLetGo) {
    const auto place = [&] { return On(points[1].x, points[1].y); };
    const YPoint start = place();
    MoveTo(start + YPoint{4, -4});
    Press();
    MoveBy({30, -20});
    EXPECT_EQ(place() - start, (YPoint{30, -20}));
    Hold(YKeyFlag::Shift);
    MoveBy({40, -40});
    Hold(0);
    const YPoint before = place();
    MoveBy({-10, 10});
    EXPECT_EQ(place() - before, (YPoint{-10, 10}));
    MoveBy({1000, 1000});
    MoveBy({-1000, -1000});
    EXPECT_EQ(place() - before, (YPoint{-10, 10}));
    Release();

    const YPoint free = On(0.8, 0.9);
    Click(free);
    Press();  // a double click makes a point
    MoveBy({-20, 20});
    ASSERT_EQ(points.size(), 4u);
    EXPECT_EQ(On(points[2].x, points[2].y) - free, (YPoint{-20, 20}));
    MoveBy({0, 1000});
    Hold(YKeyFlag::Shift);  // fine steps begin where the point has stopped
    MoveBy({0, -500});
    EXPECT_GT(points[2].y, 0.04);
}

TEST_F(EnvelopeTest, ADoubleClickAddsRemovesAndStraightens) {
    points[1].type = Shape::Quadratic;
    envelope.SnapToGridX = 1;
    DoubleClick(On(0.74, 0.9));
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(points[2].x, 0.75, 1e-9);
    EXPECT_EQ(points[2].type, Shape::Quadratic);

    DoubleClick(On(0.75, 0.9));
    DoubleClick(On(1, 0));
    EXPECT_EQ(points.size(), 3u);

    points[0].c = 0.5;
    points[1].SmoothX1 = points[1].SmoothX2 = 0.4;
    DoubleClick(On(0.58, 0.5));
    DoubleClick(On(0.25, envelope.GetValueAt(0.25)));
    EXPECT_EQ(points[0].c, 0);
    EXPECT_EQ(points[1].SmoothX1, 0);

    graph.min_point_count = graph.max_point_count = 3;
    DoubleClick(On(0.2, 0.9));
    DoubleClick(On(0.5, 0.5));
    EXPECT_EQ(points.size(), 3u);
}

TEST_F(EnvelopeTest, ADoubleClickThatTremblesOnALineAddsAPointAndMovesNoOther) {
    const std::vector<Point> before = points;
    MoveTo(On(0.9, 0.1));
    Press();
    MoveBy({0, -3});
    Release();
    Press();
    Release();
    ASSERT_EQ(points.size(), 4u);
    points.erase(points.begin() + 2);
    EXPECT_EQ(points, before);
}

TEST_F(EnvelopeTest, EachAxisSnapsToItsGridByItsOwnSwitch) {
    for (const auto& [snaps_x, snaps_y] : {std::pair{0, 0}, {1, 0}, {0, 1}}) {
        envelope.SnapToGridX = snaps_x;
        envelope.SnapToGridY = snaps_y;
        points[1] = {.x = 0.5, .y = 0.5};
        Drag(On(0.5, 0.5), {98, -48});
        EXPECT_NEAR(points[1].x, snaps_x ? 0.75 : 0.745, 1e-9);
        EXPECT_NEAR(points[1].y, snaps_y ? 0.75 : 0.74, 1e-9);
    }
}

TEST_F(EnvelopeTest, HandlesRodsAndSegmentsAreDragged) {
    Drag(On(0.25, 0.25), {0, 40});
    EXPECT_NEAR(points[0].c, 0.2, 1e-9);
    EXPECT_LT(envelope.GetValueAt(0.25), 0.25);  // the way that the pointer went

    Drag(On(0.5, 0.5) + YPoint{7, 0}, {43, 0});
    EXPECT_NEAR(points[1].SmoothX2, 0.5, 1e-9);
    EXPECT_EQ(points[1].SmoothX1, points[1].SmoothX2);
    Wheel(On(0.5, 0.5), -10);
    EXPECT_NEAR(points[1].SmoothX1, 0, 1e-9);

    Drag(On(0.9, 0.1), {0, -40});
    EXPECT_NEAR(points[1].y, 0.7, kPixel);
    EXPECT_NEAR(points[2].y, 0.2, kPixel);

    const double before = points[2].y;
    MoveTo(On(0.9, envelope.GetValueAt(0.9)));
    Press();
    Hold(YKeyFlag::Ctrl);
    MoveBy({0, -50});
    EXPECT_NEAR(points[2].y, before + 0.005, 1e-9);
}

TEST_F(EnvelopeTest, ADraggedSegmentComesBackFromBeyondTheGraphAndStaysPutBesideItself) {
    const std::vector<Point> before = points;
    MoveTo(On(0.9, 0.1));
    Press();
    MoveBy({0, -1000});
    EXPECT_EQ(points[1].y, 1);
    MoveBy({0, 1000});
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(points[i].y, before[i].y, 1e-9);

    MoveBy({-250, 0});  // beyond its other end
    const double there = points[1].y;
    for (int i = 0; i < 20; ++i) MoveBy({-1, 0});
    EXPECT_NEAR(points[1].y, there, 1e-9);
}

TEST_F(EnvelopeTest, EscapeTakesAnyGestureBack) {
    const struct {
        YPoint start;
        YKeyFlags keys = 0, button = YKeyFlag::LeftButton;
    } gestures[] = {
        {On(0.5, 0.5)},                                         // a point
        {On(0.5, 0.5) + YPoint{7, 0}},                          // its smoothing
        {On(0.25, 0.25)},                                       // a curvature
        {On(0.9, 0.1)},                                         // a line
        {On(0.4, 0.9), YKeyFlag::Ctrl},                         // a stroke
        {On(0.4, 0.9), 0, YKeyFlag::MiddleButton},              // the same
        {On(0.4, 0.9), YKeyFlag::Ctrl, YKeyFlag::RightButton},  // erasing
    };
    const std::vector<Point> before = points;
    for (const auto& [start, keys, button] : gestures) {
        Wait(1000);
        MoveTo(start);
        Hold(keys);
        Press(button);
        MoveBy({60, -30});
        EXPECT_NE(points, before) << start.x;
        Key(YKey::Escape, keys);
        MoveBy({60, -30});
        Release(button);
        Hold(0);
        Tick();
        EXPECT_EQ(points, before) << start.x;
    }
}

TEST_F(EnvelopeTest, ASmoothingCanBeGrabbedBesideItsPointAtEveryZoom) {
    for (const int zoom : {80, 100, 140, 200, 250}) {
        Style().zoom_percent = zoom;
        points[1].SmoothX1 = points[1].SmoothX2 = 0;
        Drag(On(0.5, 0.5) + YPoint{std::max(7 * zoom / 100, 7), 0}, {40, 0});
        EXPECT_GT(points[1].SmoothX2, 0) << zoom;
        EXPECT_EQ(points[1].x, 0.5) << zoom;
    }
    Drag(On(0.9, 0.1) - YPoint{0, 4}, {0, -20});  // beside the line, in the largest zoom
    EXPECT_GT(points[2].y, 0);
}

TEST_F(EnvelopeTest, TheReadoutTellsOfWhatIsDraggedAndALostCaptureEndsTheDrag) {
    std::set<double> told;
    graph.readout = [&](const Point& point) {
        told.insert(point.x);
        return YString("here");
    };
    MoveTo(On(0.9, 0.1));
    Press();
    Tick();
    EXPECT_EQ(told, (std::set{0.5, 1.0}));

    editor.SetEnabled(false);
    editor.SetEnabled(true);
    MoveBy({0, -50});
    EXPECT_FALSE(graph.IsDragging());
    EXPECT_EQ(points[2].y, 0);
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(EnvelopeTest, AHandleThatWasZoomedOutOfThePlotIsNeitherSeenNorTouched) {
    for (const double place : {0.25, 0.5}) {  // of the first curve's handle and of the middle point
        editor.ZoomerX().SetRange(0, 1, place + 0.005, 0.4);
        editor.OnZoomChanged();
        Drag(On(place, place), {40, -40});
        EXPECT_EQ(points[0].c, 0);
        EXPECT_EQ(points[1].x, 0.5);
    }
    editor.ZoomerX().SetRange(0, 1, 0, 1);
    editor.ZoomerY().SetRange(0, 1, 0.508, 0.4);  // the middle point lies 4 pixels above the upper edge
    editor.OnZoomChanged();
    const YPoint above = On(0.5, 0.5) - At(window, {0, 0});
    const YColor seen = Picture(editor).Pixel(above);
    points[1].x = 0.9;
    editor.Invalidate();
    EXPECT_EQ(Picture(editor).Pixel(above), seen);
}

TEST_F(EnvelopeTest, AFreeHandleBetweenEqualHeightsKeepsItsCurvature) {
    points[0] = {.y = 0.5, .type = Shape::Bezier};
    Drag(On(0.25, 0.5), {50, 0});
    EXPECT_NEAR(points[0].cx, 0.5, 1e-9);
    EXPECT_EQ(points[0].c, 0);
}

TEST_F(EnvelopeTest, APointBelowTheRangePushesNoOtherOfItsSelection) {
    points[0].y = -0.8;  // the analyzer showed more levels when it was drawn
    for (Point& point : points) point.Set(Point::kSelected, true);
    const double before = points[1].y;
    Drag(On(points[1].x, before), {0, -20});
    EXPECT_NEAR(points[1].y, before + 0.1, 1e-9);
}

TEST_F(EnvelopeTest, ASelectionMovesTogetherAndIsDeletedButForTheEnds) {
    points.insert(points.begin() + 2, {.x = 0.7, .y = 0.6});
    Drag(On(0.4, 0.9), {160, 100});
    EXPECT_EQ(graph.GetSelection(), (std::vector{1, 2}));
    Drag(On(0.5, 0.5), {-40, 20});
    EXPECT_NEAR(points[2].x, 0.6, 1e-9);
    EXPECT_NEAR(points[2].y, 0.5, 1e-9);

    const auto heights = [&] { return std::pair(points[1].y, points[2].y); };
    const auto before = heights();
    MoveTo(On(points[1].x, points[1].y));
    Press();
    MoveBy({0, -1000});
    EXPECT_EQ(points[2].y, 1);
    MoveBy({0, 1000});
    Release();
    EXPECT_NEAR(heights().first, before.first, 1e-9);
    EXPECT_NEAR(heights().second, before.second, 1e-9);

    Click(On(0.1, 0.9));  // selects nothing
    Hold(YKeyFlag::Ctrl);
    KeyDown('A');
    Hold(0);  // some let go of it first
    KeyUp('A');
    EXPECT_TRUE(window.ProcessMessage({.kind = YSystemEvent::KeyDown, .key_code = YKey::Delete}))
        << "or the host deletes something, too";
    EXPECT_EQ(points.size(), 2u);
}

TEST_F(EnvelopeTest, WhatIsDraggedStopsAtItsNeighboursAndLeavesThemWhereTheyAre) {
    const auto drag = [&](int way, bool both) {
        points = {points.front(), {.x = 0.25, .y = 0.25}, {.x = 0.5, .y = 0.5}, {.x = 0.6, .y = 0.5}, points.back()};
        if (both) Drag(On(0.4, 0.9), {120, 120});
        Drag(On(0.5, 0.5), {way, 0});
        std::vector<long> places;  // in hundredths
        for (const Point& point : points) places.push_back(std::lround(100 * point.x));
        return places;
    };
    EXPECT_EQ(drag(-400, false), (std::vector<long>{0, 25, 25, 60, 100}));
    EXPECT_EQ(drag(400, false), (std::vector<long>{0, 25, 60, 60, 100}));
    EXPECT_EQ(drag(-400, true), (std::vector<long>{0, 25, 25, 35, 100}));
    EXPECT_EQ(drag(400, true), (std::vector<long>{0, 25, 90, 100, 100}));
}

TEST_F(EnvelopeTest, ALockedPointIsNotGrabbed) {
    MoveTo(On(0.5, 0.5));
    EXPECT_EQ(Cursor(editor), YStdCursor::Move);
    points[1].flags |= Point::kLocked;
    Drag(On(0.5, 0.5), {40, -40});
    DoubleClick(On(0.9, 0.9));
    EXPECT_EQ(points[1].x, 0.5);
    EXPECT_EQ(points[1].y, 0.5);
}

TEST_F(EnvelopeTest, AStraightStrokeLeavesOnlyItsEndsAndCtrlRightErases) {
    Drag(On(0.2, 0.8), {240, 0}, YKeyFlag::MiddleButton);
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(envelope.GetValueAt(0.5), 0.8, 1e-9);

    envelope.DrawingMode = 1;
    Drag(On(0.9, 0.3), {44, 0});
    EXPECT_NEAR(points.back().y, 0.3, 1e-9);

    Hold(YKeyFlag::Ctrl);
    Drag(On(0.01, 0.5), {396, 0}, YKeyFlag::RightButton);
    EXPECT_EQ(points.size(), 2u);

    MoveTo(On(0.2, 0.5));
    Press(), Release();
    Press();  // of the next stroke, as soon as a double click
    MoveBy({100, 0});
    Release();
    EXPECT_EQ(points.size(), 4u);

    Press(YKeyFlag::RightButton);
    Hold(0);
    Release(YKeyFlag::RightButton);  // opens no menu
    Tick();
}

TEST_F(EnvelopeTest, WithoutNotificationsAGestureIsToldOnce) {
    graph.notify_on_change = false;
    MoveTo(On(0.5, 0.5));
    Press();
    for (int i = 0; i < 3; ++i) {
        MoveBy({5, 5});
        Tick();
    }
    EXPECT_EQ(changes, 0);
    Release();
    Tick();
    EXPECT_EQ(changes, 1);
}

TEST_F(EnvelopeTest, RandomInputAndLoadsLeaveASoundEnvelope) {
    std::mt19937 random(7);
    const auto below = [&](int end) { return static_cast<int>(random() % end); };
    const YKeyFlags modifiers[] = {0, 0, 0, YKeyFlag::Shift, YKeyFlag::Ctrl};
    YXMLItem preset;
    YPoint pointer;
    for (int step = 0; step < 100'000; ++step) {
        pointer =
            below(3) == 0 && !points.empty()
                ? [&](const Point& p) { return graph.Mapping().ToPixel({p.x, p.y}); }(points[below(points.size())])
            : below(4) ? pointer + YPoint{below(21) - 10, below(21) - 10}
                       : YPoint{below(560) - 30, below(300) - 30};
        YSystemEvent event{.kind = below(2) ? YSystemEvent::MouseMove : YSystemEvent::Kind(below(15)),
                           .position = pointer,
                           .key_flags = modifiers[below(5)],
                           .key_code = below(8) ? 'A' : int{YKey::Delete},
                           .wheel_delta = below(600) - 300};
        if (event.kind == YSystemEvent::RightButtonUp) event.key_flags = YKeyFlag::Ctrl;  // no menu
        editor.mouse = {true, below(4) == 0, below(8) == 0, below(16) == 0};
        graph.OnMessage(editor, event);

        if (below(20) == 0 && !points.empty()) points[below(points.size())].type = Shape{below(12)};
        if (below(500) == 0) envelope.SnapToGridX = envelope.SnapToGridY = below(3) == 0;
        if (below(700) == 0) {
            below(2) && preset.HasAttribute("minx") ? graph.LoadPreset(preset) : graph.SavePreset(preset);
        }
        if (below(1000) == 0) Tick();
        ASSERT_TRUE(std::ranges::is_sorted(points, {}, &Point::x)) << step;
        ASSERT_TRUE(std::ranges::all_of(points, [](const Point& p) {
            const auto is_share = [](double value) { return value >= 0 && value <= 1; };
            return std::ranges::all_of(std::array{p.x, p.y, p.SmoothX1, p.SmoothX2, std::abs(p.c), std::abs(p.cx)},
                                       is_share);
        })) << step;
    }
    editor.mouse = {};
}

TEST_F(EnvelopeTest, ABorrowedEnvelopeIsNoPartOfAnyWindowsState) {
    YXMLItem state;
    EXPECT_FALSE(graph.SaveState(state));
    graph.SavePreset(state);
    points[1].y = 0.25;
    graph.LoadState(state);
    EXPECT_EQ(points[1].y, 0.25);
}

TEST_F(ControlsTest, TheEnvelopeWindowCancelsAndKeepsNoCurveInItsState) {
    YEnvelope envelope;
    envelope.AddBoundaryPoints(0, 1);
    const YEnvelope before = envelope;
    for (const char* way_out : {"cancelbutton", "Escape", "okbutton"}) {
        const bool keep = std::string_view(way_out) == "okbutton", escape = std::string_view(way_out) == "Escape";
        YEnvelopeEditor window("Shape", "Shape", envelope);
        Then([&] {
            DoubleClick(At(window.GraphEditor(), window.Graph().Mapping().ToPixel({0.3, 0.8})));
            EXPECT_EQ(envelope.points.size(), 3u);
            escape ? Key(YKey::Escape) : Click(YString::Widen(way_out));
        });
        EXPECT_EQ(window.ShowModal(nullptr), keep ? YModalValue::Ok : YModalValue::Cancel);
        EXPECT_EQ(envelope == before, !keep);
    }
    YEnvelope other = before;
    YEnvelopeEditor window("Shape", "Shape", other);
    Open(window);
    EXPECT_EQ(other, before);
}

TEST_F(EnvelopeTest, TheCurveGoesOnBehindItsLastPoint) {
    points = {{.y = 0.43}};
    graph.RequestPaint();
    Tick();
    EXPECT_NE(Pixel(InPlot(353, 86)), Pixel(InPlot(353, 83)));
}

}  // namespace
