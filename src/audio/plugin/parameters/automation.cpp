#include "audio/plugin/parameters/automation.h"

#include <algorithm>

#include "audio/plugin/parameters/host_parameters.h"
#include "base/core/random.h"

void YAutomationAdapter::Randomize(double amount) {
    if (!IsRandomizable()) return;
    for (int32_t i = 0; i < count_; ++i) {
        if (!IsParameterRandomizable(i)) continue;
        const double random = YRandomGenerator::NextFraction();
        SetParameter(i, amount >= 1 ? random : std::clamp(GetParameter(i) + (2 * random - 1) * amount, 0.0, 1.0), true);
    }
}

void YAutomationAdapter::SendAutomationValue(int32_t index, double value) {
    if (plugin_) plugin_->SendAutomationToHost(first_index_ + index, value);
}

void YAutomationAdapter::SendAutomationValueWithChange(int32_t index, double value) {
    constexpr double kChange = 1e-10;
    SendAutomationValue(index, value > kChange ? value - kChange : value + kChange);
    SendAutomationValue(index, value);
}

void YAutomationAdapter::SendAllAutomation() {
    for (int32_t i = 0; i < count_; ++i) SendAutomation(i);
}

void YAutomationAdapter::ReportValuesChanged() {
    if (plugin_) plugin_->ReportValuesChanged();
}

void YAutomationAdapter::JumpToParameters() {
    if (plugin_) plugin_->JumpToParameters();
}
