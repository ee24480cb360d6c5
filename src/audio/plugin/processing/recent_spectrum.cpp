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
    whole_.bands.resize(frequencies_.size());
    std::ranges::fill(moments_, whole_);
    whole_age_ = fft_.Size();
}

void YRecentSpectrum::Feed(const float* const* channels, int32_t count) {
    for (size_t c = 0; c < rings_.size(); ++c) rings_[c].Write(channels[c], count);
    whole_age_ = std::min(whole_age_ + count, fft_.Size());
    growing_ += count;
    while (growing_ >= MomentLength()) {
        growing_ -= MomentLength();
        Analyse(moment_fft_, growing_, moment_fft_.Size(), moments_[0]);
        std::rotate(moments_.begin(), moments_.end() - 1, moments_.end());
    }
}

void YRecentSpectrum::Recall(const YRecentSpectrum& other) {
    rings_ = other.rings_;
    moments_ = other.moments_;
    growing_ = other.growing_;
    whole_age_ = fft_.Size();
}

void YRecentSpectrum::Update(bool anew) {
    Analyse(moment_fft_, 0, growing_ + Overlap(), moments_[0]);
    if (!anew && whole_age_ < fft_.Size() / 32) return;
    whole_age_ = 0;
    Analyse(fft_, 0, fft_.Size(), whole_);
}

void YRecentSpectrum::Analyse(YRealFFT& fft, int32_t end, int32_t count, Analysis& result) {
    const int32_t width = fft_.Size() / fft.Size();  // of a bin, in those of the whole
    for (size_t c = 0; c < rings_.size(); ++c) rings_[c].PeekFrom(end + count, blocks_[c].data(), count);
    const YChannelModeSteps& steps = YGetChannelModeSteps(split_.mode);
    if (steps.mid_side) YMidSideEncode(blocks_[0].data(), blocks_[1].data(), count);
    if (steps.exchange) std::swap(blocks_[0], blocks_[1]);

    result.input = result.passing = 0;
    std::ranges::fill(result.bands, 0.0);
    for (size_t c = 0; c < blocks_.size(); ++c) {
        float* block = blocks_[c].data();
        const bool passes = split_.Passes(static_cast<int32_t>(c));
        FadeEnds(block, count, std::max(Overlap(), fft.Size() / 32));
        std::fill(block + count, block + fft.Size(), 0.0f);
        fft.Forward(block);
        YSignal_Multiply_F32(block, block, block, fft.Size());
        for (int32_t band = 0, bin = 1, end; band < std::ssize(result.bands); ++band, bin = end) {
            end = (end_bins_[band] + width - 1) / width;
            const double energy = YVectorSum(block + 2 * bin, 2 * (end - bin));
            result.input += energy;
            if (c == 1 && steps.silence_second) continue;
            (passes ? result.passing : result.bands[band]) += energy;
        }
    }
}

double YRecentSpectrum::Analysis::Through(std::span<const double> powers, double gain) const {
    return passing + gain * gain * std::inner_product(bands.begin(), bands.end(), powers.begin(), 0.0);
}

YRecentSpectrum::Energies YRecentSpectrum::Input() const {
    Energies energies{.whole = whole_.input};
    std::ranges::transform(moments_, energies.moments.begin(), &Analysis::input);
    return energies;
}

YRecentSpectrum::Energies YRecentSpectrum::Through(std::span<const double> powers, double gain) const {
    const auto through = [&](const Analysis& analysis) { return analysis.Through(powers, gain); };
    Energies energies{.whole = through(whole_)};
    std::ranges::transform(moments_, energies.moments.begin(), through);
    return energies;
}

std::array<double, YRecentSpectrum::kMoments> YRecentSpectrum::ChangesOfMoments(const Energies& from,
                                                                                const Energies& to) const {
    double sum_from = 0, sum_to = 0;
    for (int32_t i = 0; i < kMoments; ++i) {
        if (StartOf(i) <= whole_age_) continue;  // the whole doesn't know it yet
        sum_from += from.moments[i];
        sum_to += to.moments[i];
    }
    std::array<double, kMoments> changes;
    for (int32_t i = 0; i < kMoments; ++i) {
        const bool is_silent = from.moments[i] <= 0 || to.moments[i] <= 0 || sum_from <= 0 || sum_to <= 0;
        changes[i] = is_silent ? 1 : to.moments[i] / from.moments[i] * sum_from / sum_to;
    }
    return changes;
}
