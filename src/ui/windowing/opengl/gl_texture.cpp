#include "ui/windowing/opengl/gl_texture.h"

#include <utility>

#include "base/core/exception.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/windowing/opengl/gl_functions.h"

namespace {

constexpr YSize kSmallestMask{4, 4};  // OpenGL takes rows in multiples of four bytes

const char* ErrorText(GLenum error) {
    switch (error) {
        case GL_INVALID_ENUM: return "invalid enumerant";
        case GL_INVALID_VALUE: return "invalid value";
        case GL_INVALID_OPERATION: return "invalid operation";
        case GL_OUT_OF_MEMORY: return "out of memory";
        default: return "";
    }
}

// The last column and row repeat, so that filtering pulls in no foreign colour.
template <typename Image>
auto Padded(const Image& image, const YRect& part, YSize size) {
    std::vector<std::remove_cvref_t<decltype(*image.Row(0))>> pixels;
    pixels.reserve(static_cast<size_t>(size.width) * size.height);
    for (int y = 0; y < size.height; ++y) {
        const auto* row = image.Row(std::min(part.top + y, part.bottom));
        pixels.insert(pixels.end(), row + part.left, row + part.right + 1);
        pixels.insert(pixels.end(), size.width - part.Width(), row[part.right]);
    }
    return pixels;
}

}  // namespace

YOpenGLTexture::YOpenGLTexture(YGlDevice& device) : litter_(device.GetLitter()) { YGl().GenTextures(1, &name_); }

YOpenGLTexture::~YOpenGLTexture() {
    if (const auto litter = litter_.lock()) {
        const YLockGuard lock(litter->lock);
        litter->textures.push_back(name_);
    }
}

const YOpenGLTexture* YOpenGLTexture::Get(YGlDevice& device, const YBitmap& bitmap, const YRect& part, bool exact) {
    YOpenGLTexture& whole = Of(device, bitmap);
    const bool fits = std::max(bitmap.Width(), bitmap.Height()) <= device.max_texture_size;
    YOpenGLTexture& texture = part == bitmap.Bounds() || (fits && !exact) ? whole : whole.PartOf(device, part);
    if (texture.state_ == State::Empty) texture.Upload(device, bitmap);
    return texture.state_ == State::Uploaded ? &texture : nullptr;
}

const YOpenGLTexture* YOpenGLTexture::GetMask(YGlDevice& device, const YAlphaMask& mask) {
    YOpenGLTexture& texture = Of(device, mask);
    if (texture.state_ == State::Empty) texture.UploadMask(mask);
    return texture.state_ == State::Uploaded ? &texture : nullptr;
}

YOpenGLTexture& YOpenGLTexture::Of(YGlDevice& device, const YBaseBitmap& image) {
    std::unique_ptr<YObject>& slot = image.Texture();
    if (!slot || static_cast<YOpenGLTexture&>(*slot).litter_.lock() != device.GetLitter()) {
        slot = std::make_unique<YOpenGLTexture>(device);
    }
    auto& texture = static_cast<YOpenGLTexture&>(*slot);
    texture.source_ = image.Bounds();
    if (image.IsModified()) {
        image.ClearModified();
        texture.state_ = State::Empty;
        texture.parts_.clear();
    }
    return texture;
}

YOpenGLTexture& YOpenGLTexture::PartOf(YGlDevice& device, const YRect& part) {
    std::unique_ptr<YOpenGLTexture>& texture = parts_[{part.left, part.top, part.right, part.bottom}];
    if (!texture) texture = std::make_unique<YOpenGLTexture>(device);
    texture->source_ = part;
    return *texture;
}

void YOpenGLTexture::Upload(YGlDevice& device, const YBitmap& bitmap) {
    const auto store = [&] {
        const YSize size = device.TextureSizeFor(source_.Size());
        const bool as_it_is = source_ == bitmap.Bounds() && size == bitmap.Size();
        return Store(size, GL_RGBA, GL_BGRA, as_it_is ? bitmap.Row(0) : Padded(bitmap, source_, size).data(),
                     GL_LINEAR);
    };
    if (std::max(source_.Width(), source_.Height()) > device.max_texture_size) return FinishUpload(GL_INVALID_VALUE);
    GLenum error = store();
    if (error != GL_NO_ERROR && device.non_power_of_two_textures) {
        device.non_power_of_two_textures = false;
        error = store();
    }
    FinishUpload(error);
}

void YOpenGLTexture::UploadMask(const YAlphaMask& mask) {
    const YSize size = YGlDevice::PowerOfTwoSize(mask.Size()).Max(kSmallestMask);
    FinishUpload(Store(size, GL_ALPHA, GL_ALPHA, Padded(mask, source_, size).data(), GL_LINEAR));
}

void YOpenGLTexture::Allocate(YSize size) { Store(size, GL_RGB8, GL_RGB, nullptr, GL_NEAREST); }

// Answers OpenGL's error. A new texture repeats in both directions.
uint32_t YOpenGLTexture::Store(YSize size, uint32_t kept_as, uint32_t format, const void* pixels, uint32_t filter) {
    const YGlFunctions& gl = YGl();
    size_ = size;
    gl.DiscardErrors();
    gl.BindTexture(GL_TEXTURE_2D, name_);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(filter));
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, static_cast<GLint>(filter));
    gl.TexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(kept_as), size.width, size.height, 0, format, GL_UNSIGNED_BYTE,
                  pixels);
    return gl.GetError();
}

void YOpenGLTexture::FinishUpload(uint32_t error) {
    state_ = error == GL_NO_ERROR ? State::Uploaded : State::Refused;
    if (state_ == State::Refused) throw YException("Error loading OpenGL texture: " + YString::Widen(ErrorText(error)));
}
