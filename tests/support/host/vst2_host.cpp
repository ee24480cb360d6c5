/*
 * Hosts a VST 2 plug-in: Call goes into the instance, and Answer takes its calls back and finds
 * the host object they belong to. The constructor makes and opens the instance and reads its
 * parameter values; Start has to come before Process. In a block, parameter values go first, then
 * MIDI, then the audio. Size requests and the record of automation are meant for the editor's
 * thread: Hear runs them there at once or queues them for Listen, which Idle and CloseEditor call.
 */
#include "support/host/vst2_host.h"

#include <dlfcn.h>

#include <algorithm>
#include <stdexcept>

using namespace Vst2;

namespace {

// One per thread, so that instances made on two threads at a time don't get each other's host.
thread_local VST2Host* creating = nullptr;  // the host of an instance that it can't know yet

}  // namespace

std::unique_ptr<VST2Host> VST2Host::FromFile(const std::string& path) {
    // A shared_ptr runs its deleter even on a null pointer, hence the check for a library that
    // didn't load.
    const std::shared_ptr<void> library(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL), [](void* handle) {
        if (handle) dlclose(handle);
    });
    if (!library) throw std::runtime_error(dlerror());
    void* entry = dlsym(library.get(), "VSTPluginMain");
    if (!entry) entry = dlsym(library.get(), "main");  // of old plug-ins
    if (!entry) throw std::runtime_error(path + " is no VST 2 plug-in.");
    // The host shares the library, so the plug-in's code stays loaded for effClose in the
    // destructor. 2400 is the version that Answer reports.
    return std::make_unique<VST2Host>(reinterpret_cast<EntryPoint>(entry), 2400, library);
}

VST2Host::VST2Host(EntryPoint entry, int32_t version, std::shared_ptr<void> library)
    : library_(std::move(library)), version_(version) {
    // The plug-in may call Answer before entry returns, when its effect can't lead to this host
    // yet.
    creating = this;
    effect_ = entry(Answer);
    creating = nullptr;
    if (!effect_ || effect_->magic != kEffectMagic) throw std::runtime_error("The plug-in makes no instance.");
    // Has to precede effOpen: creating is null again, so a callback from there finds its host only
    // through this slot.
    effect_->reserved_for_host[0] = reinterpret_cast<intptr_t>(this);
    Call(effOpen);
    // Gives each parameter a known value, which CopyParameters relies on.
    ReadValues();
}

VST2Host::~VST2Host() { Call(effClose); }

void VST2Host::Start(double sample_rate, int longest_block) {
    sample_rate_ = sample_rate;
    Call(effSetSampleRate, 0, 0, nullptr, static_cast<float>(sample_rate));
    Call(effSetBlockSize, 0, longest_block);
    // Switches processing on, after the plug-in has learnt the rate and the block size.
    Call(effMainsChanged, 0, 1);
}

void VST2Host::Process(float** inputs, float** outputs, int count) {
    for (const auto& [index, value] : TakeValuesForBlock(count)) Pass(index, value);
    if (!midi_in.empty()) {
        // Has its full size from the start, as the list keeps addresses of the elements and
        // growing would move them.
        std::vector<VstMidiEvent> events(midi_in.size());
        // Laid out like VstEvents: the count, a reserved word, then the pointers. Two messages
        // make {2, 0, &events[0], &events[1]}.
        std::vector<intptr_t> list = {static_cast<intptr_t>(events.size()), 0};
        for (size_t i = 0; i < events.size(); ++i) {
            events[i].deltaFrames = midi_in[i].offset;
            std::ranges::copy(midi_in[i].bytes, events[i].midiData);
            list.push_back(reinterpret_cast<intptr_t>(&events[i]));
        }
        Call(effProcessEvents, 0, 0, list.data());
        midi_in.clear();
    }
    effect_->processReplacing(effect_, inputs, outputs, count);
}

void VST2Host::SetParameter(int index, double value) {
    // Values told earlier go back first, so that the plug-in ends up with the new one.
    for (const double echo : NoteOwnValue(index, value)) Pass(index, echo);
    Pass(index, value);
}

std::vector<uint8_t> VST2Host::Save() {
    void* data = nullptr;
    const intptr_t size = Call(effGetChunk, 0, 0, &data);
    const auto* bytes = static_cast<const uint8_t*>(data);
    // Copied at once, since the memory is the plug-in's. A size of 0 or less gives an empty chunk.
    return size > 0 ? std::vector(bytes, bytes + size) : std::vector<uint8_t>();
}

bool VST2Host::Load(std::span<const uint8_t> chunk) {
    return Call(effSetChunk, 0, static_cast<intptr_t>(chunk.size()), const_cast<uint8_t*>(chunk.data())) != 0;
}

std::vector<double> VST2Host::CopyParameters() {
    std::vector<double> copies;
    // Dereferences without a check, so it must not follow ForgetKnownValues unless the values have
    // been read again.
    for (int i = 0; i < ParameterCount(); ++i) copies.push_back(*Known(i));
    return copies;
}

// Imitates a host that keeps its own copies of the parameters and sets them after the state, so
// that where they differ the copies win. Pass is used directly, which leaves the known values and
// the echoes alone.
void VST2Host::LoadWithCopies(std::span<const uint8_t> state, std::span<const double> copies) {
    Call(effBeginSetProgram);
    Load(state);
    Call(effEndSetProgram);
    Call(effBeginSetProgram);
    for (int i = 0; i < std::ssize(copies); ++i) Pass(i, copies[i]);
    Call(effEndSetProgram);
}

