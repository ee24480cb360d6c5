/*
 * Plays the host for an AAX plug-in within the test program. The constructor registers the
 * descriptions, picks the component for the channel counts and creates the effect; Effect()
 * initializes it at its first use, with this object as the other side that the plug-in calls back.
 * Process first passes on the parameter values due for the block, then lays out the fields that
 * the component has described and calls its process function. Results that are not kAAXOk mostly
 * become exceptions through Check, while Load and the editor's size report failure to the caller.
 */
#include "support/host/aax_host.h"

#include <cmath>
#include <stdexcept>
#include <tuple>

#include "audio/formats/aax/adapter.h"
#include "audio/formats/aax/description.h"

namespace {

constexpr int32_t kOwnChunk = 1;
constexpr int kBypass = -1;  // among the parameters

void Check(AAX_Result result) {
    if (result != kAAXOk) throw std::runtime_error("The plug-in answers " + std::to_string(result) + ".");
}

// Parameters go by their index as decimal text, so "12" gives 12; an id that is no number throws.
int ToIndex(AAX_CParamID id) { return id == kAAXMasterBypassID ? kBypass : std::stoi(std::string(id)); }

int64_t Ticks(double quarter_notes) { return std::llround(quarter_notes * kAAXTicksPerQuarterNote); }

}  // namespace

AAXHost::AAXHost(int inputs, int outputs, YPluginCreator other) : inputs_(inputs), outputs_(outputs) {
    Check(GetEffectDescriptions(&registry));
    // Components are expected in order of outputs, and for each of these with 1 up to that many
    // inputs: 1 in 1 out is 0, 1 in 2 out is 1, 2 in 2 out is 2. The formula holds only while
    // inputs don't exceed outputs.
    component_ = registry.components.at(outputs * (outputs - 1) / 2 + inputs - 1);
    if (other) {
        Aax::DescribeAAXConfiguration(registry, YPluginInstance(other).Plugin().Description(), inputs, outputs, 0);
        // The description of the other plug-in has just been added at the end, behind those of the
        // registered one.
        component_ = registry.components.back();
        effect.reset(Aax::YAudioPluginAAXAdapter::Create(other));
    } else {
        effect.reset(
            static_cast<AAX_CEffectParameters*>(registry.creators.at(AAXRegistry::ProcID::EffectParameters)()));
    }
    if (!effect) throw std::runtime_error("The plug-in can't be created.");
}

AAX_CEffectParameters& AAXHost::Effect() {
    // The flag is set before Initialize, so a callback that comes back here during it doesn't
    // start a second one.
    if (!initialized_.exchange(true)) {
        Check(effect->Initialize(*this, *this, *this));
        for (const auto& [field, role] : component_->fields) {
            if (role == "private") Check(effect->ResetFieldData(field, &private_data_, sizeof private_data_));
        }
    }
    return *effect;
}

void AAXHost::Start(double sample_rate, int) {
    // Only the rate given before the initialization counts; a later Start keeps the first.
    if (!initialized_) sample_rate_ = sample_rate;
    Effect();
}

void AAXHost::Process(float** inputs, float** outputs, int count) {
    for (const auto& [index, value] : TakeValuesForBlock(count)) Pass(index, value);
    // Converted before it becomes a void*: the process function reads it back as an
    // AAX_IMIDINode*, and with several base classes that address can differ from this.
    AAX_IMIDINode* node = this;
    const std::map<std::string, void*> by_role = {
        {"in", inputs},           {"side-chain", side_chain_connected ? &inputs_ : nullptr},
        {"out", outputs},         {"length", &count},
        {"port", &bypass_packet}, {"MIDI in", node},
        {"MIDI out", node},       {"private", &private_data_}};
    // Field numbers must stay below 8. Fields that the component doesn't describe stay null, and a
    // role missing from the table throws. The side-chain field points to the number of inputs:
    // with 2 of them it reads 2, the index after 0 and 1.
    void* fields[8] = {};
    for (const auto& [field, role] : component_->fields) fields[field] = by_role.at(role);
    packets_.clear();
    // The exchange empties midi_in, so each message is delivered in one block only.
    for (const auto& [offset, bytes] : std::exchange(midi_in, {})) {
        packets_.push_back({static_cast<uint32_t>(offset), 3, {bytes[0], bytes[1], bytes[2]}, false});
    }
    void* const context = fields;
    // The process function takes a range of contexts, here with a single instance in it.
    component_->process(&context, &context + 1);
}

// --- parameters and state ---

std::string AAXHost::ParameterName(int index) {
    std::string name;
    Check(Effect().GetParameterNameOfLength(std::to_string(index), &name, 127));
    return name;
}

std::string AAXHost::ParameterText(int index) {
    std::string text;
    Check(Effect().GetParameterStringFromValue(std::to_string(index), GetParameter(index), &text, -1));
    return text;
}

double AAXHost::GetParameter(int index) {
    double value = 0;
    Check(Effect().GetParameterNormalizedValue(std::to_string(index), &value));
    return value;
}

void AAXHost::SetParameter(int index, double value) {
    // The echoes go first, so that the value set here is the last one the plug-in receives.
    for (const double echo : NoteOwnValue(index, value)) Pass(index, echo);
    Pass(index, value);
}

