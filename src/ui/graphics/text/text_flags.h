#pragma once

#include <cstdint>

// How a text lies in its rectangle: one horizontal placement | one vertical placement | TextSingleLine.
using YTextFlags = uint8_t;

inline constexpr YTextFlags TextLeft = 0;
inline constexpr YTextFlags TextCenter = 1;
inline constexpr YTextFlags TextRight = 2;
inline constexpr YTextFlags TextJustify = 3;  // spreads all lines but a paragraph's last; also the mask of these four

inline constexpr YTextFlags TextTop = 0;
inline constexpr YTextFlags TextBottom = 4;
inline constexpr YTextFlags TextVCenter = 8;

inline constexpr YTextFlags TextSingleLine = 16;  // what stands before the first line feed, however wide it is
