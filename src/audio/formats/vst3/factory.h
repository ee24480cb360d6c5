#pragma once

#include <atomic>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/vst3/abi.h"

namespace Vst3 {

// What a host finds in the library: one class, the plug-in. There is one factory as long as the library is loaded; it
// only counts its references.
class PluginFactory final : public IPluginFactory2 {
public:
    constexpr PluginFactory(const char* name, uint32_t code, YPluginCreator create_plugin)
        : name_(name), class_id_(kMaker[0], kMaker[1], code, code), create_plugin_(create_plugin) {}

    tresult queryInterface(const char* iid, void** object) override;
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override { return --references_; }

    tresult getFactoryInfo(PFactoryInfo* info) override;
    int32_t countClasses() override { return 1; }
    tresult getClassInfo(int32_t index, PClassInfo* info) override;
    tresult getClassInfo2(int32_t index, PClassInfo2* info) override;
    tresult createInstance(const char* cid, const char* iid, void** object) override;

private:
    static constexpr uint32_t kMaker[] = {0x4B6F7276, 0x616E6520};  // "Korvane ", in every project: it never changes

    const char* name_;
    TUID class_id_;
    YPluginCreator create_plugin_;
    std::atomic<uint32_t> references_ = 0;
};

}  // namespace Vst3
