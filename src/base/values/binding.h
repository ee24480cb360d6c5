#pragma once

#include <type_traits>

// The variable that a value edits: its own, which starts with the number given, or one of its owner's.
//
//     YValueGain gain(&band.gain, -24, 24);
//     YValueGain gain(0, -24, 24);
//
// An owner's variable stays alive as long as the value. It may be anything that takes a T and gives one back: a number
// of another type, an enumeration, an atomic one that the audio thread reads.
template <typename T>
class YValueBinding {
public:
    YValueBinding(T start) : own_(start) {}

    template <typename Variable>
    YValueBinding(Variable* variable)
        : variable_(variable),
          read_([](const void* from) { return static_cast<T>(*static_cast<const Variable*>(from)); }),
          write_([](void* to, T number) {
              if constexpr (std::is_enum_v<Variable>) {
                  *static_cast<Variable*>(to) = static_cast<Variable>(number);
              } else {
                  *static_cast<Variable*>(to) = number;
              }
          }) {}

    T Get() const { return variable_ ? read_(variable_) : own_; }
    void Set(T number) {
        if (variable_) {
            write_(variable_, number);
        } else {
            own_ = number;
        }
    }

private:
    T own_ = {};
    void* variable_ = nullptr;
    T (*read_)(const void*) = nullptr;
    void (*write_)(void*, T) = nullptr;
};
