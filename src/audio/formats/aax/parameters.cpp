/*
 * Builds the host's parameter list and carries values both ways between host and plug-in. What the
 * host sets goes to instance_.HearValue, mostly with a copy in parameters_, while the plug-in's
 * own changes wait in instance_ until TimerWakeup hands them to the host. A plug-in parameter's id
 * is its index in decimal, which WithIndex turns back into a number; the bypass has no index, so
 * the methods branch on its id first.
 */
#include <charconv>
#include <cmath>

#include "audio/formats/aax/gui.h"
#include "base/core/boundary.h"
#include "base/core/memory/buffer.h"

// The parameters as the host lists them: its master bypass, then the plug-in's.

namespace Aax {

namespace {

constexpr int32_t kLongestName = 32;
constexpr std::string_view kBypassNames[] = {"Master Bypass", "Mast Byp", "MstByp", "MByp"};
constexpr std::string_view kBypassedTexts[] = {"Bypassed", "Byp"};

// Of spellings from the longest down; the last one even if it doesn't fit.
std::string FirstThatFits(std::span<const std::string_view> texts, int32_t length) {
    // The search leaves out the last spelling, so its end is that spelling and a miss still
    // returns a text; `texts` must not be empty. For the bypass names, length 8 gives "Mast Byp"
    // and length 3 gives "MByp", though it has four characters.
    return std::string(
        *std::find_if(texts.begin(), texts.end() - 1, [=](auto text) { return std::ssize(text) <= length; }));
}

// A negative length doesn't cut.
std::string ToBytes(const YString& text, int32_t length) {
    return std::string(YCHARBuffer(length < 0 ? text : text.Mid(0, length)).Bytes());
}

template <typename T, typename Taper, typename Display>
std::unique_ptr<AAX_IParameter> MakeParameter(AAX_CParamID id, std::string name, T value, Taper taper,
                                              Display display) {
    return std::make_unique<AAX_CParameter<Taper, Display>>(id, std::move(name), value, taper, display);
}

}  // namespace

void YAudioPluginAAXAdapter::CreateParameters() {
    // The bypass is added first, and the order matters: the control chunk of AAX_CEffectParameters
    // holds values by position, so moving an entry would give saved values to other parameters.
    AAX_IParameter& bypass = parameters_.AddParameter(MakeParameter(kAAXMasterBypassID, std::string(kBypassNames[0]),
                                                                    false, AAX_CBinaryTaperDelegate<bool>{},
                                                                    AAX_CBinaryDisplayDelegate<bool>{"bypass", "on"}));
    bypass.steps = 2;
    bypass.type = AAX_IParameter::Type::Discrete;
    for (int32_t index = 0; index < plugin_.GetParameterCount(); ++index) {
        AAX_IParameter& parameter = parameters_.AddParameter(
            MakeParameter(std::to_string(index), ToBytes(plugin_.GetParameterName(index), kLongestName),
                          static_cast<float>(plugin_.GetParameterDefaultValue(index)),
                          AAX_CLinearTaperDelegate<float, 0>{0, 1}, AAX_CNumberDisplayDelegate<float, 3, 0>{}));
        // The entry starts at its default; this brings it to the value that the plug-in has now.
        parameter.SetNormalizedValue(plugin_.GetParameter(index));
    }
}

template <typename Work>
AAX_Result YAudioPluginAAXAdapter::WithIndex(AAX_CParamID id, Work work) {
    // The start value of -1 makes bad ids fail: from_chars leaves it alone when there are no
    // digits or the number overflows. So "12" gives 12, "12x" stops short of the end, and an empty
    // id reaches the end but is still -1.
    int32_t index = -1;
    const char* end = id.data() + id.size();
    if (std::from_chars(id.data(), end, index).ptr != end || index < 0 || index >= plugin_.GetParameterCount()) {
        return kAAXFailed;
    }
    return YGuardBoundary(kAAXFailed, [&] {
        work(index);
        return kAAXOk;
    });
}

// --- the host asks ---

AAX_Result YAudioPluginAAXAdapter::GetParameterName(AAX_CParamID id, std::string* name) {
    return GetParameterNameOfLength(id, name, kLongestName);
}

AAX_Result YAudioPluginAAXAdapter::GetParameterNameOfLength(AAX_CParamID id, std::string* name, int32_t length) {
    if (id != kAAXMasterBypassID) {
        return WithIndex(id, [&](int32_t index) { *name = ToBytes(plugin_.GetParameterID(index), length); });
    }
    *name = FirstThatFits(kBypassNames, length);
    return kAAXOk;
}

AAX_Result YAudioPluginAAXAdapter::GetParameterDefaultNormalizedValue(AAX_CParamID id, double* value) {
    // The bypass is known only to the base class's manager; as an id without digits it would fail
    // in WithIndex.
    if (id == kAAXMasterBypassID) return AAX_CEffectParameters::GetParameterDefaultNormalizedValue(id, value);
    return WithIndex(id, [&](int32_t index) { *value = plugin_.GetParameterDefaultValue(index); });
}

AAX_Result YAudioPluginAAXAdapter::GetParameterStringFromValue(AAX_CParamID id, double value, std::string* text,
                                                               int32_t length) {
    // NaN has to be refused before the clamp, which would let it through because its comparisons
    // with both limits are false.
    if (std::isnan(value)) return kAAXFailed;
    if (id != kAAXMasterBypassID) {
        return WithIndex(id, [&](int32_t index) {
            *text = ToBytes(plugin_.GetParameterValueNameFrom01(index, std::clamp(value, 0.0, 1.0)), length);
        });
    }
    *text = value == 0 ? "Off" : FirstThatFits(kBypassedTexts, length);
    return kAAXOk;
}

AAX_Result YAudioPluginAAXAdapter::GetParameterNormalizedValue(AAX_CParamID id, double* value) {
    if (id == kAAXMasterBypassID) return AAX_CEffectParameters::GetParameterNormalizedValue(id, value);
    // Asks the plug-in and not the copy in parameters_, which learns of the plug-in's own changes
    // only when CallHost delivers them.
    return WithIndex(id, [&](int32_t index) { *value = plugin_.GetParameter(index); });
}

// --- the host sets ---

AAX_Result YAudioPluginAAXAdapter::HearValue(AAX_CParamID id, double value) {
    if (id != kAAXMasterBypassID) {
        return WithIndex(id, [&](int32_t index) { instance_.HearValue(static_cast<uint32_t>(index), value); });
    }
    return YGuardBoundary(kAAXFailed, [&] {
        // Splits at the same point as AAX_CBinaryTaperDelegate: 0.5 is on, 0.49 is off.
        instance_.HearValue(YHostMessages::kBypass, value >= 0.5);
        return kAAXOk;
    });
}

AAX_Result YAudioPluginAAXAdapter::UpdateParameterNormalizedValue(AAX_CParamID id, double value, int32_t source) {
    // The base class records the value and posts it to the render context. It refuses NaN and
    // unknown ids, and then the instance hears nothing.
    const AAX_Result recorded = AAX_CEffectParameters::UpdateParameterNormalizedValue(id, value, source);
    return recorded == kAAXOk ? HearValue(id, value) : recorded;
}

AAX_Result YAudioPluginAAXAdapter::SetParameterNormalizedValue(AAX_CParamID id, double value) {
    if (std::isnan(value)) return kAAXFailed;
    AAX_IParameter* parameter = id == kAAXMasterBypassID ? nullptr : parameters_.GetParameterByID(id);
    if (parameter) parameter->SetNormalizedValue(std::clamp(value, 0.0, 1.0));
    return HearValue(id, value);
}

AAX_Result YAudioPluginAAXAdapter::SetParameterNormalizedRelative(AAX_CParamID id, double delta) {
    if (id == kAAXMasterBypassID) return kAAXOk;
    if (std::isnan(delta)) return kAAXFailed;
    return WithIndex(id, [&](int32_t index) {
        // The step counts from the plug-in's current value and stops at the ends of the range: 0.9
        // with a delta of 0.25 gives 1.0, not 1.15.
        const double value = std::clamp(plugin_.GetParameter(index) + delta, 0.0, 1.0);
        instance_.HearValue(static_cast<uint32_t>(index), value);
        if (AAX_IParameter* parameter = parameters_.GetParameterByID(id)) parameter->SetNormalizedValue(value);
    });
}

// --- to the host ---

void YAudioPluginAAXAdapter::SendAutomation(int32_t index, double) {
    // The check comes before the cast, which would turn -1 into 4294967295. Only the index is
    // passed on; the value given here is not used.
    if (index < 0 || index >= plugin_.GetParameterCount()) return;
    instance_.SendTurned(static_cast<uint32_t>(index));
}

void YAudioPluginAAXAdapter::SendAllAutomation() { instance_.SendAllValues(); }

void YAudioPluginAAXAdapter::TimerWakeup() {
    YGuardBoundary([this] {
        CallHost();
        // Without a view the answer is false, as it is when the host refuses the size.
        instance_.DeliverSizeRequest([this](YEditorSize size) { return gui_ && gui_->AskForSize(size); });
    });
}

void YAudioPluginAAXAdapter::CallHost() {
    using Kind = YHostMessages::Message::Kind;
    // The id is kept in a string of its own because AAX_CParamID is only a view, and the calls
    // below need the characters to stay alive.
    instance_.Deliver([this](Kind kind, uint32_t index, double value) {
        const std::string id =
            index == YHostMessages::kBypass ? std::string(kAAXMasterBypassID) : std::to_string(index);
        switch (kind) {
            case Kind::BeginEdit: TouchParameter(id); break;
            // Names the base class on purpose: it records the value and tells the host's
            // automation, while this class's override would send the value back to the instance as
            // if the host had set it.
            case Kind::PerformEdit: AAX_CEffectParameters::SetParameterNormalizedValue(id, value); break;
            case Kind::EndEdit: ReleaseParameter(id); break;
            case Kind::LatencyChanged: Controller().SetSignalLatency(plugin_.ReportedLatency()); break;
            case Kind::StateChanged: break;  // the format has no such notice: the host asks for what it shows
        }
    });
}

}  // namespace Aax
