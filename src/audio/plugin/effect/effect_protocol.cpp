/*
 * Carries operations from a plug-in to its effect and requests back, both as a number with four
 * untyped arguments. Dispatch turns an operation into a call of the effect's methods; Request
 * sends the other way, to AnswerRequest, which raises an event on the host object. SetHost has to
 * come first, as it connects the two sides, and Delete last. State is stored and loaded by walking
 * the parameter descriptions, then the current group presets, the effect's own settings and the
 * special items; single groups use the same value functions under keys of their own.
 */
#include "audio/plugin/effect/effect_protocol.h"

#include <algorithm>

#include "audio/plugin/effect/group_presets.h"
#include "base/dsp/generator/signal_generator.h"
#include "base/streams/xml/store_limited.h"

// --- the effect's side ---

YAudioEffectPlugin::YAudioEffectPlugin() { analysis_due_.AddHandler<&YAudioEffectPlugin::AnalyseSamples>(*this); }

int64_t YAudioEffectPlugin::Dispatch(int64_t operation, YArgumentSet& a) {
    switch (static_cast<YOperation>(operation)) {
        case YOperation::SetHost:
            host_ = a[0].Pointer<void>();
            host_interface_ = reinterpret_cast<YHostInterface>(a[1].value);
            // The host keeps this pointer and passes it as the object of later calls. YCallEffect
            // casts it back from void*, so it must be a pointer to this base class, not to the
            // derived effect.
            return reinterpret_cast<int64_t>(this);
        case YOperation::Delete:
            StopEvents();
            { const YLockGuard wait_for_the_last_block(Lock()); }
            // The guard above has its own scope because the lock may be own_lock_, a member: it
            // must be released before the object goes.
            delete this;
            return 0;
        case YOperation::Information: return reinterpret_cast<int64_t>(&info_);
        case YOperation::ParameterChanged: {
            const int32_t index = a[0].Int();
            ParameterChanged(index);
            // Any index outside the static descriptions brings a full update, and the range test
            // keeps it from being used on the array. With 10 descriptions, -1 and 10 always
            // update, while 3 does so if its description has the flag.
            if (index < 0 || index >= info_.description_count || info_.descriptions[index].Has(kYParameterFullUpdate)) {
                FullUpdate();
            }
            return 0;
        }
        case YOperation::OpenEditor:
            // The old controls go before the factory builds new ones; a plain assignment would
            // have both alive for a moment. Without a factory none remain, and ProcessUpdate does
            // nothing.
            editor_.reset();
            if (editor_factory_) editor_ = editor_factory_(*this, a[0].Pointer<void>());
            return 0;
        case YOperation::EditorClosed: editor_.reset(); return 0;
        case YOperation::ProcessUpdate:
            if (editor_) editor_->Update();
            return 0;
        case YOperation::StoreState: StoreState(*a[0].Pointer<YXMLItem>()); return 0;
        case YOperation::LoadState: LoadState(*a[0].Pointer<YXMLItem>()); return 0;
        case YOperation::Randomize: Randomize(*a[0].Pointer<double>()); return 0;
        case YOperation::Prepare: {
            const int32_t status = Prepare(a[0].Int(), *a[1].Pointer<double>());
            // Runs whatever the status is, and after Prepare, so that it works with the new
            // channel count and sample rate.
            FullUpdate();
            return status;
        }
        case YOperation::ProcessBlock:
            ProcessBlock(a[0].Pointer<const YTimingRecord>(), a[1].Pointer<float*>(), a[2].Pointer<float*>(),
                         a[3].Int());
            return 0;
        case YOperation::Latency: return GetLatency();
        case YOperation::TailLength: return GetTailLength();
        case YOperation::AudioValue: return 1;
        case YOperation::InformationRead:
        case YOperation::UpdatePresetCaptions:
        case YOperation::Nothing:
        case YOperation::SetAudioValue: return 0;
        // Object ends up here, too, if it is dispatched directly: YCallEffect answers it before it
        // calls Dispatch.
        default: return -1;
    }
}

