#pragma once

#include <array>
#include <cstdint>
#include <vector>

class YKorvaneAudioEffectPlugin;

// Blends every parameter of a plug-in between its values in the slots A to D, which stand at the corners of a square:
//
//     A (0, 0)   B (1, 0)
//     C (0, 1)   D (1, 1)
//
// The host hears of each change. They are a trial, which its owner ends. Not for the audio thread.
class YPresetMorph {
public:
    static constexpr int32_t kCorners = 4;
    struct Place {
        double x, y;
    };

    static Place CornerOf(int32_t slot) { return {static_cast<double>(slot % 2), static_cast<double>(slot / 2)}; }

    explicit YPresetMorph(YKorvaneAudioEffectPlugin& plugin);  // changes no setting

    Place Position() const { return position_; }  // at first the current slot's corner, or the middle
    void MoveTo(Place place);                     // held within the square; the sound goes on

private:
    YKorvaneAudioEffectPlugin& plugin_;
    std::vector<std::array<double, kCorners>> values_;  // by parameter
    Place position_{0.5, 0.5};
};
