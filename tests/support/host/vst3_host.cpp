/*
 * Runs a VST3 plug-in as a host would, so that tests can drive it and look at what it reports.
 * Values, MIDI and transport gather between blocks, and Process turns them into the interfaces
 * that the plug-in reads; edits and restarts come back through Handler, into counters and lists on
 * the host. A value has two ways to go: changes_ takes it to the component with a block,
 * for_controller_ to the controller with an idle call, and mutex_ guards both. HostHabits bends
 * these ways, so look for habits_ before you change an order of calls.
 */
#include "support/host/vst3_host.h"

#include <dlfcn.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "base/core/text/string.h"

using namespace Vst3;

namespace {

std::string ToUTF8(const TChar* text) { return YString(text).UTF8(); }

// Keeps a view of the name, not a copy, so the text has to outlive the references that a plug-in
// keeps. The constructor of VST3Host passes a literal.
class Application final : public Counted<IHostApplication> {
public:
    explicit Application(std::u16string_view name) : name_(name) {}

    // The zero goes right behind the last character, so the buffer needs one more place than the
    // name has: 10 for "Test host".
    tresult getName(TChar* name) override {
        *std::ranges::copy(name_, name).out = 0;
        return kResultOk;
    }
    tresult createInstance(char*, char*, void**) override { return kNotImplemented; }

private:
    std::u16string_view name_;
};

// Reads from a position of its own but writes at the end, however far it has read. State lets the
// plug-in write and then takes `bytes`; Load only has it read.
class MemoryStream final : public Counted<IBStream> {
public:
    explicit MemoryStream(std::span<const uint8_t> contents = {}) : bytes(contents.begin(), contents.end()) {}

    // A short read is no failure: with 10 bytes and the position at 8, a request for 4 gives 2,
    // and the next one 0, both with kResultOk.
    tresult read(void* buffer, int32_t size, int32_t* done) override {
        *done = static_cast<int32_t>(std::min<size_t>(size, bytes.size() - position_));
        std::copy_n(bytes.begin() + static_cast<ptrdiff_t>(position_), *done, static_cast<uint8_t*>(buffer));
        position_ += static_cast<size_t>(*done);
        return kResultOk;
    }
    tresult write(void* buffer, int32_t size, int32_t* done) override {
        const auto* data = static_cast<const uint8_t*>(buffer);
        bytes.insert(bytes.end(), data, data + size);
        if (done) *done = size;
        return kResultOk;
    }
    tresult seek(int64_t, int32_t, int64_t*) override { return kNotImplemented; }
    tresult tell(int64_t*) override { return kNotImplemented; }

    std::vector<uint8_t> bytes;

private:
    size_t position_ = 0;
};

using Points = std::vector<std::pair<int32_t, ParamValue>>;  // by offset

// The changes of one parameter within a block, in the order in which Process gathered them. The
// plug-in can read but not add.
class Queue final : public Counted<IParamValueQueue> {
public:
    Queue(ParamID id, Points points) : id_(id), points_(std::move(points)) {}

