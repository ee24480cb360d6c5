#pragma once

#include <cerrno>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <stdexcept>
#include <string>
#include <vector>

using Audio = std::vector<std::vector<float>>;  // a channel each

// Stores audio as a WAV file of 32-bit floats.
inline void WriteWav(const std::string& path, const Audio& audio, uint32_t sample_rate) {
    const auto channels = static_cast<uint16_t>(audio.size());
    const size_t length = audio.empty() ? 0 : audio[0].size();
    const auto data_size = static_cast<uint32_t>(length * channels * sizeof(float));

    std::ofstream file(path, std::ios::binary);
    const auto put = [&](auto value) { file.write(reinterpret_cast<const char*>(&value), sizeof value); };
    file << "RIFF";
    put(uint32_t{50} + data_size);
    file << "WAVEfmt ";
    put(uint32_t{18});
    put(uint16_t{3});
    put(channels);
    put(sample_rate);
    put(static_cast<uint32_t>(sample_rate * channels * sizeof(float)));
    put(static_cast<uint16_t>(channels * sizeof(float)));
    put(uint16_t{32});
    put(uint16_t{0});  // formats other than integers have an extension, and the length in frames
    file << "fact";
    put(uint32_t{4});
    put(static_cast<uint32_t>(length));
    file << "data";
    put(data_size);
    for (size_t i = 0; i < length; ++i) {
        for (const auto& channel : audio) put(channel[i]);
    }
    if (!file.flush()) throw std::runtime_error(path + " can't be written: " + std::strerror(errno) + ".");
}
