#include "audio/modulation/lfo/lfo_values.h"

#include <cmath>
#include <numbers>

#include "audio/analyzer/spectrum.h"
#include "audio/plugin/parameters/stored_description.h"

namespace {

constexpr YValueText kPositiveText = {[](double value) { return YString::FromDouble(value, 6); },
                                      [](const YString& text) { return text.ToDouble() > 0 ? text.ToDouble() : NAN; }};

// Range, scale and text
struct Kind {
    double low = 0, high = 1;
    const YValueText* text = nullptr;
    YString format = {};
    YParameterCurve curve = YParameterCurve::Linear;
    YParameterType type = YParameterType::Float;
};

using Curve = YParameterCurve;
// clang-format off
constexpr Kind kSwitch    = {.type = YParameterType::Bool};
constexpr Kind kRate      = {0.001, 1, &kPositiveText};
constexpr Kind kPercent   = {0, 1, &kYPercentText};
constexpr Kind kDoublings = {-10, 10, &kYPercentText};
constexpr Kind kTime      = {0, 1, &kYMillisecondsText, {}, Curve::Square};
constexpr Kind kEvenTime  = {0, 1, &kYMillisecondsText};
constexpr Kind kShortTime = {0, 0.1, &kYMillisecondsText, {}, Curve::Square};
constexpr Kind kPhase     = {0, 1, &kYDegreesText};
constexpr Kind kInterval  = {0, 2, &kYDegreesText};
constexpr Kind kVolume    = {0, 1, &kYVolumeText};
constexpr Kind kGate      = {0, 1, &kYVolumeText, {}, Curve::Square};
constexpr Kind kDecibels  = {-120, 0, nullptr, "{+0.2} dB"};
constexpr Kind kHertz     = {kYLog20Hz, kYLog20kHz, &kYFrequencyLogText};
constexpr Kind kQ         = {0.05, 10, nullptr, "{0.2}", Curve::FourthPower};
constexpr Kind kOctaves   = {-10, 10, nullptr, "{+0}", Curve::Linear, YParameterType::Int};
constexpr Kind kSemitones = {-24, 24, nullptr, "{+0}", Curve::Linear, YParameterType::Int};
constexpr Kind kCents     = {-100, 100, nullptr, "{+0.1}"};

constexpr double kLog50Hz = 1.6989700043360187, kLog2kHz = 3.3010299956639813;
constexpr double kMinus15dB = 0.17782794100389228, kMinus25dB = 0.05623413251903491;
constexpr double kButterworth = std::numbers::sqrt2 / 2;

constexpr struct Row {
    YString name;
    const Kind& kind;
    double default_value;
    YHostOrder order_key;
    YString subitem, key;
    std::optional<double> missing = {};  // where a project without the key means another value
} kRows[] = {
    {"Enabled",                          kSwitch,    0,            kYOrderFirst,             "",              "Enabled"},
    {"Frequency",                        kRate,      0.1,          kYOrderFirst,             "",              "Frequency"},
    {"Side-chain",                       kSwitch,    0,            kYOrderSideChain,          "",              "SideChain"},
    {"Automated value",                  kPercent,   0.5,          kYOrderAutomatedValue,     "",              ""},

    {"Follower - LFO modulation",        kPercent,   0,            kYOrderRandomizer,         "Envelope",      "LFOModulation"},
    {"Follower - Attack",                kTime,      0.01,         kYOrderModulator,          "Envelope",      "Attack"},
    {"Follower - Release",               kTime,      0.1,          kYOrderModulator,          "Envelope",      "Release"},
    {"Follower - Hold",                  kTime,      0,            kYOrderFollowerHold,       "Envelope",      "Hold"},
    {"Follower - RMS length",            kShortTime, 0.01,         kYOrderFollowerHold,       "Envelope",      "RMSLength"},
    {"Follower - Phase",                 kPhase,     0.75,         kYOrderModulator,          "Envelope",      "PhaseShift"},
    {"Follower - Interval size",         kInterval,  0.5,          kYOrderModulator,          "Envelope",      "IntervalSize"},
    {"Follower - Threshold",             kVolume,    0.025,        kYOrderModulator,          "Envelope",      "Threshold"},
    {"Follower - Level min",             kDecibels,  -50,          kYOrderFollowerLevel,      "Envelope",      "LevelMin"},
    {"Follower - Level max",             kDecibels,  0,            kYOrderFollowerLevel,      "Envelope",      "LevelMax"},
    {"Follower - Bandpass min",          kHertz,     kYLog20Hz,    kYOrderFollowerBandpass,   "Envelope",      "BandPassMin"},
    {"Follower - Bandpass max",          kHertz,     kYLog20kHz,   kYOrderFollowerBandpass,   "Envelope",      "BandPassMax"},
    {"Follower - Bandpass Q",            kQ,         kButterworth, kYOrderFollowerBandpass,   "Envelope",      "BandPassQ"},

    {"Envelope - LFO modulation",        kPercent,   0,            kYOrderRandomizer,         "AudioEnvelope", "LFOModulation"},
    {"Envelope - Threshold on",          kGate,      kMinus15dB,   kYOrderModulator,          "AudioEnvelope", "ThresholdOn"},
    {"Envelope - Threshold off",         kGate,      kMinus25dB,   kYOrderModulator,          "AudioEnvelope", "ThresholdOff"},
    {"Envelope - RMS length",            kShortTime, 0.01,         kYOrderModulator,          "AudioEnvelope", "RMSLength"},
    {"Envelope - Phase",                 kPhase,     0.75,         kYOrderModulator,          "AudioEnvelope", "PhaseShift"},
    {"Envelope - Interval size",         kInterval,  0.5,          kYOrderModulator,          "AudioEnvelope", "IntervalSize"},

    {"Randomizer - LFO modulation",      kPercent,   0,            kYOrderRandomizer,         "Random",        "LFOModulation"},
    {"Randomizer - Speed",               kDoublings, 0,            kYOrderRandomizer,         "Random",        "Speed"},
    {"Randomizer - Smoothness",          kPercent,   1,            kYOrderRandomizer,         "Random",        "Smoothness"},
    {"Randomizer - Phase",               kPhase,     0.75,         kYOrderRandomizer,         "Random",        "PhaseShift"},
    {"Randomizer - Interval size",       kInterval,  0.5,          kYOrderRandomizer,         "Random",        "IntervalSize"},

    {"Pitch - LFO modulation",           kPercent,   0,            kYOrderPitch,              "Pitch",         "LFOModulation"},
    {"Pitch - Shift octaves",            kOctaves,   0,            kYOrderPitch,              "Pitch",         "ShiftOctaves"},
    {"Pitch - Shift semitones",          kSemitones, 0,            kYOrderPitch,              "Pitch",         "ShiftSemitones"},
    {"Pitch - Shift cents",              kCents,     0,            kYOrderPitch,              "Pitch",         "ShiftCents"},
    {"Pitch - Min frequency",            kHertz,     kYLog20Hz,    kYOrderPitch,              "Pitch",         "MinFrequency"},
    {"Pitch - Max frequency",            kHertz,     kYLog20kHz,   kYOrderPitch,              "Pitch",         "MaxFrequency"},
    {"Pitch - Min recognized frequency", kHertz,     kLog50Hz,     kYOrderPitchRange,         "Pitch",         "MinFrequencyRec"},
    {"Pitch - Max recognized frequency", kHertz,     kLog2kHz,     kYOrderPitchRange,         "Pitch",         "MaxFrequencyRec", kYLog20kHz},
    {"Pitch - Stabilization",            kEvenTime,  0.01,         kYOrderPitchStabilization, "Pitch",         "Stabilization",   0},
    {"Pitch - Speed",                    kPercent,   0.75,         kYOrderPitchSpeed,         "Pitch",         "Speed",           1},
    {"Pitch - Threshold",                kVolume,    0.1,          kYOrderPitchDetection,     "Pitch",         "Threshold",       0},
    {"Pitch - Detection accuracy",       kPercent,   0.8,          kYOrderPitchDetection,     "Pitch",         "Accuracy"},
    {"Pitch - Auto-tune speed",          kPercent,   0.5,          kYOrderPitch,              "Pitch",         "AutoTuneSpeed"},
    {"Pitch - Auto-tune depth",          kPercent,   0.5,          kYOrderPitch,              "Pitch",         "AutoTuneDepth"},
};
// clang-format on
static_assert(std::size(kRows) == static_cast<size_t>(YLFOValue::Count));

}  // namespace

YLFOValues::YLFOValues() {
    for (size_t i = 0; i < infos_.size(); ++i) {
        const Row& row = kRows[i];
        YParameterInfo& info = infos_[i];
        info.SetFloat(row.name, {}, {}, row.kind.low, row.kind.high, row.default_value, row.kind.format, row.kind.text);
        info.type = row.kind.type;
        info.curve = row.kind.curve;
        info.order_key = row.order_key;
    }
}

void YLFOValues::Reset() {
    for (YParameterInfo& info : infos_) info.value = info.default_value;
}

void YLFOValues::Store(const YStoreContext& context, YLFOValue which) {
    const Row& row = kRows[static_cast<size_t>(which)];
    YStoreDescription(context, row.key, Info(which), row.missing.value_or(row.default_value));
}

void YLFOValues::Store(const YStoreContext& context, const YString& subitem) {
    for (size_t i = 0; i < infos_.size(); ++i) {
        if (kRows[i].subitem == subitem) Store(context, static_cast<YLFOValue>(i));
    }
}