    ParamID getParameterId() override { return id_; }
    int32_t getPointCount() override { return static_cast<int32_t>(points_.size()); }
    tresult getPoint(int32_t index, int32_t& offset, ParamValue& value) override {
        if (index < 0 || index >= getPointCount()) return kInvalidArgument;
        std::tie(offset, value) = points_[static_cast<size_t>(index)];
        return kResultOk;
    }
    tresult addPoint(int32_t, ParamValue, int32_t&) override { return kNotImplemented; }

private:
    ParamID id_;
    Points points_;
};

// Ids from here on stand for MIDI controllers, smaller ones for the plug-in's own parameters.
// SetParameterById and TakeChangesForBlock tell them apart by this number alone.
constexpr ParamID kFirstController = 10000;

// Drops the channel, so one controller on two channels ends up in one queue. Controller 7 at 127
// becomes id 10007 at 1.0. Null means that the message has to travel as an event.
std::optional<std::pair<ParamID, ParamValue>> ToController(const MIDIMessage& message) {
    const auto [status, first, second] = message.bytes;
    switch (status & 0xF0) {
        case 0xB0: return {{kFirstController + first, second / 127.0}};
        case 0xD0: return {{kFirstController + kAfterTouch, first / 127.0}};
        // The low seven bits come first: the bytes 0 and 64 give 64 << 7 | 0 = 8192, and 8192 /
        // 16383 lies just above 0.5.
        case 0xE0: return {{kFirstController + kPitchBend, (second << 7 | first) / 16383.0}};
        default: return std::nullopt;
    }
}

class Changes final : public Counted<IParameterChanges> {
public:
    int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
    // Lends the pointer: `queues` stays the owner. The index must be below getParameterCount, as
    // nothing checks it here.
    IParamValueQueue* getParameterData(int32_t index) override { return queues[static_cast<size_t>(index)].get(); }
    IParamValueQueue* addParameterData(const ParamID&, int32_t&) override { return nullptr; }

    std::vector<std::shared_ptr<IParamValueQueue>> queues;
};

// Serves both directions: Process fills `events` itself for the input, while the plug-in calls
// addEvent on the output list.
class EventList final : public Counted<IEventList> {
public:
    int32_t getEventCount() override { return static_cast<int32_t>(events.size()); }
    tresult getEvent(int32_t index, Event& event) override {
        event = events[static_cast<size_t>(index)];
        return kResultOk;
    }
    tresult addEvent(Event& event) override {
        events.push_back(event);
        return kResultOk;
    }

    std::vector<Event> events;
};

// Whatever is neither a note nor polyphonic pressure becomes a data event that points into the
// message instead of copying it. The message must therefore stay where it is until the plug-in has
// processed the event.
Event ToEvent(const MIDIMessage& message) {
    const auto channel = static_cast<int16_t>(message.bytes[0] & 0x0F);
    const auto pitch = static_cast<int16_t>(message.bytes[1]);
    const float velocity = message.bytes[2] / 127.0f;
    Event event;
    event.sampleOffset = message.offset;
    switch (message.bytes[0] & 0xF0) {
        case 0x90:
            event.type = kNoteOnEvent;
            // The -1 says that the note has no id, so its note-off has to find it by channel and
            // pitch.
            event.noteOn = {channel, pitch, 0, velocity, 0, -1};
            break;
        case 0x80:
            event.type = kNoteOffEvent;
            event.noteOff = {channel, pitch, velocity, -1, 0};
            break;
        case 0xA0:
            event.type = kPolyPressureEvent;
            event.polyPressure = {channel, pitch, velocity, -1};
            break;
        default: event.type = kDataEvent; event.data = {3, 0, message.bytes.data()};
    }
    return event;
}

// Undoes ToEvent for notes. Velocity 100 went in as 100 / 127 = 0.787, and rounding 0.787 * 127
// gives 100 again, where cutting off the fraction could give 99. Any type but note-on takes the
// note-off branch.
MIDIMessage ToMessage(const Event& event) {
    const auto convert = [&](uint8_t status, const auto& note) -> MIDIMessage {
        return {event.sampleOffset,
                {static_cast<uint8_t>(status | note.channel), static_cast<uint8_t>(note.pitch),
                 static_cast<uint8_t>(std::lround(note.velocity * 127))}};
    };
    return event.type == kNoteOnEvent ? convert(0x90, event.noteOn) : convert(0x80, event.noteOff);
}

}  // namespace

// Holds a plain reference to the host, which is why the host's destructor takes the handler away
// from the controller.
class VST3Host::Handler final : public Counted<IComponentHandler, IComponentHandler2> {
public:
    explicit Handler(VST3Host& host) : host_(host) {}

