/*
 * Gives tests a file that lives as long as its object, and the text that a shell command prints.
 */
#pragma once

#include <unistd.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

// A file that is gone with the test.
struct TemporaryFile {
    explicit TemporaryFile(std::string_view contents = {}) {
        static int count = 0;
        // The process id keeps test programs that run at once apart, the count the files within
        // one of them.
        const std::string name = "veltrim-test-" + std::to_string(getpid()) + "-" + std::to_string(++count);
        path = std::filesystem::temp_directory_path() / name;
        // The unnamed stream closes at the end of this statement, so the contents are in the file
        // when the constructor returns.
        std::ofstream(path, std::ios::binary) << contents;
    }
    ~TemporaryFile() { std::filesystem::remove(path); }
    std::string Contents() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::filesystem::path path;
};

// What another program prints, its complaints included.
inline std::string OutputOf(const std::string& command) {
    std::string output;
    if (std::FILE* pipe = popen((command + " 2>&1").c_str(), "r")) {
        std::array<char, 4096> block;
        while (const size_t count = std::fread(block.data(), 1, block.size(), pipe)) output.append(block.data(), count);
        pclose(pipe);
    }
    // Empty also when the command couldn't be started; its exit status isn't reported.
    return output;
}
