#include "base/platform/file.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>
#include <utility>

#include "base/platform/error.h"

namespace {

bool DeleteEntry(int folder, const char* name, const std::function<bool()>& is_stopped) {
    if (is_stopped()) return YSystemError::Keep(std::make_error_code(std::errc::operation_canceled));
    if (unlinkat(folder, name, 0) == 0 || errno == ENOENT) return true;
    if (errno != EISDIR) return YSystemError::Keep(false);
    const int inner = openat(folder, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    DIR* const entries = inner < 0 ? nullptr : fdopendir(inner);
    if (!YSystemError::Keep(entries != nullptr)) {
        close(inner);
        return false;
    }
    bool is_empty = true;
    while (const dirent* entry = is_empty ? readdir(entries) : nullptr) {
        const std::string_view found = entry->d_name;
        is_empty = found == "." || found == ".." || DeleteEntry(inner, entry->d_name, is_stopped);
    }
    closedir(entries);
    return is_empty && YSystemError::Keep(unlinkat(folder, name, AT_REMOVEDIR) == 0);
}

}  // namespace

std::unique_ptr<YSystemFile> YSystemFile::Open(const std::string& path, Mode mode) {
    struct stat status;
    // Only a plain file is replaced; devices and links are written through.
    if (mode == Mode::Create && lstat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode)) unlink(path.c_str());

    // "e": programs that the host starts do not inherit the file
    static constexpr const char* kModes[] = {"rbe", "r+be", "w+be", "w+bxe"};
    std::FILE* file = std::fopen(path.c_str(), kModes[static_cast<int>(mode)]);
    if (!YSystemError::Keep(file != nullptr)) return nullptr;
    if (fstat(fileno(file), &status) == 0 && S_ISDIR(status.st_mode)) {  // it can be opened, but not read
        std::fclose(file);
        YSystemError::Keep(std::make_error_code(std::errc::is_a_directory));
        return nullptr;
    }
    return std::unique_ptr<YSystemFile>(new YSystemFile(file, file));
}

std::unique_ptr<YSystemFile> YSystemFile::Console() {
    return std::unique_ptr<YSystemFile>(new YSystemFile(stdin, stdout));
}

// The C library wants a seek between reading and writing.
void YSystemFile::Begin(Operation operation) {
    if (last_ != operation && last_ != Operation::None && reader_ == writer_) fseeko(writer_, 0, SEEK_CUR);
    last_ = operation;
}

size_t YSystemFile::Read(void* buffer, size_t size) {
    Begin(Operation::Read);
    return std::fread(buffer, 1, size, reader_);
}

bool YSystemFile::Write(const void* data, size_t size) {
    Begin(Operation::Write);
    return YSystemError::Keep(std::fwrite(data, 1, size, writer_) == size);
}

bool YSystemFile::Flush() { return YSystemError::Keep(std::fflush(writer_) == 0); }

bool YSystemFile::Sync() {
    return Flush() && YSystemError::Keep(fdatasync(fileno(writer_)) == 0 || errno == EINVAL);  // not every file can
}

bool YSystemFile::Seek(int64_t offset, int origin) {
    static constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return origin >= 0 && origin <= 2 && YSystemError::Keep(fseeko(reader_, offset, kOrigins[origin]) == 0);
}

int64_t YSystemFile::Position() { return ftello(reader_); }

bool YSystemFile::Truncate() { return Flush() && YSystemError::Keep(ftruncate(fileno(writer_), Position()) == 0); }

void YSystemFile::TakeOverAccess(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return;
    const int file = fileno(writer_);
    mode_t rights = status.st_mode & ACCESSPERMS;
    // Only root can give it to its owner. Who may not give it to the group gives that group's rights to no other: ours
    // can do what all others can.
    const bool has_group = fchown(file, status.st_uid, status.st_gid) == 0 || fchown(file, -1, status.st_gid) == 0;
    if (!has_group) rights = (rights & ~S_IRWXG) | (rights & S_IRWXO) << 3;
    fchmod(file, rights);
}

bool YSystemFile::Close() {
    std::FILE* file = std::exchange(reader_, nullptr);
    if (!file) return true;
    return file == writer_ ? YSystemError::Keep(std::fclose(file) == 0) : Flush();
}

bool YDeleteSystemTree(const std::string& path, const std::function<bool()>& is_stopped) {
    return DeleteEntry(AT_FDCWD, path.c_str(), is_stopped);
}

void YSyncSystemFolder(const std::string& path) {
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}

YSystemFileStamp YGetSystemFileStamp(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    return {status.st_ino, status.st_size, status.st_ctim.tv_sec * 1'000'000'000 + status.st_ctim.tv_nsec};
}
