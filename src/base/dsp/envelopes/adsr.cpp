/*
 * Turns the settings into a curve over time and lets each voice move along it. UpdateEnvelope
 * writes the ends of the stages and the curve into a Stages object that no voice plays and puts it
 * first. StartVoice hands that one to the voice, which shares it until it is started again. Step
 * reads the level at the voice's position, rests on the plateau between decay and sustain, and
 * after StopVoice jumps to the release once the countdown is used up.
 */
#include "base/dsp/envelopes/adsr.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/core/random.h"
#include "base/streams/xml/store_values.h"

namespace {

constexpr double kSame = 1e-20;
constexpr double kSilent = 1e-5;
constexpr double kPlateau = 0.05;  // seconds that the curve stays at the sustained level
const double kDefaultTremoloRate = std::log10(6.0);

// Has the note ended, or never begun?
bool IsOver(const YADSR::Voice& voice) {
    // The order matters: a voice that was never started has no stages to look at. One that still
    // waits, say at -100, isn't over.
    return voice.position <= voice.kNeverStarted || voice.position >= voice.stages->release;
}

}  // namespace

YADSR::YADSR() {
    settings[kAttack] = settings[kDecay] = 0.01;
    settings[kRelease] = 0.05;
    settings[kSustain] = 0.5;
    settings[kHoldLevel] = 1;
    settings[kTremoloRate] = kDefaultTremoloRate;
    attack_envelope.AddBoundaryPoints(0, 0.5);
    attack_envelope.points.insert(attack_envelope.points.begin() + 1, {.x = 0.5, .y = 1});
    release_envelope.AddBoundaryPoints(1, 0);

    constexpr size_t kReservedPoints = 32;
    curve_.points.reserve(kReservedPoints);
    drawn_release_.points.reserve(kReservedPoints);
    for (int i = 0; i < 2; ++i) {  // one is played while the other one is set
        stages_.push_back(std::make_shared<Stages>());
        stages_.back()->computer.Reserve(kReservedPoints);
    }
    UpdateEnvelope();
}

void YADSR::UpdateEnvelope() {
    const YLockGuard guard(lock);
    // A count of 1 means that only this list holds the stages. If voices play them all, another
    // one is added.
    auto unplayed = std::ranges::find_if(stages_, [](const auto& stages) { return stages.use_count() == 1; });
    if (unplayed == stages_.end()) unplayed = stages_.insert(unplayed, std::make_shared<Stages>());
    std::swap(*unplayed, stages_.front());

    Stages& stages = *stages_.front();
    curve_.points.clear();
    if (custom_shape) {
        SetDrawnStages(stages);
    } else {
        SetStages(stages);
    }
    stages.computer.Build(curve_);

    // Unlike the curve, the tremolo isn't part of the stages, so a change reaches notes that
    // already sound.
    has_tremolo_ = settings[kTremolo] > kSilent;
    if (has_tremolo_) {
        tremolo_depth_ = settings[kTremolo];
        // 6 Hz at a sample rate of 44100 gives about 0.000855 radians per sample.
        tremolo_increment_ = std::pow(10, settings[kTremoloRate]) * 2 * std::numbers::pi / sample_rate;
    }
}

void YADSR::SetStages(Stages& stages) {
    auto& [delay, attack, hold, decay, sustain, release, computer] = stages;
    // Each end builds on the one before. The defaults at 44100 Hz give attack and hold 441, decay
    // 882, sustain 3087 and release 5292.
    delay = sample_rate * settings[kDelay];
    attack = delay + sample_rate * settings[kAttack];
    hold = attack + sample_rate * settings[kHold];
    decay = hold + sample_rate * settings[kDecay];
    sustain = decay + sample_rate * kPlateau;
    release = sustain + sample_rate * settings[kRelease];
    curve_.MinX = curve_.MinY = 0;
    curve_.MaxX = release;
    curve_.MaxY = 1;

    const double level = settings[kSustain], hold_level = settings[kHoldLevel], smoothing = settings[kSmoothing];
    const auto add = [this](double x, double y, double curvature, double smoothing_before = 0,
                            double smoothing_after = 0) {
        curve_.points.push_back(
            {.x = x, .y = y, .flags = 0, .c = curvature, .SmoothX1 = smoothing_before, .SmoothX2 = smoothing_after});
    };
    add(0, 0, -settings[kAttackShape]);
    if (delay > 0) add(delay, 0, -settings[kAttackShape], smoothing, smoothing);
    add(attack, 1, settings[kDecayShape], smoothing, smoothing);
    if (hold > attack) add(hold, hold_level, settings[kDecayShape], smoothing, smoothing);
    // With both levels at 1 the curve is flat through hold and decay, and the point would add
    // nothing.
    if (std::fabs(level - 1) >= kSame || std::fabs(hold_level - 1) >= kSame) add(decay, level, 0, smoothing);
    // Lies just before the end, which leaves x = sustain to the extra point that a silent level
    // gets.
    add(sustain - 1e-10, level, settings[kReleaseShape]);
    // From silence, too, the release needs a shape, which a note that is stopped earlier follows from its own level.
    if (level < kSilent) add(sustain, 0.5, settings[kReleaseShape]);
    add(release, 0, 0);
}

