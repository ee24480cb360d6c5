#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "audio/modulation/targets/lfo_target.h"
#include "audio/plugin/audio_plugin.h"

// The parameters that one modulator or multiparameter drives: never fewer than one, which may be switched off.
//
// The plug-in's processing lock guards the list; all but the audio thread's operations take it themselves. Editors
// name a target by its index, since a load may replace the list at any time: an index that isn't there any more changes
// nothing.
template <typename Target>
class YParameterToEditContainer {
public:
    using Targets = std::vector<Target>;

    // A modulator's targets go back to their own values when it lets go of them, a multiparameter's stay.
    enum class Release { Restore, Leave };
    YParameterToEditContainer(YAudioPlugin& plugin, Release release);

    // The host's parameters for Value, MaxValue and Range of the first four targets. The first one's have a key each.
    void CreateRangeParameters(const YString& group, std::array<int32_t, 3> first_order_keys, bool randomisable);

    // --- the audio thread, which holds the lock ---
    void Drive(double position);  // 0 to 1
    std::span<Target> Playing() { return targets_; }

    // --- reading ---
    int32_t Count() const;
    Targets CopyTargets() const;
    std::optional<Target> CopyTarget(int32_t index) const;
    bool IsAssigned() const;  // there are two, or one that is on
    // In the units of a target's parameter. Nothing when it has none, or when these lead back here.
    std::optional<YString> FormatForTarget(int32_t index, double value) const;
    std::optional<double> ParseForTarget(int32_t index, const YString& text) const;

    // --- the user's commands; the host hears of the ranges that they change ---
    void Edit(int32_t index, const std::function<void(Target&)>& change);  // of its numbers and switches
    void SetShape(int32_t index, YEnvelope shape);
    void Rebind(int32_t index, int32_t parameter);
    int32_t AddTarget(int32_t behind, int32_t parameter);  // gives its index
    void RemoveTarget(int32_t index);
    void RandomizeTargets();  // one to three different ones

    // While it learns, its owner stands still, and each parameter that the user moves becomes a target with the range
    // that it was moved over.
    void StartLearn(bool clear);
    void OnParameterMovedWhileLearning(int32_t parameter, double value);
    bool FinishLearn();           // false: it wasn't learning
    Targets CopyLearned() const;  // as FinishLearn would leave them; what projects and presets keep
    bool IsLearning() const { return learning_; }

    // --- the owner's ---
    void Assign(Targets targets);  // ends learning
    void Reset();                  // leaves an empty one, switched off
    void RemoveUnresolvedTargets();
    void TakeBackups();
    enum class Restored { Driven, All };
    void RestoreTargetValues(Restored which = Restored::Driven);

    // Both ways, as subitems "Parameter". An older project has the only one in the context's own item.
    static void StoreTargets(const YStoreContext& context, Targets& targets,
                             const std::function<void(Target&, const YStoreContext&)>& store);

    YEvent<YOnNotifyParams> OnEditorUpdate;  // posted: targets or learning have changed

private:
    class RangeSlot;

    bool Has(int32_t index) const { return index >= 0 && index < std::ssize(targets_); }
    template <typename Result, typename Convert>
    std::optional<Result> AskTarget(int32_t index, Convert convert) const;
    template <typename Keeps>
    static void KeepOnly(Targets& targets, Keeps keeps);
    void LetGo(const Target& target);
    void ForgetTrembles(Targets& targets) const;
    enum class Tell { Automation, NewValues, Nothing };
    void Publish(Tell tell);

    YAudioPlugin& plugin_;
    const Release release_;
    Targets targets_;
    std::vector<RangeSlot*> slots_;  // the plug-in's
    std::atomic<bool> learning_ = false;
    std::vector<double> starts_;  // the values of all parameters when it began to learn
};
