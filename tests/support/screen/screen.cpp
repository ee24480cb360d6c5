/*
 * Plays the user and the clock for tests on a desktop in memory. Gestures are built from Press,
 * MoveTo, Release and the key methods, which end in Send: it stamps an event with pointer,
 * modifiers and time, queues it and lets the GUI thread work it off. The desktop's pressed, grab,
 * hovered and focus pointers decide which window gets it. While a menu or dialog waits, Sleep
 * plays the queued steps. The constructor changes global hooks and the environment and the
 * destructor resets them, so two screens must not live at the same time.
 */
#include "support/screen/screen.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "base/streams/files/file_question.h"
#include "support/eventually.h"
#include "ui/windowing/pixel_geometry.h"
#include "ui/windowing/window_system.h"

namespace {

using Kind = YDisplayEvent::Kind;

constexpr int64_t kReactionTime = 125;  // ms before a step: the dialog is painted and clicks count again
constexpr int64_t kPatience = 10'000;   // ms

std::u32string TextOfKey(int32_t code, YKeyFlags modifiers) {
    const auto one = [](int32_t character) { return std::u32string(1, static_cast<char32_t>(character)); };
    if (code >= 'A' && code <= 'Z') {
        // Ctrl comes before Shift: C gives 3 with Ctrl, 67 with Shift and 99 with neither.
        return one(modifiers & YKeyFlag::Ctrl ? code - 'A' + 1 : modifiers & YKeyFlag::Shift ? code : code + 32);
    }
    // These keys have the code of the character that they type, so the code itself is returned as
    // text.
    const bool types = (code >= '0' && code <= '9') || code == YKey::Space || code == YKey::Return ||
                       code == YKey::Tab || code == YKey::Backspace || code == YKey::Escape;
    return types ? one(code) : U"";
}

int32_t KeyOfCharacter(char32_t c) {
    if (c >= 'a' && c <= 'z') return static_cast<int32_t>(c - 32);
    if (c == '\n') return YKey::Return;
    // 0 means that no key is known for the character; Type then sends it as text alone.
    return !TextOfKey(static_cast<int32_t>(c), 0).empty() ? static_cast<int32_t>(c) : 0;
}

}  // namespace

Screen::Screen() {
    std::string folder = std::filesystem::temp_directory_path() / "screen-XXXXXX";
    // mkdtemp writes the folder's real name over the X's, so it needs a string that can be
    // changed.
    data_folder_ = mkdtemp(folder.data());
    // Copied before setenv below, which may invalidate the pointer from getenv.
    if (const char* former = std::getenv("XDG_DATA_HOME")) former_data_home_ = former;
    YGuiThread::SetDriver(this);
    setenv("XDG_DATA_HOME", data_folder_.c_str(), 1);
    YWindowSystem::Connect = [this] { return desktop.Connect(); };
    YFileQuestion::patience = 60'000;  // ms: a busy machine is no dead network mount
    // Comes last, so that the module finds the driver, the data folder and the connection in
    // place.
    module_ = YGetModule();
}

Screen::~Screen() {
    EXPECT_TRUE(steps_.empty()) << steps_.size() << " step(s) were waiting for a menu or dialog that never came";
    // The module goes first, while the driver and the desktop's connection are still there for its
    // shutdown.
    module_.reset();
    YWindowSystem::Connect = YDisplay::Connect;
    YWindowSystem::LiveResizing = true;
    former_data_home_ ? setenv("XDG_DATA_HOME", former_data_home_->c_str(), 1) : unsetenv("XDG_DATA_HOME");
    YGuiThread::SetDriver(nullptr);
    // With an error code a failed removal does not throw out of the destructor.
    std::error_code ignored;
    std::filesystem::remove_all(data_folder_, ignored);
}

// --- time ---

void Screen::Settle() { YGuiThread::RunPending(); }

void Screen::Wait(int64_t milliseconds) {
    Settle();
    // Moves on by single milliseconds and settles after each, so that work which falls due runs at
    // its own time. Zero or a negative number only settles, which BeginGesture relies on.
    for (; milliseconds > 0; --milliseconds) {
        ++now_;
        Settle();
    }
}

bool Screen::WaitUntil(const std::function<bool()>& condition) {
    return Eventually([&] {
        Tick();
        return condition();
    });
}

