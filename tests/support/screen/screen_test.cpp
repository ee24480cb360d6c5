/*
 * Brings up the one GUI manager for the length of a test and turns controls into places on the
 * screen where Screen's gestures can act. A search starts from the visible windows, top one first,
 * and the control it finds gives its point through At. Pictures come from the native window in
 * memory behind a control, after a tick in which what is due gets painted.
 */
#include "support/screen/screen_test.h"

#include "support/screen/control_search.h"
#include "support/screenshots.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/window_system.h"

ScreenTest::ScreenTest(YWindowsServices services) {
    if (!services.make_style) {
        services.make_style = [](YWindows& windows, const YXMLItem*) {
            // The manager gets the style before Initialize runs, as GetStyle has to find it there.
            windows.SetStyle(std::make_unique<PlainStyle>());
            windows.GetStyle().Initialize(&windows);
        };
    }
    YWindows::CreateInstance(std::move(services));
}

ScreenTest::~ScreenTest() {
    YWindows::DestroyInstance();
    // These settings are static and outlive the manager, so the next test would inherit them. The
    // fixture's members took the former values before the constructor's body ran.
    YWindows::CloseOnDeactivate = closed_on_deactivate_;
    YWindows::EditorMode = editor_mode_;
    YWindows::TabletMode = false;
}

void ScreenTest::Open(YControl& window) {
    window.Show();
    window.ActivateWindow();
    Tick();
}

std::vector<YControl*> ScreenTest::VisibleWindows() const {
    std::vector<YControl*> visible;
    for (const MemoryWindow* native : desktop.windows) {
        for (YControl* window : YWindows::Get().Windows()) {
            // Each match goes to the front, which reverses the desktop's order: native windows A,
            // B give B, A, and the last one counts as the top.
            if (window->IsOSWindowVisible() && &Native(*window) == native) visible.insert(visible.begin(), window);
        }
    }
    return visible;
}

YControl* ScreenTest::TopWindow() const {
    const std::vector<YControl*> visible = VisibleWindows();
    return visible.empty() ? nullptr : visible.front();
}

YControl* ScreenTest::Look(const YString& id_path) const {
    for (YControl* window : VisibleWindows()) {
        if (YControl* found = SearchControl(*window, id_path.UTF16())) return found;
    }
    return nullptr;
}

YControl& ScreenTest::FindControl(const YString& id_path) const {
    if (YControl* found = Look(id_path)) return *found;
    ADD_FAILURE() << "No visible control is " << id_path.UTF8();  // a handler on the way may swallow the exception
    YModalRun::CancelAll();
    throw std::runtime_error("The test can't go on.");
}

YPoint ScreenTest::At(const YControl& control, YPoint point) {
    // Three offsets add up: a window at 100, 50 with the control's origin at 20, 30 in it puts the
    // point 5, 5 at 125, 85.
    return control.WindowData().system_window->GetRect().TopLeft() + control.GetWindowOrigin() + point;
}

void ScreenTest::ClickInCaption(const YControl& owner, const YString& id) {
    for (const auto& button : owner.CaptionButtons()) {
        if (button->GetID() == id) return Click(*owner.GetStyle().GetCaptionButtonControl(*button));
    }
    FAIL() << "No caption button is " << id.UTF8();
}

void ScreenTest::Enter(const YString& value, const YString& text) {
    DoubleClick(At(value));
    Type(text);
    Key(YKey::Return);
}

MemoryWindow& ScreenTest::Native(const YControl& control) {
    return static_cast<MemoryWindow&>(*control.WindowData().system_window->Native());
}

YBitmap ScreenTest::Picture(const YControl& control) {
    Tick();
    YBitmap picture = Native(control).picture;
    picture.SetOpaque();
    return picture;
}

void ScreenTest::Screenshot(const std::string& name) {
    const auto folder = ScreenshotFolder();
    if (folder) Picture(*TopWindow()).SavePNGFile(YString::FromUTF8((*folder / (name + ".png")).string()));
}

testing::AssertionResult ScreenTest::IsFullyPainted(YControl& window) {
    // What is on the screen has to be taken before the window is invalidated, or the repaint would
    // cover the stale pixels that this looks for.
    const YBitmap seen = Picture(window);
    window.Invalidate();
    YBitmap fresh;
    window.WindowData().system_window->TakeScreenShot(fresh);
    if (seen.Size() != fresh.Size()) return testing::AssertionFailure() << "the picture has another size";
    const auto stale = std::ranges::mismatch(seen.Pixels(), fresh.Pixels()).in1;
    if (stale == seen.Pixels().end()) return testing::AssertionSuccess();
    // Pixels run row by row: in a picture 100 wide, index 205 is reported as 5, 2.
    const auto index = stale - seen.Pixels().begin();
    return testing::AssertionFailure() << "stale at " << index % seen.Width() << ", " << index / seen.Width();
}
