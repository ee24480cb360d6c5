#include "audio/plugin/processing/recent_spectrum.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "base/dsp/share_fade.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

// Else a loud note would be seen at all frequencies.
static void FadeEnds(float* block, int32_t count, int32_t length) {
    for (int32_t i = 0; i < length; ++i) {
        const float share = YSmoothStep(static_cast<float>(i) / static_cast<float>(length));
        block[i] *= share;
        block[count - 1 - i] *= share;
    }
}

bool YRecentSpectrum::Split::Passes(int32_t channel) const {
    if (mode == YChannelMode::Surround) return !surround_enabled[channel];
    const YChannelModeSteps& steps = YGetChannelModeSteps(mode);
    return channel == 1 && steps.first_only && !steps.silence_second;
}

YRecentSpectrum::YRecentSpectrum(int32_t channels, const Split& split, double sample_rate, double seconds)
    : split_(split), rings_(static_cast<size_t>(channels)), blocks_(static_cast<size_t>(channels)) {
    constexpr double kBandsPerOctave = 24;
    fft_.SetSize(static_cast<int32_t>(seconds * sample_rate));
    moment_fft_.SetSize(fft_.Size() / 16);
    const int32_t end_bin = fft_.Size() / 2;
    for (auto& ring : rings_) ring.SetLength(fft_.Size());
    for (auto& block : blocks_) block.resize(static_cast<size_t>(fft_.Size()));
    for (int32_t bin = 1, next; bin < end_bin; bin = next) {
        next = std::clamp(static_cast<int32_t>(bin * std::exp2(1 / kBandsPerOctave)), bin + 1, end_bin);
        end_bins_.push_back(next);
        frequencies_.push_back(0.5 * (bin + next - 1) * sample_rate / fft_.Size());
    }
    energies_.resize(frequencies_.size());
}

void YRecentSpectrum::Update() {
    if (up_to_date_ > 0) return;
    up_to_date_ = fft_.Size() / 8 * static_cast<int32_t>(rings_.size());
    Analyse(fft_, fft_.Size(), 4 * Overlap());
}

void YRecentSpectrum::LookAt(int32_t moment) {
    up_to_date_ = 0;
    Analyse(moment_fft_, moment * MomentLength() + moment_fft_.Size(), Overlap());
}

void YRecentSpectrum::Analyse(YRealFFT& fft, int32_t ago, int32_t fade) {
    const int32_t count = fft.Size(), width = fft_.Size() / count;  // of a bin, in those of the whole
    for (size_t c = 0; c < rings_.size(); ++c) rings_[c].PeekFrom(ago, blocks_[c].data(), count);
    const YChannelModeSteps& steps = YGetChannelModeSteps(split_.mode);
    if (steps.mid_side) YMidSideEncode(blocks_[0].data(), blocks_[1].data(), count);
    if (steps.exchange) std::swap(blocks_[0], blocks_[1]);

    energy_ = passing_ = 0;
    std::ranges::fill(energies_, 0.0);
    for (size_t c = 0; c < blocks_.size(); ++c) {
        float* block = blocks_[c].data();
        const bool passes = split_.Passes(static_cast<int32_t>(c));
        FadeEnds(block, count, fade);
        fft.Forward(block);
        YSignal_Multiply_F32(block, block, block, count);
        for (int32_t band = 0, bin = 1, end; band < std::ssize(energies_); ++band, bin = end) {
            end = (end_bins_[band] + width - 1) / width;
            const double energy = YVectorSum(block + 2 * bin, 2 * (end - bin));
            energy_ += energy;
            if (c == 1 && steps.silence_second) continue;
            (passes ? passing_ : energies_[band]) += energy;
        }
    }
}

double YRecentSpectrum::EnergyThrough(std::span<const double> powers, double gain) const {
    return passing_ + gain * gain * std::inner_product(energies_.begin(), energies_.end(), powers.begin(), 0.0);
}
