/*
 * Tests the graph editor and the meters with a real pointer, the view both with OpenGL and in
 * software. Positions are given as fractions of the graph's ranges and turned into pixels on the
 * library's GUI thread, so they stay right after zooming. Gestures go out through Click, Drag and
 * User, and the results are read back from the view, from the transformation in the effect's
 * settings or from a meter's text.
 */
#include <cmath>
#include <cstring>

#include "audio/product/veltrim_effect.h"
#include "journeys/journey.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/values/selector.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/system_window.h"

// Graphs and meters under a real pointer. What is dragged is the matching's transformation.

namespace {

using Point = YEnvelope::Point;
constexpr YString kGraph = "EnvelopeEditorGraph";

class GraphJourney : public Journey {
protected:
    // The drawer must be chosen before the editor opens. The flags are static in the library and
    // outlive the instance, so the destructor resets them for the next test.
    explicit GraphJourney(bool opengl = false) {
        UseOpenGL(opengl);
        Open();
    }
    ~GraphJourney() override { UseOpenGL(false); }

    void UseOpenGL(bool on) {
        library->Member<bool>("YWindows::GPUEnabled") = library->Member<bool>("YWindows::GPUEnabledExpressly") = on;
    }
    template <typename Read>
    auto AskGraph(Read read) {
        return Ask(kGraph, [&](YControl& control) { return read(static_cast<YGraphEditor&>(control)); });
    }
    YGraphRanges View() {
        return AskGraph([](YGraphEditor& graph) { return graph.View(); });
    }
    // 0 is the start of the whole range and 1 its end, whatever part is in view. After a zoom the
    // same fractions can give another pixel, so ask again rather than keep the result.
    YPixelPoint On(double x, double y) {  // as fractions of the ranges
        return At(kGraph, [&](YControl& control) {
            const YGraph& graph = *static_cast<YGraphEditor&>(control).Graphs()[0];
            return graph.Mapping().ToPixel({graph.ranges.x.At(x), graph.ranges.y.At(y)});
        });
    }
    // The whole gesture is one string of commands: keys go down before the button and up after it.
    // As the division by 4 comes last, the fourth step lands exactly on the goal.
    void Drag(YPixelPoint from, YPixelPoint to, const std::string& keys = {}, const std::string& button = "1") {
        MoveToRest(from);
        std::string way = (keys.empty() ? "" : "keydown " + keys) + " mousedown " + button + " ";
        for (int step = 1; step <= 4; ++step) {
            way += XDesktop::MoveTo({from.x + (to.x - from.x) * step / 4, from.y + (to.y - from.y) * step / 4});
        }
        User(way + "mouseup " + button + (keys.empty() ? "" : " keyup " + keys));
        // This press doesn't go through Press, so it is noted here.
        NotePress();
    }
    YEnvelope Heard() { return Effect().CopySettings().transformation; }
    // Reads the settings anew at each attempt, so the condition sees the latest points.
    template <typename Condition>
    bool Hears(Condition holds) {
        return Soon([&] { return holds(Heard().points); });
    }
    // The reverse of the y in On.
    double Height(const Point& point) { return YGraphRange{Heard().MinY, Heard().MaxY}.FractionOf(point.y); }
};

// googletest sets the parameter before it creates the fixture, so the constructor can already pass
// it on.
class ViewJourney : public GraphJourney, public testing::WithParamInterface<bool> {
protected:
    ViewJourney() : GraphJourney(GetParam()) {}

