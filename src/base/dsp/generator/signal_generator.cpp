/*
 * Renders the settings into one table and carries settings and results between threads. A rebuild
 * either synthesizes the harmonics or blends base shape, envelope, steps and custom sample in this
 * order and then runs the operations on the result. Changes from outside do their slow part on
 * copies, take the lock to bring the outcome in, and set RebuildPending, so the table itself
 * changes only with the next Actualise.
 */
#include "base/dsp/generator/signal_generator.h"

#include <algorithm>
#include <utility>

#include "base/dsp/envelopes/envelope_computer.h"
#include "base/dsp/filters/gaussian_kernel.h"
#include "base/dsp/spectral/real_fft.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/mix_tables.h"

namespace {

constexpr double kWidestSmoothing = 256;  // samples to either side
constexpr double kMinDepth = 1e-5;

}  // namespace

struct YSignalGenerator::Workspace {
    // Holds one layer at a time while blending, later the copy of the table that an operation
    // reads from. Nothing in it is kept from one step to the next.
    YPeriod scratch;
    YEnvelopeComputer curve;
    YGaussianKernel kernel{kWidestSmoothing};
    YRealFFT fft;
};

YSignalGenerator::YSignalGenerator() : workspace_(std::make_unique<Workspace>()) {
    workspace_->curve.Reserve(Envelope.points.size());
    workspace_->fft.SetSize(kYPeriodLength);
    Actualise();
}

// Defined here because the unique_ptr can delete a Workspace only where that type is complete.
YSignalGenerator::~YSignalGenerator() = default;

void YSignalGenerator::Actualise() {
    RebuildPending = false;
    if (Mode == YSignalGeneratorMode::Harmonics) {
        Harmonics.Synthesize(table_, workspace_->fft);
        // The limit is far below the 0.1 of the other mode, so even a very quiet result is brought
        // to a peak of 1.
        if (Normalize) YNormalizePeriod(table_, 1e-10f);
    } else {
        BlendLayers();
        ApplyOperations();
    }
}

void YSignalGenerator::BlendLayers() {
    Shape = std::clamp(Shape, 0.0, kYShapeCount - 1.0);
    // Keeps the last blend below from dereferencing a missing sample.
    if (!CustomSample) CustomSampleDepth = 0;

    // Shape 15 is read as 14 with a morph of 1, so first + 1 stays in range.
    const int32_t first = std::min(static_cast<int32_t>(Shape), kYShapeCount - 2);
    const auto morph = static_cast<float>(Shape - first);
    YMixTables8192(table_.data(), YGetShapeTable(first).data(), 1 - morph, YGetShapeTable(first + 1).data(), morph);

    const auto blend = [this](const YPeriod& layer, double depth) {
        // A layer covers its share of what lies beneath: depths of 0.5 for envelope and steps
        // leave the base shape a quarter. A depth within kMinDepth of 1 counts as 1, so that
        // nothing remains of the layers below.
        const float share = depth < 1 - kMinDepth ? static_cast<float>(depth) : 1;
        YMixTables8192(table_.data(), table_.data(), 1 - share, layer.data(), share);
    };
    YPeriod& layer = workspace_->scratch;
    if (EnvelopeDepth >= kMinDepth) {
        workspace_->curve.Build(Envelope);
        workspace_->curve.ComputeBlock(layer.data(), 0, 1.0 / kYPeriodLength, kYPeriodLength);
        blend(layer, EnvelopeDepth);
    }
    if (StepDepth >= kMinDepth) {
        RenderSteps(layer, StepDepth);  // so they enter with the square of their depth; presets are tuned to that
        blend(layer, StepDepth);
    }
    if (CustomSampleDepth >= kMinDepth) blend(*CustomSample, CustomSampleDepth);
}

