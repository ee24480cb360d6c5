/*
 * Fills, resets and stores the settings a signal generator builds its period from. Storing and
 * loading run through the same calls, and the mode goes first because it decides which branch
 * follows. A custom sample is built in a fresh period and put in place when finished, so copies of
 * the settings that share the old one don't change.
 */
#include "base/dsp/generator/generator_settings.h"

#include <algorithm>
#include <cmath>

#include "base/core/exception.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/dsp/generator/stored_tables.h"
#include "base/streams/xml/store_limited.h"

YSignalGeneratorSettings::YSignalGeneratorSettings() {
    Envelope.AddBoundaryPoints(0, 0);
    // Goes between the two end points, which must exist by now: from 0 up to 1 at a quarter, down
    // to -1 at three quarters and back to 0.
    Envelope.points.insert(Envelope.points.begin() + 1, {{.x = 0.25, .y = 1}, {.x = 0.75, .y = -1}});
}

void YSignalGeneratorSettings::ResetSettings() {
    Mode = YSignalGeneratorMode::Normal;
    EnvelopeDepth = StepDepth = CustomSampleDepth = Smoothness = 0;
    StepBaseLowest = true;
    StepQuantization = 1;
    CustomSample.reset();
    Harmonics = {};

    // The drawn curves move into a fresh object, so their points outlive the reset of the other
    // operations.
    YSignalOperations none;
    none.Transform = std::move(Operations.Transform);
    none.AmplitudeTransform = std::move(Operations.AmplitudeTransform);
    Operations = std::move(none);
}

void YSignalGeneratorSettings::SetCustomSample(const YAudioSampleBuffer& sample) {
    if (sample.Length() < 1) throw YException(YTranslate("Specified sample is empty"));
    auto period = std::make_shared<YPeriod>();
    for (int64_t i = 0; i < kYPeriodLength; ++i) {
        // Takes the first channel, without interpolation. With a sample half as long as the
        // period, i and i + 1 for even i read the same value. The product is 64 bits wide, and the
        // index stays below the length.
        const float value = sample.Channel(0)[i * sample.Length() / kYPeriodLength];
        (*period)[i] = std::isfinite(value) ? value : 0;
    }
    YNormalizePeriod(*period, 1e-8f);
    CustomSample = std::move(period);
}

size_t YSignalGeneratorSettings::MaxCurvePoints() const {
    return std::max(
        {Envelope.points.size(), Operations.Transform.points.size(), Operations.AmplitudeTransform.points.size()});
}

void YSignalGeneratorSettings::Store(const YStoreContext& context) {
    if (!context.store) {
        Normalize = true;
        Harmonics.SampleFilePath = {};
        Harmonics.Sample.reset();
        Harmonics.PeriodView.reset();
    }
    YStoreName(context, "Mode", Mode, kYSignalGeneratorModeNames, YSignalGeneratorMode::Normal);
    YStoreAlways(context, "Normalize", Normalize);
    if (Mode == YSignalGeneratorMode::Harmonics) {
        Harmonics.StoreHarmonics(YSubContext(context, "Harmonics"));
        Harmonics.StoreGeneratorSettings(YSubContext(context, "Harmonics"));
    } else {
        // Loading must not leave the depth of the previous settings in force.
        if (!context.store) EnvelopeDepth = 0;
        YStoreAlwaysLimited(context, "value", Shape, 0.0, kYShapeCount - 1.0);
        YStoreAlwaysLimited(context, "Smoothness", Smoothness, 0.0, 1.0);
        YStoreAlwaysLimited(context, "EnvelopeDepth", EnvelopeDepth, 0.0, 1.0);
        if (context.store || context.item->HasSubItem("Envelope")) Envelope.Store(YSubContext(context, "Envelope"));
        // Emptying the item drops what an earlier save left there. It also makes the item exist,
        // so the next line stores the steps; on loading, a missing item leaves them as they are.
        if (context.store) context.item->GetOrAddSubItem("Step")->Clear();
        if (context.item->HasSubItem("Step")) StoreSteps(YSubContext(context, "Step"));
        StoreTransformations(context);
    }
    current_preset.Store(context);
}

void YSignalGeneratorSettings::StoreTransformations(const YStoreContext& context) {
    Operations.Store(YSubContext(context, "Operations"));
    const YString name = "CustomSample";
    // Otherwise a sample saved earlier would come back at the next loading.
    if (context.store && !CustomSample) return context.item->RemoveSubItems(name);
    if (!context.store && !context.item->HasSubItem(name)) {
        CustomSample.reset();
        CustomSampleDepth = 0;
        return;
    }
    // The shared sample is const, so loading fills a copy and then swaps it in; storing just reads
    // the copy.
    auto period = std::make_shared<YPeriod>(CustomSample ? *CustomSample : YPeriod{});
    YStoreFloatTable(YSubContext(context, name), *period, -1, 1);
    YStoreAlwaysLimited(YSubContext(context, name), "Depth", CustomSampleDepth, 0.0, 1.0);
    if (!context.store) CustomSample = std::move(period);
}
