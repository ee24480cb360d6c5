/*
 * Translates between the host's values from 0 to 1 and an object's settings, and passes reads and
 * writes to the rows under the owner's lock. A change goes through the row's `set`, then to the
 * owner's callback, then to the editor.
 */
#include "audio/plugin/special/special_parameter.h"

#include <algorithm>
#include <cmath>

double YSpecialScale::ToSetting(double normalised) const {
    const double setting = low + (high - low) * std::pow(normalised > 0 ? std::min(normalised, 1.0) : 0, power);
    return whole ? std::floor(setting + 0.5) : setting;
}

// Inverse of ToSetting, apart from rounding; `high` must differ from `low`.
double YSpecialScale::ToNormalised(double setting) const {
    const double part = std::clamp((setting - low) / (high - low), 0.0, 1.0);
    return power == 1 ? part : std::pow(part, 1 / power);
}

// The base reads the row count and order key before both arguments are moved from.
YSpecialParameter::YSpecialParameter(YSpecialOwner owner, Behaviour behaviour)
    : YAutomationAdapter(static_cast<int32_t>(behaviour.rows.size()), owner.order_key),
      owner_(std::move(owner)),
      behaviour_(std::move(behaviour)) {}

void YSpecialParameter::SetParameter(int32_t index, double value, bool) {
    const YLockGuard lock(owner_.lock);
    const Row& row = behaviour_.rows[index];
    if (!row.get()) return;
    row.set(row.scale.ToSetting(value));
    if (row.notifies) Notify();
}

double YSpecialParameter::GetParameter(int32_t index) {
    const YLockGuard lock(owner_.lock);
    const Row& row = behaviour_.rows[index];
    return row.scale.ToNormalised(row.get().value_or(row.scale.low));
}

void YSpecialParameter::GetParameters(double* values) {
    const YLockGuard lock(owner_.lock);
    for (const Row& row : behaviour_.rows) *values++ = row.scale.ToNormalised(row.get().value_or(row.scale.low));
}

YString YSpecialParameter::GetParameterValueNameFrom01(int32_t index, double value) {
    const Row& row = behaviour_.rows[index];
    // The lock ends with this statement; formatting needs no object.
    if (const YLockGuard lock(owner_.lock); !row.get()) return {};
    return row.scale.text->format(row.scale.ToSetting(value));
}

double YSpecialParameter::ParseParameterValueName(int32_t index, const YString& text) {
    const YSpecialScale& scale = behaviour_.rows[index].scale;
    const double setting = scale.text->parse(text);
    // Unreadable text keeps the current value.
    return std::isnan(setting) ? GetParameter(index) : scale.ToNormalised(setting);
}

void YSpecialParameter::Randomize(double amount) {
    if (!behaviour_.randomize) return;
    const YLockGuard lock(owner_.lock);
    behaviour_.randomize(amount);
    Notify();
}

// Called with the lock held.
void YSpecialParameter::Notify() {
    if (owner_.changed) owner_.changed();
    NeedUpdateEditor();
}
