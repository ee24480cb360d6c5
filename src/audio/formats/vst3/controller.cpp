#include <algorithm>
#include <cmath>
#include <optional>

#include "audio/formats/vst3/adapter.h"
#include "audio/formats/vst3/text.h"
#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/platform/clock.h"

// The parameters as the host lists them: the plug-in's, the bypass switch, and one for each MIDI controller, because
// VST 3 hosts deliver controllers as parameters.

namespace Vst3 {

namespace {

// Where a value comes from when it's told to hosts that hear only of edits. Audacity asks to save only after a value has
// moved from what it believes, which is the default in a project that it has opened.
double Beside(double value) {
    constexpr double kVisibleMove = 1e-4;
    return value > 0.5 ? value - kVisibleMove : value + kVisibleMove;
}

}  // namespace

int32_t YAudioPluginVST3Adapter::getParameterCount() { return plugin_->GetParameterCount() + 1 + kCountCtrlNumber; }

tresult YAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo& info) {
    return YGuardBoundary(kResultFalse, [&] {
        if (index < 0 || index >= getParameterCount()) return kResultFalse;
        info = {};
        const int32_t bypass = plugin_->GetParameterCount();
        if (index < bypass) {
            info.id = static_cast<ParamID>(index);
            info.flags = ParameterInfo::kCanAutomate;
            info.stepCount = plugin_->GetParameterType(index) == YParameterKind::OnOff;
            info.defaultNormalizedValue = static_cast<float>(plugin_->GetParameterDefaultValue(index));
            WriteText(info.title, plugin_->GetParameterID(index));
        } else if (index == bypass) {
            info.id = kBypassID;
            info.flags = ParameterInfo::kCanAutomate | ParameterInfo::kIsBypass;
            info.stepCount = 1;
            WriteText(info.title, "Bypass");
        } else {
            const int32_t controller = index - bypass - 1;
            info.id = kFirstControllerID + static_cast<ParamID>(controller);
            WriteText(info.title, "Controller " + YString::FromInt(controller + 1));
        }
        return kResultTrue;
    });
}

