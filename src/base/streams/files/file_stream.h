#pragma once

#include "base/platform/file.h"
#include "base/streams/stream.h"

// A file, usually open for one load or save. Documents are saved through YSaveFile (safe_file.h), which keeps the old
// file until the new one is complete.
class YStdFileStream : public YStream {
public:
    enum OpenFlags : int32_t {
        kRead = 1,
        kReadWrite = 2,
        kCreate = 6,      // an existing file is deleted first
        kCreateNew = 14,  // an existing file is a failure
    };

    YStdFileStream() = default;
    explicit YStdFileStream(const YString& name, int32_t flags = kRead) { Open(name, flags); }

    // An empty name opens the last one again. The suffix belongs to the file's name, but failures don't show it.
    void Open(const YString& name, int32_t flags = kRead, const YString& suffix = {});
    // Throws "Error writing to file ..." when written bytes could not be stored. The destructor closes as well, but
    // can't tell: call this after writing.
    virtual void Close();
    void Sync();  // what was written survives a loss of power
    void TakeOverAccess(const std::string& path) { File().TakeOverAccess(path); }
    const YString& Name() const { return name_; }

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    void Seek(int64_t offset, int32_t origin = kFromStart) override;
    int64_t GetPosition() override { return File().Position(); }
    void Flush() override;
    bool IsEnd() override { return GetPosition() >= size_at_open_; }  // writing does not move this end
    void Truncate() override { File().Truncate(); }
    int64_t GetSize() override;
    bool IsOpen() override { return file_ != nullptr; }

protected:
    explicit YStdFileStream(std::unique_ptr<YSystemFile> file) : file_(std::move(file)) {}

private:
    YSystemFile& File();  // throws when none is open
    [[noreturn]] void ThrowWithName(const YString& message, YErrorCategory category) const;
    [[noreturn]] void ThrowDiskFull() const;

    YString name_;
    std::unique_ptr<YSystemFile> file_;
    int64_t size_at_open_ = 0;
};

// The process's standard input and output. They belong to the host: closing the stream leaves them open.
class YConsoleStream : public YStdFileStream {
public:
    YConsoleStream() : YStdFileStream(YSystemFile::Console()) {}
};
