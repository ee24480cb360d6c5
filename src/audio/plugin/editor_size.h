#pragma once

#include <cstdint>

struct YEditorSize {
    int32_t width = 0, height = 0;  // in pixels; 0: none

    bool operator==(const YEditorSize&) const = default;
};
