#pragma once

#include <signal.h>

#include <stdexcept>

// Gives the program time to remove an unfinished file before Ctrl+C, a kill or a closed terminal ends it. While one of
// these exists, such a signal waits: ask for it between two steps. It ends the program together with this object, so
// that the shell knows what happened. This holds for one thread, and the library's own take no signals.
class HeldInterrupts {
public:
    HeldInterrupts() {
        sigemptyset(&held_);
        for (const int number : {SIGHUP, SIGINT, SIGTERM}) {
            struct sigaction action;
            sigaction(number, nullptr, &action);
            if (action.sa_handler != SIG_IGN) sigaddset(&held_, number);  // nohup has one ignored
        }
        pthread_sigmask(SIG_BLOCK, &held_, &before_);
    }
    ~HeldInterrupts() { pthread_sigmask(SIG_SETMASK, &before_, nullptr); }
    HeldInterrupts(const HeldInterrupts&) = delete;
    HeldInterrupts& operator=(const HeldInterrupts&) = delete;

    void ThrowIfAny() const {
        sigset_t waiting;
        sigpending(&waiting);
        sigandset(&waiting, &waiting, &held_);
        if (!sigisemptyset(&waiting)) throw std::runtime_error("Interrupted");
    }

private:
    sigset_t held_, before_;
};
