#pragma once

#include <cstdint>
#include <functional>

class YAudioEffectPluginToAudioPluginAdapter;
class YAudioPlugin;
class YControl;
class YProgressWindow;

// The steps by which the automatic gain compensation finds an output gain from what the host is playing.

// Has the AGC listen while it lives. The user's switch stays as it is, also in a project that is saved meanwhile.
class YBorrowedAGC {
public:
    explicit YBorrowedAGC(YAudioEffectPluginToAudioPluginAdapter& plugin);
    ~YBorrowedAGC();
    YBorrowedAGC(const YBorrowedAGC&) = delete;
    YBorrowedAGC& operator=(const YBorrowedAGC&) = delete;

    bool HasSameSettings() const;  // none were loaded

private:
    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    const uint32_t loads_;
};

bool YCanListen(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& owner);  // else the user is told why not

bool YTakeOverCompensation(YAudioPlugin& plugin);  // into the output gain; false while it has heard nothing

// Borrows it for four seconds a round, behind a modal progress window. `after_round` takes over what was found, and isn't
// called once other settings have been loaded. False when the user cancels that window or the one of the batch, and when
// the owner goes.
bool YListenToAGC(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin, int32_t rounds,
                  const std::function<void(int32_t round)>& after_round, const YProgressWindow* batch = nullptr);
