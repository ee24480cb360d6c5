#pragma once

#include "ui/windowing/opengl/gl_texture.h"

// A texture that is drawn into. Unlike a window's back buffer it keeps its picture when that has been shown, so only
// what has changed needs painting. Made and used within a frame, destroyed at any time before its device.
class YGlFrameBuffer {
public:
    explicit YGlFrameBuffer(YGlDevice& device);
    ~YGlFrameBuffer();

    // All drawing goes here from now on; a new size loses the picture. False when the card can't do that.
    bool Bind(YSize frame);
    static void Unbind();

    const YOpenGLTexture& Texture() const { return texture_; }  // its bottom row first

private:
    YGlDevice& device_;
    YOpenGLTexture texture_;
    YSize frame_;
    uint32_t name_ = 0;
};
