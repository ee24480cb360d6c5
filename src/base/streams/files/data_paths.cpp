#include "base/streams/files/data_paths.h"

#include "base/core/boundary.h"
#include "base/streams/built_in_resources.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/safe_file.h"

namespace {

YString GetDataPath(YFile::SystemFolder root, const YString& product) {
    return YFile::GetAbsolutePath(YFile::CombinePath(YFile::GetSystemPath(root), product));
}

void InstallDefault(const YString& name, const YString& product, const YString& path) {
    const YString common = YFile::CombinePath(YGetCommonDataPath(product), name);
    if (YFile::Exists(common)) {
        YFile::Copy(common, path);
    } else if (const auto built_in = YOpenDataFile(common, name)) {
        YSaveFile(path, [&](YStream& file) { built_in->CopyTo(file); });
    }
}

}  // namespace

YString YLocateUserDataPath(const YString& product) { return GetDataPath(YFile::SystemFolder::UserData, product); }

YString YGetUserDataPath(const YString& product) {
    const YString path = YLocateUserDataPath(product);
    YGuardBoundary([&path] { YFile::CreatePath(path); });
    return path;
}

YString YGetCommonDataPath(const YString& product) { return GetDataPath(YFile::SystemFolder::CommonData, product); }

YString YGetUserDataFile(const YString& name, const YString& product) {
    const YString path = YFile::CombinePath(YGetUserDataPath(product), name);
    if (!YFile::Exists(path)) YGuardBoundary([&] { InstallDefault(name, product, path); });
    return path;
}

std::unique_ptr<YStream> YOpenDataFile(const YString& path, const YString& built_in_name) {
    if (YFile::Exists(path)) return std::make_unique<YStdFileStream>(path);
    if (!YBuiltInFiles().HasResource(built_in_name)) return nullptr;
    return std::make_unique<YMemoryStream>(YBuiltInFiles().GetResource(built_in_name).OpenStream());
}

std::unique_ptr<YStream> YOpenUserDataFile(const YString& name, const YString& product) {
    const YString own = YFile::CombinePath(YLocateUserDataPath(product), name);
    return YOpenDataFile(YFile::Exists(own) ? own : YFile::CombinePath(YGetCommonDataPath(product), name), name);
}
