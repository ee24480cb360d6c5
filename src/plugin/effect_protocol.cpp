/*
 * Carries requests from the plug-in to an effect through one function that takes a number and four
 * untyped arguments. YAudioEffectPluginHost::Send packs the arguments and Dispatch casts each to
 * the type its operation expects, so both sides must agree on order and type. A stored state holds
 * the parameters by id, then the effect's own settings; loading ends with a full update so that
 * processing can follow the new values.
 */
#include "plugin/effect_protocol.h"

// --- the effect's side ---

int64_t YAudioEffectPlugin::Dispatch(int64_t operation, YArgumentSet& a) {
    switch (static_cast<YOperation>(operation)) {
        case YOperation::SetHost:
            return reinterpret_cast<int64_t>(this);
        // Taking the lock waits for a running block to end. It is released before the deletion,
        // since the lock may be the effect's own member.
        case YOperation::Delete:
            { const YLockGuard last_block(Lock()); }
            delete this;
            return 0;
        case YOperation::Information:
            return reinterpret_cast<int64_t>(&info_);
        case YOperation::ParameterChanged: {
            const int32_t index = a[0].Int();
            ParameterChanged(index);
            // An index outside the descriptions, such as -1 for all, asks for a full update;
            // testing the range first also keeps the array access valid.
            if (index < 0 || index >= info_.description_count || info_.descriptions[index].Has(kYParameterFullUpdate)) {
                FullUpdate();
            }
            return 0;
        }
        case YOperation::StoreState:
            StoreState(*a[0].Pointer<YXMLItem>());
            return 0;
        case YOperation::LoadState:
            LoadState(*a[0].Pointer<YXMLItem>());
            return 0;
        case YOperation::Randomize:
            Randomize(*a[0].Pointer<double>());
            return 0;
        case YOperation::Prepare: {
            const int32_t status = Prepare(a[0].Int(), *a[1].Pointer<double>());
            // Runs whatever status Prepare gave, but only after Prepare has received the new
            // channel count and rate.
            FullUpdate();
            return status;
        }
        case YOperation::ProcessBlock:
            ProcessBlock(a[0].Pointer<const YTimingRecord>(), a[1].Pointer<float*>(), a[2].Pointer<float*>(), a[3].Int());
            return 0;
        case YOperation::Latency:
            return GetLatency();
        case YOperation::TailLength:
            return GetTailLength();
        case YOperation::AudioValue:
            return 1;
        case YOperation::InformationRead:
        case YOperation::Nothing:
        case YOperation::SetAudioValue:
        case YOperation::ProcessUpdate:
            return 0;
        default:
            return -1;
    }
}

namespace {

// Storing and loading share this key. It follows the id and not the position, so descriptions may
// be reordered, but a renamed id no longer finds its stored value.
YString KeyOf(const YParameterInfo& info) { return "parameter" + info.id; }

void StoreValue(const YParameterInfo& info, YXMLItem& item) {
    const YString key = KeyOf(info);
    switch (info.type) {
        case YParameterType::Float:
            item.SetAttributeDouble(key, info.value);
            break;
        case YParameterType::Int:
        case YParameterType::Bool:
            item.SetAttributeInt(key, static_cast<int32_t>(info.value));
            break;
        case YParameterType::Enum:
            // The name is stored instead of the number, so a stored choice survives a reordering
            // of the enumeration's values.
            item.SetAttribute(key + "Enum", info.GetEnumValueName(static_cast<int32_t>(info.value)));
            break;
        case YParameterType::Text:
            item.SetAttribute(key, info.text);
            break;
        case YParameterType::Group:
            if (info.group_switch) item.SetAttributeInt(key, *info.group_switch);
            if (info.Has(kYParameterCollapsible)) {
                item.SetAttributeInt(key + "Collapsed", info.Has(kYParameterCollapsed));
            }
            break;
        default:
            break;
    }
}

// A missing number goes to its default instead of keeping the current value; a missing collapsed
// mark leaves the flag as it is.
void LoadValue(YParameterInfo& info, YXMLItem& item) {
    const YString key = KeyOf(info);
    const auto number = [&](double fallback) {
        return item.HasAttribute(key) ? static_cast<double>(item.GetCachedAttribute().ToInteger()) : fallback;
    };
    switch (info.type) {
        case YParameterType::Float:
            info.value = info.ClampValue(item.HasAttribute(key) ? item.GetCachedAttribute().ToDouble() : info.default_value);
            break;
        case YParameterType::Int:
            info.value = info.ClampValue(number(info.default_value));
            break;
        case YParameterType::Bool:
            info.value = number(info.default_value) != 0;
            break;
        case YParameterType::Enum:
            if (item.HasAttribute(key + "Enum")) {
                const int32_t index = info.FindEnumValue(item.GetCachedAttribute());
                // A name that is no longer known gives the default.
                info.value = index < 0 ? info.default_value : index;
            } else {  // as older versions stored it
                info.value = info.ClampValue(number(info.default_value));
            }
            break;
        case YParameterType::Text:
            info.text = item.GetAttribute(key);
            break;
        case YParameterType::Group:
            if (info.group_switch) *info.group_switch = number(info.default_value) != 0;
            if (info.Has(kYParameterCollapsible) && item.HasAttribute(key + "Collapsed")) {
                const bool collapsed = item.GetCachedAttribute().ToInteger() & 1;
                info.flags = (info.flags & ~kYParameterCollapsed) | (collapsed ? uint32_t{kYParameterCollapsed} : 0);
            }
            break;
        default:
            break;
    }
}

}  // namespace

void YAudioEffectPlugin::StoreState(YXMLItem& item) {
    for (int32_t i = 0; i < info_.description_count; ++i) StoreValue(info_.descriptions[i], item);
    StoreSettings({true, &item});
}

void YAudioEffectPlugin::LoadState(YXMLItem& item) {
    for (int32_t i = 0; i < info_.description_count; ++i) LoadValue(info_.descriptions[i], item);
    {
        // Keeps a block from running while the effect reads its settings, as far as that block
        // holds the same lock. The guard ends before the full update.
        const YLockGuard guard(Lock());
        StoreSettings({false, &item});
    }
    FullUpdate();
}

void YAudioEffectPlugin::Randomize(double amount) {
    for (int32_t i = 0; i < info_.description_count; ++i) info_.descriptions[i].Randomize(amount);
    FullUpdate();
}

// --- the plug-in's side ---

YAudioEffectPluginHost::YAudioEffectPluginHost(YEffectInterface effect) : interface_(effect) {
    // effect_ is still null here, and the null object makes the interface function create the
    // effect.
    effect_ = reinterpret_cast<YAudioEffectPlugin*>(Send(YOperation::SetHost));
    // After a throw here the destructor does not run, so no Delete is sent for a null effect.
    if (!effect_) throw YException(YTranslate("Error creating plugin."));
}

int64_t YAudioEffectPluginHost::Send(YOperation operation, YArgument a0, YArgument a1, YArgument a2, YArgument a3) {
    YArgumentSet arguments = {a0, a1, a2, a3};
    return interface_(effect_, static_cast<int64_t>(operation), &arguments);
}
