/*
 * Gives plug-ins the default behaviour of an instance and its view. Host calls find a parameter by
 * id in the manager and read or change it there; changes from the plug-in also go to the
 * automation delegate, changes from the host to the packet dispatcher. Initialize must come first,
 * because later calls use the pointers it stores. Chunks and relative changes go through the
 * virtual getters and setters, so a derived class's overrides take part in them.
 */
#include "audio/formats/aax/sdk.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "base/core/memory/buffer.h"
#include "base/core/text/string.h"

namespace {

// Fails when there is no such parameter.
template <typename Work>
AAX_Result With(const AAX_CParameterManager& parameters, AAX_CParamID id, Work work) {
    // An unknown id leaves the caller's output untouched, because `work` doesn't run.
    AAX_IParameter* parameter = parameters.GetParameterByID(id);
    if (parameter) work(*parameter);
    return parameter ? kAAXOk : kAAXFailed;
}

std::string Cut(const std::string& text, int32_t length) { return length < 0 ? text : text.substr(0, length); }

// The control chunk is one double for each parameter.
size_t ControlChunkSize(const AAX_CParameterManager& parameters) { return parameters.All().size() * sizeof(double); }

}  // namespace

std::string AAXNumberText(double value, int32_t decimals) {
    return std::string(YCHARBuffer(YString::FromDouble(value, decimals)).Bytes());
}

AAX_IParameter& AAX_CParameterManager::AddParameter(std::unique_ptr<AAX_IParameter> parameter) {
    // The reference stays good as the list grows: the vector moves its pointers, not the
    // parameters.
    return *parameters_.emplace_back(std::move(parameter));
}

AAX_IParameter* AAX_CParameterManager::GetParameterByID(AAX_CParamID id) const {
    const auto found = std::ranges::find_if(parameters_, [&](const auto& parameter) { return parameter->id == id; });
    return found == parameters_.end() ? nullptr : found->get();
}

void AAX_CPacketDispatcher::Dispatch(const AAX_IParameter& parameter, AAX_IController& controller) const {
    for (const Port& port : ports_) {
        // An id may be registered for several fields, and each gets the packet: 1 for a value
        // other than zero, else 0.
        if (port.id == parameter.id) controller.PostPacket(port.field, parameter.GetNormalizedValue() != 0);
    }
}

// --- an instance ---

AAX_Result AAX_CEffectParameters::Initialize(AAX_IController& controller, AAX_ITransport& transport,
                                             AAX_IAutomationDelegate& automation) {
    controller_ = &controller;
    transport_ = &transport;
    automation_ = &automation;
    // Comes last, so that the derived class can already use the controller, transport and
    // automation.
    return EffectInit();
}

AAX_Result AAX_CEffectParameters::ResetFieldData(int32_t, void* data, uint32_t size) {
    std::memset(data, 0, size);
    return kAAXOk;
}

AAX_Result AAX_CEffectParameters::GetParameterName(AAX_CParamID id, std::string* name) {
    return GetParameterNameOfLength(id, name, -1);
}

AAX_Result AAX_CEffectParameters::GetParameterNameOfLength(AAX_CParamID id, std::string* name, int32_t length) {
    return With(parameters_, id, [&](auto& parameter) { *name = Cut(parameter.name, length); });
}

AAX_Result AAX_CEffectParameters::GetParameterDefaultNormalizedValue(AAX_CParamID id, double* value) {
    return With(parameters_, id, [&](auto& parameter) { *value = parameter.default_value; });
}

AAX_Result AAX_CEffectParameters::GetParameterStringFromValue(AAX_CParamID id, double value, std::string* text,
                                                              int32_t length) {
    return With(parameters_, id, [&](auto& parameter) { *text = Cut(parameter.GetValueString(value), length); });
}

AAX_Result AAX_CEffectParameters::GetParameterNormalizedValue(AAX_CParamID id, double* value) {
    return With(parameters_, id, [&](auto& parameter) { *value = parameter.GetNormalizedValue(); });
}

AAX_Result AAX_CEffectParameters::SetParameterNormalizedValue(AAX_CParamID id, double value) {
    return With(parameters_, id, [&](auto& parameter) {
        parameter.SetNormalizedValue(value);
        // Recorded before the host is told, so the new value is in place when the host echoes it.
        automation_->SetParameterNormalizedValue(id, value);
    });
}

