#pragma once

#include "base/dsp/generator/harmonics.h"
#include "base/dsp/generator/operations.h"
#include "base/dsp/generator/step_sequence.h"
#include "base/presets/preset_info.h"

enum class YSignalGeneratorMode : int32_t { Normal, Harmonics };
inline constexpr YEnumNameIndex kYSignalGeneratorModeNames("Normal", "Harmonics");

// All that a signal generator builds its period from; a plain value.
//
// In the mode Normal four layers lie over each other: a built-in shape, a drawn one, the steps and a sample. Each
// replaces those below by its depth, from 0 to 1. The operations and the smoothing follow.
struct YSignalGeneratorSettings : YStepSequence {
    YSignalGeneratorSettings();

    // Takes off all layers, operations and harmonics. The shape and what was drawn or stepped stay.
    void ResetSettings();
    void SetCustomSample(const YAudioSampleBuffer& sample);  // all of it as one period; throws when it is empty

    size_t MaxCurvePoints() const;  // of the longest of the three drawn curves

    // Both ways. Only what the mode uses is stored; loading leaves the rest, and forgets the analysed recording.
    void Store(const YStoreContext& context);
    void StoreTransformations(const YStoreContext& context);  // of this, the operations and the sample

    YSignalGeneratorMode Mode = YSignalGeneratorMode::Normal;
    bool Normalize = true;

    double Shape = 5;  // 0 to 15: between the built-in shapes
    YEnvelope Envelope{0, 1, -1, 1};
    double EnvelopeDepth = 0;
    std::shared_ptr<const YPeriod> CustomSample;  // null: none is loaded
    double CustomSampleDepth = 0;
    YSignalOperations Operations;
    double Smoothness = 0;  // 0 to 1

    YHarmonics Harmonics;

    // Every setting above, with those of the steps: one that is missing here can be seen in an editor, but not heard.
    static constexpr auto AllSettings() {
        using S = YSignalGeneratorSettings;
        return std::tuple_cat(
            YStepSequence::AllSettings(),
            std::tuple(&S::Mode, &S::Normalize, &S::Shape, &S::Envelope, &S::EnvelopeDepth, &S::CustomSample,
                       &S::CustomSampleDepth, &S::Operations, &S::Smoothness, &S::Harmonics));
    }

    YPresetInfo current_preset;
};
