#include "ui/controls/menus/menu.h"
#include "ui/controls/values/selector.h"
#include "ui/graphs/envelope/envelope_test.h"

namespace {

class EnvelopeMenuTest : public EnvelopeTest {
public:
    void InMenuAt(YPoint point, std::function<void()> work) {
        Then([this, work] {
            work();
            if (TopWindow()->GetModalValue() == YModalValue::None) Click("EnvelopeMenu_okbutton");
        });
        Click(point, YKeyFlag::RightButton);
    }
};

TEST_F(EnvelopeMenuTest, APointsMenuChangesThatPointAlone) {
    points[1].c = points[1].SmoothX1 = 0.5;
    const Point first = points[0];
    InMenuAt(On(0.5, 0.5), [&] {
        EXPECT_EQ(TopWindow()->GetCaptionText(), YString("Point properties"));
        EXPECT_FALSE(Look("Insert") || Look("Distribute"));
        for (const char* id :
             {"Locked", "LockSides", "Proportional", "FasterSmoothness", "Curvature_Clear", "Smoothing_Clear"}) {
            Click(YString::Widen(id));
        }
        auto& types = Find<YSelector>("Value");
        Click(At(types, types.GetItemRect(11).Center()));
    });
    EXPECT_EQ(points[1], (Point{.x = 0.5,
                                .y = 0.5,
                                .flags = Point::kLocked,
                                .type = YEnvelope::SegmentType::Sines,
                                .faster_smoothing = true}));
    EXPECT_EQ(points[0], first);
}

TEST_F(EnvelopeMenuTest, CommandsInsertDistributeRandomizeAndClear) {
    InMenuAt(On(0.1, 0.9), [&] { Click("Insert"); });
    ASSERT_EQ(points.size(), 4u);
    EXPECT_NEAR(points[1].y, 0.9, 1e-9);
    InMenuAt(On(0.9, 0.9), [&] {
        Click("Distribute");
        EXPECT_NEAR(points[1].x, 1 / 3.0, 1e-9);
        Click("Randomize");
        EXPECT_NE(points[2].y, 0.5);
        EXPECT_NEAR(points[2].y, 0.5, 0.1);
        Click("Clear");
    });
    EXPECT_EQ(points.size(), 2u);
}

TEST_F(EnvelopeMenuTest, SwitchesAndGridUnitsReachTheOwner) {
    InMenuAt(On(0.1, 0.9), [&] {
        Click("DrawingMode");
        Click(At(Find("SnaptogridY"), {5, 5}));
        Then([&] {
            Key(YKey::End);
            Key(YKey::Return);
        });
        Click("SnapX");
        Then([&] { Key(YKey::Return); });  // the current one is marked
        Click("SnapX");
    });
    EXPECT_TRUE(envelope.DrawingMode && envelope.SnapToGridY && !envelope.SnapToGridX);
    EXPECT_EQ(envelope.OverrideUnitsX, 16);
    EXPECT_NE(editor.x_axis.override_renderer, nullptr);
    EXPECT_EQ(changes, 4);
}

TEST_F(EnvelopeMenuTest, TheStepSequencerReplacesThePointsUnlessItIsCancelled) {
    graph.max_point_count = 4;
    const auto draw_step_and = [&](YString button) {
        Then([this, button] {
            auto& bars = Find<YGraphEditor>("graph");
            EXPECT_EQ(dynamic_cast<const YAxisRendererList&>(*bars.y_axis.renderer).Entries()[0].label, YString("0%"));
            Click(At(bars, bars.Plot().TopLeft() + YPoint{3, 0}));
            Click(button);
        });
        Click("StepSequencer");
    };
    InMenuAt(On(0.1, 0.9), [&] {
        draw_step_and("cancelbutton");
        EXPECT_EQ(points.size(), 3u);
        draw_step_and("okbutton");
    });
    ASSERT_EQ(points.size(), 4u);
    EXPECT_EQ(points[0].y, 1);
    EXPECT_EQ(points[3], (Point{.x = 0.75, .type = YEnvelope::SegmentType::Stairs}));
}

TEST_F(EnvelopeMenuTest, ItSurvivesItsPointsGoing) {
    InMenuAt(On(0.1, 0.9), [&] {
        points.resize(1);
        graph.SetEnvelope(&envelope);
        Click("Distribute");
        Click("Locked");
    });
    EXPECT_TRUE(points[0].Has(Point::kLocked));
}

}  // namespace
