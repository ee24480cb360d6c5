/*
 * Cuts a stream of bytes into blocks for a cipher and joins them again. Write gathers bytes in
 * plain_, and StoreBlock passes each full block through BeforeEncode, EncodeBlock and AfterEncode
 * to the target. Read goes the other way, one encoded block at a time, and hands out the result
 * through waiting_. The processor's answer decides whether the cipher sees a block at all.
 */
#include "base/streams/buffering_stream.h"

#include <algorithm>

void YBufferingStream::BlockModificationProcessor::SetBlockSizes(int32_t plain_size, int32_t encoded_size) {
    plain_size_ = plain_size;
    encoded_size_ = encoded_size;
}

// A block of 5 bytes out of 8 gets zeros at 5..7; a full one is left alone. The true length is not
// recorded, so a reader receives the zeros too.
bool YBufferingStream::BlockModificationProcessor::BeforeEncode(uint8_t* block, int32_t length) {
    std::fill(block + length, block + plain_size_, 0);
    return true;
}

void YBufferingStream::CBCBlockModification::SetBlockSizes(int32_t plain_size, int32_t encoded_size) {
    BlockModificationProcessor::SetBlockSizes(plain_size, encoded_size);
    // The smaller size keeps the XOR loops within both kinds of block. Setting the sizes also
    // restarts the chain.
    saved_.assign(std::min(plain_size, encoded_size), 0);
    chain_ = saved_;
}

// XOR undoes itself, so the same call serves both directions, provided that saved_ holds the
// previous plain block each time.
void YBufferingStream::CBCBlockModification::Mask(uint8_t* block, int32_t length) const {
    const auto count = std::min<size_t>(length, saved_.size());
    for (size_t i = 0; i < count; ++i) block[i] ^= saved_[i];
}

bool YBufferingStream::CBCBlockModification::BeforeEncode(uint8_t* block, int32_t length) {
    if (length < plain_size_) {
        Mask(block, length);
        return false;
    }
    for (size_t i = 0; i < chain_.size(); ++i) {
        // Kept before the XOR changes it: a short block that follows is masked with the plain
        // bytes.
        saved_[i] = block[i];
        block[i] ^= chain_[i];
    }
    return true;
}

void YBufferingStream::CBCBlockModification::AfterEncode(const uint8_t* encoded_block) {
    std::copy_n(encoded_block, chain_.size(), chain_.begin());
}

bool YBufferingStream::CBCBlockModification::BeforeDecode(uint8_t* block, int32_t length) {
    if (length < encoded_size_) {
        Mask(block, length);
        return false;
    }
    // AfterDecode sees only the plain block, so the encoded one is kept here to become the next
    // link of the chain.
    std::copy_n(block, saved_.size(), saved_.begin());
    return true;
}

// The order matters: the XOR needs the previous encoded block, then chain_ takes the current one
// from saved_, and only then may saved_ take the plain byte for Mask.
void YBufferingStream::CBCBlockModification::AfterDecode(uint8_t* plain_block) {
    for (size_t i = 0; i < chain_.size(); ++i) {
        plain_block[i] ^= chain_[i];
        chain_[i] = saved_[i];
        saved_[i] = plain_block[i];
    }
}

void YBufferingStream::SetBlockModification(std::unique_ptr<BlockModificationProcessor> processor) {
    // Must not be null, as it is used at once.
    processor_ = std::move(processor);
    processor_->SetBlockSizes(static_cast<int32_t>(plain_.size()), static_cast<int32_t>(encoded_.size()));
}

void YBufferingStream::Initialize(int32_t plain_size, int32_t encoded_size) {
    plain_.resize(plain_size);
    encoded_.resize(encoded_size);
    collected_ = 0;
    // A view into plain_ or encoded_, which the resizing may have moved.
    waiting_ = {};
    processor_->SetBlockSizes(plain_size, encoded_size);
}

void YBufferingStream::RequireInitialized() const {
    if (plain_.empty() || encoded_.empty()) {
        throw YException(YTranslate("Buffering stream has not been initialized."), YErrorCategory::StreamNotReady);
    }
}

void YBufferingStream::StoreBlock(int32_t length) {
    if (processor_->BeforeEncode(plain_.data(), length)) {
        EncodeBlock(plain_.data(), encoded_.data());
        processor_->AfterEncode(encoded_.data());
        target_->Write(encoded_.data(), static_cast<int32_t>(encoded_.size()));
    } else {
        target_->Write(plain_.data(), length);
    }
    collected_ = 0;
}

void YBufferingStream::Write(const void* data, int32_t count) {
    RequireInitialized();
    const auto* bytes = static_cast<const uint8_t*>(data);
    const auto size = static_cast<int32_t>(plain_.size());
    while (count > 0) {
        // With blocks of 8, 5 bytes collected and 10 to write, the pieces are 3, which completes a
        // block, and 7, which wait.
        const int32_t piece = std::min(count, size - collected_);
        std::copy_n(bytes, piece, plain_.begin() + collected_);
        bytes += piece;
        count -= piece;
        collected_ += piece;
        // A full block leaves at once, so Terminate only ever meets a short one, and data that
        // ends on a block boundary gets no extra block.
        if (collected_ == size) StoreBlock(size);
    }
}

void YBufferingStream::Terminate() {
    if (collected_ > 0) StoreBlock(collected_);
}

int32_t YBufferingStream::Read(void* buffer, int32_t count) {
    RequireInitialized();
    auto* bytes = static_cast<uint8_t*>(buffer);
    int32_t delivered = 0;
    while (delivered < count) {
        if (waiting_.empty()) {
            const int32_t length = target_->Read(encoded_.data(), static_cast<int32_t>(encoded_.size()));
            // The target has ended: the caller gets fewer bytes than it asked for, perhaps 0.
            if (length < 1) break;
            if (processor_->BeforeDecode(encoded_.data(), length)) {
                DecodeBlock(encoded_.data(), plain_.data());
                processor_->AfterDecode(plain_.data());
                waiting_ = plain_;
            } else {
                waiting_ = std::span(encoded_).first(length);
            }
        }
        const auto piece = std::min<int32_t>(count - delivered, static_cast<int32_t>(waiting_.size()));
        std::copy_n(waiting_.begin(), piece, bytes + delivered);
        waiting_ = waiting_.subspan(piece);
        delivered += piece;
    }
    return delivered;
}
