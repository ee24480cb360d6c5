#include <algorithm>
#include <numeric>

#include "audio/modulation/multi/multi_parameter.h"

void YMultiParameter::SaveBank(int32_t bank) {
    const YLockGuard lock(plugin_.ProcessingLock());
    if (bank < 0 || bank >= options_.BankCount) return;
    for (YMultiParameterTarget& target : targets.Playing()) {
        const int32_t parameter = target.ParameterIndex;
        if (parameter < 0) continue;
        // Those that the user has moved meanwhile count as they stand.
        const bool gliding = target.ParameterEnabled && IsOnItsWay() && plugin_.IsDriven(parameter);
        target.Banks[bank] =
            static_cast<float>(gliding ? target.ReadBanks(goal_, options_.BankCount) : plugin_.GetParameter(parameter));
    }
    OnEditorUpdate.PostOnce({});
}

void YMultiParameter::LoadBank(int32_t bank) {
    ValueInfo.parameter->SetParameter(0, bank / (GetOptions().BankCount - 1.0), false);
    plugin_.ReportValuesChanged();
}

void YMultiParameter::MoveBank(int32_t from, int32_t to) {
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        for (YMultiParameterTarget& target : targets.Playing()) target.MoveBankValue(from, to);
    }
    LoadBank(to);
}

// `arrange` brings the banks' numbers into their new order.
void YMultiParameter::PermuteBanks(const std::function<void(std::span<int32_t> order)>& arrange) {
    const YLockGuard lock(plugin_.ProcessingLock());
    std::array<int32_t, YMultiParameterTarget::kMaxBanks> order;
    std::iota(order.begin(), order.end(), 0);
    arrange(std::span(order).first(options_.BankCount));
    for (YMultiParameterTarget& target : targets.Playing()) {
        std::ranges::transform(order, target.Banks.begin(), [old = target.Banks](int32_t bank) { return old[bank]; });
    }
    ApplyValue();
    OnEditorUpdate.PostOnce({});
}

void YMultiParameter::ReverseBanks() { PermuteBanks(std::ranges::reverse); }

void YMultiParameter::SortBanks(int32_t by_target, bool descending) {
    const auto key = targets.CopyTarget(by_target);
    if (!key) return;
    PermuteBanks([&](std::span<int32_t> order) {
        std::ranges::sort(order, {}, [&](int32_t bank) {
            return std::pair(descending ? -key->Banks[bank] : key->Banks[bank], bank);
        });
    });
}
