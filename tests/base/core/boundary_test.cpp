#include "base/core/boundary.h"

#include <gtest/gtest.h>
#include <pthread.h>
#include <unistd.h>

#include <new>

#include "base/core/exception.h"

TEST(BoundaryTest, AHostGetsTheFailureValueAndNoException) {
    EXPECT_EQ(YGuardBoundary(-1, [] { return 5; }), 5);
    EXPECT_EQ(YGuardBoundary(-1, []() -> int { throw YException("Could not acquire lock."); }), -1);
    EXPECT_EQ(YGuardBoundary(-1, []() -> int { throw std::bad_alloc(); }), -1);
    EXPECT_NO_THROW(YGuardBoundary([] { throw 1; }));
}

TEST(BoundaryTest, AHostMayCancelItsThreadInsideOfTheLibrary) {
    pthread_t thread;
    ASSERT_EQ(pthread_create(
                  &thread, nullptr,
                  [](void*) -> void* {
                      YGuardBoundary([] {
                          while (true) pause();
                      });
                      return nullptr;
                  },
                  nullptr),
              0);
    pthread_cancel(thread);
    void* result = nullptr;
    pthread_join(thread, &result);
    EXPECT_EQ(result, PTHREAD_CANCELED);
}
