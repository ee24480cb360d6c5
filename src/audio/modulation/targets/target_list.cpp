#include "audio/modulation/targets/target_list.h"

#include <algorithm>
#include <cmath>

#include "audio/modulation/multi/multi_parameter_target.h"
#include "base/core/random.h"
#include "base/core/text/format.h"
#include "base/core/threads/shared.h"
#include "base/values/units.h"

namespace {

struct RangeField {
    YString name;
    double YTargetRange::*number;
    bool is_value;  // of the parameter; else the width of a range
};
constexpr RangeField kRangeFields[] = {
    {"Value", &YTargetRange::Value, true},
    {"MaxValue", &YTargetRange::MaxValue, true},
    {"Range", &YTargetRange::Range, false},
};

// Marks, for its life, that this thread is asking a list's target for a text.
class Asking {
public:
    explicit Asking(const void* list) : list_(list), outer_(std::exchange(innermost_, this)) {}
    ~Asking() { innermost_ = outer_; }

    bool GoesInACircle() const {
        for (const Asking* each = outer_; each; each = each->outer_) {
            if (each->list_ == list_) return true;
        }
        return false;
    }

private:
    static inline thread_local const Asking* innermost_ = nullptr;
    const void* list_;
    const Asking* outer_;
};

}  // namespace

// One number of the target at an index, as a parameter of the host's. Without a target it keeps its number.
template <typename Target>
class YParameterToEditContainer<Target>::RangeSlot final : public YAutomationAdapter {
public:
    RangeSlot(YParameterToEditContainer& list, YString group, int32_t index, const RangeField& field, int32_t order_key,
              bool randomisable)
        : YAutomationAdapter(1, order_key),
          list_(list),
          group_(std::move(group)),
          index_(index),
          field_(field),
          randomisable_(randomisable),
          value_(YTargetRange().*field.number) {}

    // Takes over the target's number, under the lock. False: it is unchanged.
    bool Follow() {
        if (!list_.Has(index_) || value_ == list_.targets_[index_].*field_.number) return false;
        value_ = list_.targets_[index_].*field_.number;
        return true;
    }

    void SetParameter(int32_t, double value, bool quiet) override {
        const YLockGuard lock(list_.plugin_.ProcessingLock());
        value_ = std::clamp(value, 0.0, 1.0);
        if (list_.Has(index_)) list_.targets_[index_].*field_.number = value_;
        if (!quiet) NeedUpdateEditor();
    }
    double GetParameter(int32_t) override { return value_; }
    double GetParameterDefaultValue(int32_t) override { return YTargetRange().*field_.number; }
    YString GetName(int32_t) override { return group_; }
    YString GetParameterName(int32_t) override {
        return index_ == 0 ? field_.name : YFormat("Parameter {0} ", index_ + 1) + field_.name;
    }
    YString GetParameterValueNameFrom01(int32_t, double value) override {
        return (HasUnits() ? list_.FormatForTarget(0, value) : std::nullopt).value_or(kYPercentText.format(value));
    }
    double ParseParameterValueName(int32_t, const YString& text) override {
        if (text.IsEmpty()) return value_;
        return (HasUnits() ? list_.ParseForTarget(0, text) : std::nullopt).value_or(kYPercentText.parse(text));
    }
    bool IsRandomizable() override { return randomisable_; }
    void UpdateEditor() override { list_.OnEditorUpdate.PostOnce({}); }

private:
    bool HasUnits() const { return index_ == 0 && field_.is_value; }

    YParameterToEditContainer& list_;
    const YString group_;
    const int32_t index_;
    const RangeField& field_;
    const bool randomisable_;
    YSharedValue value_;  // hosts read it without a lock
};

template <typename Target>
YParameterToEditContainer<Target>::YParameterToEditContainer(YAudioPlugin& plugin, Release release)
    : plugin_(plugin), release_(release), targets_(1) {
    targets_.front().ParameterEnabled = false;
}

template <typename Target>
void YParameterToEditContainer<Target>::CreateRangeParameters(const YString& group,
                                                              std::array<int32_t, 3> first_order_keys,
                                                              bool randomisable) {
    constexpr int32_t kAutomatedTargets = 4;
    for (int32_t index = 0; index < kAutomatedTargets; ++index) {
        for (size_t i = 0; i < std::size(kRangeFields); ++i) {
            const int32_t key = index == 0 ? first_order_keys[i] : kYOrderFurtherTargets;
            auto slot = std::make_unique<RangeSlot>(*this, group, index, kRangeFields[i], key, randomisable);
            slots_.push_back(&plugin_.AddParameters(std::move(slot)));
        }
    }
}

