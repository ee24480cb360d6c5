#pragma once

#include "base/streams/stream.h"

// Bytes as hexadecimal text in the target, two upper-case digits a byte: binary values inside documents. Positions and
// sizes are in bytes, but Seek passes its offset to the target as it is, in digits.
class YHexaStream : public YStream {
public:
    explicit YHexaStream(YStream* target) : target_(target) {}

    YStream* GetSubstream() override { return target_; }
    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;  // either case of digits; drops an odd last one
    void Seek(int64_t offset, int32_t origin = kFromStart) override { target_->Seek(offset, origin); }
    int64_t GetPosition() override { return target_->GetPosition() / 2; }
    void Flush() override { target_->Flush(); }
    bool IsEnd() override { return target_->IsEnd(); }
    int64_t GetSize() override { return target_->GetSize() / 2; }
    bool IsOpen() override { return target_ != nullptr; }

private:
    YStream* target_;
};
