#pragma once

#include <cstdint>

// The maker of all products, as hosts show it, and the version that they share.
inline constexpr char kYMakerName[] = "Korvane";
inline constexpr char kYMakerPage[] = "https://www.korvane.example";
inline constexpr char kYMakerContact[] = "mailto:support@korvane.example";
inline constexpr char kYMakerSupport[] = "support@korvane.example";
inline constexpr char kYVersionText[] = "8.06";
inline constexpr uint32_t kYVersionNumber = 0x80600;  // the same with a byte each for major, minor and revision

inline constexpr char kYMakerFacebook[] = "https://facebook.example/korvane";
inline constexpr char kYMakerTwitter[] = "https://twitter.example/korvane";
inline constexpr char kYMakerYoutube[] = "https://youtube.example/korvane";
