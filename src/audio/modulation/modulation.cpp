#include "audio/modulation/modulation.h"

#include "audio/modulation/arp/arp.h"
#include "audio/modulation/lfo/modulators.h"
#include "audio/plugin/effect/effect_protocol.h"
#include "base/streams/xml/store_limited.h"

// Parameters of one order key stand in the host's list as they are created here.
YModulation::YModulation(YAudioPlugin& plugin, const YPluginFeatures& features) : plugin_(plugin) {
    if (features.modulators > 0) modulators_ = std::make_unique<YModulators>(plugin, features.modulators);
    for (int32_t i = 0; i < features.multi_parameters; ++i) multi_parameters_.emplace_back(plugin, i);
    midi_ = std::make_unique<YMIDIControl>(plugin, features);
    if (features.arpeggiator) arp_ = std::make_unique<YArp>(plugin);
    if (features.presets) preset_steps_ = std::make_unique<YPresetSteps>(plugin);
    midi_->preset_steps = preset_steps_.get();
}

YModulation::~YModulation() = default;

// --- the audio thread ---

void YModulation::Prepare(double sample_rate, int32_t channels) {
    if (modulators_) {
        for (YLFO& modulator : modulators_->list) modulator.Prepare(sample_rate, channels);
    }
    for (YMultiParameter& multi : multi_parameters_) multi.Prepare(sample_rate);
    midi_->Prepare();
    if (arp_) arp_->Reset();
}

void YModulation::PrepareForProcessingOnce(int32_t samples) {
    midi_->Writes().BeginBlock(samples);
    if (preset_steps_) preset_steps_->PollTriggers(samples);
    if (modulators_) modulators_->PrepareForProcessingOnce();
    if (arp_) arp_->Process(samples);
    for (YMultiParameter& multi : multi_parameters_) multi.PollSwitch();
}

bool YModulation::IsMoving() {
    return midi_->Writes().IsWaiting() || (modulators_ && modulators_->IsMoving()) || IsGliding();
}

bool YModulation::IsGliding() { return std::ranges::any_of(multi_parameters_, &YMultiParameter::IsMoving); }

void YModulation::Process(const YTimingRecord& timing, const float* const* inputs, int32_t samples) {
    midi_->Writes().Advance(samples);
    for (YMultiParameter& multi : multi_parameters_) multi.Advance(samples);
    if (modulators_) modulators_->ProcessBlock({timing.tempo, timing.position, inputs, samples});
}

bool YModulation::ArpIsOn() const { return arp_ && arp_->IsEnabled(); }

void YModulation::ProcessNotePerform(const YMIDINoteEvent& event, bool notify) {
    // A note that they heard begin before the arpeggiator was switched on must end for them too.
    const bool on = event.kind == YMIDINoteEvent::Kind::On;
    std::bitset<128>::reference heard = forwarded_notes_[event.channel][static_cast<size_t>(event.note)];
    if (!ArpIsOn() || (heard && !on)) {
        plugin_.ForwardNote(event);
        heard = on;
    }
    plugin_.ProcessNotePerformCore(event, notify);
    if (ArpIsOn()) arp_->TakeNote(event);
}

void YModulation::ProcessSustainPedal(int32_t offset, double time, int8_t channel, bool down) {
    plugin_.ForwardSustainPedal(offset, time, channel, down && !ArpIsOn());
    plugin_.ProcessSustain(offset, time, channel, down);
}

// --- commands ---

void YModulation::OnUserChange(int32_t parameter, double value) {
    if (modulators_) {
        for (YLFO& modulator : modulators_->list) modulator.targets.OnParameterMovedWhileLearning(parameter, value);
    }
    for (YMultiParameter& multi : multi_parameters_) {
        const bool is_own_value = parameter == multi.ValueInfo.parameter->FirstIndex();  // who turns that only tries it
        if (!is_own_value) multi.targets.OnParameterMovedWhileLearning(parameter, value);
    }
}

bool YModulation::IsLearning() const {
    const auto learns = [](const auto& each) { return each.targets.IsLearning(); };
    return std::ranges::any_of(multi_parameters_, learns) ||
           (modulators_ && std::ranges::any_of(modulators_->list, learns));
}

void YModulation::FinishLearn() {
    if (modulators_) {
        for (YLFO& modulator : modulators_->list) modulator.targets.FinishLearn();
    }
    for (YMultiParameter& multi : multi_parameters_) multi.targets.FinishLearn();
}

void YModulation::ResolveTargets() {
    if (modulators_) {
        for (YLFO& modulator : modulators_->list) modulator.targets.RemoveUnresolvedTargets();
    }
    for (YMultiParameter& multi : multi_parameters_) multi.targets.RemoveUnresolvedTargets();
    midi_->ResolveParameters();
}

void YModulation::MoveMultiParameter(int32_t from, int32_t to) {
    const auto last = static_cast<int32_t>(multi_parameters_.size()) - 1;
    from = std::clamp(from, 0, last);
    to = std::clamp(to, 0, last);
    {
        const YLockGuard lock(plugin_.ProcessingLock());
        YMultiParameterSettings moved = multi_parameters_[from].CopySettings();
        for (const int32_t step = from < to ? 1 : -1; from != to; from += step) {
            multi_parameters_[from].AssignSettings(multi_parameters_[from + step].CopySettings());
        }
        multi_parameters_[to].AssignSettings(std::move(moved));
    }
    plugin_.ReportValuesChanged();
}

void YModulation::RandomizeModulatorsAndArp() {
    if (modulators_) {
        if (YRandomGenerator::Next() & 1) {
            modulators_->RandomizeModulators();
        } else {
            modulators_->DisableAllModulators();
        }
    }
    if (ArpIsOn()) arp_->Randomize();
}

// --- storage ---

void YModulation::StoreSettings(const YStoreContext& context) {
    constexpr YStoredRecords kInUse = YStoredRecords::InUse;
    if (modulators_) modulators_->StoreLFO(context, kInUse);
    midi_->StoreControllers(context, kInUse);
    if (!multi_parameters_.empty()) {
        YStoreList(YSubContext(context, "MultiParameters"), multi_parameters_, "MultiParameter", kInUse);
    }
    if (arp_) arp_->StoreSettings(YSubContext(context, "Arp"), true);
}

std::function<void()> YModulation::Remember() {
    const auto records = std::make_shared<YXMLItem>();
    if (modulators_) modulators_->StoreLFO(YStoreContext::Saving(*records), YStoredRecords::All);
    midi_->StoreControllers(YStoreContext::Saving(*records), YStoredRecords::All);
    std::vector<YMultiParameterSettings> multis;
    for (const YMultiParameter& multi : multi_parameters_) multis.push_back(multi.CopySettings());

    return [this, records, multis = std::move(multis)] {
        if (modulators_) modulators_->StoreLFO(YStoreContext::Loading(*records), YStoredRecords::All);
        midi_->StoreControllers(YStoreContext::Loading(*records));
        for (size_t i = 0; i < multis.size(); ++i) multi_parameters_[i].AssignSettings(multis[i]);
    };
}
