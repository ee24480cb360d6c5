#pragma once

#include <cstdint>

class YString;

// How a colour combines with the pixel that is there, weighted by the colour's alpha. Only Copy and Overlay change the
// pixel's own alpha. The OpenGL drawer matches the software drawer in Alphablend, Copy and Add alone.
enum class YColorOp : int32_t {
    None,  // draws nothing
    Alphablend,
    Modulate,  // multiplies
    Copy,
    Overlay,  // blends and adds up the alphas: for drawing into transparent bitmaps
    Color,    // gives the pixel the colour's hue
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,  // the colour less the pixel, not below 0
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow,  // wraps around, and ignores alpha and coverage
};
constexpr int kYColorOpCount = 17;

// How an image covers an area of another size.
enum class YBitmapFill : uint8_t {
    Stretch,
    HPattern,  // repeated horizontally, stretched vertically
    VPattern,
    Pattern,
    Disabled,  // the area is not drawn
};

// From the names above, as skins write them; letter case is ignored. Other texts throw, except that the empty one is
// YBitmapFill::Stretch.
YColorOp YParseColorOp(const YString& text);
YBitmapFill YParseBitmapFill(const YString& text);
