#include "base/core/memory/memory_functions.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/core/exception.h"

TEST(MemoryFunctions, AnotherLibraryMayReplaceThem) {
    EXPECT_EQ(YMemoryReallocate(nullptr, 0), nullptr);
    EXPECT_THROW(YMemoryRelease(nullptr), YException);

    static int released = 0;
    const YMemoryFunctions own = YSharedMemory;
    YSharedMemory.release = [](void* block) {
        ++released;
        std::free(block);
    };
    EXPECT_EQ(YMemoryReallocate(YMemoryReallocate(nullptr, 10), 0), nullptr);
    YSharedMemory = own;
    EXPECT_EQ(released, 1);
}
