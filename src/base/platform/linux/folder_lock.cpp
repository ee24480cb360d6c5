#include "base/platform/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

// The folder itself is locked: its documents are replaced by new files, and a file for the lock would stay behind.
YSystemFolderLock::YSystemFolderLock(const std::string& folder)
    : descriptor_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    constexpr int kPatience = 2000;  // ms
    for (int waited = 0; flock(descriptor_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++waited) {
        if (waited == kPatience) {
            timed_out_ = true;
            return;
        }
        usleep(1000);
    }
}

YSystemFolderLock::~YSystemFolderLock() {
    if (descriptor_ < 0) return;
    flock(descriptor_, LOCK_UN);  // closing isn't enough when the host has forked meanwhile
    close(descriptor_);
}
