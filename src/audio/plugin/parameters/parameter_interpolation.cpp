/*
 * Spreads the change of a parameter between two blocks over the pieces of the later one. Bind
 * collects the parameters that may glide, Prepare compares their values with the end of the last
 * block and opens the glides, MoveTo sets the value for each piece, and Finish lands on the target
 * and closes them. All values here are on the host's normalised scale.
 */
#include "audio/plugin/parameters/parameter_interpolation.h"

#include <cmath>
#include <utility>

void YParameterInterpolation::Bind(const YAutomationTable& table) {
    parameters_.clear();
    adapters_.clear();
    // Has room for every adapter, since each one writes its values from its first index on.
    values_.resize(static_cast<size_t>(table.TotalCount()));
    table.ForEach([this](YAutomationAdapter& adapter) {
        const size_t before = parameters_.size();
        for (int32_t i = 0; i < adapter.Count(); ++i) {
            if (adapter.IsParameterInterpolated(i)) parameters_.push_back({&adapter, i});
        }
        if (parameters_.size() > before) adapters_.push_back(&adapter);
    });
    parameter_indices_.assign(values_.size(), -1);
    for (int32_t i = 0; i < std::ssize(parameters_); ++i) {
        parameter_indices_[parameters_[i].adapter->FirstIndex() + parameters_[i].index] = i;
    }
    restart_ = true;
}

bool YParameterInterpolation::Prepare(int32_t count, bool may_glide) {
    constexpr double kMinMove = 1e-5;
    for (YAutomationAdapter* adapter : adapters_) adapter->GetParameters(values_.data() + adapter->FirstIndex());
    bool any = false;
    for (Parameter& parameter : parameters_) {
        // Done for parameters at rest too, so a later glide starts from the latest value.
        parameter.start = parameter.target;
        parameter.target = values_[parameter.adapter->FirstIndex() + parameter.index];
        const double distance = parameter.target - parameter.start;
        parameter.moving = may_glide && !restart_ && std::fabs(distance) > kMinMove;
        if (!parameter.moving) continue;
        // From 0.2 to 0.6 over 400 samples the step is 0.001, and MoveTo(100) sets 0.3.
        parameter.step = distance / count;
        parameter.adapter->SetParameterInterpolation(parameter.index, true);
        any = true;
    }
    restart_ = false;
    return any;
}

void YParameterInterpolation::MoveTo(int32_t sample) {
    for (const Parameter& parameter : parameters_) {
        if (!parameter.moving) continue;
        parameter.adapter->SetParameter(parameter.index, parameter.start + sample * parameter.step, true);
    }
}

void YParameterInterpolation::Finish() {
    for (Parameter& parameter : parameters_) {
        if (!std::exchange(parameter.moving, false)) continue;
        // The last MoveTo was for the beginning of the last piece, so the target itself is still
        // to be set.
        parameter.adapter->SetParameter(parameter.index, parameter.target, true);
        parameter.adapter->SetParameterInterpolation(parameter.index, false);
    }
}

bool YParameterInterpolation::EndGlide(int32_t index, double value) {
    if (index >= std::ssize(parameter_indices_)) return false;  // nothing is bound yet
    if (parameter_indices_[index] < 0) return false;
    Parameter& parameter = parameters_[parameter_indices_[index]];
    // Stored even if nothing glides, because the next Prepare takes it as its start.
    parameter.target = value;
    if (!std::exchange(parameter.moving, false)) return false;
    parameter.adapter->SetParameterInterpolation(parameter.index, false);
    return true;
}
