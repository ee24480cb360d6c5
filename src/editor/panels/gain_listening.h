#pragma once

#include <cstdint>
#include <functional>

class YAudioPlugin;
class YControl;
class YProgressWindow;

// The steps by which the automatic gain compensation finds an output gain from what the host is playing.

// Seconds: most of the time of listening, where the usual window would hear a single beat.
inline constexpr double kYListeningWindow = 3;

void YSwitchAGC(YAudioPlugin& plugin, bool on, double window);
void YTakeOverCompensation(YAudioPlugin& plugin);  // into the output gain; nothing while it has heard nothing

// Gives it four seconds for each round, behind a modal progress window. False when the user cancels that window or the
// one of the batch, and when the owner goes.
bool YListenToAGC(YControl& owner, int32_t rounds = 1, const std::function<void(int32_t round)>& after_round = {},
                  const YProgressWindow* batch = nullptr);
