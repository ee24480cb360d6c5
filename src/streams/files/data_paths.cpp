/*
 * Joins the system's data folders with a product's name and creates what is missing; a file that
 * the user lacks is first copied from the folder for all users.
 */
#include "streams/files/data_paths.h"

#include "core/boundary.h"
#include "streams/files/file_list.h"
#include "streams/files/file_system.h"

namespace {

YString GetDataPath(YFile::SystemFolder root, const YString& product) {
    const YString path = YFile::GetAbsolutePath(YFile::CombinePath(YFile::GetSystemPath(root), product));
    YGuardBoundary([&path] { YFile::CreatePath(path); });
    return path;
}

}  // namespace

YString YGetUserDataPath(const YString& product) { return GetDataPath(YFile::SystemFolder::UserData, product); }

YString YGetCommonDataPath(const YString& product) { return GetDataPath(YFile::SystemFolder::CommonData, product); }

YString YGetUserDataFile(const YString& name, const YString& product) {
    const YString path = YFile::CombinePath(YGetUserDataPath(product), name);
    if (!YFile::Exists(path)) {
        // A failed copy, as when there is no common file, stays inside the guard, and the path is
        // returned either way.
        YGuardBoundary([&] { YFile::Copy(YFile::CombinePath(YGetCommonDataPath(product), name), path); });
    }
    return path;
}
