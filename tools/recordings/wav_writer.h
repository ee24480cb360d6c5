#pragma once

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
#include "base/streams/files/safe_file.h"

using Audio = std::vector<std::vector<float>>;  // a channel each

// The bytes of a WAV file of 32-bit floats.
inline void PutWav(const std::function<void(const void*, int32_t)>& put_bytes, const Audio& audio,
                   uint32_t sample_rate) {
    const auto channels = static_cast<uint16_t>(audio.size());
    const size_t length = audio.empty() ? 0 : audio[0].size();
    const auto data_size = static_cast<uint32_t>(length * channels * sizeof(float));

    const auto put = [&](auto value) { put_bytes(&value, sizeof value); };
    put_bytes("RIFF", 4);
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
    for (size_t i = 0; i < length; ++i) {
        for (const auto& channel : audio) put(channel[i]);
    }
}

// An old file stays until the new one is complete.
inline void WriteWav(const std::string& path, const Audio& audio, uint32_t sample_rate) {
    std::error_code ignored;
    if (std::filesystem::is_regular_file(path, ignored) || !exists(std::filesystem::symlink_status(path, ignored))) {
        const auto write = [&](YStream& file) {
            PutWav([&](const void* data, int32_t size) { file.Write(data, size); }, audio, sample_rate);
        };
        return YSaveFile(YFromSystemPath(path), write);
    }
    // No file may take the place of a device, or of a link whose file isn't there yet.
    std::ofstream device(path, std::ios::binary);
    PutWav([&](const void* data, int32_t size) { device.write(static_cast<const char*>(data), size); }, audio,
           sample_rate);
    if (!device.flush()) throw std::runtime_error(path + " can't be written: " + std::strerror(errno) + ".");
}
