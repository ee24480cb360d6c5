/*
 * Fills parameter descriptions and converts their values between three forms: the value in its own
 * range, the host's scale from 0 to 1, and text. The setters share SetFloat and then put their own
 * type over it, and that type selects the branch in each conversion. GetValue and SetValue go to
 * the switch of a group where there is one, otherwise to the value in the description.
 * Randomisation works through the same conversions and limits, so a random value ends up within
 * the range.
 */
#include "audio/plugin/parameters/parameter_info.h"

#include <algorithm>
#include <cmath>

#include "base/core/random.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"

namespace {

// Halves go up for negative values too: -2.5 becomes -2, where std::round would give -3.
double RoundHalfUp(double value) { return std::floor(value + 0.5); }

// Both work on the part of the range that lies below a value.
double Bend(double part, YParameterCurve curve) {
    if (curve == YParameterCurve::Linear) return part;
    return curve == YParameterCurve::Square ? part * part : part * part * part * part;
}

// The inverse of Bend. With the fourth power a part of 0.0625 has the root 0.25, whose root is
// 0.5, and Bend takes 0.5 back to 0.0625.
double Straighten(double part, YParameterCurve curve) {
    if (curve == YParameterCurve::Linear) return part;
    const double root = std::sqrt(std::max(part, 0.0));  // a typed value may lie below the range
    return curve == YParameterCurve::Square ? root : std::sqrt(root);
}

}  // namespace

YString YJoinWithDash(const YString& first, const YString& second) {
    return first.IsEmpty() || second.IsEmpty() ? first + second : first + " - " + second;
}

void YParameterInfo::SetFloat(YString new_name, YString new_id, YString new_help, double new_minimum,
                              double new_maximum, double new_default, YString new_format,
                              const YValueText* new_value_text) {
    type = YParameterType::Float;
    name = std::move(new_name);
    id = std::move(new_id);
    help = std::move(new_help);
    minimum = new_minimum;
    maximum = new_maximum;
    value = default_value = new_default;
    format = std::move(new_format);
    value_text = new_value_text;
}

void YParameterInfo::SetInt(YString new_name, YString new_id, YString new_help, int32_t new_minimum,
                            int32_t new_maximum, YString new_format) {
    SetFloat(std::move(new_name), std::move(new_id), std::move(new_help), new_minimum, new_maximum, 0,
             std::move(new_format));
    // Has to follow SetFloat, which sets the type to Float.
    type = YParameterType::Int;
}

void YParameterInfo::SetEnum(YString new_name, YString new_id, YString new_help, std::vector<YString> new_value_names,
                             int32_t default_index) {
    // The names must be in place before ValueCount gives the maximum below: three names make a
    // range from 0 to 2.
    value_names = std::move(new_value_names);
    SetFloat(std::move(new_name), std::move(new_id), std::move(new_help), 0, std::max(ValueCount() - 1, 0),
             default_index);
    type = YParameterType::Enum;
}

void YParameterInfo::SetBool(YString new_name, YString new_id, YString new_help) {
    SetFloat(std::move(new_name), std::move(new_id), std::move(new_help), 0, 1, 0);
    type = YParameterType::Bool;
}

void YParameterInfo::SetGroup(YString new_name, YString new_help, bool same_row, YString new_id) {
    SetFloat(std::move(new_name), std::move(new_id), std::move(new_help), 0, 1, 0);
    type = YParameterType::Group;
    // SetPlaces writes all three kinds of control, so the single column for sliders has to be set
    // after it.
    look.SetPlaces({.columns = 2, .same_row = same_row});
    look.sliders.columns = 1;
}

YString YParameterInfo::GetEnumValueName(int32_t index) const {
    return index >= 0 && index < ValueCount() ? value_names[index] : YString();
}

int32_t YParameterInfo::FindEnumValue(const YString& value_name) const {
    for (int32_t i = 0; i < ValueCount(); ++i) {
        if (YCompareNoCase(value_names[i], value_name) == 0) return i;
    }
    return -1;
}

YString YParameterInfo::GetFullName() const { return YJoinWithDash(group_name, short_name); }

double YParameterInfo::ClampValue(double of_value) const {
    return std::max(minimum, std::min(of_value, maximum));  // in this order NaN becomes the minimum
}

double YParameterInfo::GetValue() const { return group_switch ? group_switch->load() : value.Get(); }

void YParameterInfo::SetValue(double new_value) {
    // A group's switch belongs to the effect and takes the place of the stored value, which stays
    // as it was.
    if (group_switch) {
        *group_switch = new_value != 0;
    } else {
        value = new_value;
    }
}

