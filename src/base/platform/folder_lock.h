#pragma once

#include <string>

// Lets one process at a time, and one thread of it, change the documents of a folder. A holder that doesn't finish must
// not hang the others: they give up after two seconds. Where a file system has no locks, the work goes on without.
class YSystemFolderLock {
public:
    explicit YSystemFolderLock(const std::string& folder);
    ~YSystemFolderLock();
    YSystemFolderLock(const YSystemFolderLock&) = delete;
    YSystemFolderLock& operator=(const YSystemFolderLock&) = delete;

    bool TimedOut() const { return timed_out_; }

private:
    int descriptor_;
    bool timed_out_ = false;
};