void YSignalGenerator::ApplyOperations() {
    auto& [scratch, curve, kernel, fft] = *workspace_;
    Operations.Warp(table_, scratch);
    if (Operations.TransformEnable) {
        scratch = table_;
        curve.Build(Operations.Transform);
        // The table briefly holds positions instead of samples. This step size reaches the end of
        // the curve at the last entry; a value of 1 there reads position 8192, which wraps to the
        // start of the period.
        curve.ComputeBlock(table_.data(), 0, 1.0 / (kYPeriodLength - 1), kYPeriodLength);
        for (float& value : table_) value = YReadPeriod(scratch, value * kYPeriodLength);
    }
    if (Smoothness > 0) {
        scratch = table_;
        kernel.Set(std::min(Smoothness, 1.0) * kWidestSmoothing);
        kernel.ApplyCircular(scratch, table_);
    }
    if (Normalize) {
        constexpr float kQuietest = 0.1f;  // what is left of a shape that has nearly cancelled stays small
        // A peak of 0.05 is divided by 0.1 and ends up at 0.5.
        const float peak = std::max(YVectorMaxAbs(table_.data(), kYPeriodLength), kQuietest);
        YVectorScale(table_.data(), kYPeriodLength, 1 / peak);
    }
    // Comes after normalizing, so that the curve sees the scaled values and its own output level
    // is kept.
    if (Operations.AmplitudeTransformEnable) {
        curve.Build(Operations.AmplitudeTransform);
        for (float& value : table_) value = static_cast<float>(curve.GetValue(value));
    }
}

YSignalGeneratorSettings YSignalGenerator::CopySettings() const {
    const YLockGuard guard(lock);
    return *this;
}

void YSignalGenerator::AssignSettings(YSignalGeneratorSettings settings) {
    // The template argument limits the swap to the settings, so table, lock and flags stay. The
    // old settings end up in the parameter and are freed after the lock is released.
    ChangeSettings(settings.MaxCurvePoints(), [&] { std::swap<YSignalGeneratorSettings>(*this, settings); });
}

void YSignalGenerator::ChangeSettings(size_t curve_points, const std::function<void()>& change) {
    // Reserved before the lock is taken and declared before the guard, so that whichever computer
    // is left over is destroyed after the unlock.
    YEnvelopeComputer curve;
    curve.Reserve(curve_points);
    const YLockGuard guard(lock);
    change();
    if (curve_points >= MaxCurvePoints()) std::swap(workspace_->curve, curve);  // else the old one has room for all
    RebuildPending = true;
}

void YSignalGenerator::Store(const YStoreContext& context) {
    // Works on a copy, so that the lock isn't held while the project is read or written.
    YSignalGeneratorSettings settings = CopySettings();
    settings.Store(context);
    if (!context.store) AssignSettings(std::move(settings));
}

void YSignalGenerator::ConvertToHarmonics(const YPeriod& period) {
    YHarmonics harmonics = CopySettings().Harmonics;
    harmonics.TakeFrom(period);
    TakeHarmonics(harmonics, true);
}

void YSignalGenerator::AnalyseSample() {
    YHarmonics harmonics = [this] {
        const YLockGuard guard(lock);
        AnalysisPending = false;  // a change meanwhile asks for another one
        return Harmonics;
    }();
    // Runs on the copy without the lock. If it fails, its results and text are still taken over,
    // but the mode stays as it is.
    const bool analysed = harmonics.Generate();
    TakeHarmonics(harmonics, analysed);
}

// Only the results, since the settings may have been automated meanwhile.
void YSignalGenerator::TakeHarmonics(const YHarmonics& result, bool enter_mode) {
    const YLockGuard guard(lock);
    Harmonics.Magnitudes = result.Magnitudes;
    Harmonics.Phases = result.Phases;
    Harmonics.PeriodView = result.PeriodView;
    Harmonics.AnalysisText = result.AnalysisText;
    if (enter_mode) Mode = YSignalGeneratorMode::Harmonics;
    RebuildPending = true;
}
