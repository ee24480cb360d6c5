#include "base/platform/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

// The folder itself is locked: its documents are replaced by new files, and a file for the lock would stay behind.
YSystemFolderLock::YSystemFolderLock(const std::string& folder)
    : descriptor_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    for (int tries = 0; !timed_out_ && flock(descriptor_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;) {
        usleep(1000);
        timed_out_ = ++tries == 2000;
    }
}

YSystemFolderLock::~YSystemFolderLock() {
    if (descriptor_ < 0) return;
    flock(descriptor_, LOCK_UN);  // closing isn't enough when the host has forked meanwhile
    close(descriptor_);
}