void YADSR::SetDrawnStages(Stages& stages) {
    const double attack = sample_rate * settings[kAttack], release = sample_rate * settings[kRelease];
    stages.delay = 0;
    // Hold and decay end with the attack, so Step goes from the drawn attack straight to the
    // plateau.
    stages.attack = stages.hold = stages.decay = attack;
    stages.sustain = attack + sample_rate * kPlateau;
    stages.release = stages.sustain + release;

    curve_ = attack_envelope;
    for (auto& point : curve_.points) point.x *= attack;
    curve_.MinX = 0;
    curve_.MaxX = stages.release;

    // The release begins at the level at which the attack ends.
    YEnvelope& end = drawn_release_;
    end = release_envelope;
    for (auto& point : end.points) point.x = stages.sustain + point.x * release;
    if (!end.points.empty() && !curve_.points.empty()) {
        const double from = curve_.points.back().y, to = end.points.front().y;
        // An attack that ends at 0.5 halves a release that begins at 1. With silence on either
        // side the ratio would be near 0 or huge, so the heights stay.
        if (from >= kSilent && to >= kSilent) {
            const double ratio = from / to;
            end.MinY *= ratio;
            end.MaxY *= ratio;
            for (auto& point : end.points) point.y *= ratio;
        }
    }
    if (end.points.size() > 1) end.NormalizeHeights();
    curve_.points.insert(curve_.points.end(), end.points.begin(), end.points.end());
    curve_.Normalize();
}

void YADSR::AssignSettings(const YADSR& other) {
    const YLockGuard guard(lock);
    settings = other.settings;
    custom_shape = other.custom_shape;
    immediate_release = other.immediate_release;
    attack_envelope = other.attack_envelope;
    release_envelope = other.release_envelope;
    sample_rate = other.sample_rate;
    UpdateEnvelope();
}

void YADSR::Store(const YStoreContext& context) {
    const YLockGuard guard(lock);
    const auto always = [&](const YString& name, Setting setting) { YStoreAlways(context, name, settings[setting]); };
    const auto drawn = [&](const YString& name, YEnvelope& envelope) {
        envelope.Store({context.store, context.item->GetOrAddSubItem(name)});
    };
    always("Attack", kAttack);
    always("Release", kRelease);
    // Comes before the branch, since a loaded flag decides which of the values are read.
    YStoreFlag(context, "CustomShape", custom_shape, false);
    YStoreFlag(context, "ImmediateRelease", immediate_release, true);
    if (custom_shape) {
        drawn("EnvelopeAttack", attack_envelope);
        drawn("EnvelopeRelease", release_envelope);
    } else {
        always("Delay", kDelay);
        always("Hold", kHold);
        YStoreNumber(context, "HoldLevel", settings[kHoldLevel], 1);
        always("Decay", kDecay);
        always("AttackShape", kAttackShape);
        always("DecayShape", kDecayShape);
        always("ReleaseShape", kReleaseShape);
        always("Sustain", kSustain);
        always("Smoothing", kSmoothing);
    }
    YStoreNumber(context, "Tremolo", settings[kTremolo], 0);
    YStoreNumber(context, "TremoloRate", settings[kTremoloRate], kDefaultTremoloRate);
    current_preset.Store(context);
    if (context.store) return;

    // A damaged project may say anything.
    const auto limit = [this](Setting first, Setting last, double low, double high) {
        for (int i = first; i <= last; ++i) settings[i] = std::clamp(settings[i], low, high);
    };
    // The ranges follow the numbers in Setting, so a new or moved entry there has to fit them.
    limit(kDelay, kRelease, 0, 10);
    limit(kSustain, kTremolo, 0, 1);
    limit(kAttackShape, kReleaseShape, -1, 1);
    limit(kTremoloRate, kTremoloRate, -2, 2);
    UpdateEnvelope();
}

