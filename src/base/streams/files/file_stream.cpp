#include "base/streams/files/file_stream.h"

#include "base/core/system_path.h"
#include "base/core/text/format.h"

namespace {

constexpr int32_t kMayCreate = YStdFileStream::kCreate & ~YStdFileStream::kReadWrite;

YSystemFile::Mode ModeOf(int32_t flags) {
    if ((flags & YStdFileStream::kReadWrite) == 0) return YSystemFile::Mode::Read;
    if (flags == YStdFileStream::kCreateNew) return YSystemFile::Mode::CreateNew;
    return (flags & kMayCreate) != 0 ? YSystemFile::Mode::Create : YSystemFile::Mode::Update;
}

}  // namespace

void YStdFileStream::ThrowWithName(const YString& message, YErrorCategory category) const {
    throw YException(YFormat(YTranslate(message), name_), category);
}

void YStdFileStream::ThrowDiskFull() const {
    ThrowWithName("Error writing to file \"{0}\". Probably disk full.", YErrorCategory::StreamData);
}

YSystemFile& YStdFileStream::File() {
    if (!file_) throw YException(YTranslate("File stream is not initialized."), YErrorCategory::StreamNotReady);
    return *file_;
}

void YStdFileStream::Open(const YString& name, int32_t flags, const YString& suffix) {
    Close();
    if (!name.IsEmpty()) name_ = name;

    if (!name_.IsEmpty() && (flags & (kRead | kReadWrite)) != 0) {
        file_ = YSystemFile::Open(YToSystemPath(name_ + suffix), ModeOf(flags));
    }
    if (!file_ && (flags & kMayCreate) != 0) {
        ThrowWithName("File \"{0}\" could not be created. Make sure there is no write-protected file already existing.",
                      YErrorCategory::StreamOpen);
    }
    if (!file_) ThrowWithName("File \"{0}\" could not be open. Make sure it exists.", YErrorCategory::StreamOpen);
    size_at_open_ = GetSize();
}

void YStdFileStream::Close() {
    if (const auto file = std::move(file_); file && !file->Close()) ThrowDiskFull();
}

void YStdFileStream::Write(const void* data, int32_t count) {
    YSystemFile& file = File();
    if (count > 0 && !file.Write(data, count)) ThrowDiskFull();
}

int32_t YStdFileStream::Read(void* buffer, int32_t count) {
    YSystemFile& file = File();
    if (count <= 0) return 0;
    const auto read = static_cast<int32_t>(file.Read(buffer, count));
    if (read < count && file.HasReadError()) {
        ThrowWithName("Error reading from file \"{0}\".", YErrorCategory::StreamData);
    }
    return read;
}

void YStdFileStream::Seek(int64_t offset, int32_t origin) {
    if (!File().Seek(offset, origin)) {
        throw YException(YTranslate("Could not perform file seek."), YErrorCategory::StreamData);
    }
}

void YStdFileStream::Flush() {
    if (!File().Flush()) ThrowDiskFull();
}

void YStdFileStream::Sync() {
    if (!File().Sync()) ThrowDiskFull();
}

int64_t YStdFileStream::GetSize() {
    const int64_t position = GetPosition();
    Seek(0, kFromEnd);
    const int64_t size = GetPosition();
    Seek(position);
    return size;
}
