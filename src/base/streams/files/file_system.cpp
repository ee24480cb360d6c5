#include "base/streams/files/file_system.h"

#include <filesystem>

#include "base/core/error.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/platform/error.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/safe_file.h"

namespace fs = std::filesystem;

namespace {

template <typename... Paths>
void Check(std::error_code error, const YString& message, const Paths&... paths) {
    if (!YSystemError::Keep(error)) YThrowSystemError(YFormat(YTranslate(message), paths...));
}

std::error_code Remove(const fs::path& path, bool is_directory) {
    std::error_code error;
    const bool found = fs::is_directory(fs::symlink_status(path, error));
    if (error) return error;
    if (found != is_directory) return make_error_code(found ? std::errc::is_a_directory : std::errc::not_a_directory);
    fs::remove(path, error);
    return error;
}

}  // namespace

YString YFile::GetSystemPath(SystemFolder folder) {
    const YString path = YFromSystemPath(YFindSystemFolder(folder, "Korvane"));
    if (path.IsEmpty()) Check(make_error_code(std::errc::no_such_file_or_directory), "Could not retrieve system path.");
    // the one for temporary files may be the private one, too
    if (folder == SystemFolder::Temp || folder == SystemFolder::PrivateTemp) CreatePath(path);
    return path;
}

bool YFile::Exists(const YString& path) {
    std::error_code ignored;
    return path.IsEmpty() || fs::status(YToSystemPath(path), ignored).type() != fs::file_type::not_found;
}

bool YFile::IsDirectory(const YString& path) {
    std::error_code ignored;
    return path.IsEmpty() || (path.Length() == 2 && path[1] == u':') || fs::is_directory(YToSystemPath(path), ignored);
}

bool YFile::IsRegularFile(const YString& path) {
    std::error_code ignored;
    return fs::is_regular_file(YToSystemPath(path), ignored);
}

bool YFile::IsDirectoryAccessible(const YString& path) {
    std::error_code error;
    fs::directory_iterator(YToSystemPath(path), error);
    return !error;
}

void YFile::CreateDirectory(const YString& path) {
    std::error_code error;
    if (!IsDirectory(path)) fs::create_directory(YToSystemPath(path), error);
    Check(error, "Could not create path \"{0}\".", path);
}

void YFile::CreatePath(const YString& path) {
    if (IsDirectory(path)) return;
    for (int32_t i = 0; i < path.Length(); ++i) {
        if (path[i] == u'/') CreateDirectory(path.Mid(0, i));
    }
    CreateDirectory(path);
}

void YFile::RemoveDirectory(const YString& path) {
    Check(Remove(YToSystemPath(path), true), "Could not remove directory \"{0}\".", path);
}

void YFile::Delete(const YString& path) {
    Check(Remove(YToSystemPath(path), false), "Could not delete file \"{0}\".", path);
}

void YFile::Rename(const YString& from, const YString& to) {
    const fs::path target = YToSystemPath(to);
    std::error_code error;
    if (fs::exists(fs::symlink_status(target, error))) {
        error = make_error_code(std::errc::file_exists);
    } else {
        fs::rename(YToSystemPath(from), target, error);
    }
    if (error == std::errc::cross_device_link && !IsDirectory(from)) {
        CopyFile(from, to);
        Delete(from);
        return;
    }
    Check(error, "Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void YFile::CopyFile(const YString& from, const YString& to) {
    YStdFileStream source(from);
    YSaveFile(to, [&source](YStream& target) { source.CopyTo(target); });
}
