// What the attributes of a description make of a control. Lists, trees, menus and edits have theirs among their tests.

#include "base/streams/documents.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/window_test.h"

namespace {

struct Description : WindowTest {
    template <typename Control>
    Control& Made(const std::string& rest_of_element) {
        Control& control = window->Add<Control>();
        control.LoadFromXml(*Loaded("<it " + rest_of_element));
        return control;
    }
};

TEST_F(Description, OfButtonsAndBars) {
    auto& button = Made<YButton>(R"(default="1" switchable="1" switched="1" modalvalue="yes" showbackground="0"/>)");
    EXPECT_TRUE(button.IsDefault() && button.switchable && button.IsSwitched());
    EXPECT_EQ(button.modal_value, YModalValue::Yes);
    EXPECT_EQ(button.GetControlType(), YControlType::NoBackground);

    auto& box = Made<YCheckBox>(R"(threestate="1" default="1" check="7"/>)");
    EXPECT_EQ(box.GetState(), YCheckBoxState::Grayed);
    box.ResetState();
    EXPECT_TRUE(box.three_state && box.IsChecked());

    EXPECT_EQ(Made<YProgressBar>(R"(min="10" max="20" value="12.5"/>)").GetRelativePosition(), 0.25);

    auto& bar = Made<YScrollBar>(R"(vertical="0" mmin="5" mmax="50" pagesize="8" increase="3" position="40"/>)");
    EXPECT_FALSE(bar.IsVertical());
    bar.StepBack();
    EXPECT_EQ(bar.GetPosition(), 37);
    bar.MoveToMaximum();
    EXPECT_EQ(bar.GetPosition(), 43);

    auto& zoomer = Made<YZoomer>(R"(mmin="10" mmax="20" minpagesize="4" pagesize="2" position="19"/>)");
    EXPECT_EQ(zoomer.GetPosition(), 16);
    EXPECT_TRUE(zoomer.GetScrollBar()->IsVertical());
}

TEST_F(Description, OfValuesAndTabs) {
    auto& knob = Made<YKnob>(R"(label="Voices"><value type="int" value="25"/></it>)");
    EXPECT_EQ(knob.GetExtraCaption().GetText().UTF8(), "Voices");
    knob.LoadFromXml(*Loaded("<it/>"));
    EXPECT_EQ(knob.GetContent().GetText().UTF8(), "25");

    auto& tabs = Made<YTabSet>(R"(fitallbuttons="0"><items><item text="A"/><spacer/><Item text="B"/></items></it>)");
    EXPECT_FALSE(tabs.FitsAllButtons());
    ASSERT_EQ(tabs.GetItemCount(), 2);
    EXPECT_EQ(tabs.GetItem(1).caption.GetText().UTF8(), "B");
}

}  // namespace
