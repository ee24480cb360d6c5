#include "audio/modulation/midi/midi_control.h"

#include <cmath>

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/parameters/parameter.h"
#include "base/streams/xml/store_limited.h"

// "All notes off" and its like: hosts send them when they stop, and no knob does.
static bool IsChannelMode(int32_t number) { return number >= 120 && number < 128; }

YMIDIControl::YMIDIControl(YAudioPlugin& plugin, const YPluginFeatures& features) : plugin_(plugin) {
    const auto create = [&](auto& records, int32_t count, const YString& group) {
        for (int32_t i = 0; i < count; ++i) {
            for (YParameterInfo* info : records.emplace_back(plugin, i).Descriptions()) {
                plugin.CreateCustomParameter(*info, group, kYOrderMIDI).ForwardEditorUpdates(OnEditorUpdate);
            }
        }
    };
    create(controllers, features.controllers, "MIDI controllers");
    create(note_controllers, features.note_controllers, "MIDI note controllers");
}

// --- the audio thread ---

void YMIDIControl::Prepare() {
    held_notes_ = 0;
    writes_.Clear();
}

void YMIDIControl::DriveControllers(int32_t offset, int32_t channel, int32_t number, double value) {
    if (!ControllersEnabled) return;
    for (YMIDIController& controller : controllers) {
        if (controller.Controller != number || !controller.Hears(channel)) continue;
        writes_.Write(offset, controller.GetParameterIndex(), controller.ComputeValue(value));
    }
}

void YMIDIControl::Track(int32_t offset, const YNoteController& controller) {
    const double value = controller.ComputeTrackedValue(tracked_note_, plugin_.PitchBend());
    writes_.Write(offset, controller.GetParameterIndex(), value);
}

void YMIDIControl::Switch(const YMIDINoteEvent& event, const YNoteController& controller) {
    const int32_t parameter = controller.GetParameterIndex();
    if (parameter < 0) return;
    const bool on = event.kind == YMIDINoteEvent::Kind::On;
    if (const auto value = controller.ComputeSwitchedValue(event.note, on, writes_.Read(parameter))) {
        writes_.Write(event.offset, parameter, *value);
    }
}

// A pedal, a key's pressure and a bend wheel also send values while they are held and on their way back. They count as
// moved only when they go further from their rest, and by more than an unsteady hand.
bool YMIDIControl::FollowMove(int32_t number, double value) {
    constexpr int32_t kSustainPedal = 64;
    constexpr double kUnsteadiness = 0.1;
    if (number != kSustainPedal && number != kYAftertouch && number != kYPitchBend) return value != 0;
    const double distance = std::fabs(value - (number == kYPitchBend ? 0.5 : 0));
    double& last = distances_from_rest_[number];
    const bool moves = distance > last + kUnsteadiness;
    last = moves ? distance : std::min(distance, last);
    return moves;
}

void YMIDIControl::Announce(YShared<Heard>& last, YEvent<YOnNotifyParams>& event, int32_t channel, int32_t number) {
    last = Heard{static_cast<int16_t>(channel), static_cast<int16_t>(number)};
    event.PostOnce({});
}

void YMIDIControl::DispatchMIDIController(int32_t offset, int32_t channel, int32_t number, double value) {
    DriveControllers(offset, channel, number, value);
    if (preset_steps) preset_steps->ApplyPresetStepController(channel, number, value);
    if (!IsChannelMode(number) && FollowMove(number, value)) {
        Announce(last_controller_, OnMIDIControllerReceived, channel, number);
    }
}

void YMIDIControl::ProcessPitchBend(int32_t offset, int32_t channel, double bend) {
    DispatchMIDIController(offset, channel, kYPitchBend, (bend + 1) / 2);
    if (!NoteControllersEnabled || held_notes_ == 0) return;
    for (YNoteController& controller : note_controllers) {
        if (controller.Hears(channel) && controller.TracksPitch()) Track(offset, controller);
    }
}

