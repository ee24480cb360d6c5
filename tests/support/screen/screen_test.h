#pragma once

#include <gtest/gtest.h>

#include "support/screen/plain_style.h"
#include "support/screen/screen.h"
#include "ui/gui/windows.h"

// The fixture for all that has controls: a Screen with a GUI manager.
//
//     TEST_F(ScreenTest, AClickResetsTheFade) {
//         YWindow window(nullptr, "Fade", "Fade");
//         ...
//         Open(window);
//         Click("Reset");
//         EXPECT_EQ(...);
//     }
class ScreenTest : public testing::Test, public Screen {
public:
    explicit ScreenTest(YWindowsServices services = {});  // without make_style: the plain style
    ~ScreenTest() override;

    static PlainStyle& Style() { return dynamic_cast<PlainStyle&>(YWindows::Get().GetStyle()); }

    void Open(YControl& window);  // shown, active and painted

    // By its ID, or by IDs on the way down to it, joined by "_"; any may be left out but its own. Among the visible
    // controls of the visible windows, the top one first. Find throws where Look finds none.
    YControl* Look(const YString& id_path) const;
    template <typename Control = YControl>
    Control& Find(const YString& id_path) const {
        return dynamic_cast<Control&>(FindControl(id_path));
    }
    YControl* TopWindow() const;  // the one that was shown last and still is

    // On the screen: the middle of what is seen of the control, or a point in its coordinates.
    static YPoint At(const YControl& control) { return At(control, control.GetVisibleRect().Center()); }
    static YPoint At(const YControl& control, YPoint point);
    YPoint At(const YString& id_path) const { return At(Find(id_path)); }

    using Screen::Click;
    void Click(const YControl& control, YKeyFlags button = YKeyFlag::LeftButton) { Click(At(control), button); }
    void Click(const YString& id_path, YKeyFlags button = YKeyFlag::LeftButton) { Click(At(id_path), button); }
    void ClickInCaption(const YControl& owner, const YString& id);
    void ClickInCaption(const YString& owner, const YString& id) { ClickInCaption(Find(owner), id); }
    void Enter(const YString& value, const YString& text);  // typed after a double click

    static MemoryWindow& Native(const YControl& control);  // of its window
    static YStdCursor Cursor(const YControl& control) { return YStdCursor{Native(control).cursor.standard}; }
    YBitmap Picture(const YControl& control);  // of its window as it is on the screen, after a tick
    void Screenshot(const std::string& name);  // of the top window, into the folder that SCREENSHOTS names, if any
    // Whether that is what painting everything anew gives: nothing has changed without being invalidated.
    testing::AssertionResult IsFullyPainted(YControl& window);

private:
    YControl& FindControl(const YString& id_path) const;
    std::vector<YControl*> VisibleWindows() const;

    const bool closed_on_deactivate_ = YWindows::CloseOnDeactivate;
    const YEditorMode editor_mode_ = YWindows::EditorMode;
};
