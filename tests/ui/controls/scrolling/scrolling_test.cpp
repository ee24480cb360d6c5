#include "base/values/unit_values.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/controls/values/vertical_dragging.h"
#include "ui/controls/window_test.h"

namespace {

using Scrolling = WindowTest;

TEST_F(Scrolling, ABarKeepsItsPageInsideItsRange) {
    YScrollBar& bar = window->Add<YScrollBar>();
    const struct {
        int32_t minimum, maximum, position, page, limited_position, limited_page;
        bool enabled;
    } cases[] = {
        {0, 99, 95, 10, 90, 10, true}, {0, 9, 3, 10, 0, 10, false},
        {0, 5, 0, 10, 0, 6, false},    {10, 5, 7, 3, 10, 0, false},
        {0, 99, -5, -1, 0, 0, true},   {INT32_MIN, INT32_MAX, INT32_MAX, 2, INT32_MAX - 1, 2, true},
    };
    for (const auto& test : cases) {
        bar.SetRange(test.minimum, test.maximum, test.position, test.page);
        EXPECT_EQ(std::tuple(bar.GetPosition(), bar.GetPageSize(), bar.IsEnabled()),
                  std::tuple(test.limited_position, test.limited_page, test.enabled));
    }
}

TEST_F(Scrolling, AThumbHasItsLeastLengthWithinTheTrack) {
    YScrollBar& bar = window->Add<YScrollBar>();
    bar.StoreSize({10, 116});
    const auto thumb = [&](int position, int least) {
        bar.SetRange(0, 99, position, 10);
        const YScrollBar::Thumb computed = bar.ComputeThumb(16, least);
        return std::pair(computed.start, computed.end);
    };
    EXPECT_EQ(thumb(0, 0), std::pair(16, 24));
    EXPECT_EQ(thumb(0, 20), std::pair(16, 35));
    EXPECT_EQ(thumb(90, 20), std::pair(81, 100));
    EXPECT_EQ(thumb(50, 500), std::pair(16, 100));
}

TEST_F(Scrolling, ABarStepsPagesAndIsDragged) {
    YScrollBar& bar = Place(window->Add<YScrollBar>("Bar", YDirection::Horizontal));
    Open(*window);
    const int length = bar.GetSize().width, track = length - 2 * kArrow;
    bar.SetRange(1000, 1000 + 10 * track - 1, 1000, 200);  // ten units a pixel
    bar.increase = 3;
    Tick();

    Click(At(bar, {length - 2, 3}));
    EXPECT_EQ(bar.GetPosition(), 1003);
    Wheel(At(bar), -1);
    EXPECT_EQ(bar.GetPosition(), 1000);
    Drag(At(bar, {kArrow + 5, 3}), {100, 40});
    EXPECT_EQ(bar.GetPosition(), 2000);
    EXPECT_FALSE(bar.IsDraggingThumb());
    Click(At(bar, {kArrow + 2, 3}));
    EXPECT_EQ(bar.GetPosition(), 1800);
    EXPECT_TRUE(IsFullyPainted(*window));

    MoveTo(At(bar, {bar.GetThumb().start + 2, 3}));
    Press();
    ASSERT_TRUE(bar.IsDraggingThumb());
    bar.SetVisible(false);
    EXPECT_FALSE(bar.IsDraggingThumb()) << "the drag has outlived its capture";
}

TEST_F(Scrolling, AThumbOfTheLeastLengthReachesBothEndsAndFollowsThePointer) {
    YScrollBar& bar = Place(window->Add<YScrollBar>("Bar", YDirection::Horizontal));
    Open(*window);
    bar.SetRange(0, 99'999, 0, 10);
    Tick();
    const auto grip = [&] { return At(bar, {bar.GetThumb().start + 2, 3}); };
    const int travel = bar.GetSize().width - kArrow - bar.GetThumb().end;
    Drag(grip(), {travel, 0});
    EXPECT_EQ(bar.GetPosition(), 99'990);
    Drag(grip(), {-travel, 0});
    EXPECT_EQ(bar.GetPosition(), 0);

    bar.SetPosition(50'005, false);
    Tick();
    Drag(grip(), {0, 1});
    EXPECT_EQ(bar.GetPosition(), 50'005);
}

TEST_F(Scrolling, AZoomerKeepsItsViewWithinItsLimits) {
    YZoomer& zoomer = Place(window->Add<YZoomer>("Zoomer", YDirection::Horizontal, 10, 20, YZoomer::kAllButtons, 2));
    double start = 0, end = 0;
    zoomer.start_output = &start;
    zoomer.end_output = &end;
    const int& changes = Count(zoomer.OnNotify);
    Open(*window);
    EXPECT_FALSE(Find("ZoomOut").IsEnabled() || Find("ScrollBar").IsEnabled());

    Click("ZoomIn");
    Tick();
    EXPECT_NEAR(start, 11, 1e-9);
    EXPECT_NEAR(end, 19, 1e-9);
    EXPECT_EQ(changes, 1);
    zoomer.ZoomInAt(11);
    EXPECT_NEAR(start, 11, 1e-9);
    for (int i = 0; i < 10; ++i) zoomer.ZoomInAt(11);
    EXPECT_EQ(zoomer.GetPageSize(), 2);
    EXPECT_FALSE(Find("ZoomIn").IsEnabled());

    Tick();
    YScrollBar& bar = *zoomer.GetScrollBar();
    Drag(At(bar, {bar.GetThumb().start + 2, 3}), {400, 0});
    EXPECT_NEAR(end, 20, 1e-6);
    zoomer.LoadState(*Element({{"pos", "-1e300"}, {"pagesize", "1e300"}}));
    EXPECT_EQ(std::pair(start, end), std::pair(10.0, 20.0));
    zoomer.SetRange(0, 1, std::nan(""), std::nan(""));
    EXPECT_EQ(std::pair(start, end), std::pair(0.0, 2.0));
}

TEST_F(Scrolling, AScrollerShiftsWhatIsTallerThanItself) {
    YScroller& scroller = Place(window->Add<YScroller>("Scroller", YScroller::kVerticalBar));
    window->minimal_client_size = {};
    scroller.minimal_client_size.height = 100;
    YControl& content = scroller.GetContainer().Add<YStaticMultiLine>("Content", "Content");
    content.minimal_client_size = {400, 300};
    scroller.GetContainer().SetClientControl(&content);
    Open(*window);
    EXPECT_EQ(content.GetVisibleRect().Size(), (YSize{400, 100}));

    Wheel(At(content), -2);
    EXPECT_EQ(content.GetVisibleRect().top, 32);
    Wheel(At(content), -50);
    EXPECT_EQ(content.GetVisibleRect().bottom, 299);
    EXPECT_TRUE(IsFullyPainted(*window));

    content.minimal_client_size.height = 50;
    scroller.Invalidate();
    EXPECT_FALSE(scroller.GetVerticalBar().IsEnabled());
    EXPECT_EQ(content.GetVisibleRect().top, 0);

    content.minimal_client_size.height = 300;
    Style().zoom_percent = 200;
    YWindows::Get().RecomputeStyleWindows();
    Wheel(At(content), -2);
    EXPECT_EQ(content.GetVisibleRect().top, 64) << "as many lines as without a zoom";
}

TEST_F(Scrolling, TheWheelThatScrollsAListTurnsNoValueThatSlidesUnderThePointer) {
    constexpr int kRows = 20;
    const std::vector<double> untouched(kRows, 0.5);
    std::vector<double> values = untouched;
    YScroller& scroller = Place(window->Add<YScroller>("Scroller", YScroller::kVerticalBar));
    scroller.minimal_client_size.height = 100;
    YContainer& list = scroller.GetContainer();
    YLayout& column = list.AddLayout<YLayoutVertical>();
    YControl& heading = column.Add(list.Add<YStaticMultiLine>("Heading", "Heading"));
    for (double& value : values) {
        column.Add(list.Add<YValueButton>(YString(), std::make_unique<YValuePercents>(&value, 0, 1)));
    }
    Open(*window);

    YPoint pointer = At(heading);
    const int32_t notches = scroller.GetVerticalBar().GetMaximum() / scroller.GetVerticalBar().increase;
    for (int i = 0; i < notches; ++i) Wheel(pointer += YPoint{i % 2, 1}, -1);  // the hand drifts
    EXPECT_EQ(list.GetVisibleRect().bottom, list.GetSize().height - 1);
    EXPECT_EQ(values, untouched);

    YControl& last = *list.Children().back();
    pointer = At(last);
    Wheel(pointer, 1);
    const double turned = values.back();
    EXPECT_GT(turned, 0.5);
    last.SetVisible(false);
    Wheel(pointer, 1);
    EXPECT_EQ(values.back(), turned);
    EXPECT_EQ(list.GetVisibleRect().bottom, list.GetSize().height - 1) << "nobody takes the wheel over";
}

}  // namespace
