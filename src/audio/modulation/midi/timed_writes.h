#pragma once

#include <cstdint>
#include <vector>

class YAudioPlugin;

// Hosts hand over all MIDI of a block before its audio. What the messages do to parameters waits here for the piece of
// the block that they belong to, so that it sounds the same in blocks of any size.
//
// The audio thread's, under the processing lock. Nothing allocates after construction.
class YTimedWrites {
public:
    explicit YTimedWrites(YAudioPlugin& plugin);

    void Write(int32_t offset, int32_t parameter, double value);  // at this sample of the host's next block
    double Read(int32_t parameter) const;                         // as it will be when all is written

    void Clear() { waiting_.clear(); }
    void BeginBlock(int32_t samples);  // at the processing rate, as the pieces are
    bool IsWaiting() const { return !waiting_.empty(); }
    void Advance(int32_t samples);  // before each piece

private:
    struct Entry {
        int64_t offset;  // at the processing rate
        int32_t parameter;
        double value;
    };

    const Entry* FindLast(int32_t parameter) const;
    void WriteBefore(int64_t offset);

    YAudioPlugin& plugin_;
    std::vector<Entry> waiting_;     // sorted by offset
    int32_t done_ = 0, length_ = 0;  // of the block
};
