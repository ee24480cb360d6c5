#include <algorithm>
#include <map>

#include "audio/formats/vst2/adapter.h"
#include "base/platform/clock.h"

// What a host asks by number. 0 is also the answer to what this plug-in doesn't know.

namespace Vst2 {

namespace {

constexpr intptr_t kLongestPreparedBlock = 1 << 16;

// In bytes without the terminating 0. Hosts don't say how much room they have; none gives less than this.
constexpr size_t kParameterText = 24, kEffectName = 31, kProductText = 63, kPinLabel = 63;

// As UTF-8, cut between characters.
intptr_t WriteText(void* target, const YString& text, size_t longest) {
    const std::string bytes = text.UTF8();
    size_t length = std::min(bytes.size(), longest);
    while (length > 0 && length < bytes.size() && (bytes[length] & 0xC0) == 0x80) --length;
    *std::copy_n(bytes.data(), length, static_cast<char*>(target)) = 0;
    return 1;
}

}  // namespace

intptr_t YAudioPluginVSTAdapter::Dispatch(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    switch (opcode) {
        // What it is
        case effIdentify: return kIdentity;
        case effGetVstVersion: return kVstVersion;
        case effGetPlugCategory: return record_.flags & effFlagsIsSynth ? kPlugCategSynth : 0;
        case effGetEffectName: return WriteText(ptr, plugin_->Description().product_name, kEffectName);
        case effGetProductString: return WriteText(ptr, plugin_->Description().product_name, kProductText);
        case effGetVendorString: return WriteText(ptr, plugin_->Description().maker_name, kProductText);
        case effGetVendorVersion: return plugin_->Description().version_number;
        case effCanDo: return CanDo(static_cast<const char*>(ptr));
        case effGetInputProperties:
            return GetPinProperties(plugin_->Description().input_names, index, *static_cast<VstPinProperties*>(ptr));
        case effGetOutputProperties:
            return GetPinProperties(plugin_->Description().output_names, index, *static_cast<VstPinProperties*>(ptr));

        // Parameters and state
        case effGetProgramName: return WriteText(ptr, {}, 0);
        case effGetParamName:
            return index >= 0 && index < parameter_names_.Count() &&
                   WriteText(ptr, parameter_names_[index], kParameterText);
        case effGetParamDisplay: return WriteText(ptr, plugin_->GetParameterValueName(index), kParameterText);
        case effGetParamLabel: return WriteText(ptr, plugin_->GetParameterUnitsName(index), kParameterText);
        case effCanBeAutomated: return 1;
        case effGetChunk: return GetChunk(static_cast<void**>(ptr));
        case effSetChunk: return value > 0 && SetChunk({static_cast<const uint8_t*>(ptr), static_cast<size_t>(value)});
        case effBeginSetProgram: passes_over_values_ = passed_over_state_.exchange(false); return 0;
        case effEndSetProgram: passes_over_values_ = false; return 0;

        // Processing
        case effSetSampleRate: SetSampleRate(opt); return 0;
        case effSetBlockSize:
            plugin_->HostSetup().longest_block =
                static_cast<int32_t>(std::clamp<intptr_t>(value, 1, kLongestPreparedBlock));
            return 0;
        case effSetSpeakerArrangement:
            return SetSpeakerArrangement(reinterpret_cast<const VstSpeakerArrangement*>(value),
                                         static_cast<const VstSpeakerArrangement*>(ptr));
        case effGetSpeakerArrangement:  // there is none beyond the pins
            for (void** answer : {reinterpret_cast<void**>(value), static_cast<void**>(ptr)}) {
                if (answer) *answer = nullptr;
            }
            return 0;
        case effMainsChanged:
            if (value) Resume();
            return 0;
        case effProcessEvents: ProcessEvents(*static_cast<const VstEvents*>(ptr)); return 1;

        // The editor
        case effEditGetRect: return GetEditorRect(static_cast<ERect**>(ptr));
        case effEditOpen:
            last_idle_ = YSystemClock::Milliseconds();
            editor_is_open_ = instance_.OpenEditor(reinterpret_cast<uintptr_t>(ptr));
            return editor_is_open_;
        case effEditClose:
            editor_is_open_ = false;
            instance_.CloseEditor();
            return 0;
        case effEditIdle:
            last_idle_ = YSystemClock::Milliseconds();
            DeliverSize();
            return 0;
        case effEditKeyDown:
        case effEditKeyUp: return instance_.ProcessKey(index, static_cast<int32_t>(value), opcode == effEditKeyDown);

        default: return 0;
    }
}

int32_t YAudioPluginVSTAdapter::CanDo(std::string_view what) const {
    const auto is_one_of = [what](auto... names) { return ((what == names) || ...); };
    const auto answer = [](bool yes) { return yes ? 1 : -1; };
    if (is_one_of("receiveVstEvents", "receiveVstEvent", "receiveVstMidiEvents", "receiveVstMidiEvent")) {
        return answer(plugin_->Description().accepts_midi);
    }
    if (is_one_of("sendVstEvents", "sendVstEvent", "sendVstMidiEvents", "sendVstMidiEvent")) {
        return answer(plugin_->Description().sends_midi);
    }
    if (is_one_of("plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo")) return 1;
    return what == "bypass" ? -1 : 0;
}

// Names include their groups, as far as hosts have room. Hosts that store values by name would mix up parameters whose
// names are cut to the same text: these go without their groups, or with a short form of them.
void YAudioPluginVSTAdapter::ChooseParameterNames() {
    for (int32_t i = 0; i < plugin_->GetParameterCount(); ++i) parameter_names_.Append(plugin_->GetParameterID(i));
    const auto rename_alike = [this](const auto& choose) {
        const auto seen = [](const YString& name) { return name.Mid(0, kParameterText).UTF16(); };
        std::map<std::u16string, int32_t> uses;
        for (const YString& name : parameter_names_) ++uses[seen(name)];
        for (int32_t i = 0; i < parameter_names_.Count(); ++i) {
            if (uses[seen(parameter_names_[i])] == 1) continue;
            YStringList parts;
            plugin_->GetParameterID(i).Split(" - ", parts);
            if (parts.Count() > 1) parameter_names_[i] = choose(parts[0], parts[parts.Count() - 1]);
        }
    };
    rename_alike([](const YString&, const YString& name) { return name; });
    rename_alike([](const YString& group, const YString& name) {  // "MultiParameter 1" is "M1"
        YString words = group;
        words.TrimNumbers();
        return group.Mid(0, 1) + group.Mid(words.Length() + 1) + " " + name;
    });
}

bool YAudioPluginVSTAdapter::GetPinProperties(const YStringList& names, int32_t index, VstPinProperties& pin) const {
    if (index < 0 || index >= names.Count()) return false;
    pin = {};
    WriteText(pin.label, names[index], kPinLabel);
    switch (plugin_->Description().channels_per_group) {
        case 1:
            pin.flags = kVstPinIsActive;
            pin.arrangementType = kSpeakerArrMono;
            break;
        case 2:
            pin.flags = kVstPinIsActive | kVstPinIsStereo;
            pin.arrangementType = kSpeakerArrStereo;
            break;
        default:
            pin.flags = kVstPinIsActive | kVstPinUseSpeaker;
            pin.arrangementType = kSpeakerArr80Music;
            break;
    }
    return true;
}

intptr_t YAudioPluginVSTAdapter::GetEditorRect(ERect** rect) {
    const std::optional<YEditorSize> size = rect ? instance_.GetEditorSize() : std::nullopt;
    if (!size) return 0;
    editor_rect_ = {0, 0, static_cast<int16_t>(size->height), static_cast<int16_t>(size->width)};
    *rect = &editor_rect_;
    return 1;
}

intptr_t YAudioPluginVSTAdapter::GetChunk(void** data) {
    if (!instance_.StoreToChunk(chunk_)) return 0;
    hosts_state_ = chunk_;
    *data = chunk_.data();
    return static_cast<intptr_t>(chunk_.size());
}

// Audacity fetches the state only when the editor closes, and loads that old one whenever it starts to play: what the
// user has done since would be gone. In other hosts the same call is an undo. Then Audacity sets its copies of the
// parameters as another program. It made them when the user clicked, so they may lack what it was told just after that.
// The same state also comes when the user chooses a preset of Audacity's again. Its values follow outside of a program,
// and the first of them has the state loaded after all.
bool YAudioPluginVSTAdapter::SetChunk(std::span<const uint8_t> chunk) {
    const bool is_old = std::ranges::equal(chunk, hosts_state_);
    passed_over_state_ = is_old && editor_is_open_ && plugin_->HostSetup().IsAudacity();
    if (passed_over_state_) return true;
    if (!instance_.LoadFromChunk(chunk)) return false;
    hosts_state_.assign(chunk.begin(), chunk.end());
    return true;
}

}  // namespace Vst2
