#pragma once

#include <cstdint>

struct YEditorSize {
    int32_t width = 0, height = 0;  // in pixels; 0: none

    bool operator==(const YEditorSize&) const = default;
};

// A size that projects and settings keep for every zoom of the style.
struct YKeptEditorSize {
    YEditorSize size{};
    YEditorSize zoom{};  // in which it had that size: what it makes of 1000 pixels. None in files of older versions.

    bool operator==(const YKeptEditorSize&) const = default;
};
