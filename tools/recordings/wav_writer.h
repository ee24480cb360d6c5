/*
 * Turns an audio buffer into WAV bytes and puts them into a file. The byte layout knows nothing of
 * its destination: it hands pieces to a callback, which either feeds a replacing save that stops
 * on a held signal, or a plain stream for devices. Separate channel vectors are first copied into
 * a buffer and then take the same path.
 */
#pragma once

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/core/system_path.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/files/safe_file.h"
#include "recordings/held_interrupts.h"

using Audio = std::vector<std::vector<float>>;  // a channel each

// The bytes of a WAV file of 32-bit floats.
inline void PutWav(const std::function<void(const void*, int32_t)>& put_bytes, const YAudioSampleBuffer& audio) {
    const auto channels = static_cast<uint16_t>(audio.Channels());
    const auto sample_rate = static_cast<uint32_t>(audio.sample_rate);
    const auto length = static_cast<size_t>(audio.Length());
    const auto data_size = static_cast<uint32_t>(length * channels * sizeof(float));
    static_assert(YAudioSampleBuffer::kMaxSamples * sizeof(float) < UINT32_MAX - 50);  // a buffer always fits

    // The argument's type decides how many bytes go out, hence the casts: a product with sizeof
    // would otherwise be written as a size_t. Bytes go out in memory order, which matches WAV on a
    // little-endian machine.
    const auto put = [&](auto value) { put_bytes(&value, sizeof value); };
    put_bytes("RIFF", 4);
    // The 50 bytes are WAVE (4), the format chunk (8 + 18), the fact chunk (8 + 4) and the data
    // header (8). With 1000 stereo frames the data takes 8000 bytes, so this is 8050.
    put(uint32_t{50} + data_size);
    put_bytes("WAVEfmt ", 8);
    put(uint32_t{18});
    put(uint16_t{3});
    put(channels);
    put(sample_rate);
    put(static_cast<uint32_t>(sample_rate * channels * sizeof(float)));
    put(static_cast<uint16_t>(channels * sizeof(float)));
    put(uint16_t{32});
    put(uint16_t{0});  // formats other than integers have an extension, and the length in frames
    put_bytes("fact", 4);
    put(uint32_t{4});
    put(static_cast<uint32_t>(length));
    put_bytes("data", 4);
    put(data_size);
    constexpr int32_t kBlock = 16384;
    std::vector<float> frames;
    for (int32_t start = 0; start < audio.Length(); start += kBlock) {
        const int32_t end = std::min(start + kBlock, audio.Length());
        frames.clear();
        for (int32_t i = start; i < end; ++i) {
            for (int32_t c = 0; c < channels; ++c) frames.push_back(audio.Channel(c)[i]);
        }
        put_bytes(frames.data(), static_cast<int32_t>(frames.size() * sizeof(float)));
    }
}

// An old file stays until the new one is complete, also when the program is interrupted.
inline void WriteWav(const std::string& path, const YAudioSampleBuffer& audio) {
    std::error_code ignored;
    // A link to a regular file passes the first test, which follows links. The second doesn't
    // follow them, so a link without a target counts as existing and goes to the stream below.
    if (std::filesystem::is_regular_file(path, ignored) || !exists(std::filesystem::symlink_status(path, ignored))) {
        // Outlives the save: after a throw the signal is let through only once YSaveFile has been
        // left.
        const HeldInterrupts interrupts;
        const auto write = [&](YStream& file) {
            const auto put_bytes = [&](const void* data, int32_t size) {
                interrupts.ThrowIfAny();
                file.Write(data, size);
            };
            PutWav(put_bytes, audio);
        };
        return YSaveFile(YFromSystemPath(path), write, [&] { interrupts.ThrowIfAny(); });
    }
    // No file may take the place of a device, or of a link whose file isn't there yet.
    std::ofstream device(path, std::ios::binary);
    PutWav([&](const void* data, int32_t size) { device.write(static_cast<const char*>(data), size); }, audio);
    // A failed open or write leaves the stream in a failed state, so this one check covers them
    // too.
    if (!device.flush()) throw std::runtime_error(path + " can't be written: " + std::strerror(errno) + ".");
}

// Needs at least one channel, and none longer than the first, which sets the length of the buffer.
inline void WriteWav(const std::string& path, const Audio& audio, uint32_t sample_rate) {
    YAudioSampleBuffer buffer;
    buffer.Allocate(static_cast<int32_t>(audio.size()), static_cast<int64_t>(audio[0].size()));
    for (int32_t c = 0; c < buffer.Channels(); ++c) std::ranges::copy(audio[c], buffer.Channel(c));
    buffer.sample_rate = sample_rate;
    WriteWav(path, buffer);
}
