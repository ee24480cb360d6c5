#include <algorithm>

#include "audio/formats/vst3/adapter.h"
#include "audio/formats/vst3/text.h"
#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/core/threads/gui_thread.h"
#include "base/platform/clock.h"

// The parameters as the host lists them: the plug-in's, the bypass switch, and one for each MIDI controller, because
// VST 3 hosts deliver controllers as parameters.

namespace Vst3 {

int32_t YAudioPluginVST3Adapter::getParameterCount() { return plugin_->GetParameterCount() + 1 + kCountCtrlNumber; }

int32_t YAudioPluginVST3Adapter::IndexOf(ParamID id) {
    const int32_t bypass = plugin_->GetParameterCount();
    if (IsPluginParameter(id)) return static_cast<int32_t>(id);
    if (IsController(id)) return bypass + 1 + static_cast<int32_t>(id - kFirstControllerID);
    return id == kBypassID ? bypass : -1;
}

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
    return AnnouncedValue(id);
}

ParamValue YAudioPluginVST3Adapter::AnnouncedValue(ParamID id) {
    const int32_t index = IndexOf(id);
    return index < 0 ? 0 : announced_.Get(index, CurrentValue(id));
}

ParamValue YAudioPluginVST3Adapter::CurrentValue(ParamID id) {
    return IsPluginParameter(id) || id == kBypassID ? instance_.CurrentValue(MessageID(id)) : 0;
}

// The value itself comes with a block: until then the parameter has not changed. But some hosts tell it after that
// block, and some hand back what they were told.
tresult YAudioPluginVST3Adapter::setParamNormalized(ParamID id, ParamValue value) {
    const int32_t index = IndexOf(id);
    if (index < 0) return kResultFalse;
    if (value == CurrentValue(id)) {
        announced_.Forget(index);
    } else if (!instance_.WasTold(MessageID(id), value)) {
        announced_.Announce(index, std::clamp(value, 0.0, 1.0));
    }
    return kResultTrue;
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
    const YLockGuard guard(handler_lock_);
    if (held == handler_) return;
    handler_.swap(held);
    messages_.SetListening(handler);
}

void YAudioPluginVST3Adapter::CallHost() {
    if (YGuiThread::IsCurrent()) return;
    YGuardBoundary([this] {
        const auto handler = [this] {
            const YLockGuard guard(handler_lock_);
            return handler_;
        }();
        if (!handler) return;
        using Kind = YHostMessages::Message::Kind;
        const auto param_id = [](uint32_t id) { return id == YHostMessages::kBypass ? kBypassID : id; };
        const auto read = [&](uint32_t id) { return AnnouncedValue(param_id(id)); };
        instance_.Deliver(read, [&](Kind kind, uint32_t message_id, double value) {
            const ParamID id = param_id(message_id);
            switch (kind) {
                case Kind::BeginEdit: handler->beginEdit(id); break;
                case Kind::PerformEdit: handler->performEdit(id, value); break;
                case Kind::EndEdit: handler->endEdit(id); break;
                case Kind::LatencyChanged: handler->restartComponent(kLatencyChanged); break;
                case Kind::ValuesChanged: handler->restartComponent(kParamValuesChanged); break;
            }
        });
    });
}

void YAudioPluginVST3Adapter::SendAutomation(int32_t index, double) {
    if (index < 0 || index >= plugin_->GetParameterCount()) return;
    announced_.Forget(index);
    messages_.Turn(static_cast<uint32_t>(index), YSystemClock::Milliseconds());
    CallHost();
}

void YAudioPluginVST3Adapter::SendAllAutomation() {
    announced_.ForgetAll();
    instance_.SendAllValues();
    messages_.EndGestures();
    CallHost();
}

void YAudioPluginVST3Adapter::ReportValuesChanged() {
    announced_.ForgetAll();
    messages_.ValuesChanged();
    CallHost();
}

void YAudioPluginVST3Adapter::SendBypassAutomation(bool) {
    announced_.Forget(IndexOf(kBypassID));
    messages_.Set(YHostMessages::kBypass);
    CallHost();
}

}  // namespace Vst3
