#pragma once

#include <vector>

#include "base/core/color.h"
#include "base/streams/xml/storable.h"

// Named ranges of frequencies that the user marks on the display, such as those of instruments, in rows.
struct YFrequencyAreas {
    struct Area {
        void Store(const YStoreContext& context);
        bool operator==(const Area&) const = default;

        int32_t state = 3;  // drawn unless 0
        YString name = "Undefined";
        double minimum = 2, maximum = 3;  // log10 of Hz
        YColor color = YColor::FromRGB(255, 0, 0, 100);
        int32_t row = 0, height = 1;
    };

    void Store(const YStoreContext& context);  // both ways
    bool operator==(const YFrequencyAreas&) const = default;

    std::vector<Area> areas;
    int32_t RowHeight = 20;
    bool FromTop = false, InvertRows = false, MaximizeRows = true;
    double Alpha = 0.5;
};
