/*
 * Writes a header of 44 bytes and then the samples, in a single pass, since all sizes are known
 * beforehand. Numbers go out as they lie in memory, which suits the format on little-endian
 * machines only.
 */
#pragma once

#include <cstdint>
#include <fstream>
#include <stdexcept>
#include <string>

#include "host/host.h"

// Stores audio as a WAV file of 32-bit floats.
inline void WriteWav(const std::string& path, const Audio& audio, uint32_t sample_rate) {
    const auto channels = static_cast<uint16_t>(audio.size());
    const size_t length = audio.empty() ? 0 : audio[0].size();
    const auto data_size = static_cast<uint32_t>(length * channels * sizeof(float));

    std::ofstream file(path, std::ios::binary);
    const auto put = [&](auto value) { file.write(reinterpret_cast<const char*>(&value), sizeof value); };
    file << "RIFF";
    // The size leaves out the 8 bytes up to and including itself: 44 - 8 = 36.
    put(uint32_t{36} + data_size);
    file << "WAVEfmt ";
    put(uint32_t{16});
    // The format tag for floating-point samples.
    put(uint16_t{3});
    put(channels);
    put(sample_rate);
    put(static_cast<uint32_t>(sample_rate * channels * sizeof(float)));
    put(static_cast<uint16_t>(channels * sizeof(float)));
    put(uint16_t{32});
    file << "data";
    put(data_size);
    // Interleaved: one sample of each channel in turn. No channel may be shorter than the first.
    for (size_t i = 0; i < length; ++i) {
        for (const auto& channel : audio) put(channel[i]);
    }
    // A file that could not be opened is noticed here too, as the stream stays failed.
    if (!file.flush()) throw std::runtime_error("could not write " + path);
}