namespace {

// The work may also be a pointer to a member function, as in RandomizeSpecialItems, because the
// ranges algorithm calls it through std::invoke.
template <typename Work>
void ForEachSpecialItem(const YPluginInfo& info, Work work) {
    std::ranges::for_each(info.special_items, work);
    std::ranges::for_each(info.dynamic_special_items, work);
}

YString KeyOf(const YParameterInfo& info) { return "parameter" + info.id; }

// Trimming the numbers lets "Band 2" find what "Band 1" stored. Within one group, trimmed keys
// must therefore differ in more than their numbers, or the values overwrite each other.
YString KeyInGroup(const YParameterInfo& info) {
    YString key = KeyOf(info);
    if (info.Has(kYParameterTrimmedKey)) key.TrimNumbers();
    return key;
}

void StoreValue(const YParameterInfo& info, const YString& key, YXMLItem& item) {
    switch (info.type) {
        case YParameterType::Float: item.SetAttributeDouble(key, info.value); break;
        case YParameterType::Int:
        case YParameterType::Bool: item.SetAttributeInt(key, static_cast<int32_t>(info.value)); break;
        case YParameterType::Enum:
            // Stored by name, so reordering the values of an enum keeps old states valid, but a
            // renamed value is no longer found and loads as the default.
            item.SetAttribute(key + "Enum", info.GetEnumValueName(static_cast<int32_t>(info.value)));
            break;
        case YParameterType::Text: item.SetAttribute(key, info.text); break;
        case YParameterType::Group:
            if (info.group_switch) item.SetAttributeInt(key, *info.group_switch);
            if (info.Has(kYParameterCollapsible)) {
                item.SetAttributeInt(key + "Collapsed", info.collapsed);
            }
            break;
        default: break;
    }
}

void LoadValue(YParameterInfo& info, const YString& key, YXMLItem& item) {
    // GetCachedAttribute takes what the HasAttribute just before it has found, so no other lookup
    // may come between the two.
    const auto number = [&](double fallback) {
        return item.HasAttribute(key) ? static_cast<double>(item.GetCachedAttribute().ToInteger()) : fallback;
    };
    switch (info.type) {
        case YParameterType::Float:
            info.value =
                info.ClampValue(item.HasAttribute(key) ? item.GetCachedAttribute().ToDouble() : info.default_value);
            break;
        case YParameterType::Int: info.value = info.ClampValue(number(info.default_value)); break;
        case YParameterType::Bool: info.value = number(info.default_value) != 0; break;
        case YParameterType::Enum:
            if (item.HasAttribute(key + "Enum")) {
                const int32_t index = info.FindEnumValue(item.GetCachedAttribute());
                // A name that the enum doesn't know gives the default.
                info.value = index < 0 ? info.default_value : index;
            } else {  // as older versions stored it
                info.value = info.ClampValue(number(info.default_value));
            }
            break;
        case YParameterType::Text: info.text = item.GetAttribute(key); break;
        case YParameterType::Group:
            if (info.group_switch) *info.group_switch = number(info.default_value) != 0;
            // Unlike the switch above, which falls back to the default, the collapsed state stays
            // as it is when the item doesn't tell.
            if (info.Has(kYParameterCollapsible) && item.HasAttribute(key + "Collapsed")) {
                info.collapsed = item.GetCachedAttribute().ToInteger() & 1;
            }
            break;
        default: break;
    }
}

// Works in both directions, as the context says. The parameter's key is part of the name, so each
// group's presets have an entry of their own.
void StoreCurrentPresets(std::span<YParameterInfo> descriptions, const YStoreContext& context) {
    for (const YParameterInfo& info : descriptions) {
        if (!info.group_presets) continue;
        const YLockGuard guard(info.group_presets->current_lock);
        info.group_presets->current.Store(YSubContext(context, KeyOf(info) + "PresetManager"));
    }
}

}  // namespace

void YAudioEffectPlugin::StoreState(YXMLItem& item) {
    for (const YParameterInfo& info : Descriptions()) StoreValue(info, KeyOf(info), item);
    StoreCurrentPresets(Descriptions(), YStoreContext::Saving(item));
    StoreSettings(YStoreContext::Saving(item));
    ForEachSpecialItem(info_, [&](const YSpecialItem& special) { special.Store(YStoreContext::Saving(item), Lock()); });
}

void YAudioEffectPlugin::LoadState(YXMLItem& item) {
    for (YParameterInfo& info : Descriptions()) LoadValue(info, KeyOf(info), item);
    StoreCurrentPresets(Descriptions(), YStoreContext::Loading(item));
    {
        // Block processing takes the same lock, so no block sees settings that are half replaced.
        const YLockGuard guard(Lock());
        StoreSettings(YStoreContext::Loading(item));
        ForEachSpecialItem(info_,
                           [&](const YSpecialItem& special) { special.Store(YStoreContext::Loading(item), Lock()); });
    }
    OnSettingsLoaded();
    // Comes last, so that the rebuild finds all values and settings in place.
    FullUpdate();
}

// To the next header of a top-level group.
std::span<YParameterInfo> YAudioEffectPlugin::GroupFrom(int32_t first_index) const {
    const std::span<YParameterInfo> all = Descriptions();
    // An index out of range gives an empty group: StoreGroup and LoadGroup then touch no values,
    // but still call StoreGroupSettings.
    if (first_index < 0 || first_index >= info_.description_count) return {};
    const auto first = all.begin() + first_index;
    // Starts behind the group's own header, which would otherwise end it at once. With top-level
    // headers at 0, 5 and 9 of 12 descriptions, the group from 5 covers 5 to 8 and the one from 9
    // runs to 11. Nested groups stay inside.
    const auto end = std::find_if(first + 1, all.end(), [](const YParameterInfo& info) {
        return info.Has(kYParameterTopGroup) &&
               (info.type == YParameterType::Group || info.type == YParameterType::Tab);
    });
    return {first, end};
}

