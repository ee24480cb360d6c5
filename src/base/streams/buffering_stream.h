#pragma once

#include <memory>
#include <span>
#include <vector>

#include "base/streams/stream.h"

// Lets a block cipher be written and read in any number of bytes. Written bytes go to the target in encoded blocks;
// call Terminate after the last one, since destroying the stream drops what it still holds. One direction a stream.
//
// Order of use: construct, SetBlockModification, Initialize, then write or read.
class YBufferingStream : public YStream {
public:
    // Changes blocks on their way: it may chain each one to the one before, and decides what becomes of a short last
    // one. This base class fills the last block with zeros. Lengths are the bytes that a block holds.
    class BlockModificationProcessor {
    public:
        virtual ~BlockModificationProcessor() = default;
        virtual void SetBlockSizes(int32_t plain_size, int32_t encoded_size);
        virtual bool BeforeEncode(uint8_t* block, int32_t length);  // false: the block is stored as it is now
        virtual void AfterEncode(const uint8_t* /*encoded_block*/) {}
        // False: the block is delivered as it is now.
        virtual bool BeforeDecode(uint8_t* /*block*/, int32_t /*length*/) { return true; }
        virtual void AfterDecode(uint8_t* /*plain_block*/) {}

    protected:
        int32_t plain_size_ = 0;
        int32_t encoded_size_ = 0;
    };

    // Cipher-block chaining from a block of zeros. A short last block is not encoded: its bytes are XORed with those of
    // the plain block before it, so the data keeps its length.
    class CBCBlockModification : public BlockModificationProcessor {
    public:
        void SetBlockSizes(int32_t plain_size, int32_t encoded_size) override;
        bool BeforeEncode(uint8_t* block, int32_t length) override;
        void AfterEncode(const uint8_t* encoded_block) override;
        bool BeforeDecode(uint8_t* block, int32_t length) override;
        void AfterDecode(uint8_t* plain_block) override;

    private:
        void Mask(uint8_t* block, int32_t length) const;

        std::vector<uint8_t> saved_;  // the last plain block; while decoding, the encoded block in hand
        std::vector<uint8_t> chain_;  // the last encoded block
    };

    explicit YBufferingStream(YStream* target) : target_(target) {}

    void SetBlockModification(std::unique_ptr<BlockModificationProcessor> processor);
    void Initialize(int32_t plain_size, int32_t encoded_size);

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    virtual void Terminate();  // writes the last block

protected:
    virtual void EncodeBlock(const uint8_t* plain, uint8_t* encoded) = 0;
    virtual void DecodeBlock(const uint8_t* encoded, uint8_t* plain) = 0;

private:
    void RequireInitialized() const;
    void StoreBlock(int32_t length);

    YStream* target_;
    std::unique_ptr<BlockModificationProcessor> processor_ = std::make_unique<BlockModificationProcessor>();
    std::vector<uint8_t> plain_;
    std::vector<uint8_t> encoded_;
    int32_t collected_ = 0;             // written bytes that wait in the plain block
    std::span<const uint8_t> waiting_;  // bytes of the last block read that were not delivered yet
};
