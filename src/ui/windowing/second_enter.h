#pragma once

#include <cstdint>
#include <optional>

#include "base/platform/display.h"

// An eager hand strikes Enter twice to end a dialog or a menu. The second press isn't meant for the window behind it.
class YSecondEnter {
public:
    void OnDialogEnded() { ignored_ = first_.has_value(); }
    void OnWindowShown() { ignored_ = false; }  // a new dialog takes it at once
    void OnButtonPress() { *this = {}; }
    void OnKeyPress(const YDisplayEvent& press) {  // not when the key repeats
        const bool is_enter = press.key_code == YKey::Return;
        ignored_ = ignored_ && is_enter && press.time - *first_ < kLongestPause;
        if (!ignored_) first_ = is_enter ? std::optional(press.time) : std::nullopt;
    }
    bool IsIgnored() const { return ignored_; }  // also while it is held

private:
    static constexpr uint32_t kLongestPause = 500;  // ms

    std::optional<uint32_t> first_;  // its time, if it was the last press of all keys and buttons
    bool ignored_ = false;
};
