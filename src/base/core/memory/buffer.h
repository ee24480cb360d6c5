#pragma once

#include "base/core/text/string.h"

// Bytes on their way between texts, streams, codecs and the system. Copies share them; whoever changes a buffer gets
// bytes of its own first. Growing by small steps is cheap.
class YBuffer {
public:
    YBuffer() noexcept = default;
    explicit YBuffer(std::string_view bytes);  // copies them
    YBuffer(const YBuffer& other) noexcept;
    YBuffer(YBuffer&& other) noexcept { Swap(other); }
    YBuffer& operator=(YBuffer other) noexcept {
        Swap(other);
        return *this;
    }
    ~YBuffer();

    // Somebody else's bytes, which must outlive every copy of the buffer. They are never written to or freed.
    static YBuffer Refer(const void* data, int32_t size);

    int32_t Size() const noexcept { return size_; }
    bool IsEmpty() const noexcept { return size_ == 0; }
    const uint8_t* Data() const noexcept { return data_; }  // null in a buffer that never had bytes
    std::string_view Bytes() const noexcept {
        return {reinterpret_cast<const char*>(data_), static_cast<size_t>(size_)};
    }

    // Makes the bytes private, keeps those that fit and returns them for writing. New ones are not initialised.
    uint8_t* Resize(int32_t size);
    void Clear() noexcept { *this = YBuffer(); }

private:
    void Swap(YBuffer& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
        std::swap(owned_, other.owned_);
    }

    uint8_t* data_ = nullptr;
    int32_t size_ = 0;
    bool owned_ = false;
};

// 8-bit text, with a 0 byte at its end when `terminate` asks for it; the 0 counts in the size.
class YCHARBuffer : public YBuffer {
public:
    YCHARBuffer() = default;
    explicit YCHARBuffer(YBuffer buffer) noexcept : YBuffer(std::move(buffer)) {}
    // Letters lose their diacritics, every other character its high byte. A literal is referred to, not copied.
    explicit YCHARBuffer(const YString& text, bool terminate = false);

    void AssignFolded(const YString& text, bool terminate);
    const char* Text() const noexcept { return reinterpret_cast<const char*>(Data()); }
};

// UTF-16 text; the size counts bytes.
class YWCHARBuffer : public YBuffer {
public:
    YWCHARBuffer() = default;
    explicit YWCHARBuffer(YBuffer buffer) noexcept : YBuffer(std::move(buffer)) {}
    explicit YWCHARBuffer(const YString& text) { AssignWidened(text, true); }

    void AssignWidened(const YString& text, bool terminate);
    const char16_t* Text() const noexcept { return reinterpret_cast<const char16_t*>(Data()); }
};