void AAXHost::Pass(int index, double value) {
    const std::string id = index == kBypass ? std::string(kAAXMasterBypassID) : std::to_string(index);
    Check(Effect().UpdateParameterNormalizedValue(id, value, 0));
}

std::vector<uint8_t> AAXHost::SaveChunk(int32_t index) {
    AAX_CTypeID id = 0;
    int32_t size = 0;
    Check(Effect().GetChunkIDFromIndex(index, &id));
    Check(Effect().GetChunkSize(id, &size));
    std::vector<uint8_t> bytes(size);
    AAX_SPlugInChunk chunk{0, bytes};
    Check(Effect().GetChunk(id, &chunk));
    // GetChunk may state another size than GetChunkSize announced; the one in the chunk counts.
    bytes.resize(chunk.size);
    return bytes;
}

AAX_Result AAXHost::LoadChunk(int32_t index, std::vector<uint8_t> bytes) {
    AAX_CTypeID id = 0;
    Check(Effect().GetChunkIDFromIndex(index, &id));
    const AAX_SPlugInChunk chunk{static_cast<int32_t>(bytes.size()), bytes};
    // The result is returned and not checked, so a test can offer a chunk that the plug-in
    // refuses.
    return Effect().SetChunk(id, &chunk);
}

std::vector<uint8_t> AAXHost::Save() { return SaveChunk(kOwnChunk); }

bool AAXHost::Load(std::span<const uint8_t> chunk) {
    return LoadChunk(kOwnChunk, {chunk.begin(), chunk.end()}) == kAAXOk;
}

// --- the editor ---

AAX_CEffectGUI& AAXHost::Gui() {
    if (!gui) {
        gui.reset(static_cast<AAX_CEffectGUI*>(registry.creators.at(AAXRegistry::ProcID::EffectGUI)()));
        // Effect() initializes the effect if nothing has yet, so the editor never meets one that
        // isn't.
        gui->Initialize(&Effect());
    }
    return *gui;
}

std::optional<Host::Size> AAXHost::EditorSize() {
    AAX_Point size;
    if (Gui().GetViewSize(&size) != kAAXOk) return {};
    return Size(size.horizontal, size.vertical);
}

bool AAXHost::OpenEditor(uintptr_t parent) {
    // Set before the container is handed over, since the plug-in may ask for the parent during
    // that call.
    parent_ = parent;
    Gui().SetViewContainer(this);
    return EditorSize().has_value();
}

void AAXHost::CloseEditor() {
    // Asks for gui and not Gui(), which would create an editor only to close it. The object stays
    // for the next opening.
    if (gui) gui->SetViewContainer(nullptr);
}

void AAXHost::Idle() {
    if (effect) Effect().TimerWakeup();
}

// --- what the plug-in asks and tells. Without a transport its questions throw ---

void AAXHost::GetInputStemFormat(AAX_EStemFormat* format) {
    *format = AAX_EStemFormat{component_->properties.at(AAX_EProperty::InputStemFormat)};
}

void AAXHost::GetOutputStemFormat(AAX_EStemFormat* format) {
    *format = AAX_EStemFormat{component_->properties.at(AAX_EProperty::OutputStemFormat)};
}

void AAXHost::SetSignalLatency(int32_t samples) {
    latency_ = samples;
    ++latency_changes;
}

// A transport without a tempo leaves the caller's value as it was, while a missing position below
// counts as 0.
void AAXHost::GetCurrentTempo(double* tempo) { *tempo = transport.value().tempo.value_or(*tempo); }

void AAXHost::GetCurrentTickPosition(int64_t* ticks) { *ticks = Ticks(transport.value().position.value_or(0)); }

void AAXHost::GetCurrentMeter(int32_t* numerator, int32_t* denominator) {
    if (transport.value().signature) std::tie(*numerator, *denominator) = *transport->signature;
}

void AAXHost::GetCurrentLoopPosition(bool* looping, int64_t* start, int64_t* end) {
    *looping = transport.value().cycle.has_value();
    // Quarter notes become ticks; without a cycle, start and end stay untouched.
    if (*looping) std::tie(*start, *end) = std::pair(Ticks(transport->cycle->first), Ticks(transport->cycle->second));
}

void AAXHost::TouchParameter(AAX_CParamID id) {
    BeginGesture(ToIndex(id));
    edits.push_back("touch " + std::string(id));
}

void AAXHost::ReleaseParameter(AAX_CParamID id) {
    EndGesture(ToIndex(id));
    edits.push_back("release " + std::string(id));
}

void AAXHost::SetParameterNormalizedValue(AAX_CParamID id, double value) {
    edits.push_back("set " + std::string(id));
    const int index = ToIndex(id);
    // Bypass has no index of its own to record, so it shows in edits but not in automation;
    // HearValue gets it either way.
    if (index != kBypass) automation.emplace_back(index, value);
    HearValue(index, value);
}

std::span<const AAX_CMidiPacket> AAXHost::GetNodeBuffer() {
    if (midi_fails) throw std::runtime_error("No MIDI.");
    return packets_;
}

void AAXHost::PostMIDIPacket(const AAX_CMidiPacket& packet) {
    midi_out.push_back({static_cast<int32_t>(packet.timestamp), {packet.data[0], packet.data[1], packet.data[2]}});
}

AAX_Result AAXHost::SetViewSize(AAX_Point size) {
    return on_size_request(Size(size.horizontal, size.vertical)) ? kAAXOk : kAAXFailed;
}
