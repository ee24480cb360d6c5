#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <semaphore>
#include <string>

#include "support/host/host.h"
#include "support/plugins/test_plugin.h"
#include "support/test_clock.h"

// Repeating: the host says all that it believes with every block.
enum class Format { VST2, VST3, VST3Repeating, AAX };
std::string ToString(Format format);

// The test plug-in in a host, with its user, in a time that passes only here. One at a time.
class Session {
    const StoppedClock clock_;  // first: the plug-in's ticks count from here

public:
    static constexpr int kGain = 0, kSwitch = 1;  // the plug-in's parameters; users throw the second one

    explicit Session(Format format);

    const std::unique_ptr<Host> host;
    TestPlugin& plugin;

    // --- the user, in the editor ---
    void Turn(int index, double value);     // with the mouse
    void Command(int index, double value);  // Equalize, Undo and others
    void LoadPreset(double gain, double other);
    void TurnKnob(int index, double value);       // of a MIDI controller
    static inline std::atomic<bool> holds_mouse;  // a button of it, while the editor is open

    // --- the host ---
    // It also reads what it has loaded, unless it goes on with what it knew.
    void LoadState(double gain, double other);
    float Play();   // a block of ones, which takes its time; the last sample that comes out
    void Listen();  // to the plug-in
    void Run(bool runs);
    void Go(double milliseconds);  // plays and listens for so long; while it doesn't run it only listens
    int block = 64;
    double listens_every = 20;            // ms
    std::function<void(float)> on_block;  // in Go, with its last sample

    void Pass(double milliseconds);      // nobody does anything, but the plug-in's timer runs
    double Now() const { return now_; }  // ms

private:
    const bool repeats_;
    bool runs_ = true;
    double now_ = 0, next_listening_ = 0;
    int64_t next_tick_;
    std::binary_semaphore served_{0};
    uintmax_t threads_at_rest_ = UINTMAX_MAX;
};
