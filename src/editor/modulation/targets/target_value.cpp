#include "editor/modulation/targets/target_value.h"

#include <cmath>

#include "audio/plugin/parameters/host_parameters.h"
#include "base/values/units.h"

YTargetValue::YTargetValue(YValueBinding<double> variable, double usual, YHostParameters& plugin,
                           std::function<int32_t()> parameter)
    : YValueNumber(variable, 0, 1), plugin_(plugin), parameter_(std::move(parameter)) {
    default_value = usual;
}

YString YTargetValue::Format(double value) const {
    const int32_t index = parameter_();
    return index < 0 ? kYPercentText.format(value) : plugin_.GetParameterValueNameFrom01(index, value);
}

bool YTargetValue::FromText(const YString& text) {
    if (text.IsEmpty()) return false;
    const int32_t index = parameter_();
    const double value = index < 0 ? kYPercentText.parse(text) : plugin_.ParseParameterValueName(index, text);
    return !std::isnan(value) && SetValue(value);
}
