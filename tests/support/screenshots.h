#pragma once

#include <cstdlib>
#include <filesystem>
#include <optional>

// Where tests leave pictures of what they show: the folder that SCREENSHOTS names, made if need be. Without it nobody
// wants any.
inline std::optional<std::filesystem::path> ScreenshotFolder() {
    const char* folder = std::getenv("SCREENSHOTS");
    if (!folder) return {};
    std::filesystem::create_directories(folder);
    return folder;
}
