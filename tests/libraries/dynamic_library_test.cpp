/*
 * Checks that a library's services can be called by name after DLLLoaded, and that calls before it
 * fail with a message that tells a missing library from one not yet joined.
 */
#include "base/core/dynamic_library.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "audio/plugin/effect/effect_protocol.h"
#include "base/streams/failure.h"
#include "support/paths.h"

// In a process of its own, since the joined library's module stays.
TEST(DynamicLibrary, OffersTheServicesOfALibraryOnceItIsJoined) {
    EXPECT_EQ(FailureOf([] { YDynamicLibrary().CallService("Any", nullptr); }),
              "Dynamic link library has not been loaded.");
    const auto join = [] {
        YDynamicLibrary library("Veltrim", dlopen(PLUGINS "/Veltrim.so", RTLD_NOW));
        // Asked before joining, this name gives an error; afterwards the same name returns -1,
        // while known services return 0.
        const std::string failure = FailureOf([&] { library.CallService("Unknown", nullptr); });
        library.DLLLoaded();
        YArgumentSet none;
        return failure == "The library does not support Korvane service access." &&
               library.CallService("Unknown", nullptr) == -1 && library.CallWindowsConfiguration(&none) == 0 &&
               library.CallService("YWindowsCreateStyle", &none) == 0 &&
               library.CallService("YWindowsRegisterStyle", &none) == 0;
    };
    // The child process leaves by _exit, which skips the exit handlers.
    EXPECT_EXIT(_exit(join() ? 0 : 1), testing::ExitedWithCode(0), "");
}
