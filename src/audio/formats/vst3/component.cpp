#include <algorithm>
#include <bit>
#include <cmath>

#include "audio/formats/vst3/editor_view.h"
#include "audio/formats/vst3/text.h"
#include "base/core/boundary.h"
#include "base/platform/clock.h"

// What the host sets up before it processes: buses, sample rate and state.

namespace Vst3 {

namespace {

constexpr int32_t kLongestPreparedBlock = 1 << 16;

}  // namespace

FUnknown* CreateVST3Instance(YPluginCreator create_plugin) {
    return YGuardBoundary(static_cast<FUnknown*>(nullptr), [&]() -> FUnknown* {
        return static_cast<IAudioProcessor*>(new YAudioPluginVST3Adapter(create_plugin));
    });
}

YAudioPluginVST3Adapter::YAudioPluginVST3Adapter(YPluginCreator create_plugin) : instance_(create_plugin) {}

// Component and controller both are an IPluginBase: whoever asks for that gets the controller's.
tresult YAudioPluginVST3Adapter::queryInterface(const char* iid, void** object) {
    return Counted::queryInterface(IPluginBase::iid == iid ? IEditController::iid.bytes.data() : iid, object);
}

tresult YAudioPluginVST3Adapter::initialize(FUnknown* context) {
    return YGuardBoundary(kResultFalse, [&] {
        if (initialized_) return kResultOk;  // as the other of component and controller
        if (const auto host = Query<IHostApplication>(context)) {
            TChar name[128 + 1] = {};  // ends even if the host fills all that it may
            if (host->getName(name) == kResultOk) plugin_->HostSetup().host_name = name;
        }
        plugin_->HostSetup().format_name = "VST3";
        plugin_->SetHostAdapter(this);

        const int32_t input_groups = plugin_->Description().GetInputGroupCount();
        input_arrangements_.assign(input_groups > 2 ? 0 : input_groups, kStereo);
        output_arrangements_.assign(plugin_->Description().GetOutputGroupCount(), kStereo);
        channels_ = 2;
        plugin_->HostSetup().inputs = 2;
        plugin_->HostSetup().forced_channels = 2;
        parameter_changes_.reserve(static_cast<size_t>(getParameterCount()) + kMaxEarlierPoints);
        midi_output_.reserve(256);
        own_position_ = last_position_ = 0;
        plugin_->HostSetup().sample_rate = sample_rate_;
        instance_.InitProcessing();
        initialized_ = true;
        return kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::terminate() {
    return YGuardBoundary(kResultFalse, [this] {
        if (YEditor* view = attached_view_) view->Withdraw();
        SetHandler(nullptr);
        initialized_ = false;
        return kResultOk;
    });
}

IPlugView* YAudioPluginVST3Adapter::createView(const char* name) {
    if (!name || std::string_view(name) != kEditorView || !instance_.OffersEditor()) return nullptr;
    YGuardBoundary([this] { TakeNewlyAnnounced(); });
    return new (std::nothrow) YEditor(*this);
}

// --- buses ---

int32_t YAudioPluginVST3Adapter::getBusCount(int32_t type, int32_t direction) {
    if (type == kAudio) return static_cast<int32_t>(Arrangements(direction).size());
    if (type != kEvent) return 0;
    return direction == kInput ? plugin_->Description().accepts_midi : plugin_->Description().sends_midi;
}

tresult YAudioPluginVST3Adapter::getBusInfo(int32_t type, int32_t direction, int32_t index, BusInfo& info) {
    return YGuardBoundary(kResultFalse, [&] {
        if (index < 0 || index >= getBusCount(type, direction)) return kResultFalse;
        info = {.mediaType = type, .direction = direction, .busType = kMain, .flags = kDefaultActive};
        if (type == kEvent) {
            info.channelCount = 16;
            WriteText(info.name, direction == kInput ? YString("Midi In") : YString("Midi Out"));
            return kResultTrue;
        }
        info.channelCount = std::popcount(Arrangements(direction)[index]);
        if (direction == kInput && index > 0) {
            WriteText(info.name, "Sidechain");
            info.busType = kAux;
            info.flags = 0;
        } else if (direction == kInput) {
            WriteText(info.name, "Stereo In");
        } else {
            const bool only = output_arrangements_.size() == 1;
            WriteText(info.name, only ? YString("Stereo Out") : "Stereo Out " + YString::FromInt(index + 1));
        }
        return kResultTrue;
    });
}

tresult YAudioPluginVST3Adapter::activateBus(int32_t type, int32_t direction, int32_t index, TBool) {
    // What isn't there in a block is silent; the plug-in needs no notice.
    return index >= 0 && index < getBusCount(type, direction) ? kResultTrue : kResultFalse;
}

tresult YAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, SpeakerArrangement& arrangement) {
    const auto& buses = Arrangements(direction);
    if (index < 0 || index >= static_cast<int32_t>(buses.size())) return kResultFalse;
    arrangement = buses[index];
    return kResultTrue;
}

tresult YAudioPluginVST3Adapter::setBusArrangements(SpeakerArrangement* inputs, int32_t input_count,
                                                    SpeakerArrangement* outputs, int32_t output_count) {
    return YGuardBoundary(kResultFalse, [&] {
        const int32_t widest = plugin_->Description().channels_per_group;
        bool fits = true;
        // Too wide a bus becomes the widest that there is. The host reads that back, and may leave it so.
        const auto arrange = [&](auto& buses, const SpeakerArrangement* wanted, int32_t count) {
            int32_t channels = 0;
            for (int32_t i = 0; i < count; ++i) fits = fits && std::popcount(wanted[i]) <= widest;
            for (size_t i = 0; i < buses.size(); ++i) {
                if (static_cast<int32_t>(i) < count) buses[i] = wanted[i];
                if (std::popcount(buses[i]) > widest) buses[i] = widest == 2 ? kStereo : k80Music;
                channels = std::max(channels, std::popcount(buses[i]));
            }
            return channels;
        };
        const int32_t used_inputs = arrange(input_arrangements_, inputs, input_count);
        const int32_t used_outputs = arrange(output_arrangements_, outputs, output_count);
        plugin_->HostSetup().inputs = used_inputs;
        if (const int32_t channels = std::max({used_inputs, used_outputs, 1}); channels != channels_) {
            channels_ = channels;
            plugin_->HostSetup().forced_channels = channels;
            instance_.InitProcessing();
        }
        return fits ? kResultOk : kResultFalse;
    });
}

// --- processing ---

tresult YAudioPluginVST3Adapter::setupProcessing(ProcessSetup& setup) {
    return YGuardBoundary(kResultFalse, [&] {
        if (canProcessSampleSize(setup.symbolicSampleSize) != kResultTrue) return kResultFalse;
        plugin_->HostSetup().longest_block = std::clamp(setup.maxSamplesPerBlock, 1, kLongestPreparedBlock);
        if (setup.sampleRate > 100) {
            sample_rate_ = std::floor(setup.sampleRate + 0.5);
            plugin_->HostSetup().sample_rate = sample_rate_;
            instance_.InitProcessing();
        }
        return kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::setActive(TBool state) {
    return YGuardBoundary(kResultFalse, [&] {
        own_position_ = 0;
        if (!state) return kResultOk;
        activating_ = true;  // the host asks for the latency afterwards
        ardour_awaits_latency_ = false;
        instance_.InitProcessing();
        activating_ = false;
        last_block_ = YSystemClock::Milliseconds();  // the first one comes soon
        return kResultOk;
    });
}

void YAudioPluginVST3Adapter::ReportLatency() {
    if (activating_) return;
    if (plugin_->HostSetup().IsArdour()) {
        ardour_awaits_latency_ = true;
    } else {
        instance_.messages.LatencyChanged();
    }
}

// --- state ---

tresult YAudioPluginVST3Adapter::setState(IBStream* stream) {
    return YGuardBoundary(kResultFalse, [&] {
        if (!stream) return kInvalidArgument;
        std::vector<uint8_t> chunk;
        uint8_t piece[1024];
        while (true) {
            int32_t size = 0;
            stream->read(piece, sizeof piece, &size);
            if (size <= 0) break;
            chunk.insert(chunk.end(), piece, piece + std::min<size_t>(size, sizeof piece));
        }
        // Some hosts restart by storing and loading the state. The sound would stop, and the editor close its windows.
        if (restarting_ && chunk == restart_state_) return kResultOk;
        if (!instance_.LoadFromChunk(chunk)) return kResultFalse;
        announced_.WithdrawAll();
        // The newest Qtractors don't call setComponentState after this. They would go on with the values that they knew, and
        // undo to them.
        return plugin_->HostSetup().IsQtractor() ? setComponentState(stream) : kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::getState(IBStream* stream) {
    return YGuardBoundary(kResultFalse, [&] {
        if (!stream) return kInvalidArgument;
        TakeNewlyAnnounced();
        std::vector<uint8_t> chunk;
        if (!instance_.StoreToChunk(chunk)) return kResultFalse;
        if (restarting_) restart_state_ = chunk;
        int32_t written = 0;
        return stream->write(chunk.data(), static_cast<int32_t>(chunk.size()), &written);
    });
}

}  // namespace Vst3
