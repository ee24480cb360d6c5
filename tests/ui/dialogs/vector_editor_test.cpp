/*
 * Tests the direction editor with the mouse on a live window, and its reading and saving without
 * one. Both tests rest on one rule: a value is scaled to length 1, except that zero stays zero.
 */
#include "ui/dialogs/vector_editor.h"

#include <cmath>

#include "base/streams/xml/xml_item.h"
#include "support/screen/screen_test.h"

namespace {

using VectorEditor = ScreenTest;

TEST_F(VectorEditor, PointsAtTheMouseAlsoOutsideItsCircle) {
    YDirection2D direction{0, 5};
    YWindow window(nullptr, "Owner", "Owner");
    auto& editor = window.Add<YVector2DEditor>("Light", &direction);
    window.SetClientControl(&editor);
    Open(window);
    // Opening already scales the bound value: {0, 5} becomes {0, 1}.
    EXPECT_EQ(direction, (YDirection2D{0, 1}));

    const YRect rect = editor.GetRectangle();
    const YPoint center = At(editor, {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
    // The offset has length 100, so 60/100 and 80/100 remain.
    Drag(center, {60, 80});
    EXPECT_EQ(direction, (YDirection2D{0.6, 0.8}));
    EXPECT_TRUE(IsFullyPainted(window));
    // At the centre there is no direction to scale, and the result is zero.
    Click(center);
    EXPECT_EQ(direction, (YDirection2D{0, 0}));
}

TEST_F(VectorEditor, ReadsItsValueAndItsState) {
    // "3,-4" has length 5 and gives 0.6 and -0.8. A semicolon separates as well, and a missing
    // second number counts as 0.
    const std::pair<const char*, YDirection2D> cases[] = {
        {"3,-4", {0.6, -0.8}}, {"0;-2", {0, -1}}, {"-5", {-1, 0}}, {"0,0", {0, 0}}};
    for (const auto& [text, expected] : cases) {
        YVector2DEditor editor(nullptr), other(nullptr);
        YXMLItem element, state;
        element.SetAttribute("value", YString::Widen(text));
        editor.LoadFromXml(element);
        // NaN must be refused: were it taken, it would reach the other editor through the state
        // and fail both comparisons.
        editor.SetValue({NAN, 1});
        editor.SaveState(state);
        other.LoadState(state);
        EXPECT_NEAR(other.GetValue().x, expected.x, 1e-12) << text;
        EXPECT_NEAR(other.GetValue().y, expected.y, 1e-12) << text;
    }
}

}  // namespace
