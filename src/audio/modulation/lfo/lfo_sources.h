#pragma once

#include <span>

#include "audio/modulation/lfo/lfo_options.h"
#include "audio/modulation/lfo/lfo_values.h"
#include "audio/modulation/lfo/side_chain_filter.h"
#include "base/dsp/envelopes/adsr.h"
#include "base/dsp/follower/follower.h"
#include "base/dsp/spectral/note_snapper.h"
#include "base/dsp/spectral/pitch_detector.h"

// What a modulator can follow instead of its oscillator. Each gives one value from 0 to 1 for a piece of a block. They
// run under the processing lock; only Prepare allocates.

struct YLFOInput {
    const YLFOValues& values;
    const YLFOOptions& options;
    std::span<const float* const> channels;
    int32_t samples;
};

// The level of the sound, one piece late.
class YLFOFollower {
public:
    void Prepare(double sample_rate, int32_t channels);
    void Reset() { level_ = 0; }
    double Process(const YLFOInput& input);

    YDynamicsProcessorFollower follower;
    YSideChainFilter side_chain;

private:
    double Measure(const YLFOInput& input);

    double level_ = 0;
};

// An ADSR that notes or a gate on the sound start and stop.
class YLFOEnvelope {
public:
    void Prepare(double sample_rate);
    void ProcessNote(const YMIDIResetProcessor::Note& note, const YLFOOptions& options);
    double Process(const YLFOInput& input);

    YADSR adsr;

private:
    void RunGate(const YLFOInput& input);
    void Act(YLFOEnvelopeAction action);

    YADSR::Voice voice_;
    YOnePoleSmoother power_;
    bool gate_open_ = false;
};

// A random curve that is the same whenever the song is at the same position.
class YLFORandom {
public:
    void Prepare(double sample_rate);
    double Process(const YLFOInput& input, double position);  // in quarter notes; below 0: unknown

private:
    double sample_rate_ = 44100;
    double clock_ = 0;  // stands in for the position
};

// The pitch of the first channel, between two frequencies; the last one while there is none.
class YLFOPitch {
public:
    void Prepare(double sample_rate);
    double Process(const YLFOInput& input);

private:
    double AutoTune(double frequency, const YLFOInput& input);

    YPitchDetectorFFT detector_;
    YNoteSnapper snapper_;
    double sample_rate_ = 44100;
    double value_ = 0.5;
};
