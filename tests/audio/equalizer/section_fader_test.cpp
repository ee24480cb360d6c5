/*
 * Checks that a filter which rings for long sounds right as soon as it has been faded in. Pink
 * noise runs through a fader whose filter arrives half-way, in one of three ways, and through
 * another that had the filter from the first sample. After the settling time and the fade, both
 * must have nearly the same energy in short windows. The result must also not depend on the block
 * size, and processing must not allocate.
 */
#include "audio/equalizer/section_fader.h"

#include <gtest/gtest.h>

#include <cmath>

#include "recordings/noise.h"
#include "support/allocations.h"

namespace {

using Samples = std::vector<float>;
using YAudioFilters::FilterType;

// One channel of a sound, in which a slow filter comes half-way.
class SlowFilter {
public:
    enum class Arrival { Switched, Alone, AfterRest };  // `Alone`: as a band that is switched on

    // Half the sound is about a second in whole thousands of samples: 44100 gives 44000. The sound
    // is made from `half_`, so `half_` must stay declared before `sound_`.
    SlowFilter(FilterType type, double gain, double frequency, double q, int sections, double rate)
        : rate_(rate), half_(static_cast<int>(rate / 1000) * 1000), sound_(PinkNoise(2 * half_, 1)) {
        for (int i = 0; i < sections; ++i) filter_.Append(type, gain, frequency, rate, q);
    }

    Samples Comes(Arrival how, int block) const {
        YSectionFader fader = Fader();
        const YSectionSet before;
        YSectionSet after = filter_;
        // Only this flag tells `Switched` from `Alone`; the sections are the same.
        after.variant.switches = how == Arrival::Switched;
        return Play(block, [&](int start, const float* in, float* out, int count) {
            // Rest gets the input but no output, so the first half of what is heard stays at its
            // initial zeros.
            if (start < half_ && how == Arrival::AfterRest) return fader.Rest(&in, count);
            fader.Follow(start < half_ ? before : after, &in, &out, count);
        });
    }
    Samples WasAlwaysThere() const {
        YSectionFader fader = Fader();
        return Play(1000,
                    [&](int, const float* in, float* out, int count) { fader.Follow(filter_, &in, &out, count); });
    }
    // By how many dB 20 ms differ at most, once the new sound is all that is heard
    double Difference(const Samples& a, const Samples& b) const {
        const auto [settling, fade] = YSectionFader::SwitchTimes::At(rate_);
        const int window = static_cast<int>(rate_ / 50);
        double largest = 0;
        // Windows of 20 ms overlap by half, so a short deviation can't hide between two of them.
        // Those before the end of the fade are left out, since the old sound is still in them.
        for (int start = half_ + settling + fade; start + window <= 2 * half_; start += window / 2) {
            const auto energy = [&](const Samples& samples) {
                // The sum starts just above zero to keep the ratio and its logarithm finite in
                // silence.
                return std::inner_product(&samples[start], &samples[start] + window, &samples[start], 1e-12);
            };
            largest = std::max(largest, std::fabs(10 * std::log10(energy(a) / energy(b))));
        }
        return largest;
    }

private:
    static constexpr int kMost = 20;

    YSectionFader Fader() const {
        YSectionFader fader;
        fader.switch_times = YSectionFader::SwitchTimes::At(rate_);
        fader.Prepare(1, kMost, true);
        return fader;
    }
    template <typename Process>
    Samples Play(int block, const Process& process) const {
        Samples heard(sound_.size());
        // Read after the output has been allocated, so that only what the process does is counted.
        const int before = allocations;
        for (int start = 0, count; start < std::ssize(sound_); start += count) {
            // No block may span the moment at which the filter arrives, so the last one of a half
            // is cut short: with 44000 samples in blocks of 64, 687 whole blocks leave one of 32.
            count = std::min(block, (start < half_ ? half_ : 2 * half_) - start);
            process(start, &sound_[start], &heard[start], count);
        }
        EXPECT_EQ(allocations, before);
        return heard;
    }

    double rate_;
    int half_;
    Samples sound_;
    YSectionSet filter_{kMost};
};

TEST(SectionFader, ASlowFilterSoundsFromTheBeginningAsIfItHadAlwaysBeenThere) {
    const struct {
        const char* name;
        FilterType type;
        double gain, frequency, q;
        int sections;
    } cases[] = {
        {"steep high-pass", FilterType::HighPass, 0, 30, 0.7, 20},
        {"steep low-pass", FilterType::LowPass, 0, 40, 0.7, 20},
        {"narrow peak", FilterType::Peak, 15, 40, 10, 1},
        {"narrow band-pass", FilterType::BandPass, 0, 60, 5, 2},
        {"peak in the middle", FilterType::Peak, 24, 1000, 10, 1},
    };
    using enum SlowFilter::Arrival;
    for (const auto& [name, type, gain, frequency, q, sections] : cases) {
        for (const double rate : {44100.0, 192000.0}) {
            const SlowFilter filter(type, gain, frequency, q, sections, rate);
            const Samples wanted = filter.WasAlwaysThere();
            for (const auto& [how, arrival] :
                 {std::pair{"switched", Switched}, {"alone", Alone}, {"after rest", AfterRest}}) {
                const Samples heard = filter.Comes(arrival, 64);
                EXPECT_LT(filter.Difference(heard, wanted), 2) << name << ", " << how << ", at " << rate << " Hz";
                // Equal to the last bit: settling and fading have to go by samples, not by blocks.
                EXPECT_EQ(heard, filter.Comes(arrival, 1000)) << name << ", " << how << ", at " << rate << " Hz";
            }
        }
    }
}

}  // namespace