double YParameterInfo::FromNormalised(double normalised) const {
    switch (type) {
        case YParameterType::Float: return minimum + (maximum - minimum) * Bend(normalised, curve);
        // In a range from 0 to 10, 0.25 gives 2.5 and so 3.
        case YParameterType::Int: return RoundHalfUp(minimum + (maximum - minimum) * normalised);
        case YParameterType::Enum:  // each value has an equal share of the scale
            // With three names 0.5 gives 1.5 and so index 1, while 1.0 gives 3 and is limited to
            // 2. ToNormalised turns index 1 into 0.5, so an index survives the way there and back.
            return std::clamp(std::floor(ValueCount() * normalised), 0.0, maximum);
        default: return normalised >= 0.5;
    }
}

double YParameterInfo::ToNormalised(double of_value) const {
    // A range of one value, such as an enumeration with a single name, would divide by zero.
    if (maximum == minimum) return 0;
    return Straighten((of_value - minimum) / (maximum - minimum), curve);
}

YString YParameterInfo::GetValueText(double of_value) const {
    if (IsSwitch()) return of_value != 0 ? YString("On") : YString("Off");
    if (value_text) return value_text->format(of_value);
    if (type == YParameterType::Enum) return GetEnumValueName(static_cast<int32_t>(of_value));
    if (type == YParameterType::Int) {
        const auto number = static_cast<int32_t>(of_value);
        return format.IsEmpty() ? YString::FromInt(number) : YFormat(format, number);
    }
    return format.IsEmpty() ? YString::FromDouble(of_value, 6) : YFormat(format, of_value);
}

double YParameterInfo::ParseValueText(const YString& of_value) const {
    if (IsSwitch()) return YCompareNoCase(of_value, "On") == 0 || of_value.ToDouble() >= 0.5;
    // NaN stands for "no value", and ParseParameterValueName then keeps the current one.
    if (value_text) return of_value.IsEmpty() ? NAN : value_text->parse(of_value);
    // An unknown name gives -1 from the search and so selects the first value.
    if (type == YParameterType::Enum) return std::max(FindEnumValue(of_value), 0);
    return type == YParameterType::Int ? static_cast<double>(of_value.ToInteger()) : of_value.ToDouble();
}

void YParameterInfo::AssignFrom(const YParameterInfo& other) {
    type = other.type;
    name = other.name;
    id = other.id;
    value_text = other.value_text;
    format = other.format;
    text = other.text;
    // A group takes over the state only if both sides have a switch. Otherwise its own value
    // stays.
    if (type != YParameterType::Group || (group_switch && other.group_switch)) SetValue(other.GetValue());
}

void YParameterInfo::Randomize(double amount, bool force) {
    if (!force && !Has(kYParameterRandomisable)) return;
    const bool full = amount == 1;
    switch (type) {
        case YParameterType::Float: {
            const double fraction = YRandomGenerator::NextFraction();
            // A partial amount moves the value to either side on the normalised scale, so the
            // curve counts. With an amount of 0.1 a fraction of 0.75 adds 0.05.
            const double normalised = full ? fraction : ToNormalised(value) + (2 * fraction - 1) * amount;
            const double random = FromNormalised(std::clamp(normalised, 0.0, 1.0));
            // Rounding can step over a limit that isn't whole: 2.7 becomes 3 in a range up to 2.7,
            // and the clamp brings it back.
            value = ClampValue(Has(kYParameterRandomInteger) ? RoundHalfUp(random) : random);
            break;
        }
        case YParameterType::Int:
        case YParameterType::Enum: {
            const double fraction = YRandomGenerator::NextFraction();
            // An enumeration counts its names, not the distance between its limits, because the
            // full draw below rounds down: with three names a fraction of 0.9 gives 2.7 and so
            // index 2.
            const double span = (type == YParameterType::Enum ? ValueCount() : maximum - minimum) * amount;
            if (!full) {
                value = ClampValue(value + RoundHalfUp((2 * fraction - 1) * span));
            } else if (type == YParameterType::Enum) {
                value = ClampValue(std::floor(span * fraction));
            } else {
                value = RoundHalfUp(minimum + span * fraction);
            }
            break;
        }
        case YParameterType::Bool:
        case YParameterType::Group:
            // Smaller amounts leave switches alone, as half a step isn't possible. A group without
            // a switch has nothing to draw.
            if (amount >= 0.5 && (type == YParameterType::Bool || group_switch)) {
                SetValue(YRandomGenerator::Next() & 1);
            }
            break;
        default: break;
    }
}
