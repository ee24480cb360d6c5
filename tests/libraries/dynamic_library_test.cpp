#include "core/dynamic_library.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "streams/failure.h"

// In a process of its own, since the joined library's module stays.
TEST(DynamicLibrary, OffersTheServicesOfALibraryOnceItIsJoined) {
    EXPECT_EQ(FailureOf([] { YDynamicLibrary().CallService("Any", nullptr); }),
              "Dynamic link library has not been loaded.");
    const auto join = [] {
        YDynamicLibrary library("Veltrim", dlopen(PLUGINS "/Veltrim.so", RTLD_NOW));
        const std::string failure = FailureOf([&] { library.CallService("Unknown", nullptr); });
        library.DLLLoaded();
        return failure == "The library does not support Korvane service access." &&
               library.CallService("Unknown", nullptr) == -1;
    };
    EXPECT_EXIT(_exit(join() ? 0 : 1), testing::ExitedWithCode(0), "");
}
