#include "base/values/number.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "base/core/text/format.h"
#include "base/core/text/scanner.h"

template <typename T>
YValueNumber<T>::YValueNumber(YValueBinding<T> variable, T from, T to)
    : minimum(from), maximum(to), variable_(variable) {
    YValueNumber::Validate();
    default_value = GetValue();
    fine_step = static_cast<T>((static_cast<double>(to) - static_cast<double>(from)) * 0.0005);
    if (fine_step <= 0) fine_step = 1;
    coarse_step = static_cast<T>(10 * fine_step);
}

template <typename T>
typename YValueNumber<T>::Wide YValueNumber<T>::Limit(Wide value) const {
    return std::max<Wide>(minimum, std::min<Wide>(value, maximum));  // in this order "not a number" is the minimum
}

template <typename T>
bool YValueNumber<T>::SetValue(Wide value) {
    const T limited = static_cast<T>(Limit(value));
    if (limited == GetValue()) return false;
    variable_.Set(limited);
    return true;
}

// --- texts ---

template <typename T>
YString YValueNumber<T>::Format(Wide value) const {
    return YFormat(format, value);
}

template <typename T>
bool YValueNumber<T>::FromText(const YString& text) {
    YString typed = text;
    typed.Trim();
    YStringScanner scanner(format, typed);
    if (scanner.GetFieldCount() != 1) return false;
    Wide value = 0;
    if constexpr (std::is_integral_v<T>) {
        scanner.GetInteger(value);
    } else {
        scanner.GetReal(value);
    }
    return SetValue(value);
}

template <typename T>
const YCharFilter& YValueNumber<T>::GetCharFilter() const {
    return std::is_integral_v<T> ? YCharFilter::IntegerFilter : YCharFilter::FloatFilter;
}

// --- storage ---

template <typename T>
typename YValueNumber<T>::Wide YValueNumber<T>::ReadNumber(const YString& text) {
    if constexpr (std::is_integral_v<T>) {
        return text.ToInteger();
    } else {
        return text.ToDouble();
    }
}

template <typename T>
YString YValueNumber<T>::GetText() const {
    if constexpr (std::is_integral_v<T>) {
        return YString::FromInt(GetValue());
    } else {
        return YString::FromDouble(GetValue(), 6);
    }
}

template <typename T>
bool YValueNumber<T>::Store(YXMLItem& item) const {
    if constexpr (!std::is_same_v<T, double>) return YValue::Store(item);
    item.SetAttributeDouble(GetName(), static_cast<double>(GetValue()));  // more digits than the text
    return true;
}

template <typename T>
void YValueNumber<T>::LoadDefinition(YXMLItem& item) {
    YValue::LoadDefinition(item);
    const auto load = [&item](const YString& name, T& number) {
        const bool found = item.HasAttribute(name);
        if (found) number = static_cast<T>(ReadNumber(item.GetCachedAttribute()));
        return found;
    };
    load("min", minimum);
    load("max", maximum);
    const bool has_default = load("default", default_value);
    if (has_default) SetDefault();
    if (T value{}; load("value", value)) {
        SetValue(value);
        if (!has_default) default_value = value;
    }
    load("inc", fine_step);
    if (!load("maxinc", coarse_step)) coarse_step = std::max(coarse_step, fine_step);
    if (item.HasAttribute("format")) format = item.GetCachedAttribute();
}

// --- scale and steps ---

template <typename T>
double YValueNumber<T>::GetNormalized() const {
    if (maximum == minimum) return 0;
    const double start = static_cast<double>(minimum);
    return LimitPosition((static_cast<double>(GetValue()) - start) / (static_cast<double>(maximum) - start));
}

template <typename T>
typename YValueNumber<T>::Wide YValueNumber<T>::GetValueAt(double position) const {
    const double start = static_cast<double>(minimum);
    const double distance = (static_cast<double>(maximum) - start) * LimitPosition(position);
    if constexpr (std::is_integral_v<T>) {
        return minimum + static_cast<Wide>(distance + 0.5);
    } else {
        return start + distance;
    }
}

template <typename T>
bool YValueNumber<T>::StepBy(int steps) {
    Wide count = steps;
    if constexpr (std::is_integral_v<T>) {  // four notches a step: integers have few steps
        if (steps != 0) count = std::max<Wide>(std::abs(count) / 4, 1) * (steps < 0 ? -1 : 1);
    }
    return SetValue(GetValue() + count * fine_step);
}

template <typename T>
bool YValueNumber<T>::StepWithAcceleration(int steps, int level) {
    const double size = std::min(std::ldexp(static_cast<double>(fine_step), level), static_cast<double>(coarse_step));
    return SetValue(GetValue() + steps * static_cast<Wide>(size));
}

template <typename T>
int YValueNumber<T>::GetItemCount() const {
    if constexpr (!std::is_integral_v<T>) return 0;
    return static_cast<int>(std::min(static_cast<double>(maximum) - static_cast<double>(minimum) + 1, double{INT_MAX}));
}

template class YValueNumber<double>;
template class YValueNumber<float>;
template class YValueNumber<int32_t>;
template class YValueNumber<int64_t>;
template class YValueNumber<int16_t>;
