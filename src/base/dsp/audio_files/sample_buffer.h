#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "base/core/text/string.h"

class YStream;

// A piece of audio in memory, usually a loaded file: up to 8 channels of samples with full scale at 1.
//
//     YAudioSampleBuffer audio;
//     audio.LoadAudioFile(path);
//     audio.Resample(processing_rate);
class YAudioSampleBuffer {
public:
    static constexpr int32_t kMaxChannels = 8;
    // Of all channels together: 2.8 GB, which is an hour of stereo at 96 kHz or two at 48 kHz.
    static constexpr int64_t kMaxSamples = 700'000'000;

    int32_t Channels() const { return static_cast<int32_t>(channels_.size()); }
    int32_t Length() const { return static_cast<int32_t>(channels_[0].size()) - 2; }  // samples of a channel
    float* Channel(int32_t index) { return channels_[index].data() + 1; }
    const float* Channel(int32_t index) const { return channels_[index].data() + 1; }

    // These throw "The audio file is too long." beyond kMaxSamples.
    void Allocate(int32_t channels, int64_t length);  // silence; no more than kMaxChannels
    void SetLength(int64_t length);                   // keeps the samples that fit; growing by small steps is cheap
    void Resample(double new_rate);
    static void RequireRoom(int32_t channels, int64_t length);
    void Clear() { Allocate(Channels(), 0); }

    // Chooses the format by the file's extension; a file with an unknown one may have any format. Throws when none
    // fits, when the file is damaged and when it is empty. The buffer's contents are undefined then.
    void LoadAudioFile(const YString& path);

    // The formats, from the stream's current position.
    void LoadWave(YStream& stream);  // integer and floating point
    void LoadAIFF(YStream& stream);
    void LoadYAF(YStream& stream);  // the system's own samples
    void LoadFLAC(YStream& stream);
    void LoadMPEG(YStream& stream);  // layers I to III, bare or inside a WAVE file or an MPEG program stream

    // Renders from `position` on, in steps of `step` samples. What lies outside of this buffer is silence. A stereo
    // destination can be panned (-1 to 1): the side that gets quieter is folded into the other one.
    void RenderResampled(YAudioSampleBuffer& destination, int32_t count, double position, double step, float gain = 1,
                         float pan = 0) const;

    double sample_rate = 44100;

    // About the file that the samples came from
    int32_t source_channels = 1;  // of which the first kMaxChannels are here
    int32_t bits_per_sample = 16;
    bool source_is_float = true;
    float scale = 0;  // full scale of a file of the system's own; 0 for others

private:
    // With a zero before the first and behind the last sample, which interpolation reads.
    std::vector<std::vector<float>> channels_{std::vector<float>(2)};
};