    tresult queryInterface(const char* iid, void** object) override {
        const HostHabits& habits = host_.habits_;
        // With one of these habits the plug-in is refused IComponentHandler2 and has to manage
        // without setDirty.
        const bool knows_edits_only = habits.repeats || habits.loads_at_play || habits.reloads;
        if (knows_edits_only && IComponentHandler2::iid == iid) {
            *object = nullptr;
            return kNoInterface;
        }
        return Counted::queryInterface(iid, object);
    }
    tresult setDirty(TBool state) override {
        // The flag is added as a number, so a call with false counts for nothing.
        host_.state_changes += state;
        host_.reasons_to_save += state;
        return kResultOk;
    }
    tresult requestOpenEditor(const char*) override { return kNotImplemented; }
    tresult startGroupEdit() override { return kNotImplemented; }
    tresult finishGroupEdit() override { return kNotImplemented; }

    // Ardour reads the control's lane once more, which then yields.
    tresult beginEdit(ParamID id) override {
        // The id doubles as the index in the host's own record of values and gestures, here and in
        // the edits below.
        const auto lane = host_.ReadLane(static_cast<int>(id));
        if (lane) host_.controller->setParamNormalized(id, *lane);
        host_.BeginGesture(static_cast<int>(id));
        return Note("begin", id);
    }
    tresult performEdit(ParamID id, ParamValue value) override {
        // Refused before anything is noted, so such an edit shows up neither in `edits` nor in
        // `automation`.
        if (host_.habits_.loads_at_play && !host_.IsMainThread()) return kResultFalse;
        host_.reasons_to_save += host_.IsReasonToSave(id, value);
        host_.automation.emplace_back(static_cast<int>(id), value);
        host_.HearValue(static_cast<int>(id), value);  // to the component, what the controller says
        // The controller gets its value back with the next Idle, not within its own call.
        host_.NoteForController(id, value);
        return Note("perform", id);
    }
    tresult endEdit(ParamID id) override {
        host_.EndGesture(static_cast<int>(id));
        return Note("end", id);
    }
    tresult restartComponent(int32_t flags) override {
        if (flags & kLatencyChanged) ++host_.latency_changes;
        // With the `locks` habit, a restart from inside a load, a read or a block on the main
        // thread finds is_locked_ set. It is counted instead of waited for, since a real wait for
        // one's own lock would never end.
        host_.hangs += host_.IsMainThread() && host_.is_locked_;
        if (host_.habits_.reloads) host_.Reload();
        return host_.habits_.loads_at_play ? kNotImplemented : kResultOk;
    }

private:
    tresult Note(const std::string& what, ParamID id) {
        host_.edits.push_back(what + " " + std::to_string(id));
        return kResultOk;
    }

    VST3Host& host_;
};

// "/x/Synth.vst3" leads to "/x/Synth.vst3/Contents/x86_64-linux/Synth.so". The path must not end
// in a slash, or filename() would be empty.
std::unique_ptr<VST3Host> VST3Host::FromFile(const std::string& path) {
    const auto file = std::filesystem::path(path) / "Contents/x86_64-linux" /
                      std::filesystem::path(path).filename().replace_extension(".so");
    void* handle = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle) throw std::runtime_error(dlerror());
    // Takes the function's type from the pointer that is passed in, and throws if the library
    // lacks the symbol.
    const auto find = [handle]<typename Function>(const char* name, Function*& function) {
        function = reinterpret_cast<Function*>(dlsym(handle, name));
        if (!function) throw std::runtime_error(std::string("The plug-in has no ") + name + ".");
    };
    bool (*enter)(void*) = nullptr;
    bool (*leave)() = nullptr;
    IPluginFactory* (*get_factory)() = nullptr;
    find("ModuleEntry", enter);
    find("ModuleExit", leave);
    find("GetPluginFactory", get_factory);
    if (!enter(handle)) throw std::runtime_error("The plug-in doesn't start.");
    // ModuleExit is code inside the library, so it has to run before dlclose. Both happen when the
    // last owner lets go.
    const std::shared_ptr<void> library(handle, [leave](void* loaded) {
        leave();
        dlclose(loaded);
    });
    return std::make_unique<VST3Host>(*Adopt(get_factory()), library);
}