void YAudioEffectPlugin::StoreGroup(int32_t first_index, YXMLItem& item) {
    for (const YParameterInfo& info : GroupFrom(first_index)) StoreValue(info, KeyInGroup(info), item);
    StoreGroupSettings(first_index, YStoreContext::Saving(item));
}

void YAudioEffectPlugin::LoadGroup(int32_t first_index, YXMLItem& item) {
    for (YParameterInfo& info : GroupFrom(first_index)) LoadValue(info, KeyInGroup(info), item);
    StoreGroupSettings(first_index, YStoreContext::Loading(item));
    OnSettingsLoaded();
    FullUpdate();
    // Sent after the update and with no lock taken here, since the host may take its own. Callers
    // must not hold one either.
    Request(YRequest::ParametersLoaded);
}

// Needs the descriptions in place and a valid index, which isn't checked. The callbacks keep
// `this` and the index, so they may be called only while the effect lives and the group still
// begins there.
YGroupPresets& YAudioEffectPlugin::AddGroupPresets(int32_t first_index, const YString& name) {
    const auto store = [this, first_index](YXMLItem& item) {
        StoreGroup(first_index, item);
        return true;
    };
    const auto load = [this, first_index](YXMLItem& item) {
        LoadGroup(first_index, item);
        return true;
    };
    auto& presets = info_.descriptions[first_index].group_presets;
    presets = std::make_shared<YGroupPresets>(name, YPresetOwner{.store = store, .load = load});
    return *presets;
}

void YAudioEffectPlugin::Randomize(double amount) {
    for (YParameterInfo& info : Descriptions()) info.Randomize(amount);
    // Special items change only at the full amount: 0.5 moves the parameters and leaves the items
    // alone.
    if (amount >= 1) RandomizeSpecialItems();
    FullUpdate();
}

void YAudioEffectPlugin::RandomizeSpecialItems() { ForEachSpecialItem(info_, &YSpecialItem::Randomize); }

void YAudioEffectPlugin::RandomizeGroupPresets() {
    for (const YParameterInfo& info : Descriptions()) {
        if (info.group_presets) info.group_presets->manager.GenerateRandomPreset();
    }
}

void YAudioEffectPlugin::OnSpecialItemChanged() {
    ParameterChanged(-1);
    ForEachSpecialItem(info_, [this](const YSpecialItem& special) {
        // One event is enough for several items, because AnalyseSamples goes through all of them.
        if (special.GeneratorToAnalyse()) analysis_due_.PostOnce({});
    });
}

void YAudioEffectPlugin::AnalyseSamples() {
    ForEachSpecialItem(info_, [this](const YSpecialItem& special) {
        // The lock covers just the fetching of the pointer. The analysis itself runs without it,
        // so block processing needn't wait for it.
        YSignalGenerator* generator = [&] {
            const YLockGuard guard(Lock());
            return special.GeneratorToAnalyse();
        }();
        if (!generator) return;
        generator->AnalyseSample();
        ParameterChanged(-1);
    });
}

void YAudioEffectPlugin::Request(YRequest request, int32_t index) {
    YArgumentSet arguments = {index};
    // Before SetHost there is no interface, and a request, from a constructor for example, is
    // dropped. The arguments live on this stack, so the host must be done with them when it
    // returns.
    if (host_interface_) host_interface_(host_, static_cast<int64_t>(request), &arguments);
}

// --- the plug-in's side ---

namespace {

int64_t AnswerRequest(void* host, int64_t request, YArgumentSet* arguments) {
    // Relies on the requests being numbered without gaps from 1 to 7: 0 and 8 are answered with
    // -1. A request added behind LongestBlock needs a new upper bound here.
    if (request < static_cast<int64_t>(YRequest::FilterRebuild) ||
        request > static_cast<int64_t>(YRequest::LongestBlock)) {
        return -1;
    }
    static_cast<YAudioEffectPluginHost*>(host)->OnRequest.Raise(
        {.request = static_cast<YRequest>(request), .index = (*arguments)[0].Int()});
    return 0;
}

}  // namespace

YAudioEffectPluginHost::YAudioEffectPluginHost(YEffectInterface effect) : interface_(effect) {
    const auto answer = reinterpret_cast<const void*>(&AnswerRequest);
    // effect_ is still null during this call, which makes YCallEffect create the effect before it
    // dispatches SetHost.
    effect_ = reinterpret_cast<YAudioEffectPlugin*>(Send(YOperation::SetHost, this, answer));
    // When a constructor throws, the destructor doesn't run, so no Delete is sent with a null
    // object, for which YCallEffect would create another effect.
    if (!effect_) throw YException(YTranslate("Error creating plugin."));
}

int64_t YAudioEffectPluginHost::Send(YOperation operation, YArgument a0, YArgument a1, YArgument a2, YArgument a3) {
    YArgumentSet arguments = {a0, a1, a2, a3};
    return interface_(effect_, static_cast<int64_t>(operation), &arguments);
}
