#pragma once

#include <functional>
#include <vector>

#include "base/core/list.h"
#include "base/core/path.h"

// One kind of file that a dialog offers or a search accepts.
struct YFileFilter {
    YString name;
    YStringList extensions;  // sorted, without the full stop; none at all: every file
};
using YFileFilters = YList<YFileFilter, 2>;

// What is in folders. Links lead where they point, except that deleting removes just the link; a folder that contains
// itself by way of a link is entered once.
namespace YFile {

enum Wanted : int32_t {
    kFiles = 1,
    kDirectories = 2,
    kFilesAndDirectories = 3,
    kOnlyRegularFiles = 4,  // no pipes, devices or dead links
    kWithoutWaiting = 8,    // for links: one that leads to a dead network mount counts as a folder
};

struct DirectoryEntry {
    YString name;
    bool is_directory;
};

// Sorted by name. A file has to pass one of the filters, folders always do. The empty path contains the roots.
std::vector<DirectoryEntry> ListDirectory(const YString& path, int32_t wanted = kFilesAndDirectories,
                                          const YFileFilters* filters = nullptr);

bool HasSubDirectory(const YString& path);  // looks no further than the first; throws like ListDirectory

// Appends names relative to the base folder, or whole paths when that is empty. Without recursion the list is sorted
// afterwards, with it each folder stands before its contents. A file instead of a folder is listed itself.
// A sub-folder that can't be read counts as empty.
void GetFileList(YStringList& list, const YString& base, const YString& path, int32_t wanted, bool recursive = false,
                 const YFileFilters* filters = nullptr);

// Calls visit(path, false) for every file below the path and visit(path, true) for every folder after its contents. An
// exception ends the walk.
void ForEachFile(const YString& path, const std::function<void(const YString& path, bool is_directory)>& visit);

// ForEachFile(path, DeleteEntry) removes everything. Where others may write, too, take DeleteTree (mounts.h).
void DeleteEntry(const YString& path, bool is_directory);
void Copy(const YString& from, const YString& to);  // a file, or a folder with its contents

// The picture that the folder or the nearest one above it has for an icon; empty when there is none.
YString FindDirectoryIcon(const YString& path);

// The first extension that the filters name, which a new file gets.
YString GetFirstExtension(const YFileFilters& filters);

}  // namespace YFile
