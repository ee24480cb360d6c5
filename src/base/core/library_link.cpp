#include "base/core/library_link.h"

YModule* YJoinLibrary(const YLibraryHandOver& record) {
    YSharedMemory = *record.memory;
    YGlobalEventLock = record.event_lock;
    static const auto& module = *new std::shared_ptr<YModule>(YGetModule());
    return module.get();
}
