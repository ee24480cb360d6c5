#pragma once

#include <vector>

#include "base/dsp/spectral/fft_reader.h"

// Follows the fundamental frequency of one channel: Write feeds it, Pitch() answers. Each frame of 4096 samples gives
// an estimate: its autocorrelation finds the period roughly, the spectral peak there and how far its phase has moved
// since the last frame give the exact frequency.
//
// SetFormat allocates; the settings may change at any time between two blocks.
class YPitchDetectorFFT : public YAudioFFTReader {
public:
    YPitchDetectorFFT() { SetFormat(44100); }

    void SetFormat(double sample_rate, double overlap_fraction = 0.5);  // forgets the pitch

    double Pitch() const { return pitch_; }  // Hz; 0 until there was one, and the last one while there is none

    double threshold = -1;  // frames whose loudest partial is quieter are ignored; 0.5: a sine at full scale
    double min_frequency = 50, max_frequency = 2000;  // Hz; other pitches are ignored
    double hold_time = 0;                             // seconds that a new pitch has to last before it counts
    double speed = 1;                                 // 0 to 1; below 1 the pitch glides

private:
    using YAudioFFTReader::SetFrame;  // SetFormat does it

    void OnFrame(int32_t size, float* frame) override;
    void OnSpectrum(int32_t size, float* spectrum) override;

    int32_t EstimatePeriod(const float* frame, int32_t size);
    void Accept(double frequency);
    void GlideTo(double frequency, int32_t frames);

    double sample_rate_ = 0;
    double pitch_ = 0;
    double last_estimate_ = 0;
    int32_t frames_to_hold_ = 0;
    bool is_silent_ = true;
    int32_t rough_bin_ = 0;  // where the period says that the peak is; -1: unknown
    std::vector<float> magnitudes_, phases_, last_phases_;
    YRealFFT correlation_fft_;
    std::vector<float> correlation_;
};
