#include <algorithm>
#include <cmath>

#include "audio/formats/vst3/adapter.h"
#include "audio/formats/vst3/text.h"
#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/platform/clock.h"

// The parameters as the host lists them: the plug-in's, the bypass switch, and one for each MIDI controller, because
// VST 3 hosts deliver controllers as parameters.

namespace Vst3 {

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
    return HasValue(id) ? instance_.ValueForHost(MessageID(id)) : 0;
}

// The value itself comes with a block: until then the parameter has not changed. But some hosts tell it after that
// block, some hand back what they were told, and some send no blocks while they stand still.
tresult YAudioPluginVST3Adapter::setParamNormalized(ParamID id, ParamValue value) {
    constexpr int64_t kStandstill = 500;  // ms without a block
    if (std::isnan(value)) return kInvalidArgument;
    value = std::clamp(value, 0.0, 1.0);
    if (IsController(id)) {
        controllers_[id - kFirstControllerID] = value;
        return kResultTrue;
    }
    if (!HasValue(id)) return kResultFalse;
    if (id == beginning_edit_) return kResultTrue;  // the last value of a lane that yields to the edit
    const uint32_t message_id = MessageID(id);
    if (instance_.StandsBy(message_id, value)) {
        YGuardBoundary([&] { SetValue(id, value); });
    } else if (value == instance_.CurrentValue(message_id)) {
        instance_.AgreeOnValue(message_id, value);
    } else if (!instance_.IsHostsBelief(message_id, value)) {
        if (YSystemClock::Milliseconds() - last_block_ > kStandstill) {
            YGuardBoundary([&] { SetValue(id, value); });
        } else {
            instance_.AnnounceValue(message_id, value);
        }
    }
    return kResultTrue;
}

void YAudioPluginVST3Adapter::SetValue(ParamID id, ParamValue value) {
    if (id == kBypassID) {
        plugin_->SetBypass(value > 0.5);
    } else {
        plugin_->SetParameterIfChanged(static_cast<int32_t>(id), value, false);
    }
    instance_.AgreeOnValue(MessageID(id), value);
}

tresult YAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller, ParamID& id) {
    if (controller < 0 || controller >= kCountCtrlNumber) return kResultFalse;
    id = kFirstControllerID + static_cast<ParamID>(controller);
    return kResultTrue;
}

// --- to the host ---

tresult YAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* handler) {
    return YGuardBoundary(kResultFalse, [&] {
        SetHandler(handler);
        return kResultOk;
    });
}

void YAudioPluginVST3Adapter::SetHandler(IComponentHandler* handler) {
    std::shared_ptr<IComponentHandler> held = Hold(handler);
    hears_of_state_ = Query<IComponentHandler2>(handler) != nullptr;
    const YLockGuard guard(handler_lock_);
    if (held == handler_) return;
    handler_.swap(held);
    instance_.messages.SetListening(handler);
}

void YAudioPluginVST3Adapter::CallHost() {
    if (YPluginInstance::IsOwnThread()) return;
    YGuardBoundary([this] {
        const auto handler = [this] {
            const YLockGuard guard(handler_lock_);
            return handler_;
        }();
        if (!handler) return;
        using Kind = YHostMessages::Message::Kind;
        instance_.Deliver([&](Kind kind, uint32_t message_id, double value) {
            const ParamID id = message_id == YHostMessages::kBypass ? kBypassID : message_id;
            switch (kind) {
                case Kind::BeginEdit:
                    beginning_edit_ = id;
                    handler->beginEdit(id);
                    beginning_edit_ = kNothing;
                    break;
                case Kind::PerformEdit: handler->performEdit(id, value); break;
                case Kind::EndEdit: handler->endEdit(id); break;
                case Kind::LatencyChanged:
                    restarting_ = true;
                    handler->restartComponent(kLatencyChanged);
                    restarting_ = false;
                    break;
                case Kind::StateChanged:
                    if (const auto listener = Query<IComponentHandler2>(handler.get())) listener->setDirty(true);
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
        instance_.messages.Change(0);  // the host keeps the state after an edit, though this one changes nothing
    }
    CallHost();
}

void YAudioPluginVST3Adapter::SendBypassAutomation(bool) {
    instance_.messages.Change(YHostMessages::kBypass);
    CallHost();
}

}  // namespace Vst3
