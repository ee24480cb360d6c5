#include "ui/controls/basic/piano.h"

#include "ui/controls/window_test.h"

namespace {

using Piano = WindowTest;

TEST_F(Piano, ScrollsToItsKeyAndAPressSelectsTheOneUnderIt) {
    YPiano& piano = Place(window->Add<YPiano>("Piano"));
    Open(*window);
    const YRect keys = piano.GetContentRect();
    const auto upper = [&](int x) { return YPoint{keys.left + x - piano.GetScrollPosition(), keys.top + 2}; };
    const auto lower = [&](int x) { return upper(x) + YPoint{0, keys.Height() - 20}; };
    EXPECT_EQ(piano.GetKeyAt(upper(12)), 1);
    EXPECT_EQ(piano.GetKeyAt(lower(12)), 0);
    EXPECT_EQ(piano.GetKeyAt(upper(109)), 12);
    EXPECT_EQ(piano.GetKeyAt(keys.BottomLeft()), -1);

    int32_t note = 60;
    piano.SetSelectionVariable(&note);
    EXPECT_EQ(piano.GetScrollPosition(), 550 - keys.Width() / 2);
    const int &changes = Count(piano.OnNotify), &presses = Count(piano.OnKey);
    Click(At(piano, upper(633)));
    Click(At(piano, lower(641)));
    Click(At(piano, keys.BottomLeft()));  // on an octave's number
    EXPECT_EQ(note, 69);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(presses, 2);
}

}  // namespace