// After each change, and never with the lock unless the host is told nothing.
template <typename Target>
void YParameterToEditContainer<Target>::Publish(Tell tell) {
    std::vector<RangeSlot*> changed;
    changed.reserve(slots_.size());
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        for (RangeSlot* slot : slots_) {
            if (slot->Follow()) changed.push_back(slot);
        }
    }
    if (tell == Tell::Automation) std::ranges::for_each(changed, &RangeSlot::SendAllAutomation);
    // Most settings of a target are no parameters, but a host that hears of nothing takes the project for saved.
    const bool changed_no_parameter = tell == Tell::Automation && changed.empty();
    if (tell == Tell::NewValues || changed_no_parameter) plugin_.ReportValuesChanged();
    OnEditorUpdate.PostOnce({});
}

template <typename Target>
void YParameterToEditContainer<Target>::Drive(double position) {
    for (Target& target : targets_) {
        if (!target.ParameterEnabled) continue;
        plugin_.DriveParameter(target.ParameterIndex,
                               target.Map(position, target.UseFirstRange ? targets_.front() : target));
    }
}

// --- reading ---

template <typename Target>
int32_t YParameterToEditContainer<Target>::Count() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return static_cast<int32_t>(targets_.size());
}

template <typename Target>
std::vector<Target> YParameterToEditContainer<Target>::CopyTargets() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return targets_;
}

template <typename Target>
std::optional<Target> YParameterToEditContainer<Target>::CopyTarget(int32_t index) const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return Has(index) ? std::optional(targets_[index]) : std::nullopt;
}

template <typename Target>
bool YParameterToEditContainer<Target>::IsAssigned() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return targets_.size() > 1 || targets_.front().ParameterEnabled;
}

template <typename Target>
template <typename Result, typename Convert>
std::optional<Result> YParameterToEditContainer<Target>::AskTarget(int32_t index, Convert convert) const {
    const int32_t parameter = [&] {
        const YLockGuard lock(plugin_.ProcessingLock());
        return Has(index) ? targets_[index].ParameterIndex : -1;
    }();
    const Asking asking(this);
    return parameter < 0 || asking.GoesInACircle() ? std::nullopt : std::optional(convert(parameter));
}

template <typename Target>
std::optional<YString> YParameterToEditContainer<Target>::FormatForTarget(int32_t index, double value) const {
    return AskTarget<YString>(index,
                              [&](int32_t parameter) { return plugin_.GetParameterValueNameFrom01(parameter, value); });
}

template <typename Target>
std::optional<double> YParameterToEditContainer<Target>::ParseForTarget(int32_t index, const YString& text) const {
    return AskTarget<double>(index, [&](int32_t parameter) {
        return std::clamp(plugin_.ParseParameterValueName(parameter, text), 0.0, 1.0);
    });
}

// --- the user's commands ---

template <typename Target>
void YParameterToEditContainer<Target>::Edit(int32_t index, const std::function<void(Target&)>& change) {
    if (const YLockGuard lock(plugin_.ProcessingLock()); Has(index)) change(targets_[index]);
    Publish(Tell::Automation);
}

template <typename Target>
void YParameterToEditContainer<Target>::SetShape(int32_t index, YEnvelope shape) {
    YEnvelopeComputer curve;
    curve.Build(shape);
    Edit(index, [&](Target& target) {
        std::swap(target.Shape, shape);
        std::swap(target.ShapeCurve, curve);
    });
}

template <typename Target>
void YParameterToEditContainer<Target>::LetGo(const Target& target) {
    if (release_ == Release::Restore && target.ValueBackup >= 0) {
        plugin_.DriveParameter(target.ParameterIndex, target.ValueBackup);
    }
}

template <typename Target>
void YParameterToEditContainer<Target>::Rebind(int32_t index, int32_t parameter) {
    Edit(index, [&](Target& target) {
        LetGo(target);
        target.SetParameter(parameter, plugin_);
        target.SwitchTo(true);
    });
}

