#pragma once

#include <string>

// Lets one process at a time, and one thread of it, change the documents of a folder. A holder that doesn't finish must
// hang: after two seconds the work goes on without the lock, as it does where a file system has none.
class YSystemFolderLock {
public:
    explicit YSystemFolderLock(const std::string& folder);
    ~YSystemFolderLock();
    YSystemFolderLock(const YSystemFolderLock&) = delete;
    YSystemFolderLock& operator=(const YSystemFolderLock&) = delete;

private:
    int descriptor_;
};