AAX_Result AAX_CEffectParameters::SetParameterNormalizedRelative(AAX_CParamID id, double delta) {
    return With(parameters_, id, [&](auto& parameter) {
        SetParameterNormalizedValue(id, std::clamp(parameter.GetNormalizedValue() + delta, 0.0, 1.0));
    });
}

AAX_Result AAX_CEffectParameters::UpdateParameterNormalizedValue(AAX_CParamID id, double value, int32_t) {
    // Clamping doesn't remove NaN, so it is refused here, before it can be stored.
    if (std::isnan(value)) return kAAXFailed;
    return With(parameters_, id, [&](auto& parameter) {
        parameter.SetNormalizedValue(std::clamp(value, 0.0, 1.0));
        // Dispatch reads the value from the parameter, so it must follow the line above. The
        // automation delegate isn't told, since the host made this change itself.
        packet_dispatcher_.Dispatch(parameter, *controller_);
    });
}

AAX_Result AAX_CEffectParameters::GetNumberOfChunks(int32_t* count) {
    *count = 1;
    return kAAXOk;
}

AAX_Result AAX_CEffectParameters::GetChunkIDFromIndex(int32_t index, AAX_CTypeID* id) {
    *id = index == 0 ? kAAXControlChunkID : 0;
    return index == 0 ? kAAXOk : kAAXBadChunkIndex;
}

AAX_Result AAX_CEffectParameters::GetChunkSize(AAX_CTypeID id, int32_t* size) {
    if (id != kAAXControlChunkID) return kAAXFailed;
    *size = static_cast<int32_t>(ControlChunkSize(parameters_));
    return kAAXOk;
}

AAX_Result AAX_CEffectParameters::GetChunk(AAX_CTypeID id, AAX_SPlugInChunk* chunk) {
    // The copies below don't check for room, so this must: three parameters need 24 bytes, and a
    // buffer of 23 is refused.
    if (id != kAAXControlChunkID || chunk->data.size() < ControlChunkSize(parameters_)) return kAAXFailed;
    chunk->size = 0;
    for (const auto& parameter : parameters_.All()) {
        double value = 0;
        // A virtual call, so an override can supply a fresher value than the manager's. If it
        // fails, 0 is written and the later values keep their places.
        GetParameterNormalizedValue(parameter->id, &value);
        std::memcpy(&chunk->data[chunk->size], &value, sizeof value);
        chunk->size += sizeof value;
    }
    return kAAXOk;
}

AAX_Result AAX_CEffectParameters::SetChunk(AAX_CTypeID id, const AAX_SPlugInChunk* chunk) {
    const size_t size = ControlChunkSize(parameters_);
    // The size must match exactly, so a chunk made for another number of parameters is refused
    // before any value changes. cmp_not_equal compares signed with unsigned by value, so a
    // negative size can't pass as a large one.
    if (id != kAAXControlChunkID || std::cmp_not_equal(chunk->size, size) || chunk->data.size() < size) {
        return kAAXBadChunk;
    }
    const uint8_t* next = chunk->data.data();
    // The chunk holds no ids: the first double goes to the first parameter, and so on, in the
    // order that GetChunk wrote them.
    for (const auto& parameter : parameters_.All()) {
        double value;
        std::memcpy(&value, next, sizeof value);
        next += sizeof value;
        // The result is ignored, so a NaN costs only its own parameter and the rest are still
        // restored.
        UpdateParameterNormalizedValue(parameter->id, value, 0);
    }
    return kAAXOk;
}

// --- its view ---

void AAX_CEffectGUI::Initialize(AAX_CEffectParameters* parameters) {
    // Set first, because CreateViewContents may ask for the parameters.
    parameters_ = parameters;
    CreateViewContents();
}

void AAX_CEffectGUI::SetViewContainer(AAX_IViewContainer* container) {
    // The old container is still in place here, so the derived class can use it while it closes
    // its view.
    if (container_) DeleteViewContainer();
    container_ = container;
    if (!container) return;
    CreateViewContainer();
    UpdateAllParameters();
}

void AAX_CEffectGUI::UpdateAllParameters() {
    // Null before Initialize and after ForgetEffectParameters; a container may still arrive then.
    if (!parameters_) return;
    for (const auto& parameter : parameters_->Parameters().All()) ParameterUpdated(parameter->id);
}
