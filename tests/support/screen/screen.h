#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <optional>

#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "support/screen/memory_display.h"

// A user in front of a display in memory. While it lives, the thread that made it is the GUI thread, time passes only
// when it says so, and the user's data lie in a folder of its own. Points are on the screen; tests of controls use
// ScreenTest, which knows where those are.
class Screen : private YGuiThread::Driver {
public:
    Screen();
    virtual ~Screen();

    Desktop desktop;
    const std::filesystem::path& DataFolder() const { return data_folder_; }

    // --- time ---
    void Settle();  // all that is due now: events, paints
    void Wait(int64_t milliseconds);
    void Tick(int count = 1) { Wait(count * YModule::kTickPeriod); }
    bool WaitUntil(const std::function<bool()>& condition);  // for other threads: ticks for up to a real minute

    // --- modal loops ---
    // A step runs when a menu or dialog has been waiting for the user a moment, so it is given before what opens that:
    //
    //     Then([&] { Click("Settings_OK"); });
    //     Click("Editor_Settings");
    //
    // A dialog that a step has ended returns when the step has. A loop without a step left, and a step left at the
    // end, fail the test.
    void Then(std::function<void()> step) { steps_.push_back(std::move(step)); }
    bool patient = false;  // a loop without a step waits up to five real minutes: it ends when a worker is done

    // --- single events, handled at once; no time passes ---
    void MoveTo(YPoint point);
    void MoveBy(YPoint way) { MoveTo(Pointer() + way); }
    void Press(YKeyFlags button = YKeyFlag::LeftButton);  // soon after the last one it is a double click
    void Release(YKeyFlags button = YKeyFlag::LeftButton);
    void Hold(YKeyFlags modifiers);  // from now on
    void KeyDown(int32_t key_code, std::u32string text = {});
    void KeyUp(int32_t key_code);
    YPoint Pointer() const { return {desktop.pointer.on_screen.x, desktop.pointer.on_screen.y}; }

    // --- whole gestures: each waits until clicks count again, and ends with a tick, so that its handlers have run ---
    void Click(YPoint point, YKeyFlags button = YKeyFlag::LeftButton);
    void DoubleClick(YPoint point, YKeyFlags button = YKeyFlag::LeftButton);
    // In steps from wherever a control has put the pointer meanwhile, or with `pen` from place to place.
    void Drag(YPoint from, YPoint way, YKeyFlags button = YKeyFlag::LeftButton);
    bool pen = false;
    void Wheel(YPoint point, int notches);
    void Key(int32_t key_code, YKeyFlags modifiers = 0);  // with the character that it gives on a US keyboard
    void Type(const YString& text);
    void Drop(YPoint point, std::vector<std::string> files);
    void ClickOtherProgram();

    void Send(YDisplayEvent event);  // any other; the pointer is filled in

    YColor Pixel(YPoint point) const;  // as last presented; transparent where there is no window

protected:
    const std::shared_ptr<YModule>& Module() const { return module_; }

private:
    int64_t Now() override { return now_; }
    void Sleep(int64_t milliseconds) override;

    MemoryWindow* PointerTarget() const;
    void BeginGesture(YPoint point);

    std::filesystem::path data_folder_;
    std::optional<std::string> former_data_home_;
    std::atomic<int64_t> now_ = 1'000'000;
    uint32_t event_time_ = 0;  // ahead of the clock by so much
    std::shared_ptr<YModule> module_;
    std::deque<std::function<void()>> steps_;
    int64_t waited_ = 0;  // by a modal loop, since the last step
    std::chrono::steady_clock::time_point waiting_since_;
};
