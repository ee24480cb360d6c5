#include "plugin/effect_protocol.h"

#include <cmath>

#include "core/case_folding.h"

// --- the effect's side ---

int64_t YPlugin::Dispatch(int64_t operation, YArgumentSet* arguments) {
    YArgumentSet& a = *arguments;
    switch (static_cast<YOperation>(operation)) {
        case YOperation::SetHost:
            return reinterpret_cast<int64_t>(SetHost(a[0].Pointer<void>(), reinterpret_cast<YEffectInterface>(a[1].value)));
        case YOperation::Delete:
            { const YLockGuard last_block(Lock()); }
            delete this;
            return 0;
        case YOperation::Information:
            return reinterpret_cast<int64_t>(&info_);
        case YOperation::InformationRead:
            OnInformationRead();
            return 0;
        case YOperation::ParameterChanged: {
            const int32_t index = a[0].Int();
            ParameterChanged(index);
            if (index < 0 || index >= info_.description_count || info_.descriptions[index].Has(kYParameterFullUpdate)) {
                FullUpdate();
            }
            return 0;
        }
        case YOperation::OpenEditor:
            return reinterpret_cast<int64_t>(CreateEditor(a[0].Pointer<void*>()));
        case YOperation::EditorClosed:
            EditorClosed();
            return 0;
        case YOperation::UpdatePresetCaptions:
            UpdatePresetCaptions();
            return 0;
        case YOperation::StoreState:
            return StoreState(*a[0].Pointer<YXMLItem>());
        case YOperation::LoadState:
            return LoadState(*a[0].Pointer<YXMLItem>());
        case YOperation::Randomize:
            return Randomize(*a[0].Pointer<double>());
        default:
            return -1;
    }
}

void* YPlugin::SetHost(void* host, YEffectInterface request) {
    host_ = host;
    request_ = request;
    return this;
}

int64_t YPlugin::SendRequest(YRequest request, int64_t argument) {
    YArgumentSet arguments = {argument};
    return request_ ? request_(host_, static_cast<int64_t>(request), &arguments) : 0;
}

void YPlugin::SyncParameterValues() {
    for (int32_t i = 0; i < info_.description_count; ++i) {
        info_.descriptions[i].synchronised = info_.descriptions[i].value.Get();
    }
}

int32_t YPlugin::Randomize(double amount) {
    for (int32_t i = 0; i < info_.description_count; ++i) info_.descriptions[i].Randomize(amount);
    FullUpdate();
    return 0;
}

namespace {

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

void LoadValue(YParameterInfo& info, YXMLItem& item) {
    const YString key = KeyOf(info);
    const auto number = [&](double fallback) {
        return item.HasAttribute(key) ? static_cast<double>(item.GetCachedAttribute().ToInteger()) : fallback;
    };
    switch (info.type) {
        case YParameterType::Float:
            info.value = item.HasAttribute(key) ? item.GetCachedAttribute().ToDouble() : info.default_value;
            info.ClampValue();
            break;
        case YParameterType::Int:
            info.value = number(info.default_value);
            info.ClampValue();
            break;
        case YParameterType::Bool:
            info.value = number(info.default_value) != 0;
            break;
        case YParameterType::Enum:
            if (item.HasAttribute(key + "Enum")) {
                info.value = info.default_value;
                for (int32_t i = 0; i < info.ValueCount(); ++i) {
                    if (YCompareNoCase(info.value_names[i], item.GetCachedAttribute()) == 0) info.value = i;
                }
            } else {  // as older versions stored it
                info.value = number(info.default_value);
                info.ClampValue();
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

bool YPlugin::StoreState(YXMLItem& item) {
    for (int32_t i = 0; i < info_.description_count; ++i) StoreValue(info_.descriptions[i], item);
    StoreSettings({true, &item});
    return false;
}

bool YPlugin::LoadState(YXMLItem& item) {
    for (int32_t i = 0; i < info_.description_count; ++i) LoadValue(info_.descriptions[i], item);
    {
        const YLockGuard guard(Lock());
        StoreSettings({false, &item});
    }
    OnSettingsLoaded();
    FullUpdate();
    SyncParameterValues();
    return false;
}

int64_t YAudioEffectPlugin::Dispatch(int64_t operation, YArgumentSet* arguments) {
    YArgumentSet& a = *arguments;
    switch (static_cast<YOperation>(operation)) {
        case YOperation::Prepare: {
            const int32_t status = Prepare(a[0].Int(), *a[1].Pointer<double>());
            FullUpdate();
            SyncParameterValues();
            return status;
        }
        case YOperation::ProcessBlock:
            ProcessBlock(a[0].Pointer<const YTimingRecord>(), a[1].Pointer<float*>(), a[2].Pointer<float*>(), a[3].Int());
            return 0;
        case YOperation::AudioValue:
            return GetAudioValue();
        case YOperation::Latency:
            return GetLatency();
        case YOperation::SetAudioValue:
            SetAudioValue(a[0].Int());
            return 0;
        case YOperation::TailLength:
            return GetTailLength();
        case YOperation::ProcessUpdate:
            ProcessUpdate();
            return 0;
        default:
            return YPlugin::Dispatch(operation, arguments);
    }
}

// --- the plug-in's side ---

YAudioEffectPluginHost::~YAudioEffectPluginHost() {
    if (object_) Send(YOperation::Delete);
}

int64_t YAudioEffectPluginHost::Send(YOperation operation, YArgument a0, YArgument a1, YArgument a2, YArgument a3) {
    if (!interface_) return -1;
    YArgumentSet arguments = {a0, a1, a2, a3};
    return interface_(object_, static_cast<int64_t>(operation), &arguments);
}

void YAudioEffectPluginHost::SetHandler(YRequest request, Handler handler) {
    handlers_.at(static_cast<size_t>(request)) = std::move(handler);
}

YAudioEffectPlugin* YAudioEffectPluginHost::GetPluginObject() {
    return reinterpret_cast<YAudioEffectPlugin*>(Send(YOperation::Object));
}

int64_t YAudioEffectPluginHost::DispatchRequest(int64_t request, YArgumentSet* arguments) {
    if (request < 1 || request >= static_cast<int64_t>(handlers_.size())) return -1;
    if (const Handler& handler = handlers_[static_cast<size_t>(request)]) handler((*arguments)[0].Int());
    return 0;
}

int64_t YAudioEffectPluginHost::RequestCallback(void* host, int64_t request, YArgumentSet* arguments) {
    return static_cast<YAudioEffectPluginHost*>(host)->DispatchRequest(request, arguments);
}

int32_t YPluginSystem::CreatePlugin(std::unique_ptr<YAudioEffectPluginHost>& host) const {
    if (!interface_) return 4;
    auto created = std::make_unique<YAudioEffectPluginHost>(interface_);
    const YArgument callback(reinterpret_cast<const void*>(&YAudioEffectPluginHost::RequestCallback));
    created->object_ = reinterpret_cast<void*>(created->Send(YOperation::SetHost, created.get(), callback));
    if (!created->object_) return 5;
    created->info_ = reinterpret_cast<YPluginInfo*>(created->Send(YOperation::Information));
    if (!created->info_) return 6;
    created->Send(YOperation::InformationRead);
    host = std::move(created);
    return 0;
}
