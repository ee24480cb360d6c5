#pragma once

#include <span>

#include "base/core/memory/buffer.h"
#include "base/streams/stream.h"

// Bytes in memory, up to 2 GB. Shares them with buffers and reads attached memory where it lies; both are copied before
// the first change.
class YMemoryStream : public YStream {
public:
    YMemoryStream() = default;
    explicit YMemoryStream(std::span<const char> bytes) { Attach(bytes.data(), static_cast<int32_t>(bytes.size())); }

    void Attach(const void* memory, int32_t size) { SetBuffer(YBuffer::Refer(memory, size)); }  // must outlive its use
    void SetBuffer(const YBuffer& buffer);
    YCHARBuffer GetBuffer() const { return YCHARBuffer(buffer_); }  // all of the contents, exactly
    std::string_view Bytes() const { return buffer_.Bytes(); }      // the same, valid until the next change

    void Clear() { SetBuffer({}); }
    void Reserve(int32_t capacity);  // cuts contents that are longer

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    int32_t ReadLine(char* buffer, int32_t size) override;            // keeps zero bytes, unlike that of other streams
    void Seek(int64_t offset, int32_t origin = kFromStart) override;  // clamps into the contents
    int64_t GetPosition() override { return position_; }
    void Flush() override {}
    bool IsEnd() override { return position_ >= buffer_.Size(); }
    int64_t GetSize() override { return buffer_.Size(); }

    const char* GetCurrentData() const { return buffer_.Bytes().data() + position_; }

private:
    YBuffer buffer_;
    int32_t position_ = 0;
};
