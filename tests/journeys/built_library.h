#pragma once

#include <functional>
#include <string>

class YWindows;

// A plug-in library as it is shipped, and a way into it. It exports its entry points alone, so the rest is found in its
// table of symbols. A test is built from the same sources and can therefore read the library's objects with its own
// copy of their code; what is static, though, each of the two has for itself. Change nothing that way.
class BuiltLibrary {
public:
    explicit BuiltLibrary(const std::string& path);  // as for LoadPlugin; it stays loaded

    // Runs the work on the library's GUI thread and waits. Meanwhile YWindows::Instance() is the library's.
    void Call(const std::function<void()>& work) const;

    // A static member, by a name like "YWindows::GPUEnabled".
    template <typename T>
    T& Member(const std::string& name) const {
        return *reinterpret_cast<T*>(Find(name));
    }

private:
    uintptr_t Find(const std::string& name) const;  // throws when it isn't there

    std::string file_;
    uintptr_t base_ = 0;
    void (*call_)(const std::function<void()>&) = nullptr;
    YWindows* const* windows_ = nullptr;
};
