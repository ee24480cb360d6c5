#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

#include "base/core/threads/lock.h"
#include "base/dsp/envelopes/envelope.h"
#include "base/dsp/envelopes/envelope_computer.h"
#include "base/presets/preset_info.h"

// The envelope of a note: delay, attack, hold, decay, sustain with a tremolo, and release; or an attack and a release
// that the user has drawn. Each note follows it on a voice of its own.
//
// `lock`, which its holder can take again, guards all of it: whoever steps voices holds it, and so does whoever writes
// settings meanwhile. Nothing that has to do with voices allocates, and neither does UpdateEnvelope for curves of up to
// 32 points.
class YADSR {
    struct Stages;

public:
    // Automation knows them by these numbers. Those between them are not in use.
    enum Setting {
        // Seconds
        kDelay = 0,
        kAttack,
        kHold,
        kDecay,
        kRelease,
        // Levels and amounts, 0 to 1
        kSustain = 7,
        kSmoothing,
        kHoldLevel,  // at which the hold stage ends
        kTremolo,
        // Curvatures, -1 to 1
        kAttackShape = 13,
        kDecayShape,  // of the hold stage, too
        kReleaseShape,
        // The decimal logarithm of hertz
        kTremoloRate = 18,
        kSettingCount = 21
    };

    // A sounding note. It keeps the curve that it has started with. All times are in samples.
    struct Voice {
        static constexpr double kNeverStarted = -1e50;

        std::shared_ptr<const Stages> stages;
        size_t cursor = 0;                // into the curve
        double position = kNeverStarted;  // below 0: the note is still to start
        double countdown = 0;             // from the end of a stopped note to its release
        double ratio = 1;                 // of the level at the release to that where the curve's release begins
        double tremolo_time = 0;
        bool stopped = false, released = false;
    };

    YADSR();
    YADSR(const YADSR&) = delete;
    YADSR& operator=(const YADSR&) = delete;

    void UpdateEnvelope();                    // after each change of what is public here
    void AssignSettings(const YADSR& other);  // all but the lock and the current preset
    void Store(const YStoreContext& context);
    void Randomize();  // turns the tremolo off, two times out of three

    // The note begins `offset` samples from now. One that still sounds goes on from the level it has reached.
    void StartVoice(Voice& voice, double offset);
    void StopVoice(Voice& voice) const;
    double Step(Voice& voice, double samples) const;  // gives the level and moves on

    const YEnvelope& Curve() const { return curve_; }  // x in samples

    std::array<double, kSettingCount> settings = {};
    bool custom_shape = false;      // as drawn: of the settings only attack, release and the tremolo count
    bool immediate_release = true;  // else a stopped note first plays up to the end of its sustain stage
    YEnvelope attack_envelope, release_envelope;  // as drawn, x from 0 to 1
    double sample_rate = 44100;
    YSynchronizer* lock = nullptr;
    YPresetInfo current_preset;

private:
    // Where the stages end, in samples, and the curve through them.
    struct Stages {
        double delay, attack, hold, decay, sustain, release;
        YEnvelopeComputer computer;
    };

    void SetStages(Stages& stages);
    void SetDrawnStages(Stages& stages);

    YEnvelope curve_, drawn_release_;  // the latter while setting the stages; kept for its memory
    // First the current ones. Voices may still play the others; those that none plays are used again.
    std::vector<std::shared_ptr<Stages>> stages_;
    bool has_tremolo_ = false;
    double tremolo_depth_ = 0, tremolo_increment_ = 0;  // radians per sample
};
