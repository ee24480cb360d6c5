#pragma once

#include <optional>

#include "base/core/text/name_index.h"
#include "base/dsp/generator/shapes.h"

class YAudioSampleBuffer;

// How one period of a recording is stretched to a table.
enum class YHarmonicDetectionMode : int32_t { Quick, AccurateByDetection, AccurateByPitch };
inline constexpr YEnumNameIndex kYHarmonicDetectionModeNames("Quick", "Accurate by detection", "Accurate by pitch");

struct YPeriodAnalysis {
    std::optional<YPeriod> period;  // with a peak of 1; none when the recording has none
    YString text;                   // for the user: what was found, or why nothing
};

// Finds the pitch of a recording's first channel from `position` (0 to 1) on and averages `periods` of its periods,
// the last one in part. Takes milliseconds and allocates.
YPeriodAnalysis YAnalysePeriod(const YAudioSampleBuffer* sample, double position, double periods,
                               YHarmonicDetectionMode mode);

// Scales the period to a peak of 1, unless its peak is no higher than `silence`.
void YNormalizePeriod(YPeriod& period, float silence);