template <typename Target>
int32_t YParameterToEditContainer<Target>::AddTarget(int32_t behind, int32_t parameter) {
    Target target;
    target.SetParameter(parameter, plugin_);
    target.SwitchTo(true);
    int32_t index;
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        const bool is_new = !IsAssigned() && targets_.front().ParameterName.IsEmpty();
        if (is_new) targets_.clear();  // what it began with is nobody's choice
        index = std::clamp(behind + 1, 0, Count());
        targets_.insert(targets_.begin() + index, std::move(target));
    }
    Publish(Tell::NewValues);
    return index;
}

template <typename Target>
void YParameterToEditContainer<Target>::RemoveTarget(int32_t index) {
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        if (!Has(index)) return;
        LetGo(targets_[index]);
        targets_.erase(targets_.begin() + index);
        if (targets_.empty()) targets_.emplace_back().ParameterEnabled = false;
    }
    Publish(Tell::NewValues);
}

template <typename Target>
void YParameterToEditContainer<Target>::RandomizeTargets() {
    Targets targets = {*CopyTarget(0)};
    targets.front().ChooseRandomParameter(plugin_);
    const auto wanted = static_cast<int32_t>(std::pow(YRandomGenerator::Next() & 0xFF, 0.25));
    for (int32_t i = 1; i < wanted; ++i) {
        Target target;
        if (!target.ChooseRandomParameter(plugin_)) break;
        const auto same = std::ranges::find(targets, target.ParameterIndex, &Target::ParameterIndex);
        if (same == targets.end()) targets.push_back(std::move(target));
    }
    Assign(std::move(targets));
}

// --- learning ---

template <typename Target>
void YParameterToEditContainer<Target>::StartLearn(bool clear) {
    std::vector<double> starts(static_cast<size_t>(plugin_.GetTotalParameterCount()));
    for (int32_t i = 0; double& start : starts) start = plugin_.GetParameter(i++);
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        learning_ = true;
        starts_.swap(starts);
        if (clear) targets_.resize(1);
        const bool placeholder = clear || !IsAssigned();
        for (Target& target : targets_) {
            target.ObservedMin = target.ObservedMax = -1;
            target.ClearedForLearning = placeholder;
        }
    }
    Publish(Tell::Nothing);
}

template <typename Target>
void YParameterToEditContainer<Target>::OnParameterMovedWhileLearning(int32_t parameter, double value) {
    if (!learning_) return;
    const YLockGuard lock(plugin_.ProcessingLock());
    auto target = std::ranges::find(targets_, parameter, &Target::ParameterIndex);
    if (target == targets_.end()) target = targets_.emplace(target);
    if (target->ParameterName.IsEmpty()) target->SetParameter(parameter, plugin_);
    target->ExtendObservedRange(value);
    const bool moved = target->ObservedMin != target->ObservedMax;
    if (!moved || parameter >= std::ssize(starts_)) return;
    // A drag tells of its first step, not of where it began. What lies farther away was left by a jump.
    constexpr double kLongestStep = 0.1;
    const double start = starts_[parameter];
    const bool is_near = start > target->ObservedMin - kLongestStep && start < target->ObservedMax + kLongestStep;
    if (is_near) target->ExtendObservedRange(start);
}

// A hand that trembles moves something with the first press of a double click, and the second takes that back. So beside
// something that was switched, what moved a little and is back counts as only touched.
template <typename Target>
void YParameterToEditContainer<Target>::ForgetTrembles(Targets& targets) const {
    const auto is_switched = [this](const Target& each) {
        const bool one_stroke = each.ObservedMin >= 0 && each.ObservedMin == each.ObservedMax;
        return one_stroke && each.ParameterIndex < std::ssize(starts_) &&
               std::abs(each.ObservedMin - starts_[each.ParameterIndex]) >= 0.5;  // farther than a notch of the wheel
    };
    if (std::ranges::none_of(targets, is_switched)) return;
    constexpr double kTremble = 0.02;  // the most that a press moves against the hand's will
    for (Target& target : targets) {
        const double range = target.ObservedMax - target.ObservedMin;
        if (range == 0 || range > kTremble || target.ParameterIndex >= std::ssize(starts_)) continue;
        const double start = starts_[target.ParameterIndex];
        if (plugin_.GetParameter(target.ParameterIndex) == start) target.ObservedMin = target.ObservedMax = start;
    }
}