// Throws unless the first class makes an instance that answers for component, processor and
// controller alike and initializes as both component and controller.
VST3Host::VST3Host(IPluginFactory& factory, std::shared_ptr<void> library)
    : handler(Adopt(new Handler(*this))), library_(std::move(library)), factory_(Hold(&factory)) {
    void* instance = nullptr;
    if (factory.getClassInfo(0, &class_) != kResultOk ||
        factory.createInstance(class_.cid, IComponent::iid.bytes.data(), &instance) != kResultOk) {
        throw std::runtime_error("The plug-in makes no instance.");
    }
    component = Adopt(static_cast<IComponent*>(instance));
    processor = Query<IAudioProcessor>(component.get());
    controller = Query<IEditController>(component.get());
    if (!processor || !controller || !Initialize(u"Test host")) {
        throw std::runtime_error("The plug-in's instance doesn't work.");
    }
    controller->setComponentHandler(handler.get());
    for (int32_t i = 0; i < controller->getParameterCount(); ++i) {
        ParameterInfo info;
        if (controller->getParameterInfo(i, info) != kResultOk) throw std::runtime_error("A parameter is missing.");
        // Compares all flags instead of testing one bit: a parameter with a further flag beside
        // kCanAutomate, as a bypass switch has, stays out.
        if (info.flags == ParameterInfo::kCanAutomate) parameters_.push_back(info);
    }
}

// The controller's turn comes only if the component has agreed.
bool VST3Host::Initialize(const char16_t* name) {
    const auto application = Adopt(new Application(name));
    return component->initialize(application.get()) == kResultOk &&
           controller->initialize(application.get()) == kResultOk;
}

// The plug-in has to be inactive before it is terminated, so Stop comes first.
VST3Host::~VST3Host() {
    Stop();
    controller->setComponentHandler(nullptr);
    controller->terminate();
    component->terminate();
    view_.reset();
}

std::string VST3Host::Maker() {
    PFactoryInfo info;
    factory_->getFactoryInfo(&info);
    return info.vendor;
}

// Asks for one bus after the other until the plug-in refuses an index. A stereo and a mono bus
// make 3.
int VST3Host::CountChannels(BusDirection direction) {
    int count = 0;
    BusInfo info;
    for (int32_t i = 0; component->getBusInfo(kAudio, direction, i, info) == kResultOk; ++i) count += info.channelCount;
    return count;
}

// Stops first, so that setupProcessing meets an inactive plug-in even when Start is called twice
// in a row.
void VST3Host::Start(double sample_rate, int longest_block) {
    Stop();
    sample_rate_ = sample_rate;
    setup_ = {kRealtime, kSample32, longest_block, sample_rate};
    // LoadStored has to come before the activation and Store after it: this is the host that loads
    // whenever it starts to play.
    if (habits_.loads_at_play) LoadStored();
    Activate();
    if (habits_.loads_at_play) Store();
}

// Does nothing unless the plug-in runs, so Start and the destructor can call it at any time. Store
// comes while the plug-in is still active.
void VST3Host::Stop() {
    if (!running_) return;
    if (habits_.loads_at_play) Store();
    Deactivate();
}

// VST3 wants the setup while the plug-in is inactive, then activation, then processing; Deactivate
// goes the same way back. As setup_ is kept, this needs no arguments.
void VST3Host::Activate() {
    processor->setupProcessing(setup_);
    component->setActive(true);
    processor->setProcessing(true);
    running_ = true;
}

void VST3Host::Deactivate() {
    running_ = false;
    processor->setProcessing(false);
    component->setActive(false);
}

// --- blocks ---

