#include "audio/formats/vst3/factory.h"

#include <algorithm>
#include <string_view>

#include "audio/formats/shell/maker.h"
#include "audio/formats/vst3/adapter.h"

namespace Vst3 {

namespace {

// Into a record of zeros.
template <size_t N>
void Write(char (&field)[N], std::string_view text) {
    text.copy(field, N - 1);
}

}  // namespace

tresult PluginFactory::queryInterface(const char* iid, void** object) {
    const bool known = IPluginFactory2::iid == iid || IPluginFactory::iid == iid || FUnknown::iid == iid;
    *object = known ? this : nullptr;
    if (known) addRef();
    return known ? kResultOk : kNoInterface;
}

tresult PluginFactory::getFactoryInfo(PFactoryInfo* info) {
    *info = {};
    info->flags = kUnicode;
    Write(info->vendor, kYMakerName);
    Write(info->url, kYMakerPage);
    Write(info->email, kYMakerContact);
    return kResultOk;
}

tresult PluginFactory::getClassInfo(int32_t index, PClassInfo* info) {
    PClassInfo2 all;
    const tresult result = getClassInfo2(index, &all);
    if (result == kResultOk) *info = all;
    return result;
}

tresult PluginFactory::getClassInfo2(int32_t index, PClassInfo2* info) {
    if (index != 0) return kInvalidArgument;
    *info = {};
    std::ranges::copy(class_id_.bytes, info->cid);
    info->cardinality = kManyInstances;
    Write(info->category, "Audio Module Class");
    Write(info->name, name_);
    Write(info->subCategories, "Fx|EQ");
    Write(info->vendor, kYMakerName);
    Write(info->version, kYVersionText);
    Write(info->sdkVersion, "VST 3.5.2");
    return kResultOk;
}

tresult PluginFactory::createInstance(const char* cid, const char* iid, void** object) {
    *object = nullptr;
    FUnknown* instance = class_id_ == cid ? CreateVST3Instance(create_plugin_) : nullptr;
    if (!instance) return kNoInterface;
    const tresult result = instance->queryInterface(iid, object);
    instance->release();  // the host's reference keeps it
    return result;
}

}  // namespace Vst3
