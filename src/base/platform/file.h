#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>
#include <memory>
#include <string>

// A buffered file of the system. Paths are the system's own bytes (base/core/system_path.h makes them). Reads and
// writes share one position and may alternate. One thread at a time.
class YSystemFile {
public:
    enum class Mode {
        Read,
        Update,     // read and write what is there
        Create,     // a new file in place of an existing one
        CreateNew,  // fails when the name is taken
    };

    static std::unique_ptr<YSystemFile> Open(const std::string& path, Mode mode);  // null when it failed
    static std::unique_ptr<YSystemFile> Console();  // standard input and output, which stay open
    ~YSystemFile() { Close(); }
    YSystemFile(const YSystemFile&) = delete;
    YSystemFile& operator=(const YSystemFile&) = delete;

    // False, or fewer bytes than asked, when the system refused.
    size_t Read(void* buffer, size_t size);
    bool HasReadError() const { return std::ferror(reader_) != 0; }  // else a short read met the end
    bool Write(const void* data, size_t size);
    bool Flush();
    bool Sync();                            // flushes, and waits until the disk has it
    bool Seek(int64_t offset, int origin);  // 0 from the start, 1 from the position, 2 from the end
    int64_t Position();
    bool Truncate();  // at the position
    // Gives this file the owner, the group and the rights of the one at that path, if there is any, as far as we may.
    void TakeOverAccess(const std::string& path);
    bool Close();  // bytes that wait are written here, so this can be the first to find the disk full

private:
    enum class Operation { None, Read, Write };

    YSystemFile(std::FILE* reader, std::FILE* writer) : reader_(reader), writer_(writer) {}
    void Begin(Operation operation);

    std::FILE* reader_;
    std::FILE* writer_;  // the same one, but for the console
    Operation last_ = Operation::None;
};

// A file, a link, or a folder with all that is in it; true when nothing is left. It follows no link, not even one that
// has just taken a folder's place, and goes no further once it is told to stop.
bool YDeleteSystemTree(const std::string& path, const std::function<bool()>& is_stopped);

// Waits until the disk has the folder's names as they are now, where the file system can do that.
void YSyncSystemFolder(const std::string& path);

// Differs when the file was replaced or written to. All 0 where there is none.
struct YSystemFileStamp {
    uint64_t identity = 0;
    int64_t size = 0;
    int64_t changed = 0;  // ns

    bool operator==(const YSystemFileStamp&) const = default;
};
YSystemFileStamp YGetSystemFileStamp(const std::string& path);