void YADSR::Randomize() {
    const YLockGuard guard(lock);
    if (YRandomGenerator::Next() % 3 == 0) return;
    settings[kTremolo] = 0;
    // The curve doesn't depend on the tremolo, so clearing the flag is enough and no new stages
    // are needed.
    has_tremolo_ = false;
}

void YADSR::StartVoice(Voice& voice, double offset) {
    const YLockGuard guard(lock);
    const Stages& stages = *stages_.front();
    double position = -offset;
    if (!IsOver(voice) && voice.position < voice.stages->hold) {
        // Up to the end of the hold stage the note keeps its place and goes on along the new
        // curve.
        position = std::max(voice.position, position);
    } else if (!IsOver(voice)) {
        // The new attack takes over where it reaches the level of now.
        const double level = voice.ratio * voice.stages->computer.GetValue(voice.position, voice.cursor);
        double from = stages.delay, to = stages.attack;
        if (custom_shape || std::fabs(settings[kAttackShape]) >= kSame) {
            size_t cursor = 0;
            // Halving 20 times narrows an attack of 441 samples to less than 0.001. The search
            // counts on an attack that rises.
            for (int i = 0; i < 20; ++i) {
                const double middle = (from + to) / 2;
                if (stages.computer.GetValue(middle, cursor) < level) {
                    from = middle;
                } else {
                    to = middle;
                }
            }
            position = (from + to) / 2;
        } else {
            // A straight attack is solved directly: level 0.25 between 0 and 441 gives 110.25.
            position = from + (to - from) * level;
        }
    }
    // Has to come after the level was read from the old stages, since it replaces them and resets
    // cursor, ratio, countdown and both flags.
    voice = {.stages = stages_.front(), .position = position};
    // Without an attack and a decay the tremolo begins upwards.
    if (stages.decay < 1e-5 && tremolo_increment_ != 0) voice.tremolo_time = std::numbers::pi / tremolo_increment_;
}

void YADSR::StopVoice(Voice& voice) const {
    if (voice.stopped || IsOver(voice)) return;
    voice.stopped = true;
    // Stopped at 1000 with the sustain stage ending at 3087, the note plays 2087 samples more.
    voice.countdown = immediate_release ? 0 : std::max(voice.stages->sustain - voice.position, 0.0);
}

double YADSR::Step(Voice& voice, double samples) const {
    if (voice.position < 0) {
        // A voice that was never started stays where it is, as adding a block's samples to -1e50
        // changes nothing.
        voice.position += samples;
        return 0;
    }
    const Stages& stages = *voice.stages;
    double level = voice.ratio * stages.computer.GetValue(voice.position, voice.cursor);
    if (voice.released) {
        voice.position += samples;
        return level;
    }
    if (voice.position < stages.decay) {
        // A step that passes the decay lands on the plateau, where the position then rests. The
        // limit keeps a long step out of the release.
        voice.position = std::min(voice.position + samples, stages.sustain);
    } else if (has_tremolo_) {
        level -= std::sin(voice.tremolo_time * tremolo_increment_) * tremolo_depth_;
        voice.tremolo_time += samples;
    }
    // After an immediate stop the countdown is 0, so the next step already makes it negative and
    // begins the release.
    if (voice.stopped) voice.countdown -= samples;
    if (voice.countdown < 0) {
        voice.released = true;
        voice.position = stages.sustain;
        const double start = stages.computer.GetValue(stages.sustain, voice.cursor);
        // The level includes the tremolo, so the release goes on from what was last heard. A level
        // of 0.3 where the curve's release begins at 0.5 gives 0.6.
        voice.ratio = start > kSilent ? level / start : 1;
    }
    return level;
}