    bool ViewBegins(double x, double y) {
        return Soon([&] { return std::abs(View().x.min - x) < 0.01 && std::abs(View().y.min - y) < 0.01; });
    }
};
INSTANTIATE_TEST_SUITE_P(, ViewJourney, testing::Bool(),
                         [](const auto& run) { return run.param ? "OpenGL" : "Software"; });

TEST_P(ViewJourney, WheelArrowsZoomersRectangleAndPanningMoveTheView) {
    const std::string drawer = GetParam() ? "opengl" : "software";
    Raise("veltrim_settings");
    // Without this check a window that had fallen back to software would pass as OpenGL.
    EXPECT_EQ(AskGraph([](YControl& graph) { return graph.WindowData().system_window->IsAccelerated(); }), GetParam());
    Photograph("graph-" + drawer);

    const YPixelPoint pointer = On(0.25, 0.75);
    // One notch shrinks the view to 0.8 around the pointer: it begins at 0.25 * 0.2 = 0.05 and
    // 0.75 * 0.2 = 0.15. The point under the pointer may shift by a pixel from rounding.
    Click(pointer, 4);
    ASSERT_TRUE(ViewBegins(0.05, 0.15));
    EXPECT_LE(std::abs(On(0.25, 0.75).x - pointer.x) + std::abs(On(0.25, 0.75).y - pointer.y), 1);
    Click(pointer);
    // Each arrow moves the view by 0.12: from 0.05 to 0.17 and from 0.15 to 0.03.
    User("key Right key Down");
    ASSERT_TRUE(ViewBegins(0.17, 0.03));
    Click(pointer, 5);
    ASSERT_TRUE(ViewBegins(0, 0));

    Drag(On(0.3, 0.2), On(0.8, 0.7), "alt+shift");  // Alt alone is the window manager's
    ASSERT_TRUE(ViewBegins(0.3, 0.2));
    // The content follows the pointer, so 0.1 to the right and 0.1 down moves the start of the
    // view from 0.3 to 0.2 and from 0.2 to 0.3.
    Drag(On(0.5, 0.5), On(0.6, 0.4), "alt+ctrl");
    ASSERT_TRUE(ViewBegins(0.2, 0.3));
    // The rectangle left a view 0.5 wide, now from 0.2 to 0.7. Shrunk to 0.4 around its centre at
    // 0.45 it begins at 0.25; the other axis stays.
    Click(kGraph + "_ZoomerX_ZoomIn");
    ASSERT_TRUE(ViewBegins(0.25, 0.3));
    Photograph("graph-zoomed-" + drawer);
}

TEST_F(GraphJourney, TheEnvelopesGesturesReachTheSound) {
    Raise("veltrim_settings");
    Click(On(0.3, 0.9), 1, 2);
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 3; }));
    Drag(On(0.3, 0.9), On(0.5, 0.8));
    ASSERT_TRUE(Hears([&](auto points) { return std::abs(Height(points[1]) - 0.8) < 0.01; }));
    // Four notches at 0.05 each.
    Click(On(0.5, 0.8), 4, 4);
    ASSERT_TRUE(Hears([](auto points) { return std::abs(points[1].SmoothX1 - 0.2) < 1e-6; }));
    Drag(On(0.55, 0.8), On(0.501, 0.8));
    ASSERT_TRUE(Hears([](auto points) { return points[1].SmoothX2 < 0.05; }));
    const Point first = Heard().points[0];
    // The press has to hit the line: x is halfway between the points at 0 and 0.5, y is the mean
    // of their heights. Pulling there bends the segment.
    Drag(On(0.25, (Height(first) + 0.8) / 2), On(0.25, 0.1));
    ASSERT_TRUE(Hears([](auto points) { return points[0].c > 0.1; }));
    // The rectangle from 0.4 to 0.6 and 0.75 to 0.95 encloses the point at 0.5 and 0.8.
    Drag(On(0.4, 0.95), On(0.6, 0.75));
    ASSERT_TRUE(Hears([](auto points) { return points[1].Has(Point::kSelected); }));
    Photograph("envelope");
    User("key Delete");
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 2; }));

    // Two kinds of drag add two points each. The third, with Ctrl and the right button, removes
    // what lies between 0.1 and 0.5, which are the points at 0.2 and 0.4.
    Drag(On(0.2, 0.1), On(0.4, 0.1), {}, "2");
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 4; }));
    Drag(On(0.6, 0.9), On(0.8, 0.9), "ctrl");
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 6; }));
    Drag(On(0.1, 0.5), On(0.5, 0.5), "ctrl", "3");
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 4; }));
    // Everything is selected, yet the first and the last point can't be deleted.
    User("keydown ctrl key a keyup ctrl sleep 0.1 key Delete");
    EXPECT_TRUE(Hears([](auto points) { return points.size() == 2; }));
}

TEST_F(GraphJourney, TheEnvelopesMenuAndItsWindowsLeaveTheDialogOpen) {
    const YString dialog = Raise("veltrim_settings");
    const auto open_menu = [&](double x) {
        // A menu still closing could be taken for the new one.
        ASSERT_TRUE(Soon([&] { return !IsThere("EnvelopeMenu"); }));
        Raise([&] { Click(On(x, 0.9), 3); });
    };
    open_menu(0.3);
    Click("Insert");
    ASSERT_TRUE(Hears([](auto points) { return points.size() == 3; }));

    // Left of the point inserted at 0.3, so the menu is about the first segment.
    open_menu(0.05);
    Click(AtItem("Curvature_Value", 11));
    Click("Distribute");
    ASSERT_TRUE(Hears([](auto points) { return points[0].type == YEnvelope::SegmentType::Sines; }));
    Photograph("envelope-menu");
    Click("SnapX");
    ASSERT_TRUE(Soon([&] { return TopID() != "EnvelopeMenu"; }));
    // End goes to the last entry, which is 16.
    User("key End key Return");
    ASSERT_TRUE(Soon([&] { return Heard().OverrideUnitsX == 16; }));
    const YString steps = Raise("StepSequencer");
    Click(steps + "_graph");
    Photograph("steps");
    Leave(steps, "Return");
    ASSERT_TRUE(Hears([](auto points) { return points[0].type == YEnvelope::SegmentType::Stairs; }));
    EXPECT_TRUE(Soon([&] { return IsThere(dialog) && !IsThere("EnvelopeMenu"); }));
}

TEST_F(GraphJourney, ATonePlayedByAnotherProgramReadsMinus20AlsoInThePopUp) {
    // A second holds exactly 1000 periods, so the loop has no jump at its seam. The raw 32-bit
    // floats have no header and can be copied as they are.
    const std::string bytes = XDesktop::Run("sox -r 44100 -n -t f32 - synth 1 sine 1000 gain -20");
    std::vector<float> tone(bytes.size() / sizeof(float));
    std::memcpy(tone.data(), bytes.data(), bytes.size());
    Loop(tone);
    const auto reads = [&](const YString& text) {
        return Soon([&] {
            return Ask("In_Content", [](YControl& it) { return static_cast<YButton&>(it).GetContent().GetText(); }) ==
                   text;
        });
    };
    Click("RightPanel_Collapse");
    ASSERT_TRUE(reads("-20.0"));
    Photograph("meters");
    // While frozen, the meter takes in nothing new, so the reset by the click stays visible as
    // "silence".
    Click("Freeze");
    Click("In_Content");
    EXPECT_TRUE(reads("silence"));
    Click("Freeze");
    Raise("MetersPopup");
    ASSERT_TRUE(reads("-20.0"));
    Click("TimeGraphSwitch");
    Raise("TimeGraphSettings");
    Click("GlobalGraphs_Input");
    Rest(YGuiThread::Now() + 500);
    Photograph("time-graphs");
    Leave("GlobalGraphs", "Escape");
    // The choice of the time graphs must outlast the editor.
    Close();
    Open();
    EXPECT_TRUE(Soon([&] { return IsThere("TimeGraphEditor"); }));
}

}  // namespace
