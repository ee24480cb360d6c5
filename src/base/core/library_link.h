#pragma once

#include "base/core/memory/memory_functions.h"
#include "base/core/module.h"

// What a library built on the same framework hands over when it loads this one. Both are compiled apart: the layout
// stays.
struct YLibraryHandOver {
    const YMemoryFunctions* memory;
    YSynchronizer* event_lock;  // for the events of both from now on
    const void* name;           // of this library, as the other one has it
    int32_t name_length;
    uint8_t name_flags;
};

// What the export YLibraryDLLInitialize does; called before anything else of this library. The module then stays until
// the process ends, since nobody tells when the other library lets go of it. Null when it could not be built.
YModule* YJoinLibrary(const YLibraryHandOver& record);