template <typename Target>
std::vector<Target> YParameterToEditContainer<Target>::CopyLearned() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    Targets targets = targets_;
    if (!learning_) return targets;
    ForgetTrembles(targets);
    // A switch, a typed value or a notch of the wheel changes at one stroke. That counts unless something was moved
    // over a range: whoever drags a new band doesn't mean its switch.
    const bool only_strokes =
        std::ranges::none_of(targets, [](const Target& each) { return each.ObservedMax > each.ObservedMin; });
    for (Target& target : targets) {
        if (target.ObservedMin < 0) continue;                 // an untouched one keeps its switch
        target.SetParameter(target.ParameterIndex, plugin_);  // as the user has left it
        target.ParameterEnabled = true;
        const bool is_new = target.ClearedForLearning || !target.Moves();
        const bool has_start = target.ParameterIndex < std::ssize(starts_);
        if (only_strokes && is_new && has_start) target.ExtendObservedRange(starts_[target.ParameterIndex]);
        if (target.ObservedMax > target.ObservedMin) target.TakeObservedRange();
    }
    KeepOnly(targets, [](const Target& target) {
        if (target.ObservedMax > target.ObservedMin) return true;
        const bool untouched = target.ObservedMin < 0;
        return !target.ClearedForLearning && (untouched || target.Moves());
    });
    return targets;
}

template <typename Target>
bool YParameterToEditContainer<Target>::FinishLearn() {
    if (!learning_) return false;
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        targets_ = CopyLearned();
        learning_ = false;
    }
    Publish(Tell::NewValues);
    return true;
}

// When none is kept, one stays and is switched off.
template <typename Target>
template <typename Keeps>
void YParameterToEditContainer<Target>::KeepOnly(Targets& targets, Keeps keeps) {
    for (auto target = targets.begin(); target != targets.end();) {
        if (keeps(*target)) {
            ++target;
        } else if (targets.size() > 1) {
            target = targets.erase(target);
        } else {
            target->ParameterEnabled = false;
            ++target;
        }
    }
}

// --- the owner's ---

template <typename Target>
void YParameterToEditContainer<Target>::Assign(Targets targets) {
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        std::swap(targets_, targets);
        learning_ = false;
    }
    Publish(Tell::Nothing);
}

template <typename Target>
void YParameterToEditContainer<Target>::Reset() {
    Targets first(1);
    first.front().ParameterEnabled = false;
    Assign(std::move(first));
}

template <typename Target>
void YParameterToEditContainer<Target>::RemoveUnresolvedTargets() {
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        KeepOnly(targets_, [this](Target& target) { return target.ResolveParameterByName(plugin_); });
    }
    Publish(Tell::Nothing);
}

template <typename Target>
void YParameterToEditContainer<Target>::TakeBackups() {
    const YLockGuard lock(plugin_.ProcessingLock());
    for (Target& target : targets_) {
        if (target.ParameterIndex >= 0) target.ValueBackup = plugin_.GetParameter(target.ParameterIndex);
    }
}

template <typename Target>
void YParameterToEditContainer<Target>::RestoreTargetValues(Restored which) {
    const YLockGuard lock(plugin_.ProcessingLock());
    for (const Target& target : targets_) {
        if (target.ParameterEnabled || which == Restored::All) LetGo(target);
    }
}

template <typename Target>
void YParameterToEditContainer<Target>::StoreTargets(const YStoreContext& context, Targets& targets,
                                                     const std::function<void(Target&, const YStoreContext&)>& store) {
    const YString name = "Parameter";
    if (context.store) {
        context.item->RemoveSubItems(name);
        for (Target& target : targets) store(target, YStoreContext::Saving(*context.item->AddSubItem(name)));
    } else if (context.item->HasSubItem(name)) {
        targets.clear();
        for (YXMLItemIterator items(*context.item, name); YXMLItem* item = items.Next();) {
            store(targets.emplace_back(), YStoreContext::Loading(*item));
        }
    } else {
        targets.resize(1);
        store(targets.front(), context);
    }
}

template class YParameterToEditContainer<YLFOTarget>;
template class YParameterToEditContainer<YMultiParameterTarget>;
