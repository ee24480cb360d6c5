#pragma once

#include <cstdint>
#include <string_view>

#include "base/core/text/string.h"

class YModule;

// Holds a library that has been loaded into the process. One that is built on the same framework can be joined, and
// then offers the services of its module.
class YDynamicLibrary {
public:
    YDynamicLibrary() = default;
    YDynamicLibrary(YString path, void* handle) : path_(std::move(path)), handle_(handle) {}  // takes the handle
    ~YDynamicLibrary() { Free(); }
    YDynamicLibrary(const YDynamicLibrary&) = delete;
    YDynamicLibrary& operator=(const YDynamicLibrary&) = delete;

    void Free();
    void CheckLoaded() const;

    // Hands the library our memory functions and event lock (base/core/library_link.h), if it takes them. Never throws.
    // Our manager of windows is not handed over: it belongs to our GUI thread, and the library has one of its own.
    void DLLLoaded();

    int64_t CallService(std::string_view name, void* arguments) const;  // throws when the library has no module
    int64_t CallWindowsConfiguration(void* arguments) const { return CallService("YWindowsConfiguration", arguments); }

private:
    YString path_;
    void* handle_ = nullptr;
    YModule* module_ = nullptr;
};
