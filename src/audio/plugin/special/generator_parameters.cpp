/*
 * Presents a signal generator to the host as runs of parameters, with rows that read one setting
 * in place and write it back. Writing a row doesn't recompute the signal: it raises
 * RebuildPending, and for the ten harmonics generator settings AnalysisPending too, and the work
 * is left for later. The rows hold references into the generator, so it must outlive the parameter
 * object returned here. YSpecialParameter calls the rows and the randomisers with the owner's lock
 * held, so nothing here locks. The order in which rows are added is their index for the host.
 */
#include "audio/plugin/special/generator_parameters.h"

#include <algorithm>
#include <cmath>

#include "audio/plugin/parameters/parameter_info.h"
#include "base/dsp/generator/signal_generator.h"

namespace {

// The cast would cut 2.9 to 2, but kStepShapeScale is whole, so ToSetting has rounded the value
// before it is formatted.
constexpr YValueText kStepShapeText = {[](double shape) { return YGetStepShapeName(static_cast<int32_t>(shape)); },
                                       [](const YString& text) { return static_cast<double>(text.ToInteger()); }};
// Not whole, unlike the scale of a step: a setting of 1.5 lies between two shapes.
constexpr YSpecialScale kShapeScale = {0, kYShapeCount - 1, &kYSignalShapeText};
constexpr YSpecialScale kStepShapeScale = {0, kYStepShapeCount - 1, &kStepShapeText, 1, true};

// clang-format off
constexpr struct {
    YString name;
    const YSpecialScale& scale;
    // A pointer to a member, so that one loop can bind the table to whichever generator is passed.
    double YHarmonicsGeneratorSettings::*setting;
} kHarmonicsGenerator[] = {
    {"Generator - Harmonicity",         kYBipolarScale,  &YHarmonics::Harmonicity},
    {"Generator - Slope",               kYBipolarScale,  &YHarmonics::Slope},
    {"Generator - Fullness",            kYUnipolarScale, &YHarmonics::Fullness},
    {"Generator - Fundamental minimum", kYUnipolarScale, &YHarmonics::FundamentalMinimum},
    {"Generator - Sample ratio",        kYUnipolarScale, &YHarmonics::SampleRatio},
    {"Post-processor - Sharpen",        kYBipolarScale,  &YHarmonics::Sharpen},
    {"Post-processor - Noise",          kYUnipolarScale, &YHarmonics::Noise},
    {"Post-processor - Clean",          kYUnipolarScale, &YHarmonics::Clean},
    {"Post-processor - Compress",       kYUnipolarScale, &YHarmonics::Compress},
    {"Post-processor - Harmonize",      kYUnipolarScale, &YHarmonics::Harmonize},
};
// clang-format on

YString Numbered(const YString& name, int32_t index) { return name + " " + YString::FromInt(index + 1); }

// Moves the shape by up to `amount` of its scale in either direction. The sum may leave 0 to 1, as
// ToSetting clamps it: 0.9 + 0.3 ends at the last shape.
void RandomizeShape(YSignalGenerator& generator, double amount) {
    const auto offset = [amount] { return (2 * YRandomGenerator::NextFraction() - 1) * amount; };
    generator.Shape = kShapeScale.ToSetting(kShapeScale.ToNormalised(generator.Shape) + offset());
    generator.EnvelopeDepth = YRandomGenerator::NextFraction();
    // Below the full amount the depth drifts by at most a quarter of it. At the full amount the
    // 20th power keeps most results near zero: 0.5 gives about 0.000001, 0.9 about 0.12.
    generator.StepDepth = amount < 1 ? std::clamp(generator.StepDepth + offset() / 4, 0.0, 1.0)
                                     : std::pow(YRandomGenerator::NextFraction(), 20);
    generator.RebuildPending = true;
}

}  // namespace

std::unique_ptr<YSpecialParameter> YCreateGeneratorParameters(YSignalGenerator& generator, YGeneratorRun run,
                                                              YSpecialOwner owner) {
    YSpecialParameter::Behaviour behaviour = {.glides = [] { return true; }};
    const auto add = [&]<typename T>(YString name, const YSpecialScale& scale, T& setting, bool analyse = false) {
        // `setting` is held by reference, so it has to be a member of the generator and not a
        // local.
        const auto set = [&generator, &setting, analyse](double value) {
            setting = static_cast<T>(value);
            generator.RebuildPending = true;
            generator.AnalysisPending |= analyse;
        };
        behaviour.rows.push_back({std::move(name), scale, [&setting] { return static_cast<double>(setting); }, set});
    };
    YSignalOperations& operations = generator.Operations;
    YHarmonics& harmonics = generator.Harmonics;
    switch (run) {
        case YGeneratorRun::Main:
            add("Shape", kShapeScale, generator.Shape);
            add("Custom morph", kYUnipolarScale, generator.EnvelopeDepth);
            add("Step sequencer", kYUnipolarScale, generator.StepDepth);
            add("Smoothness", kYUnipolarScale, generator.Smoothness);
            behaviour.randomize = [&generator](double amount) { RandomizeShape(generator, amount); };
            break;
        case YGeneratorRun::StepValues:
            owner.group = YJoinWithDash(owner.group, "Step sequencer");
            // `value` must be a reference: a copy would leave the row pointing at a loop variable
            // that is gone after the pass.
            for (int32_t i = 0; float& value : generator.StepValues) add(Numbered("Value", i++), kYBipolarScale, value);
            break;
        case YGeneratorRun::StepTypes:
            owner.group = YJoinWithDash(owner.group, "Step sequencer");
            for (int32_t i = 0; auto& type : generator.StepTypes) add(Numbered("Shape", i++), kStepShapeScale, type);
            break;
        case YGeneratorRun::Transformations:
            owner.group = YJoinWithDash(owner.group, "Transformations");
            add("Phase", kYBipolarScale, operations.Phase);
            add("Skew", kYBipolarScale, operations.Skew);
            add("Full skew", kYBipolarScale, operations.FullSkew);
            add("Halve", kYBipolarScale, operations.Halve);
            break;
        case YGeneratorRun::ShapeHarmonics:
            owner.group = YJoinWithDash(owner.group, "Shape harmonics");
            for (int32_t i = 0; i < operations.kAddedHarmonics; ++i) {
                // Level and phase alternate, so harmonic i has the indices 2i and 2i + 1.
                add(Numbered("Level", i), kYBipolarScale, operations.HarmonicAmplitudes[i]);
                add(Numbered("Phase", i), kYUnipolarScale, operations.HarmonicPhases[i]);
            }
            break;
        case YGeneratorRun::Harmonics:
            for (const auto& row : kHarmonicsGenerator) add(row.name, row.scale, harmonics.*row.setting, true);
            for (int32_t i = 0; i < 64; ++i) {
                // Behind the ten settings, harmonic i has the indices 10 + 2i and 11 + 2i; the
                // last phase is 137. These values ask for a rebuild but not for an analysis.
                add(Numbered("Harmonics - Level", i), kYUnipolarScale, harmonics.Magnitudes[i]);
                add(Numbered("Harmonics - Phase", i), kYUnipolarScale, harmonics.Phases[i]);
            }
            // Analyses at once rather than leaving it pending, within the lock that
            // YSpecialParameter::Randomize holds.
            behaviour.randomize = [&generator](double amount) {
                generator.Harmonics.Randomize(amount);
                generator.AnalyseSample();
            };
            break;
    }
    return std::make_unique<YSpecialParameter>(std::move(owner), std::move(behaviour));
}
