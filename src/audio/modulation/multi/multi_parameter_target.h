#pragma once

#include <array>

#include "audio/modulation/targets/lfo_target.h"

// One parameter that a multiparameter drives: through a range as a modulator does, or through the values of its banks.
struct YMultiParameterTarget : YLFOTarget {
    static constexpr int32_t kMaxBanks = 32;
    static constexpr float kNewBank = 0.5f;

    YMultiParameterTarget() { Banks.fill(kNewBank); }

    // Both ways, with as many banks as the multiparameter has: 2 to kMaxBanks. The mode Banks needs them: it throws when
    // their text is damaged, and they are then what they were. Other modes only keep those that somebody has filled.
    void StoreSettings(const YStoreContext& context, YAudioPlugin& plugin, YMultiParameterMode mode,
                       int32_t bank_count);
    void SetParameter(int32_t index, YAudioPlugin& plugin);       // fills new banks too
    bool HasBanks() const;                                        // somebody has filled them
    void FillNewBanks(YAudioPlugin& plugin);                      // else they hold what is set now
    double ReadBanks(double position, int32_t bank_count) const;  // 0 is the first bank, 1 the last
    void MoveBankValue(int32_t from, int32_t to);                 // those between make room

    std::array<float, kMaxBanks + 1> Banks;  // one more, so that the last bank has a neighbour to interpolate with
    bool Interpolate = true;                 // between neighbouring banks, else the nearest one counts
};
