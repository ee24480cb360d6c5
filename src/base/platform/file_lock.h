#pragma once

#include <memory>
#include <string>

// A lock between processes in the form of a file, which is there while one of them holds the lock. A file that a crash
// has left behind blocks nobody.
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
