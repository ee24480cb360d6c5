#pragma once

#include <cstdint>

// The state of one row of a list, a tree or a menu. The control keeps it and the style shows it.
struct YItemFeatures {
    static constexpr uint8_t kUnchecked = 0, kChecked = 1, kGrayed = 2;

    uint8_t check_state = kUnchecked;  // one of these, or 3, which is shown like kChecked
    bool enabled = true;
    bool selected = false;
    bool open = false;  // a tree's item shows its children
    bool has_check_box = true;

    bool operator==(const YItemFeatures&) const = default;
};
