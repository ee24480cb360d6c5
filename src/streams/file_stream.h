#pragma once

#include <memory>

#include "streams/stream.h"

class YSystemFile;

// A file, usually open for one load or save. Documents are saved through YSaveFile (safe_file.h), which keeps the old
// file until the new one is complete.
class YStdFileStream : public YStream {
public:
    enum OpenFlags : int32_t {
        kRead = 1,
        kReadWrite = 2,
        kCreate = 6,  // an existing file is deleted first
    };

    YStdFileStream() = default;
    explicit YStdFileStream(const YString& name, int32_t flags = kRead) { Open(name, flags); }
    ~YStdFileStream() override;  // closes; a failure to write the last bytes stays unseen, so call Close after writing

    void Open(const YString& name, int32_t flags = kRead);  // an empty name opens the last one again
    virtual void Close();  // throws "Error writing to file ..." when written bytes could not be stored
    const YString& Name() const { return name_; }

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    void Seek(int64_t offset, int32_t origin = kFromStart) override;
    int64_t GetPosition() override;
    void Flush() override;
    bool IsEnd() override;  // compares with the size that the file had when it was opened
    void Truncate() override;
    int64_t GetSize() override;
    bool IsOpen() override { return reader_ || writer_; }

protected:
    YStdFileStream(std::shared_ptr<YSystemFile> reader, std::shared_ptr<YSystemFile> writer);
    void RequireOpen();

private:
    YString name_;
    std::shared_ptr<YSystemFile> reader_;
    std::shared_ptr<YSystemFile> writer_;  // the same file, but for the console
    int64_t sizeAtOpen_ = 0;
};
