/*
 * Keeps the last 16384 samples of each channel and predicts from their spectrum how an effect
 * would change the energy. Feed and Clear touch only the rings; ChangeThrough works on copies,
 * which it routes as the channel mode does, transforms and sums up in bands. `powers` must hold
 * one value for each band, in the order of Frequencies.
 */
#include "audio/plugin/processing/recent_spectrum.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

bool YRecentSpectrum::Split::Passes(int32_t channel) const {
    if (mode == YChannelMode::Surround) return !surround_enabled[channel];
    const YChannelModeSteps& steps = YGetChannelModeSteps(mode);
    // Outside surround only the second channel can pass, after any mid-side step and exchange.
    return channel == 1 && steps.first_only && !steps.silence_second;
}

YRecentSpectrum::YRecentSpectrum(int32_t channels, const Split& split, double sample_rate)
    : split_(split), rings_(static_cast<size_t>(channels)), blocks_(static_cast<size_t>(channels)) {
    constexpr int32_t kSize = 16384;
    constexpr double kBandsPerOctave = 24;
    constexpr double kOldest = 0.05;  // of its energy counts
    fft_.SetSize(kSize);
    for (auto& ring : rings_) ring.SetLength(kSize);
    for (auto& block : blocks_) block.resize(kSize);
    // Oldest first, as amplitudes: the first is the root of 0.05, about 0.22, since the spectrum
    // is squared later.
    for (int32_t age = kSize; age > 0; --age)
        window_.push_back(static_cast<float>(std::pow(kOldest, 0.5 * age / kSize)));
    for (int32_t bin = 1, next; bin < kSize / 2; bin = next) {
        // Low bands would be narrower than a bin, so each gets at least one, and the loop moves
        // on. The band from bin 69 is the first with two.
        next = std::clamp(static_cast<int32_t>(bin * std::exp2(1 / kBandsPerOctave)), bin + 1, kSize / 2);
        end_bins_.push_back(next);
        frequencies_.push_back(0.5 * (bin + next - 1) * sample_rate / kSize);
    }
}

void YRecentSpectrum::Clear() { std::ranges::for_each(rings_, &YAudioFilters::Delay::Clear); }

void YRecentSpectrum::Feed(const float* const* channels, int32_t count) {
    for (size_t c = 0; c < rings_.size(); ++c) rings_[c].Write(channels[c], count);
}

double YRecentSpectrum::ChangeThrough(std::span<const double> powers, double passing_power) {
    constexpr double kPinkNoise = 0.01;  // in each band
    const int32_t size = fft_.Size();
    for (size_t c = 0; c < rings_.size(); ++c) rings_[c].Peek(blocks_[c].data(), size);
    const YChannelModeSteps& steps = YGetChannelModeSteps(split_.mode);
    if (steps.mid_side) YMidSideEncode(blocks_[0].data(), blocks_[1].data(), size);
    if (steps.exchange) std::swap(blocks_[0], blocks_[1]);

    double before = 0, after = 0;
    for (size_t c = 0; c < blocks_.size(); ++c) {
        float* block = blocks_[c].data();
        const bool passes = split_.Passes(static_cast<int32_t>(c)), is_silenced = c == 1 && steps.silence_second;
        YSignal_Multiply_F32(window_.data(), block, block, size);
        fft_.Forward(block);
        // Squares the real and imaginary parts, which lie side by side, so a band takes two values
        // for each bin.
        YSignal_Multiply_F32(block, block, block, size);
        for (size_t band = 0, bin = 1; band < end_bins_.size(); bin = end_bins_[band++]) {
            const auto width = static_cast<int32_t>(end_bins_[band] - bin);
            // The noise also keeps `before` above 0: for silence the result is a plain mean over
            // the bands instead of 0 / 0.
            const double energy = kPinkNoise + YVectorSum(block + 2 * bin, 2 * width);
            before += energy;
            // A silenced channel still counts in `before`: if both are equally loud and the powers
            // are 1, the result is 0.5.
            if (!is_silenced) after += energy * (passes ? passing_power : powers[band]);
        }
    }
    return after / before;
}
