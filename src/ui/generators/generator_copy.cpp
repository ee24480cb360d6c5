#include "ui/generators/generator_copy.h"

#include <utility>

namespace {

// These call `visit` with the same setting of each record.

void VisitCurvesAndSwitches(auto visit, auto&... s) {
    visit(s.Envelope...), visit(s.StepBaseLowest...);
    visit(s.Operations.Transform...), visit(s.Operations.TransformEnable...);
    visit(s.Operations.AmplitudeTransform...), visit(s.Operations.AmplitudeTransformEnable...);
}

void VisitEach(auto visit, auto& first, auto&... others) {
    for (size_t i = 0; i < first.size(); ++i) visit(first[i], others[i]...);
}

void VisitOperations(auto visit, auto&... s) {
    visit(s.Phase...), visit(s.Skew...), visit(s.FullSkew...), visit(s.Halve...), visit(s.Fundamental...);
    VisitEach(visit, s.HarmonicAmplitudes...), VisitEach(visit, s.HarmonicPhases...);
}

void VisitHarmonics(auto visit, auto&... s) {
    visit(s.Harmonicity...), visit(s.Slope...), visit(s.Fullness...), visit(s.FundamentalMinimum...), visit(s.Seed...);
    visit(s.Sharpen...), visit(s.Noise...), visit(s.Clean...), visit(s.Compress...), visit(s.Harmonize...);
    visit(s.SampleRatio...), visit(s.SamplePosition...), visit(s.SampleAveraging...), visit(s.DetectionMode...);
    visit(s.SampleFilePath...), visit(s.Sample...), visit(s.PeriodView...), visit(s.AnalysisText...);
    visit(s.Count...), VisitEach(visit, s.Magnitudes...), VisitEach(visit, s.Phases...);
}

void VisitSettings(auto visit, auto&... s) {
    visit(s.Mode...), visit(s.Normalize...), visit(s.Shape...), visit(s.EnvelopeDepth...), visit(s.Smoothness...);
    visit(s.CustomSample...), visit(s.CustomSampleDepth...);
    visit(s.StepCount...), visit(s.StepQuantization...), visit(s.StepDepth...);
    VisitEach(visit, s.StepValues...), VisitEach(visit, s.StepTypes...);
    VisitCurvesAndSwitches(visit, s...);
    VisitOperations(visit, s.Operations...);
    VisitHarmonics(visit, s.Harmonics...);
}

auto NoteDifference(bool& differs) {
    return [&differs](const auto& one, const auto& other) { differs |= one != other; };
}

}  // namespace

YGeneratorCopy::YGeneratorCopy(YSignalGenerator& playing) : playing_(playing), agreed_(playing.CopySettings()) {
    shown.AssignSettings(agreed_);
    shown.Actualise();
}

YGeneratorCopy::Changes YGeneratorCopy::Exchange() {
    Changes changes;
    if (detached_) return changes;
    VisitSettings(NoteDifference(changes.any), shown, agreed_);
    if (changes.any) HandOver();

    agreed_ = playing_.CopySettings();
    VisitSettings(NoteDifference(changes.any), shown, agreed_);
    VisitCurvesAndSwitches(NoteDifference(changes.replaced), shown, agreed_);
    if (changes.any) {
        shown.AssignSettings(agreed_);
        shown.Actualise();
    }
    return changes;
}

// By swapping, so that nothing is allocated or freed under the lock.
void YGeneratorCopy::HandOver() {
    YSignalGeneratorSettings spare = shown;
    playing_.ChangeSettings(spare.MostCurvePoints(), [&] {
        const auto take = [](auto& playing, auto& edited, const auto& agreed) {
            if (edited != agreed) std::swap(playing, edited);
        };
        VisitSettings(take, playing_, spare, agreed_);
    });
}

void YGeneratorCopy::SetDetached(bool detached) {
    if (std::exchange(detached_, detached) && !detached) agreed_ = shown;
}
