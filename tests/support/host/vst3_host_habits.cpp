#include <cmath>

#include "support/host/vst3_host.h"

using namespace Vst3;

void VST3Host::TakeUp(const HostHabits& habits) {
    habits_ = habits;
    if (habits.locks || habits.reloads) {  // the plug-in knows these hosts by their names
        controller->terminate();
        Initialize(habits.locks ? u"Ardour" : u"qtractorVst3PluginHost");
    }
    controller->setComponentHandler(handler.get());  // it may offer other interfaces now
    Store();
    for (int i = 0; i < ParameterCount(); ++i) edited_to_[parameters_[i].id] = GetParameter(i);
}

// The host that loads at play wants to see a value move. The one that reloads takes a further edit of the same parameter
// for a part of the first, even after it has saved the project.
bool VST3Host::IsReasonToSave(ParamID id, double value) {
    constexpr double kLeastMove = 1e-5;
    const double before = std::exchange(edited_to_[id], value);
    const bool is_another = id != std::exchange(last_edited_, id);
    if (habits_.loads_at_play) return std::abs(value - before) >= kLeastMove;
    return is_another || !habits_.reloads;
}

void VST3Host::PlaySong(bool plays) {
    Host::PlaySong(plays);
    if (!habits_.loads_at_play) return;
    if (plays) {
        Start(setup_.sampleRate, setup_.maxSamplesPerBlock);
    } else {
        Stop();
    }
}

// With every block, or every 50 ms.
bool VST3Host::IsTimeToRepeat(int count) {
    since_repetition_ += count;
    if (!habits_.repeats && count > 0 && since_repetition_ < sample_rate_ / 20) return false;
    since_repetition_ = 0;
    return true;
}

// All that it was told since the last time goes to the processor once more, and is then part of the state.
void VST3Host::Store() {
    if (running_) Process(nullptr, nullptr, 0);
    stored_ = State();
    ForgetKnownValues();
}

void VST3Host::LoadStored() {
    Load(std::vector(stored_));
    for (const auto& [index, value] : KnownValues()) controller->setParamNormalized(index, value);
}

// While it stands still, an edit is its only cause to look at the plug-in.
void VST3Host::StoreEdits() {
    if (!habits_.loads_at_play || running_ || KnownValues().empty()) return;
    Activate();
    Store();
    Deactivate();
}

// What has another value now than it believed it sets, too.
void VST3Host::Reload() {
    constexpr double kRounding = 1e-6;
    if (std::exchange(is_reloading_, true)) return;
    Load(State());
    for (int i = 0; i < ParameterCount(); ++i) {
        const double value = GetParameter(i);
        const double believed = Known(i).value_or(parameters_[i].defaultNormalizedValue);
        if (std::abs(value - believed) > kRounding) SetParameter(i, value);
    }
    is_reloading_ = false;
}
