#pragma once

#include <memory>

// The base of what YWeak can point to.
class YWeakTarget {
public:
    YWeakTarget() = default;
    YWeakTarget(const YWeakTarget&) {}  // pointers to the original aren't pointers to its copy
    YWeakTarget& operator=(const YWeakTarget&) { return *this; }

protected:
    ~YWeakTarget() = default;

    // For a destructor that runs foreign code: from here on all weak pointers to this object are null.
    void ExpireWeakPointers() { life_.reset(); }

private:
    template <typename>
    friend class YWeak;

    std::shared_ptr<bool> life_ = std::make_shared<bool>();
};

// A pointer that owns nothing and turns null when its object is destroyed. One thread.
//
//     const YWeak alive(this);
//     RaiseNotify();  // a handler may delete this control
//     if (!alive) return;
template <typename T>
class YWeak {
public:
    YWeak() = default;
    YWeak(std::nullptr_t) {}
    YWeak(T* object) : object_(object) {
        if (object) life_ = static_cast<const YWeakTarget*>(object)->life_;
    }

    T* Get() const { return life_.expired() ? nullptr : object_; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }

private:
    T* object_ = nullptr;
    std::weak_ptr<bool> life_;
};
