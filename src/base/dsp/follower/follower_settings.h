#pragma once

#include "base/core/text/name_index.h"
#include "base/dsp/envelopes/envelope.h"

// How a follower moves towards its input. The custom ones take their speed from a drawn curve.
enum class YFollowerLaw : int32_t { Slowest, Slow, Medium, Fast, Fastest, Extreme, Custom, CustomLogarithmic };
inline constexpr YEnumNameIndex kYFollowerLawNames("Slowest", "Slow", "Medium", "Fast", "Fastest", "Extreme", "Custom",
                                                   "Custom (logarithmic)");

// Whether the release time is fixed, grows while the level is above the threshold, or depends on the level itself.
enum class YReleaseTimeMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
inline constexpr YEnumNameIndex kYReleaseTimeModeNames("Manual", "Automatic", "Automatic fast", "Linear 1", "Linear 2",
                                                       "Opto");

// In seconds.
struct YFollowerTimes {
    static constexpr double kLongest = 1, kLongestRMS = 0.1;

    friend bool operator==(const YFollowerTimes&, const YFollowerTimes&) = default;

    double Attack = 0.001;
    double Release = 0.01;  // the longest one when it isn't fixed
    double RMSLength = 0;   // 0: the power isn't averaged
    double PeakHold = 0;
};

struct YFollowerSettings : YFollowerTimes {
    YFollowerSettings();

    void Store(const YStoreContext& context);  // both ways

    double AutoReleaseSpeed = 0.1;
    double Threshold = 0.3;  // of the release time; an amplitude below 1
    bool TrueRMS = true;     // a plain mean, else an exponential one
    bool TrueHold = true;    // the exact maximum, else a decaying one
    YReleaseTimeMode ReleaseTimeMode = YReleaseTimeMode::Manual;
    YFollowerLaw AttackMode = YFollowerLaw::Fast, ReleaseMode = YFollowerLaw::Fast;
    // From the distance between input and level to the square root of a speed factor
    YEnvelope AttackShape{0, 4, 0, 4}, ReleaseShape{0, 4, 0, 4};
};