std::vector<AudioBusBuffers> VST3Host::Arrange(BusDirection direction, float** channels) {
    std::vector<AudioBusBuffers> buses;
    BusInfo info;
    // `channels` is one flat array for all buses, and each bus points at its part without a copy.
    // With a stereo bus before a mono one, the first starts at channels[0] and the second at
    // channels[2].
    for (int32_t i = 0; component->getBusInfo(kAudio, direction, i, info) == kResultOk; ++i) {
        buses.push_back({info.channelCount, 0, channels});
        channels += info.channelCount;
    }
    return buses;
}

// Needs a transport; Process asks for that first.
ProcessContext VST3Host::GetContext() const {
    ProcessContext context;
    context.sampleRate = sample_rate_;
    // A value that the transport lacks leaves both its flag and its field alone, so the plug-in
    // can tell a missing tempo from a given one.
    const auto set = [&context](const auto& source, uint32_t flag, auto&& store) {
        if (!source) return;
        context.state |= flag;
        store(*source);
    };
    set(transport->tempo, ProcessContext::kTempoValid, [&](double tempo) { context.tempo = tempo; });
    set(transport->position, ProcessContext::kProjectTimeMusicValid,
        [&](double position) { context.projectTimeMusic = position; });
    set(transport->bar_start, ProcessContext::kBarPositionValid,
        [&](double start) { context.barPositionMusic = start; });
    set(transport->signature, ProcessContext::kTimeSigValid,
        [&](auto& signature) { std::tie(context.timeSigNumerator, context.timeSigDenominator) = signature; });
    set(transport->cycle, ProcessContext::kCycleValid | ProcessContext::kCycleActive,
        [&](auto& cycle) { std::tie(context.cycleStartMusic, context.cycleEndMusic) = cycle; });
    if (transport->playing) context.state |= ProcessContext::kPlaying;
    return context;
}

void VST3Host::Process(float** inputs, float** outputs, int count) {
    // Leaves before anything is taken, so MIDI and changes wait for the next block that does run.
    // A count of 0 passes, because it only delivers parameters.
    if (count > 0 && !song_plays_ && (habits_.rests || habits_.loads_at_play)) return;
    std::map<ParamID, Points> points;
    // Grouping by id gives each parameter a single queue. Changes from between the blocks all sit
    // at offset 0, and mapped controllers follow at the offsets of their messages.
    for (const auto& [id, value] : TakeChangesForBlock(count)) points[id].emplace_back(0, value);
    const auto events_in = Adopt(new EventList), events_out = Adopt(new EventList);
    for (const MIDIMessage& message : midi_in) {
        if (const auto mapped = maps_controllers ? ToController(message) : std::nullopt) {
            points[mapped->first].emplace_back(message.offset, mapped->second);
        } else {
            events_in->events.push_back(ToEvent(message));
        }
    }
    const auto changes = Adopt(new Changes);
    for (auto& [id, its] : points) changes->queues.push_back(Adopt(new Queue(id, std::move(its))));
    ProcessContext context = transport ? GetContext() : ProcessContext();

    ProcessData data;
    data.processMode = offline ? kOffline : kRealtime;
    data.symbolicSampleSize = kSample32;
    data.numSamples = count;
    std::vector<AudioBusBuffers> input_buses, output_buses;
    // Without samples there are no buses either, and the channel pointers, which may be null then,
    // aren't touched.
    if (count > 0) {
        input_buses = Arrange(kInput, inputs);
        output_buses = Arrange(kOutput, outputs);
        data.numInputs = static_cast<int32_t>(input_buses.size());
        data.numOutputs = static_cast<int32_t>(output_buses.size());
        data.inputs = input_buses.data();
        data.outputs = output_buses.data();
    }
    data.inputParameterChanges = changes.get();
    data.inputEvents = events_in.get();
    // Null tells the plug-in that nobody takes its events; events_out then stays empty, and the
    // loop at the end adds nothing.
    data.outputEvents = takes_midi ? events_out.get() : nullptr;
    data.processContext = transport ? &context : nullptr;
    {
        // Covers the call alone, so that a restart during it counts as a hang if the host has the
        // `locks` habit and this is the main thread.
        const Lock lock(*this);
        processor->process(data);
    }
    // Not before process has returned: data events still point into these messages.
    midi_in.clear();
    for (const Event& event : events_out->events) midi_out.push_back(ToMessage(event));
}

