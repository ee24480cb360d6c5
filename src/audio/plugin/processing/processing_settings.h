#pragma once

#include <array>
#include <tuple>

#include "audio/plugin/processing/channel_groups.h"
#include "audio/plugin/processing/channel_mode.h"

// What happens to the sound around the effect. Changed under the plug-in's three locks; the block sizes may change
// without the state lock.
struct YProcessingSettings {
    int32_t upsampling = 1;
    bool high_quality_upsampling = true;
    bool gain_compensation = false;  // the user's switch
    bool gain_listening = false;     // the same for a while, to find an output gain; no project keeps it
    bool limiter = false;
    bool difference_output = false;  // what the effect has changed instead of its result
    YChannelMode channel_mode = YChannelMode::LeftRight;
    std::array<bool, kYGroupSize> surround_enabled = {true, true, true, true, true, true, true, true};
    int32_t longest_effect_block = INT32_MAX;  // the effect gets longer blocks in pieces
    int32_t gliding_block_size = 32;           // the same while parameters glide

    // Seconds after which the compensation has forgotten a sound. For a gain that stays, a single beat says too little.
    double GainWindow() const { return gain_listening ? 6 : 0.4; }

    // Whether processing must be prepared anew for the others, and so begins from silence. The rest changes while it plays.
    bool NeedsRestartFor(const YProcessingSettings& others) const {
        const auto prepared = [](const YProcessingSettings& settings) {
            const bool high_quality = settings.upsampling > 1 && settings.high_quality_upsampling;
            return std::tuple(settings.upsampling, high_quality, settings.channel_mode, settings.surround_enabled,
                              settings.difference_output);
        };
        return prepared(*this) != prepared(others);
    }
};
