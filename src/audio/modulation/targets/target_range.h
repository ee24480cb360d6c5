#pragma once

#include "audio/modulation/modes.h"
#include "base/streams/xml/storable.h"

// The part of a parameter's scale that something moves it over. Values are the host's, from 0 to 1.
struct YTargetRange {
    // The parameter's value for a swing from -1 to 1.
    double MapToTarget(double swing, bool invert) const;
    bool Moves() const { return MapToTarget(-1, false) != MapToTarget(1, false); }
    void EnsureMovement();          // one that nobody has set yet becomes the parameter's whole scale
    void SetMode(YRangeMode mode);  // the whole scale stays that, and what the user has set is kept
    bool operator==(const YTargetRange&) const = default;

    double Value = 0.5;     // at rest; of an interval the start
    double MaxValue = 0.5;  // the end of an interval
    double Range = 1;       // the width of the swing in the other modes
    YRangeMode RangeMode = YRangeMode::Interval;
};

// Both ways, by its number.
void YStoreRangeMode(const YStoreContext& context, YRangeMode& mode, YRangeMode missing);
