#include "base/streams/memory_stream.h"

#include <algorithm>
#include <climits>
#include <cstring>

void YMemoryStream::SetBuffer(const YBuffer& buffer) {
    buffer_ = buffer;
    position_ = 0;
}

void YMemoryStream::Reserve(int32_t capacity) {
    const int32_t size = std::clamp(capacity, 0, buffer_.Size());
    if (capacity > size) buffer_.Resize(capacity);
    buffer_.Resize(size);
    position_ = std::min(position_, size);
}

void YMemoryStream::Write(const void* data, int32_t count) {
    if (count < 0) throw YException(YTranslate("Trying to write a block of negative size."));
    if (count == 0) return;
    if (count > INT32_MAX - position_) throw YException(YTranslate("Memory stream is too large."));

    const int32_t end = position_ + count;
    uint8_t* bytes = buffer_.Resize(std::max(buffer_.Size(), end));
    std::memcpy(bytes + position_, data, count);
    position_ = end;
}

int32_t YMemoryStream::Read(void* buffer, int32_t count) {
    if (count < 0) throw YException(YTranslate("Trying to read a block of negative size."));
    count = std::min(count, buffer_.Size() - position_);
    if (count > 0) std::memcpy(buffer, GetCurrentData(), count);
    position_ += count;
    return count;
}

int32_t YMemoryStream::ReadLine(char* buffer, int32_t size) {
    if (size < 0) throw YException(YTranslate("Trying to read a string of negative size."));
    if (size == 0) return kLineEnded;

    const std::string_view bytes = buffer_.Bytes();
    int32_t stored = 0;
    int32_t status = IsEnd() ? kStreamEnded : kLineEnded;
    while (!IsEnd()) {
        if (stored == size - 1) {
            status = kLineBufferFull;
            break;
        }
        const char byte = bytes[position_++];
        if (byte == '\n') break;
        if (byte != '\r') buffer[stored++] = byte;
    }
    buffer[stored] = 0;
    return status;
}

void YMemoryStream::Seek(int64_t offset, int32_t origin) {
    int64_t base = 0;
    switch (origin) {
        case kFromStart: break;
        case kFromCurrent: base = position_; break;
        case kFromEnd: base = buffer_.Size(); break;
        default: throw YException(YTranslate("Invalid seek origin."), YErrorCategory::InvalidArgument);
    }
    const int64_t size = buffer_.Size();
    position_ = static_cast<int32_t>(std::clamp(std::clamp<int64_t>(offset, -size, size) + base, int64_t{0}, size));
}
