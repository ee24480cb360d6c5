/*
 * Unloads a library, joins it to this process through its exported initializer, and passes service
 * calls to the module it returned.
 */
#include "base/core/dynamic_library.h"

#include "base/core/boundary.h"
#include "base/core/library_link.h"
#include "base/platform/library.h"

void YDynamicLibrary::Free() {
    if (handle_) YUnloadLibrary(handle_);
    // Cleared so that the destructor, or another Free, doesn't unload it twice.
    handle_ = nullptr;
    module_ = nullptr;
    path_.Clear();
}

void YDynamicLibrary::CheckLoaded() const {
    if (!handle_) throw YException(YTranslate("Dynamic link library has not been loaded."));
}

void YDynamicLibrary::DLLLoaded() {
    // Also swallows the exception of CheckLoaded; module_ then stays as it was.
    YGuardBoundary([this] {
        CheckLoaded();
        void* const initialize = YFindLibraryExport(handle_, "YLibraryDLLInitialize");
        if (!initialize) return;
        const void* const name = path_.Visit([](const void* units) { return units; });
        const YLibraryHandOver record{&YSharedMemory, YGlobalEventLock, name, path_.Length(), path_.IsConstant()};
        module_ = reinterpret_cast<YModule* (*)(const YLibraryHandOver*)>(initialize)(&record);
    });
}

int64_t YDynamicLibrary::CallService(std::string_view name, void* arguments) const {
    CheckLoaded();
    // Reached when the library is loaded but gave no module, for instance because it lacks the
    // export.
    if (!module_) throw YException(YTranslate("The library does not support Korvane service access."));
    return module_->CallService(name, arguments);
}