std::optional<Host::Size> VST2Host::EditorSize() {
    ERect* rect = nullptr;
    // The flag is tested first, so a plug-in without an editor isn't asked for its size.
    if (!(effect_->flags & effFlagsHasEditor) || !Call(effEditGetRect, 0, 0, &rect) || !rect) return {};
    return Size{rect->right - rect->left, rect->bottom - rect->top};
}

bool VST2Host::OpenEditor(uintptr_t parent) {
    // Set before the call, because an editor may ask for a size while it opens. Hear would
    // otherwise queue that request, and Answer would wait for a Listen that this thread can't
    // reach.
    own_thread_ = std::this_thread::get_id();
    return Call(effEditOpen, 0, 0, reinterpret_cast<void*>(parent));
}

void VST2Host::CloseEditor() {
    // Releases a thread that waits for an answer, in case closing the editor waits for that
    // thread.
    Listen();
    Call(effEditClose);
}

void VST2Host::Idle() {
    Listen();
    Call(effEditIdle);
}

// The future is ready on return if this is the editor's thread, otherwise after the next Listen.
// Dropping it is fine, as the future of a packaged_task doesn't block when destroyed.
std::future<bool> VST2Host::Hear(std::function<bool()> news) {
    std::packaged_task<bool()> task(std::move(news));
    std::future<bool> answer = task.get_future();
    if (own_thread_ == std::this_thread::get_id()) {
        task();
    } else {
        const std::lock_guard lock(unheard_lock_);
        unheard_.push_back(std::move(task));
    }
    return answer;
}

void VST2Host::Listen() {
    std::unique_lock lock(unheard_lock_);
    // The tasks run without the lock, as they may lead to another Hear. What is queued meanwhile
    // waits for the next Listen.
    auto tasks = std::exchange(unheard_, {});
    lock.unlock();
    for (auto& task : tasks) task();
}

bool VST2Host::IsCalled() {
    const std::lock_guard lock(unheard_lock_);
    return !unheard_.empty();
}

std::string VST2Host::GetText(EffectOpcode opcode, int32_t index, size_t room) {
    const auto text =
        std::make_unique<char[]>(room);  // exactly what hosts give, so that the sanitizer sees an overflow
    // The buffer starts zeroed, so a plug-in that writes nothing yields an empty text.
    Call(opcode, index, 0, text.get());
    return text.get();
}

// The result points to time_ and holds until the next call overwrites it. Null tells the plug-in
// that there is no transport.
const VstTimeInfo* VST2Host::GetTime() {
    if (!transport) return nullptr;
    time_ = {};
    // Sets a flag only along with its value. A default Transport thus announces tempo, position
    // and signature, but neither bar start nor cycle.
    const auto set = [this](const auto& source, int32_t flag, auto&& store) {
        if (!source) return;
        time_.flags |= flag;
        store(*source);
    };
    set(transport->tempo, kVstTempoValid, [&](double tempo) { time_.tempo = tempo; });
    set(transport->position, kVstPpqPosValid, [&](double position) { time_.ppqPos = position; });
    set(transport->bar_start, kVstBarsValid, [&](double start) { time_.barStartPos = start; });
    set(transport->signature, kVstTimeSigValid,
        [&](auto& signature) { std::tie(time_.timeSigNumerator, time_.timeSigDenominator) = signature; });
    set(transport->cycle, kVstCyclePosValid | kVstTransportCycleActive,
        [&](auto& cycle) { std::tie(time_.cycleStartPos, time_.cycleEndPos) = cycle; });
    if (transport->playing) time_.flags |= kVstTransportPlaying;
    return &time_;
}

intptr_t VST2Host::Answer(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    // The effect may be null, or its slot still 0, while the instance is being made; creating
    // steps in for both.
    auto* host = effect ? reinterpret_cast<VST2Host*>(effect->reserved_for_host[0]) : nullptr;
    if (!host) host = creating;
    switch (opcode) {
        case audioMasterVersion: return host->version_;
        // The literal's terminating zero is copied along.
        case audioMasterGetProductString: std::ranges::copy("Test host", static_cast<char*>(ptr)); return 1;
        case audioMasterGetTime: return reinterpret_cast<intptr_t>(host->GetTime());
        case audioMasterGetCurrentProcessLevel: return host->offline ? kVstProcessLevelOffline : 0;
        case audioMasterWantMidi: host->wants_midi = value != 0; return 1;
        case audioMasterUpdateDisplay: ++host->value_changes; return 1;
        case audioMasterIOChanged: ++host->latency_changes; return 1;
        case audioMasterSizeWindow:
            // index is the width and value the height. From another thread this blocks until the
            // editor's thread calls Listen.
            return host->Hear([=] { return host->on_size_request({index, static_cast<int>(value)}); }).get();
        case audioMasterAutomate:
            // The entry in automation may have to wait for Listen, but HearValue runs right here,
            // so Known has the value at once and callback_time delays the plug-in's own thread.
            host->Hear([=] { return host->automation.emplace_back(index, opt), true; });
            host->HearValue(index, opt);
            return 0;
        case audioMasterProcessEvents: {
            const auto& events = *static_cast<const VstEvents*>(ptr);
            for (int32_t i = 0; i < events.numEvents; ++i) {
                const VstMidiEvent& event = *events.events[i];
                // Keeps the first three bytes of the event, and its offset within the block being
                // processed.
                host->midi_out.push_back(
                    {event.deltaFrames, {event.midiData[0], event.midiData[1], event.midiData[2]}});
            }
            return 1;
        }
        default: return 0;
    }
}