void Screen::Sleep(int64_t milliseconds) {
    using Clock = std::chrono::steady_clock;
    if (waited_ == 0) waiting_since_ = Clock::now();
    if (waited_ >= kReactionTime && !steps_.empty()) {
        const std::function<void()> step = std::move(steps_.front());
        // The step is taken off the queue before it runs, because it may open a further dialog,
        // whose own Sleep then takes the next one.
        steps_.pop_front();
        // Reset before the step, so that a dialog opened by it gets its full reaction time, and
        // again after it for the one still waiting.
        waited_ = 0;
        step();
        waited_ = 0;
        return;
    }
    if (patient && steps_.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // A patient screen lets real time pass and gives up after five real minutes; otherwise the
    // limit is 10,000 ms of the simulated clock.
    if (patient ? Clock::now() - waiting_since_ > std::chrono::minutes(5) : waited_ > kPatience) {
        ADD_FAILURE() << "A menu or dialog waits for the user, and no step is left: see Screen::Then";
        // Stops a test that opens a dialog again after each cancel and would otherwise go on
        // without end.
        if (testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count() > 100) std::abort();
        waited_ = 0;
        return YModalRun::CancelAll();
    }
    // A negative wait has no limit of its own and counts as 125 ms. A wait of 0 still moves the
    // clock by 1, and one of 4000 is cut to 125, so that the next step is not overslept.
    const int64_t time = std::clamp<int64_t>(milliseconds < 0 ? kReactionTime : milliseconds, 1, kReactionTime);
    now_ += time;
    waited_ += time;
}

// --- single events ---

void Screen::Send(YDisplayEvent event) {
    // Callers may pass the null that PointerTarget or an empty role gives them; the event is then
    // dropped.
    if (!event.window) return;
    const YPixelRect rect = event.window->Rect();
    event.on_screen = desktop.pointer.on_screen;
    event.position = {event.on_screen.x - rect.x, event.on_screen.y - rect.y};
    event.key_flags = desktop.pointer.key_flags;
    // event_time_ sets gestures apart for the click count without moving the clock that timers
    // see.
    event.time = static_cast<uint32_t>(now_) + event_time_;
    desktop.events.push_back(std::move(event));
    Settle();
}

MemoryWindow* Screen::PointerTarget() const {
    // A pressed window keeps the pointer even when it has moved off it. Otherwise the window below
    // gets it, and the grab only where there is none.
    if (desktop.pressed) return desktop.pressed;
    MemoryWindow* below = desktop.WindowAt(desktop.pointer.on_screen);
    return below ? below : desktop.grab;
}

void Screen::MoveTo(YPoint point) {
    desktop.pointer.on_screen = YToPixels(point);
    MemoryWindow* below = desktop.WindowAt(desktop.pointer.on_screen);
    MemoryWindow* left = std::exchange(desktop.hovered, below);
    // The old window hears that the pointer left before the new one hears of the motion.
    if (left != below) Send({.kind = Kind::PointerLeft, .window = left});
    Send({.kind = Kind::Motion, .window = PointerTarget()});
}

void Screen::Press(YKeyFlags button) {
    desktop.pointer.key_flags |= button;
    MemoryWindow* target = PointerTarget();
    // Nothing of ours lies there, so the press goes to another program and takes the focus away.
    if (!target) return Send({.kind = Kind::FocusOut, .window = std::exchange(desktop.focus, nullptr)});
    if (!desktop.grab) desktop.pressed = target;
    Send({.kind = Kind::ButtonDown, .window = target, .button = button});
}

void Screen::Release(YKeyFlags button) {
    // Asked for before pressed is cleared, so that the release reaches the window that had the
    // press.
    MemoryWindow* target = PointerTarget();
    desktop.pointer.key_flags &= static_cast<YKeyFlags>(~button);
    if (!(desktop.pointer.key_flags & YKeyFlag::Buttons)) desktop.pressed = nullptr;
    Send({.kind = Kind::ButtonUp, .window = target, .button = button});
}

void Screen::Hold(YKeyFlags modifiers) {
    desktop.pointer.key_flags = (desktop.pointer.key_flags & YKeyFlag::Buttons) | modifiers;
}

void Screen::KeyDown(int32_t key_code, std::u32string text) {
    Send({.kind = Kind::KeyDown,
          .window = desktop.focus ? desktop.focus : desktop.hovered,
          .key_code = key_code,
          .text = std::move(text),
          .scan_code = static_cast<uint32_t>(key_code)});
}

void Screen::KeyUp(int32_t key_code) {
    Send({.kind = Kind::KeyUp,
          .window = desktop.focus ? desktop.focus : desktop.hovered,
          .key_code = key_code,
          .scan_code = static_cast<uint32_t>(key_code)});
}

// --- gestures ---

void Screen::BeginGesture(YPoint point) {
    // Waits out what is left of 125 ms since a window went: hidden at 1000 and now at 1050 makes
    // 75.
    Wait(desktop.hidden_at + kReactionTime - now_);
    event_time_ += 1000;  // no double click with the gesture before
    MoveTo(point);
}

// A drag of no length: its parts are all equal, so no motion is sent between press and release.
void Screen::Click(YPoint point, YKeyFlags button) { Drag(point, {}, button); }

void Screen::DoubleClick(YPoint point, YKeyFlags button) {
    BeginGesture(point);
    // No BeginGesture in between, as it would set the clicks 1000 ms apart.
    for (int i = 0; i < 2; ++i) {
        Press(button);
        Release(button);
    }
    Tick();
}

void Screen::Drag(YPoint from, YPoint way, YKeyFlags button) {
    constexpr int kSteps = 4;
    // Taking differences of rounded parts makes the steps add up to the exact way: 10 pixels go 0,
    // 2, 5, 7, 10.
    const auto part = [way](int steps) { return YPoint{way.x * steps / kSteps, way.y * steps / kSteps}; };
    BeginGesture(from);
    Press(button);
    for (int i = 0; i < kSteps; ++i) {
        if (part(i + 1) == part(i)) continue;
        // A mouse moves on from where it is now, as the program may have put it elsewhere in the
        // meantime; a pen keeps to places counted from the start.
        MoveTo((pen ? from + part(i) : Pointer()) + part(i + 1) - part(i));
        MoveBy({});  // where the pointer was put is reported, too
    }
    Release(button);
    Tick();
}

void Screen::Wheel(YPoint point, int notches) {
    BeginGesture(point);
    for (int i = 0; i < std::abs(notches); ++i) {
        Send({.kind = Kind::Wheel, .window = PointerTarget(), .wheel_delta = notches > 0 ? 120 : -120});
    }
    Tick();
}

void Screen::Key(int32_t key_code, YKeyFlags modifiers) {
    const YKeyFlags held = desktop.pointer.key_flags & YKeyFlag::Modifiers;
    // Adds to the modifiers that the test holds already. They are restored after KeyUp, so both
    // events carry the full set.
    Hold(held | modifiers);
    const std::u32string text = TextOfKey(key_code, held | modifiers);
    KeyDown(key_code, text);
    KeyUp(key_code);
    Hold(held);
    Tick();
}

void Screen::Type(const YString& text) {
    // The path converts UTF-16 to UTF-32, so a surrogate pair is typed as one character.
    for (const char32_t c : std::filesystem::path(text.UTF16()).u32string()) {
        KeyDown(KeyOfCharacter(c), {c == '\n' ? U'\r' : c});
        KeyUp(KeyOfCharacter(c));
    }
    Tick();
}

void Screen::Drop(YPoint point, std::vector<std::string> files) {
    BeginGesture(point);
    Send({.kind = Kind::FilesDropped, .window = PointerTarget(), .files = std::move(files)});
    Tick();
}

void Screen::ClickOtherProgram() {
    // Works as long as no window lies there and none has the grab, since Press must find no
    // target.
    Click({-1000, -1000});
    Wait(kReactionTime);
}

YColor Screen::Pixel(YPoint point) const {
    const MemoryWindow* window = desktop.WindowAt(YToPixels(point));
    if (!window) return kYTransparent;
    point -= {window->rect.x, window->rect.y};
    // Transparent means that nothing was presented at the point. Real pixels are made opaque, so
    // the two cannot be confused.
    return window->picture.Bounds().Contains(point) ? window->picture.Pixel(point).WithAlpha(255) : kYTransparent;
}
