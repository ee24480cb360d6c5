#pragma once

#include <cstddef>
#include <optional>

#include "base/values/binding.h"

// Points to an owner's variable of any type that takes a T and gives one back, or to none.
template <typename T>
struct YVariablePointer {
    YVariablePointer(std::nullptr_t = nullptr) {}
    template <typename Variable>
    YVariablePointer(Variable* variable) {
        if (variable) binding.emplace(variable);
    }

    std::optional<YValueBinding<T>> binding;
};

// A control's state, which lies in the control until an owner binds a variable of its own in that place.
template <typename T>
class YControlVariable {
public:
    void Bind(YVariablePointer<T> variable) { bound_ = variable.binding; }  // null: back to the control's own
    bool IsBound() const { return bound_.has_value(); }

    T Get() const { return bound_ ? bound_->Get() : own_; }
    bool Set(T value) {  // answers whether it has changed
        if (value == Get()) return false;
        if (bound_) {
            bound_->Set(value);
        } else {
            own_ = value;
        }
        return true;
    }

private:
    T own_{};
    std::optional<YValueBinding<T>> bound_;
};
