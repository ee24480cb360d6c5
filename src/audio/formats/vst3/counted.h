#pragma once

#include <atomic>
#include <memory>

#include "audio/formats/vst3/abi.h"

namespace Vst3 {

// An object that lives as long as somebody holds a reference to it; its maker has the first one. Offers its interfaces;
// as an FUnknown it is always the first of them.
template <typename First, typename... Others>
class Counted : public First, public Others... {
public:
    tresult queryInterface(const char* iid, void** object) override {
        void* found = nullptr;
        const auto offer = [&]<typename Interface>(Interface* face) {
            if (!found && Interface::iid == iid) found = face;
        };
        offer(static_cast<First*>(this));
        (offer(static_cast<Others*>(this)), ...);
        if (!found && FUnknown::iid == iid) found = static_cast<First*>(this);
        *object = found;
        if (!found) return kNoInterface;
        addRef();
        return kResultOk;
    }
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override {
        const uint32_t left = --references_;
        if (left == 0) delete this;
        return left;
    }

protected:
    virtual ~Counted() = default;  // behind the functions of the interfaces, where no host looks

private:
    std::atomic<uint32_t> references_ = 1;
};

// Takes over the caller's reference to an object of the host.
template <typename Interface>
std::shared_ptr<Interface> Adopt(Interface* object) {
    if (!object) return nullptr;
    return {object, [](Interface* held) { held->release(); }};
}

// A reference of our own.
template <typename Interface>
std::shared_ptr<Interface> Hold(Interface* object) {
    if (object) object->addRef();
    return Adopt(object);
}

// Another interface of an object; null when it has none.
template <typename Interface>
std::shared_ptr<Interface> Query(FUnknown* object) {
    void* found = nullptr;
    if (!object || object->queryInterface(Interface::iid.bytes.data(), &found) != kResultOk) return nullptr;
    return Adopt(static_cast<Interface*>(found));
}

}  // namespace Vst3
