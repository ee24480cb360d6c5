#pragma once

// Added to signals, so that no filter decays into denormal numbers, which processors compute slowly. It is -300 dB.
inline constexpr float kYDenormalGuard = 1e-15f;