tresult YAudioPluginVST3Adapter::getParamStringByValue(ParamID id, ParamValue value, TChar* text) {
    return YGuardBoundary(kResultFalse, [&] {
        if (id == kBypassID) {
            WriteText(text, value > 0.5 ? YString("On") : YString("Off"));
        } else {
            WriteText(text, plugin_->GetParameterValueNameFrom01(static_cast<int32_t>(id), value));
        }
        return kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::getParamValueByString(ParamID id, TChar* text, ParamValue& value) {
    return YGuardBoundary(kResultFalse, [&] {
        if (id == kBypassID) {
            value = YCompareNoCase(text, "On") == 0 || YString(text).ToDouble() > 0.5;
        } else {
            value = plugin_->ParseParameterValueName(static_cast<int32_t>(id), text);
        }
        return kResultOk;
    });
}

ParamValue YAudioPluginVST3Adapter::getParamNormalized(ParamID id) {
    CallHost();  // hosts read the parameters after loading a project: the moment to tell of its latency
    if (IsController(id)) return controllers_[id - kFirstControllerID];
    return HasValue(id) ? announced_.Read(MessageID(id), instance_.CurrentValue(MessageID(id))) : 0;
}

// The value itself comes with a block: until then the parameter has not changed. But some hosts say here what the
// plug-in has told them, and some send no blocks while they stand still.
tresult YAudioPluginVST3Adapter::setParamNormalized(ParamID id, ParamValue value) {
    constexpr int64_t kStandstill = 500;  // ms without a block
    if (std::isnan(value)) return kInvalidArgument;
    value = std::clamp(value, 0.0, 1.0);
    if (IsController(id)) {
        controllers_[id - kFirstControllerID] = value;
        return kResultTrue;
    }
    if (!HasValue(id)) return kResultFalse;
    const uint32_t message_id = MessageID(id);
    announced_.Withdraw(message_id);
    if (YSystemClock::Milliseconds() - last_block_ > kStandstill) {
        YGuardBoundary([&] { instance_.HearValue(message_id, value); });
    } else if (instance_.IsNews(message_id, value)) {
        announced_.Announce(message_id, value, instance_.CurrentValue(message_id));
    }
    return kResultTrue;
}

void YAudioPluginVST3Adapter::TakeNewlyAnnounced() {
    announced_.TakeNew([this](uint32_t message_id, double value) { instance_.HearValue(message_id, value); });
}

tresult YAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller, ParamID& id) {
    if (controller < 0 || controller >= kCountCtrlNumber) return kResultFalse;
    id = kFirstControllerID + static_cast<ParamID>(controller);
    return kResultTrue;
}

// --- to the host ---
//
// CallHost tells whatever waits: when the host next calls on its user-interface thread, and by the editor's timer. In
// Ardour a new latency waits apart, for TellArdourOfLatency.

// The state came through setState: this is the component, too. But some hosts have loaded it from a file of their own
// making, and would go on with the values that they knew. Ardour reads the new ones by itself, and would hang here.
tresult YAudioPluginVST3Adapter::setComponentState(IBStream*) {
    return YGuardBoundary(kResultFalse, [&] {
        const auto handler = Handler();
        if (handler && !restarting_ && !plugin_->HostSetup().IsArdour()) Restart(*handler, kParamValuesChanged);
        return kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* handler) {
    return YGuardBoundary(kResultFalse, [&] {
        SetHandler(handler);
        return kResultOk;
    });
}

void YAudioPluginVST3Adapter::SetHandler(IComponentHandler* handler) {
    std::shared_ptr<IComponentHandler> held = Hold(handler);
    // Hosts that repeat all that they believe don't want to hear of the state. Ardour does, and repeats its lanes.
    const auto state_handler = Query<IComponentHandler2>(handler);
    hears_of_state_ = state_handler != nullptr;
    ardours_handler_ = plugin_->HostSetup().IsArdour() ? state_handler : nullptr;
    using Repetition = YPluginInstance::Repetition;
    instance_.ExpectRepetition(hears_of_state_ ? Repetition::Lanes : Repetition::All);
    const YLockGuard guard(handler_lock_);
    if (held == handler_) return;
    handler_.swap(held);
    instance_.messages.SetListening(handler);
}

std::shared_ptr<IComponentHandler> YAudioPluginVST3Adapter::Handler() {
    const YLockGuard guard(handler_lock_);
    return handler_;
}

void YAudioPluginVST3Adapter::Restart(IComponentHandler& handler, int32_t flags) {
    restarting_ = true;
    handler.restartComponent(flags);
    restarting_ = false;
}

// A restart waits for a lock that Ardour itself holds while it loads a preset, reads the values or has any thread process;
// only its audio threads don't wait. So the editor's timer tells it, which never comes under the lock, or while no editor
// is open the next block on an audio thread. Blocks come from two others, too: the main one, for an analysis that needs no
// latency, and one that freezes a track, but that activates the plug-in first, and then asks by itself.
void YAudioPluginVST3Adapter::TellArdourOfLatency() {
    if (!ardour_awaits_latency_.exchange(false)) return;
    if (const auto handler = Handler()) handler->restartComponent(kLatencyChanged);
}

void YAudioPluginVST3Adapter::CallHost() {
    if (YPluginInstance::IsOwnThread()) return;
    YGuardBoundary([this] {
        const auto handler = Handler();
        if (!handler) return;
        using Kind = YHostMessages::Message::Kind;
        std::optional<ParamID> begun;  // the last gesture's
        instance_.Deliver([&](Kind kind, uint32_t message_id, double value) {
            const ParamID id = message_id == YHostMessages::kBypass ? kBypassID : message_id;
            switch (kind) {
                case Kind::BeginEdit:
                    handler->beginEdit(id);
                    begun = id;
                    break;
                case Kind::PerformEdit:
                    if (!hears_of_state_ && id == begun) handler->performEdit(id, Beside(value));
                    handler->performEdit(id, value);
                    announced_.Withdraw(message_id);
                    break;
                case Kind::EndEdit: handler->endEdit(id); break;
                case Kind::LatencyChanged: Restart(*handler, kLatencyChanged); break;
                case Kind::StateChanged:
                    if (const auto listener = Query<IComponentHandler2>(handler.get())) {
                        listener->setDirty(true);
                    } else if (!plugin_->HostSetup().IsQtractor()) {  // a preset, perhaps of defaults
                        const uint32_t quiet = instance_.QuietParameter();
                        handler->performEdit(quiet, Beside(instance_.CurrentValue(quiet)));
                        handler->performEdit(quiet, instance_.CurrentValue(quiet));
                    }
                    break;
            }
        });
    });
}

void YAudioPluginVST3Adapter::SendAutomation(int32_t index, double) {
    if (index < 0 || index >= plugin_->GetParameterCount()) return;
    instance_.SendTurned(static_cast<uint32_t>(index));
    CallHost();
}

void YAudioPluginVST3Adapter::SendAllAutomation() {
    instance_.SendAllValues();
    CallHost();
}

void YAudioPluginVST3Adapter::ReportValuesChanged() {
    const bool sent = instance_.SendChangedValues();
    if (hears_of_state_) {
        instance_.messages.StateChanged();
    } else if (!sent) {
        instance_.SendStateAsEdit();
    }
    CallHost();
}

void YAudioPluginVST3Adapter::SendBypassAutomation(bool) {
    instance_.SendSwitched(YHostMessages::kBypass);
    CallHost();
}

}  // namespace Vst3
