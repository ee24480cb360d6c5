#pragma once

#include <cstdint>
#include <iterator>
#include <map>
#include <optional>

// A parameter's automation, by the samples of the song, as Ardour 7 plays it, and writes it while the user turns the
// parameter in the plug-in's editor.
struct AutomationLane {
    enum class Mode {
        Play,   // insists on its values
        Touch,  // yields until the user lets go
        Latch,  // yields until the song stops
    };
    static constexpr const char* kModeNames[] = {"Play", "Touch", "Latch"};

    AutomationLane(double value = 0, Mode how = Mode::Play) : mode(how), steps{{0, value}} {}

    double At(int64_t sample) const { return std::prev(steps.upper_bound(sample))->second; }

    // The last sample included: that is where the song may stop.
    void Write(int64_t first, int64_t last, double value) {
        const double later = At(last + 1);
        steps.erase(steps.lower_bound(first), steps.upper_bound(last + 1));
        steps[first] = value;
        steps[last + 1] = later;
    }

    Mode mode;
    std::map<int64_t, double> steps;  // each counts from its sample on
    bool yields = false;
    // That the host had read before the user touched the parameter. It comes after the first edit, in the same block.
    std::optional<double> last_word;
};
