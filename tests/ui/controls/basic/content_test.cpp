/*
 * Checks labels, links, banners and bars by the pixels they put on the screen and the sizes they
 * ask for. BlockFont gives each character the same width, so the expected sizes can be worked out
 * from the length of a text.
 */
#include "base/streams/temporary_folder.h"
#include "support/eventually.h"
#include "ui/controls/basic/color_box.h"
#include "ui/controls/basic/panel_gradient.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/time_line.h"
#include "ui/controls/window_test.h"

namespace {

using ContentControl = WindowTest;

TEST_F(ContentControl, VerticalTextReadsUpwardsAndFollowsTheText) {
    YStatic& label = Place(window->Add<YStatic>("Label"));
    label.SetVerticalText("a  ");
    EXPECT_EQ(label.GetMinimalSize(), (YSize{BlockFont::kHeight, 3 * BlockFont::kWidth}));
    const YAlphaMask& mask = *std::get<const YAlphaMask*>(label.GetContent().Data().image);
    // The text runs from the bottom up, so the letter fills the last row, and the first belongs to
    // the trailing spaces.
    EXPECT_GT(mask.Row(3 * BlockFont::kWidth - 1)[5], 250);
    EXPECT_EQ(mask.Row(0)[5], 0);

    label.SetVerticalText("a");
    EXPECT_EQ(label.GetMinimalSize().height, BlockFont::kWidth);
}

TEST_F(ContentControl, ALinkOpensItsPageOrAMailAtALeftPressOnly) {
    const TemporaryFolder programs;
    // This script stands in for the system's opener. It comes first in PATH and appends its
    // argument to a log beside itself, so no browser starts.
    programs.Store("xdg-open", "#!/bin/sh\necho \"$1\" >> \"$0.log\"\n");
    std::filesystem::permissions(programs.path / "xdg-open", std::filesystem::perms::owner_all);
    const EnvironmentSetting path("PATH", programs.path.native() + ":" + std::getenv("PATH"));
    const auto opens = [&](const std::string& all) {
        // The opener is a process of its own and may write late, hence the waiting. Comparing the
        // whole log also catches a page that was opened without need.
        return Eventually([&] { return programs.Stored("xdg-open.log") == all; });
    };
    YStaticLink& page = Place(window->Add<YStaticLink>("Page", "example.org/a"));
    YStaticLink& mail = Place(window->Add<YStaticLink>("Mail", "me@example.org"));
    Open(*window);

    // Done first, so that a mail opened by the right button would put a line ahead of the page's
    // and the comparison below would fail.
    Click(mail, YKeyFlag::RightButton);
    Click(page);
    EXPECT_EQ(Cursor(page), YStdCursor::Link);
    EXPECT_TRUE(opens("http://example.org/a\n"));
    Click(mail);
    EXPECT_TRUE(opens("http://example.org/a\nmailto:me@example.org\n"));
}

TEST_F(ContentControl, ABannerRunsFromItsTopColourToItsBottomOneInsideItsLines) {
    YPanelGradient& banner = Place(window->Add<YPanelGradientRed>("Banner"));
    banner.minimal_client_size.height = 40;
    banner.left_line = {.color = YStdColor::Green};
    const int& presses = Count(banner.OnNotify);
    Open(*window);

    // Column 0 belongs to the green line, so the gradient is read in column 1: half red in the top
    // row, nearly black in row 39, the last of 40.
    EXPECT_GT(Pixel(At(banner, {0, 10})).g, 250);
    EXPECT_NEAR(Pixel(At(banner, {1, 0})).r, 0x80, 2);
    EXPECT_NEAR(Pixel(At(banner, {1, 39})).r, 0, 2);
    Click(banner);
    EXPECT_EQ(presses, 1);
}

TEST_F(ContentControl, AColourBoxShowsItsOwnColourInsideItsInset) {
    YColorBox& box = Place(window->Add<YColorBox>("Box"));
    box.own_color = YColor::FromRGB(10, 200, 30);
    box.inset = 3;
    box.minimal_client_size.height = 20;
    Open(*window);
    // With an inset of 3, the pixel at 3, 3 is the first of the box's own colour, while 2, 2 still
    // lies outside it. Red tells them apart: 10 against more than 100.
    EXPECT_NEAR(Pixel(At(box, {3, 3})).r, 10, 2);
    EXPECT_GT(Pixel(At(box, {2, 2})).r, 100);
}

TEST_F(ContentControl, AProgressBarRepaintsWhatChanges) {
    YProgressBar& bar = Place(window->Add<YProgressBar>("Bar", 0, 100));
    Open(*window);
    // The small steps may move the bar by less than a pixel, and the last three positions lie
    // outside the range, one of them far beyond what an integer holds.
    for (const double position : {10.0, 10.4, 10.6, 150.0, -20.0, 1e300}) {
        bar.SetPosition(position);
        EXPECT_TRUE(IsFullyPainted(*window)) << position;
    }
    // This range has no length to divide by, and the bar counts as full.
    bar.SetRange(5, 5, 0);
    EXPECT_EQ(bar.GetRelativePosition(), 1);
}

TEST_F(ContentControl, ATimeLineGivesEachStepTheRoomOfTheWidestAndMarksTheCurrentOne) {
    YTimeLine& line = Place(window->Add<YTimeLine>("TimeLine"));
    EXPECT_EQ(line.GetMinimalSize(), YSize{});
    line.steps = {"One", "Three", "Two"};
    line.current_step = 1;
    // "Three" is the widest step with five characters, and each of the three steps gets that much.
    EXPECT_EQ(line.GetMinimalSize(), (YSize{3 * 5 * BlockFont::kWidth, BlockFont::kHeight + 16}));
    Open(*window);
    const YRect rect = line.GetRectangle();
    const auto above_dot = [&](int step) {
        // The middles of three equal parts lie at 1/6, 3/6 and 5/6 of the width. The outer two
        // must look alike, and the current one between them different.
        return Pixel(At(line, {rect.left + rect.Width() * (2 * step + 1) / 6, rect.bottom - 11}));
    };
    EXPECT_EQ(above_dot(0), above_dot(2));
    EXPECT_NE(above_dot(0), above_dot(1));
}

}  // namespace
