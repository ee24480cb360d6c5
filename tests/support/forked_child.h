#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <exception>

// Whether the condition holds in a forked child, which has only the calling thread. One that hangs is ended.
template <typename Condition>
bool HoldsInForkedChild(Condition condition) {
    constexpr unsigned kPatience = 60;  // seconds
    const pid_t child = fork();
    if (child == 0) {
        alarm(kPatience);
        bool holds = false;
        try {
            holds = condition();
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "%s\n", failure.what());
        } catch (...) {  // one of ours; the child mustn't run the tests that follow
            std::fputs("The child has thrown an exception.\n", stderr);
        }
        _exit(holds ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    if (WIFSIGNALED(status)) std::fprintf(stderr, "The child was ended by signal %d.\n", WTERMSIG(status));
    return status == 0;
}

// The thread sanitizer ends a child that starts threads, when its parent had some. In that of addresses the child hangs
// when another thread was allocating memory at the fork.
#if defined(__SANITIZE_THREAD__) || defined(__SANITIZE_ADDRESS__)
constexpr bool kForksWithThreads = false;
#else
constexpr bool kForksWithThreads = true;
#endif