void YMIDIControl::ProcessNote(const YMIDINoteEvent& event) {
    if (event.by_pedal) return;  // its key's own end has counted, and the key may be held again
    const int32_t channel = event.channel + 1;
    const bool on = event.kind == YMIDINoteEvent::Kind::On;
    const auto apply_velocity = [&](int32_t source) {
        DriveControllers(event.offset, channel, source, event.value);
        if (preset_steps) preset_steps->ApplyNote(channel, source);
    };
    apply_velocity(kYNoteVelocity);
    if (on) {
        apply_velocity(kYNoteOnVelocity);
        Announce(last_controller_, OnMIDIControllerReceived, channel, kYNoteOnVelocity);
        Announce(last_note_, OnMIDINoteReceived, channel, event.note);
    }

    if (!NoteControllersEnabled) return;
    held_notes_ = std::max(held_notes_ + (on ? 1 : -1), 0);  // the note may have begun before they were on
    for (YNoteController& controller : note_controllers) {
        if (!controller.Hears(channel)) continue;
        if (!controller.TracksPitch()) {
            Switch(event, controller);
        } else if (on) {
            tracked_note_ = event.note;
            Track(event.offset, controller);
        }
    }
}

// --- commands ---

int32_t YMIDIControl::AssignControllerToParameter(const YString& name) {
    if (controllers.empty()) return -1;
    if (!ControllersEnabled) {  // those that are on from an earlier time must not act again
        std::ranges::for_each(controllers, &YMIDIController::TakeOutOfUse);
        ControllersEnabled = true;
    }
    auto controller = std::ranges::find_if(
        controllers, [&](const YMIDIController& each) { return YCompareNoCase(each.GetParameterName(), name) == 0; });
    if (controller == controllers.end()) {
        controller = std::ranges::find_if_not(controllers, &YMIDIController::IsInUse);
        if (controller == controllers.end()) throw YException(YTranslate("Sorry, all controllers are already in use."));
        controller->Assign(name);
    }
    controller->Enabled.value = 1;
    plugin_.ReportValuesChanged();
    OnEditorUpdate.PostOnce({});
    return static_cast<int32_t>(controller - controllers.begin());
}

void YMIDIControl::ResolveParameters() {
    std::ranges::for_each(controllers, &YMIDIController::ResolveParameter);
    std::ranges::for_each(note_controllers, &YNoteController::ResolveParameter);
}

// --- storage ---

void YMIDIControl::StoreSwitches(const YStoreContext& context) {
    if (!controllers.empty()) YStoreFlag(context, "ControllersEnabled", ControllersEnabled, false);
    if (!note_controllers.empty()) YStoreFlag(context, "NoteControllersEnabled", NoteControllersEnabled, false);
    if (preset_steps) preset_steps->StoreController(YSubContext(context, "PreviousNextPresetController"));
}

void YMIDIControl::StoreControllers(const YStoreContext& context, YStoredRecords which) {
    if (!controllers.empty()) YStoreList(YSubContext(context, "Controllers"), controllers, "Controller", which);
    if (!note_controllers.empty()) {
        YStoreList(YSubContext(context, "NoteControllers"), note_controllers, "NoteController", which);
    }
    if (!context.store) OnEditorUpdate.PostOnce({});
}

static bool AreUsed(const auto& records) { return std::ranges::any_of(records, &YControllerBase::IsInUse); }

void YMIDIControl::RememberUnwanted() {
    if (AreUsed(controllers)) controllers_unwanted_ = !ControllersEnabled;
    if (AreUsed(note_controllers)) note_controllers_unwanted_ = !NoteControllersEnabled;
}

void YMIDIControl::PlayWhatPresetBrings() {
    if (AreUsed(controllers) && !controllers_unwanted_) ControllersEnabled = true;
    if (AreUsed(note_controllers) && !note_controllers_unwanted_) NoteControllersEnabled = true;
}

void YMIDIControl::LoadPreset(YXMLItem& preset) {
    StoreControllers(YStoreContext::Loading(preset));
    plugin_.ReportValuesChanged();
}
