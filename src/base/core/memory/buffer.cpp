#include "base/core/memory/buffer.h"

#include <algorithm>

#include "base/core/memory/counted_block.h"
#include "base/core/text/case_folding.h"

YBuffer::YBuffer(std::string_view bytes) {
    if (bytes.empty()) return;
    if (bytes.size() > INT32_MAX) throw std::bad_alloc();
    std::memcpy(Resize(static_cast<int32_t>(bytes.size())), bytes.data(), bytes.size());
}

YBuffer::YBuffer(const YBuffer& other) noexcept : data_(other.data_), size_(other.size_), owned_(other.owned_) {
    if (owned_) YCountedBlock::Share(data_);
}

YBuffer::~YBuffer() {
    if (owned_) YCountedBlock::Release(data_);
}

YBuffer YBuffer::Refer(const void* data, int32_t size) {
    YBuffer buffer;
    buffer.data_ = static_cast<uint8_t*>(const_cast<void*>(data));
    buffer.size_ = size;
    return buffer;
}

uint8_t* YBuffer::Resize(int32_t size) {
    if (owned_ && YCountedBlock::IsPrivate(data_)) {
        data_ = static_cast<uint8_t*>(YCountedBlock::Grow(data_, size));
    } else {
        auto* const copy = static_cast<uint8_t*>(YCountedBlock::Allocate(size));
        std::copy_n(data_, std::min(size, size_), copy);
        if (owned_) YCountedBlock::Release(data_);
        data_ = copy;
        owned_ = true;
    }
    size_ = size;
    return data_;
}

YCHARBuffer::YCHARBuffer(const YString& text, bool terminate) {
    text.Visit([&](const auto* units) {
        if constexpr (sizeof(*units) == 1) {
            *this = YCHARBuffer(Refer(units, text.Length() + terminate));
        } else {
            AssignFolded(text, terminate);
        }
    });
}

void YCHARBuffer::AssignFolded(const YString& text, bool terminate) {
    const int32_t length = text.Length();
    uint8_t* const bytes = Resize(length + terminate);
    text.Visit([&](const auto* units) {
        std::transform(units, units + length, bytes,
                       [](char16_t unit) { return static_cast<uint8_t>(YFoldCharacter(unit)); });
    });
    if (terminate) bytes[length] = 0;
}

void YWCHARBuffer::AssignWidened(const YString& text, bool terminate) {
    const int32_t length = text.Length();
    auto* const units = reinterpret_cast<char16_t*>(Resize((length + terminate) * 2));
    text.Visit([&](const auto* from) { std::copy_n(from, length, units); });
    if (terminate) units[length] = 0;
}
