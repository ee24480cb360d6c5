#pragma once

#include <cstdint>

#include "base/streams/stream.h"

// The MPEG audio in a file, without what is wrapped round it: the bytes of the "data" chunk of a WAVE file, those
// behind an "INFO" block, the audio packets of an MPEG program stream, or the whole file. Tags stay in.
class YMPEGInput {
public:
    explicit YMPEGInput(YStream& stream);  // throws when the wrapping is damaged

    int32_t Read(void* buffer, int32_t count);

private:
    void FindWaveData();
    bool FindAudioPacket();  // false: there is none any more
    int32_t SkipPacketHeader();

    YStream& stream_;
    int64_t left_ = 0;  // bytes of audio that follow at the stream's position
    bool is_program_stream_ = false;
    uint8_t packets_ = 0;  // identifier of the first audio packet; those of other audio streams are left out
};
