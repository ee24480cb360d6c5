#pragma once

#include <cstdint>
#include <functional>

class YAudioEffectPluginToAudioPluginAdapter;
class YAudioPlugin;
class YControl;
class YProgressWindow;

// The steps by which the automatic gain compensation finds an output gain from what the host is playing.

// Also widens its window to most of the time of listening; the usual one would hear a single beat.
void YSwitchAGCForListening(YAudioPlugin& plugin, bool on);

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
    uint32_t loads_;
    double usual_window_;
};

void YTakeOverCompensation(YAudioPlugin& plugin);  // into the output gain; nothing while it has heard nothing

// Gives it four seconds for each round, behind a modal progress window. False when the user cancels that window or the
// one of the batch, and when the owner goes.
bool YListenToAGC(YControl& owner, int32_t rounds = 1, const std::function<void(int32_t round)>& after_round = {},
                  const YProgressWindow* batch = nullptr);
