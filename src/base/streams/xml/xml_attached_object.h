#pragma once

#include <memory>

#include "base/core/object.h"

// One object that a user hangs on an item or a value, owned by its holder or only referred to.
class YAttachedObject {
public:
    YAttachedObject() = default;
    explicit YAttachedObject(std::unique_ptr<YObject> owned) : object_(owned.release()), owned_(true) {}
    explicit YAttachedObject(YObject* referred) : object_(referred) {}
    YAttachedObject(YAttachedObject&& other) noexcept { Swap(other); }
    YAttachedObject& operator=(YAttachedObject other) noexcept {
        Swap(other);
        return *this;
    }
    ~YAttachedObject() {
        if (owned_) delete object_;
    }

    YObject* Get() const { return object_; }

private:
    void Swap(YAttachedObject& other) noexcept {
        std::swap(object_, other.object_);
        std::swap(owned_, other.owned_);
    }

    YObject* object_ = nullptr;
    bool owned_ = false;
};
