#pragma once

#include <memory>

#include "base/streams/stream.h"

// Compresses what is written into its target, or decompresses what is read from it (zlib format, level 9).
// After the last Write call Finish: the end of the data is written there, not by the destructor. Inflating fetches its
// input in pieces, so the target may stand behind the end of the compressed data.
class YZLibStream : public YStream {
public:
    YZLibStream();
    YZLibStream(YStream* target, bool compress);
    ~YZLibStream() override;

    void Open(YStream* target, bool compress);
    virtual void Close();   // throws when a deflating stream was not finished
    virtual void Finish();  // ends the compressed data

    YStream* GetSubstream() override { return target_; }
    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;   // 0 from the end on; throws when the data is damaged or cut
    int64_t GetPosition() override { return position_; }  // in uncompressed bytes
    void Flush() override { target_->Flush(); }           // the deflater keeps what it holds
    bool IsEnd() override { return target_->IsEnd(); }

private:
    struct Coder;

    YStream* target_ = nullptr;
    std::unique_ptr<Coder> coder_;
    int64_t position_ = 0;
};