// What the component hears at the start of a block: first what was set by hand, then what the
// host's own record of values yields.
std::vector<std::pair<ParamID, double>> VST3Host::TakeChangesForBlock(int count) {
    std::vector<std::pair<ParamID, double>> changes;
    {
        const std::lock_guard guard(mutex_);
        changes = std::exchange(changes_, {});
    }
    // Called even where the result goes unused below, so that the values are taken with every
    // block under any habit.
    const auto values = TakeValuesForBlock(count);
    if (habits_.repeats || habits_.loads_at_play) {
        // Such hosts send no single parameter changes, only all known values when it is time.
        // Controllers aren't among those and stay.
        std::erase_if(changes, [](const auto& change) { return change.first < kFirstController; });
        if (IsTimeToRepeat(count)) std::ranges::copy(KnownValues(), std::back_inserter(changes));
        return changes;
    }
    for (const auto& [index, value] : values) {
        changes.emplace_back(index, value);
        // The component plays a lane's value with this block, but the controller has to learn it
        // too, with the next Idle.
        if (automation_lanes.contains(index)) NoteForController(static_cast<ParamID>(index), value);
    }
    return changes;
}

// --- parameters and state ---

void VST3Host::NoteForController(ParamID id, double value) {
    const std::lock_guard guard(mutex_);
    for_controller_[id] = value;
}

std::string VST3Host::ParameterName(int index) { return ToUTF8(parameters_[index].title); }

// The text starts as zeros, so it comes out empty if the plug-in writes nothing.
std::string VST3Host::ParameterText(int index) {
    String128 text = {};
    controller->getParamStringByValue(parameters_[index].id, GetParameter(index), text);
    return ToUTF8(text);
}

void VST3Host::SetParameterById(ParamID id, double value) {
    controller->setParamNormalized(id, value);
    std::vector<double> echoes;
    if (id < kFirstController) echoes = NoteOwnValue(static_cast<int>(id), value);
    {
        const std::lock_guard guard(mutex_);
        // An older value still waiting for Idle would otherwise overwrite the one that the
        // controller has just got.
        for_controller_.erase(id);
        for (const double echo : echoes) changes_.emplace_back(id, echo);
        // For 0.2 the block carries any echoes, then 0.8, then 0.2, all at offset 0. A plug-in
        // that takes the first point, or an average, shows itself. Controllers get the plain
        // value.
        if (id < kFirstController) changes_.emplace_back(id, 1 - value);  // only the last point counts
        changes_.emplace_back(id, value);
    }
    // No block would come to carry the change, so an empty one delivers it now.
    if (!running_) Process(nullptr, nullptr, 0);
}

std::vector<uint8_t> VST3Host::Save() { return habits_.loads_at_play ? stored_ : State(); }

// An empty result means that the plug-in refused to give its state.
std::vector<uint8_t> VST3Host::State() {
    const auto stream = Adopt(new MemoryStream);
    return component->getState(stream.get()) == kResultOk ? stream->bytes : std::vector<uint8_t>();
}

// Keeps the chunk as the stored one even if the plug-in then refuses it; the result tells only
// about the component.
bool VST3Host::Load(std::span<const uint8_t> chunk) {
    stored_.assign(chunk.begin(), chunk.end());
    const Lock lock(*this);
    const bool loaded = component->setState(Adopt(new MemoryStream(chunk)).get()) == kResultOk;
    if (!habits_.locks) return loaded;
    // Takes a new stream, because the component has already read the first one. This and
    // ReadValues happen under the same lock as setState.
    controller->setComponentState(Adopt(new MemoryStream(chunk)).get());
    ReadValues();
    return loaded;
}
