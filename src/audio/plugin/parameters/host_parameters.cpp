#include "audio/plugin/parameters/host_parameters.h"

#include <algorithm>
#include <cmath>

#include "audio/plugin/host_adapter.h"
#include "audio/plugin/parameters/automation_names.h"
#include "audio/plugin/parameters/parameter.h"
#include "base/core/boundary.h"
#include "base/core/random.h"

namespace {

// Asks the adapter that serves an index of the host's list. `local` is the parameter's index in the adapter.
template <typename Result, typename Work>
Result WithAdapter(const YAutomationTable& table, int32_t index, Result failure, Work&& work) {
    return YGuardBoundary(std::move(failure), [&]() -> Result {
        YAutomationAdapter& adapter = table.Find(index);
        return work(adapter, index - adapter.FirstIndex());
    });
}

}  // namespace

ParameterBaseCustom& YHostParameters::CreateCustomParameter(YParameterInfo& info, const YString& group,
                                                            int32_t order_key) {
    info.order_key = order_key;
    return AddParameters(std::make_unique<ParameterBaseCustom>(info, group));
}

void YHostParameters::SetHostAdapter(YAudioPluginAdapter* adapter) {
    host_adapter_ = adapter;
    driven_values_.resize(static_cast<size_t>(GetParameterCount()), NAN);
}

bool YHostParameters::IsDriven(int32_t index) {
    return index < std::ssize(driven_values_) && GetParameter(index) == driven_values_[index];
}

void YHostParameters::NoteDriven(int32_t index) {
    if (index < std::ssize(driven_values_)) driven_values_[index] = GetParameter(index);
}

void YHostParameters::SetParameter(int32_t index, double value, bool quiet) {
    YGuardBoundary([&] {
        YAutomationAdapter& adapter = automation_.Find(index);
        adapter.SetParameter(index - adapter.FirstIndex(), value, quiet);
    });
}

void YHostParameters::SetParameterIfChanged(int32_t index, double value, bool quiet) {
    constexpr double kMinChange = 1e-6;  // there are hosts that keep six digits
    if (std::fabs(value - GetParameter(index)) > kMinChange) SetParameter(index, value, quiet);
}

double YHostParameters::GetParameter(int32_t index) {
    return WithAdapter(automation_, index, 0.0,
                       [](auto& adapter, int32_t local) { return adapter.GetParameter(local); });
}

YString YHostParameters::GetParameterName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterName(local); });
}

YString YHostParameters::GetParameterID(int32_t index) {
    return WithAdapter(automation_, index, YString(), [](auto& adapter, int32_t local) {
        return YJoinWithDash(adapter.GetName(local), adapter.GetParameterName(local));
    });
}

YString YHostParameters::GetParameterValueName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterValueName(local); });
}

YString YHostParameters::GetParameterValueNameFrom01(int32_t index, double value) {
    return WithAdapter(automation_, index, YString(),
                       [&](auto& adapter, int32_t local) { return adapter.GetParameterValueNameFrom01(local, value); });
}

double YHostParameters::ParseParameterValueName(int32_t index, const YString& text) {
    YString typed = text;
    typed.ReplaceCharacter(u',', ".");  // many keypads have a comma for their decimal key
    return WithAdapter(automation_, index, 0.0,
                       [&](auto& adapter, int32_t local) { return adapter.ParseParameterValueName(local, typed); });
}

YString YHostParameters::GetParameterUnitsName(int32_t index) {
    return WithAdapter(automation_, index, YString(),
                       [](auto& adapter, int32_t local) { return adapter.GetParameterUnitsName(local); });
}

YParameterKind YHostParameters::GetParameterType(int32_t index) {
    return WithAdapter(automation_, index, YParameterKind::Continuous,
                       [](auto& adapter, int32_t local) { return adapter.GetParameterType(local); });
}

double YHostParameters::GetParameterDefaultValue(int32_t index) {
    return WithAdapter(automation_, index, 0.5,
                       [](auto& adapter, int32_t local) { return adapter.GetParameterDefaultValue(local); });
}

int32_t YHostParameters::FindParameterByName(const YString& name, YString* id) {
    if (name.IsEmpty()) return 0;
    const YLockGuard lock(ids_lock_);
    for (int32_t i = ids_.Count(); i < automation_.TotalCount(); ++i) ids_.Append(GetParameterID(i));
    return YFindParameterId(ids_, name, id);
}

void YHostParameters::ForgetParameterIDs() {
    const YLockGuard lock(ids_lock_);
    ids_.Clear();
}

int32_t YHostParameters::PickRandomParameter(const std::vector<YString>& excluded) {
    std::vector<int32_t> candidates;
    automation_.ForEach([&](YAutomationAdapter& adapter) {
        if (!adapter.IsRandomizable()) return;
        for (int32_t i = adapter.FirstIndex(); i < adapter.FirstIndex() + adapter.Count(); ++i) {
            const YString id = GetParameterID(i);
            const auto is_in_id = [&](const YString& text) { return !text.IsEmpty() && id.Find(text) >= 0; };
            if (std::ranges::none_of(excluded, is_in_id) && IsParameterAutomatable(i)) candidates.push_back(i);
        }
    });
    return candidates.empty() ? -1 : candidates[YRandomGenerator::Next() % candidates.size()];
}

void YHostParameters::RandomizeParameters(double amount) {
    automation_.ForEach([amount](YAutomationAdapter& adapter) { adapter.Randomize(amount); });
}

void YHostParameters::SendAllAutomationToHost() {
    if (host_adapter_) host_adapter_->SendAllAutomation();
}

void YHostParameters::SendAutomationToHost(int32_t index, double value) {
    if (!IsAutomationSuppressed() && host_adapter_) host_adapter_->SendAutomation(index, value);
}

void YHostParameters::ReportValuesChanged() {
    if (host_adapter_) host_adapter_->ReportValuesChanged();
}
