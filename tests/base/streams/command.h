#pragma once

#include <array>
#include <cstdio>
#include <string>

// What another program prints, its complaints included.
inline std::string OutputOf(const std::string& command) {
    std::string output;
    if (std::FILE* pipe = popen((command + " 2>&1").c_str(), "r")) {
        std::array<char, 4096> block;
        while (const size_t count = std::fread(block.data(), 1, block.size(), pipe)) output.append(block.data(), count);
        pclose(pipe);
    }
    return output;
}
