#include "base/platform/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

std::unique_ptr<YSystemFileLock> YSystemFileLock::Try(const std::string& path) {
    const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
    if (descriptor < 0) return nullptr;

    // The last holder may have removed the file between the opening and the locking.
    struct stat status;
    if (flock(descriptor, LOCK_EX | LOCK_NB) == 0 && fstat(descriptor, &status) == 0 && status.st_nlink > 0) {
        return std::unique_ptr<YSystemFileLock>(new YSystemFileLock(path, descriptor));
    }
    close(descriptor);
    return nullptr;
}

YSystemFileLock::~YSystemFileLock() {
    unlink(path_.c_str());
    close(descriptor_);
}
