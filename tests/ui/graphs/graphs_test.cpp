#include <gmock/gmock.h>

#include <cfloat>
#include <cmath>

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/xml/storable.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphs/audio_image_graph.h"
#include "ui/graphs/enabled_point.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_test.h"
#include "ui/graphs/line_graph.h"
#include "ui/graphs/steps/bar_graph.h"
#include "ui/gui/drawer_using_style.h"

namespace {

using testing::ElementsAre;

constexpr YColor kRed = YColor::FromRGB(255, 0, 0);

class Graphs : public GraphTest {
protected:
    bool IsRed(int right, int up) const {
        const YColor pixel = Pixel(InPlot(right, up));
        return pixel.r > pixel.g + 40;
    }
};

TEST(GraphMapping, StopsFarPixelsAndKeepsItsLastSoundNumbers) {
    YGraphMapping mapping;
    mapping.Update({{0, 10}, {-1, 1}}, {{0.5, 1}, {0, 1}}, {10, 0, 110, 50});
    EXPECT_EQ(mapping.ToPixel({7.53, 1}), (YPoint{61, 0}));
    EXPECT_EQ(mapping.ToPixelTruncated({7.53, -1}), (YPoint{60, 50}));
    EXPECT_EQ(mapping.ToValue({110, 25}), (YPointF{10, 0}));
    EXPECT_EQ(mapping.ToPixel({1e300, INFINITY}), (YPoint{16383, -16383}));

    for (const YGraphRange range : {YGraphRange{2, 2}, {0, NAN}, {0, INFINITY}, {-DBL_MAX, DBL_MAX}}) {
        mapping.Update({{}, range}, {}, {0, 0, 9, 9});
        EXPECT_FALSE(mapping.IsValid());
    }
    mapping.Update({}, {}, {0, 0, 0, 9});
    EXPECT_FALSE(mapping.IsValid());
    EXPECT_EQ(mapping.ToValue({110, 25}), (YPointF{10, 0}));
}

TEST_F(Graphs, AFunctionIsFilledToItsBaselineOrShownAsBars) {
    Formula step([](double x) { return x < 5 ? 99 : -12; }, {{0, 10}, {-24, 24}});
    step.color = kRed;
    editor.AddGraph(step);
    Tick();
    EXPECT_TRUE(IsRed(50, 200) && IsRed(50, 100) && IsRed(300, 50) && IsRed(300, 99));
    EXPECT_FALSE(IsRed(50, 99) || IsRed(300, 49) || IsRed(300, 101));

    step.bar_count = 4;
    step.RequestPaint();
    Tick();
    EXPECT_TRUE(IsRed(100, 150) && IsRed(102, 150) && IsRed(350, 70));
    EXPECT_FALSE(IsRed(101, 150) || IsRed(350, 150));
}

TEST_F(Graphs, CurvesAreSolidOnAGraphicsCard) {
    struct Recorder : YDrawerToYBitmap {
        using YDrawerToYBitmap::YDrawerToYBitmap;
        void PolyLineF(std::span<const YPointF>, YLineStyle style, YPoint) override { widths.push_back(style.width); }
        std::vector<int> widths;
    };
    Formula heavy([](double x) { return x; });
    heavy.drawing_mode = YDrawingMode::HeavyLine;
    editor.AddGraph(heavy);
    YEnvelope shape;
    shape.AddBoundaryPoints(0, 1);
    YEnvelopeGraph drawn(&shape);
    editor.AddGraph(drawn);
    YBitmap picture(editor.GetSize());
    Recorder recorder(picture);
    YDrawerUsingStyle<YDrawer> drawer(editor);
    drawer.Attach(recorder);
    editor.Paint(drawer);
    EXPECT_THAT(recorder.widths, ElementsAre(2, 2, 2));  // thin ones would leave gaps at each pixel
}

TEST_F(Graphs, AHistoryIsUnrolledAndEndsWithItsShorterCurve) {
    YArrayGraph history;
    const float ring[] = {1, 2, 3, 4};
    history.UpdatePoints({ring, 1}, {ring, 9});
    EXPECT_THAT(history.points, ElementsAre(2, 3, 4, 1));
    EXPECT_THAT(history.second_points, ElementsAre(1, 2, 3, 4));
    history.UpdatePoints({});
    EXPECT_THAT(history.points, ElementsAre(0));

    history.points.assign(999, 0.75f);
    history.second_points.assign(100, 0.25f);
    history.color = kRed;
    editor.AddGraph(history);
    Tick();
    EXPECT_TRUE(IsRed(99, 100) && IsRed(50, 52) && IsRed(50, 150));
    EXPECT_FALSE(IsRed(100, 100) || IsRed(50, 51) || IsRed(50, 151));
}

TEST_F(Graphs, AMarkerIsDraggedFromWithinThreePixelsAndStopsAtTheEnds) {
    YLineGraphVerticalLogFrequency marker;
    double logarithm = kYAudibleLogRange.At(0.501);
    int changes = 0;
    marker.value = &logarithm;
    marker.color = kRed;
    marker.OnChanged.AddHandler(window, [&] { ++changes; });
    editor.AddGraph(marker);

    Drag(InPlot(204, 50), {50, 0});
    EXPECT_EQ(changes, 0);
    EXPECT_TRUE(IsRed(200, 10));
    Drag(InPlot(197, 50), {-97, 0});
    EXPECT_NEAR(logarithm, kYAudibleLogRange.At(0.25), 1e-9);
    EXPECT_GT(changes, 0);
    EXPECT_EQ(Cursor(editor), YStdCursor::ArrowLR);
    Drag(InPlot(100, 50), {400, 0});
    EXPECT_NEAR(std::pow(10, logarithm), 20000, 1e-6);
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(Graphs, AWaveformStandsUprightAndIsRenderedOnlyForANewView) {
    YAudioSampleBuffer audio;
    audio.Allocate(1, 4000);
    for (int i = 0; i < 2000; ++i) audio.Channel(0)[i] = i % 2 ? 0.9f : 0;
    YAudioImageGraph graph;
    graph.SetSource(&audio);
    editor.AddGraph(graph);
    const auto is_dark = [&](int right, int up) { return Tick(), Pixel(InPlot(right, up)).Brightness() < 90; };
    EXPECT_TRUE(is_dark(103, 160));
    EXPECT_FALSE(is_dark(103, 40) || is_dark(303, 160));

    audio.Allocate(1, 4000);
    editor.Invalidate();
    EXPECT_TRUE(is_dark(103, 160));
    Wheel(InPlot(0, 100), 1);
    EXPECT_FALSE(is_dark(103, 160));
}

// Refuses points that are not finite or far away.
class CheckingDrawer : public YDrawerToYBitmap {
public:
    using YDrawerToYBitmap::YDrawerToYBitmap;

    void Line(YPoint from, YPoint to, YLineStyle) override {
        Check(std::array{YPointF::From(from), YPointF::From(to)});
    }
    void FillRectangle(YRect rect, YColor, YColorOp) override { Line(rect.TopLeft(), rect.BottomRight(), {}); }
    void PolyLineF(std::span<const YPointF> points, YLineStyle, YPoint) override { Check(points); }
    void PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower, YColor, YColorOp,
                              YPoint) override {
        Check(upper);
        Check(lower);
    }

private:
    static void Check(std::span<const YPointF> points) {
        for (const YPointF point : points) ASSERT_TRUE(std::abs(point.x) < 40000 && std::abs(point.y) < 40000);
    }
};

TEST_F(Graphs, NothingWildReachesTheDrawer) {
    const double odd[] = {NAN, INFINITY, -INFINITY, 1e300, 0.5, -DBL_MAX, 0};
    size_t turn = 0;
    Formula curve([&](double) { return odd[++turn % std::size(odd)]; }), bars(curve.formula);
    bars.bar_count = 30;
    YArrayGraph history, empty;
    history.points = history.second_points = {NAN, INFINITY, -INFINITY, 0};
    double place = 0;
    YLineGraphVertical marker;
    marker.value = &place;
    YAudioSampleBuffer audio;
    audio.Allocate(2, 3);
    YAudioImageGraph waveform;
    waveform.SetSource(&audio);
    YEnvelope envelope;
    for (int type = 0; type < 12; ++type) {  // in pairs that lie on each other
        envelope.points.push_back(
            {.x = type / 2 * 0.2, .y = type % 2 * 1.0, .c = 1, .SmoothX1 = 1, .type = YEnvelope::SegmentType{type}});
    }
    YEnvelopeGraph shape(&envelope), no_shape;
    YBarGraph steps;
    const int32_t step_count = 1000;
    steps.values = history.points;
    steps.count = &step_count;
    const std::vector<YGraph*> graphs = {&curve,    &bars,  &history,  &empty, &marker,
                                         &waveform, &shape, &no_shape, &steps};
    for (YGraph* graph : graphs) editor.AddGraph(*graph);
    const YAxisRendererVolumedB marks;
    editor.y_axis.renderer = editor.right_axis.renderer = &marks;
    editor.x_axis.label_spacing = 0;

    YBitmap picture({200, 200});
    CheckingDrawer checker(picture);
    YDrawerUsingStyle<YDrawer> drawer(editor);
    drawer.Attach(checker);
    const YSize without_plot = editor.GetSize() - editor.Plot().Size();
    for (const int side : {0, 1, 2, 40}) {
        editor.SetSize(without_plot + YSize{side, side});
        for (const double page : {1.0, 0.11, 1e-8}) {
            for (YZoomer* zoomer : {&editor.ZoomerX(), &editor.ZoomerY()}) zoomer->SetRange(0, 1, 0.3, page);
            editor.OnZoomChanged();
            for (const double value : odd) {
                for (const YGraphRange range : {YGraphRange{}, {1, -1}, {0, value}}) {
                    for (YGraph* graph : graphs) graph->ranges = {range, range};
                    editor.x_axis.range = editor.y_axis.range = range;
                    place = curve.baseline = bars.baseline = shape.fill_base = steps.base = value;
                    steps.range = range;
                    curve.opacity = static_cast<float>(std::clamp(value, -9.0, 9.0));
                    editor.Paint(drawer);
                }
            }
        }
    }
    EXPECT_GT(turn, 0u);
}

TEST(EnabledPoint, IsEnabledUnlessItsElementSaysOtherwise) {
    YXMLItem element;
    YEnabledPoint point{{1.5, 2}, false}, loaded;
    point.Store({.store = true, .item = &element});
    loaded.Store({.store = false, .item = &element});
    EXPECT_TRUE(loaded.x == 1.5 && loaded.y == 2 && !loaded.enabled);
    point.enabled = true;
    point.Store({.store = true, .item = &element});
    EXPECT_FALSE(element.HasAttribute("Enabled"));
    loaded.Store({.store = false, .item = &element});
    EXPECT_TRUE(loaded.enabled);
}

}  // namespace
