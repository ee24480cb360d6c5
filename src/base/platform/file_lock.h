#pragma once

#include <memory>
#include <string>

// A file that tells all processes that one of them is at work, and goes with its holder. One that a crash has left
// behind blocks nobody.
class YSystemFileLock {
public:
    static std::unique_ptr<YSystemFileLock> Try(const std::string& path);  // null when it is held or can't be made
    ~YSystemFileLock();
    YSystemFileLock(const YSystemFileLock&) = delete;
    YSystemFileLock& operator=(const YSystemFileLock&) = delete;

private:
    YSystemFileLock(std::string path, int descriptor) : path_(std::move(path)), descriptor_(descriptor) {}

    std::string path_;
    int descriptor_;
};
