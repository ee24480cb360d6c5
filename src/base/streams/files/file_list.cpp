#include "base/streams/files/file_list.h"

#include <algorithm>
#include <filesystem>

#include "base/core/error.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/platform/error.h"
#include "base/platform/folders.h"
#include "base/streams/files/file_question.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/mounts.h"

namespace fs = std::filesystem;

namespace {

bool PassesFilters(const YString& name, const YFileFilters* filters) {
    if (!filters) return true;
    const YString extension = YFile::GetExtension(name);
    return std::any_of(filters->begin(), filters->end(), [&extension](const auto& filter) {
        return filter->extensions.IsEmpty() || filter->extensions.FindSorted(extension) >= 0;
    });
}

// Until `visit(entry, name)` answers false.
template <typename Visit>
void VisitEntries(const YString& path, Visit visit) {
    std::error_code error;
    for (fs::directory_iterator entry(YToSystemPath(path), error), end; !error && entry != end;
         entry.increment(error)) {
        if (!visit(*entry, YFromSystemPath(entry->path().filename().native()))) return;
    }
    if (!YSystemError::Keep(error)) {
        YThrowSystemError(YFormat(YTranslate("Could not access path \"{0}\" to get file list."), path));
    }
}

struct Kind {
    bool is_directory, is_regular_file;
};

Kind KindOf(const fs::directory_entry& entry) {
    std::error_code ignored;
    return {entry.is_directory(ignored), entry.is_regular_file(ignored)};
}

// Of what is in a folder that answers. Only its links can lead to a mount that doesn't, or to a disk that sleeps.
class Kinds {
public:
    explicit Kinds(const YString& folder) : folder_(folder) {}

    Kind WithoutWaiting(const fs::directory_entry& entry) {
        std::error_code ignored;
        if (!entry.is_symlink(ignored)) return KindOf(entry);
        if (!mounts_) TrustFolder();
        const std::string mount = mounts_->FindOn(entry.path().native());
        if (mount.empty()) return KindOf(entry);
        // The links into one mount wait for each other, so that a dead one keeps a single thread busy. This is no path,
        // since the question about the folder may be what waits here.
        const YString about = "links into " + YFromSystemPath(mount);
        const int32_t patience = YFileQuestion::patience / 2;  // somebody waits for the whole list
        return YFileQuestion::AskSoon(
                   about, [entry] { return KindOf(entry); }, patience)
            .value_or(Kind{true, false});
    }

private:
    void TrustFolder() {
        const std::string folder = YToSystemPath(folder_);
        mounts_.emplace(YSystemMountPoints());
        for (auto mount = mounts_->FindOn(folder); !mount.empty(); mount = mounts_->FindOn(folder)) {
            mounts_->Trust(mount);
        }
    }

    const YString folder_;
    std::optional<YUntrustedMounts> mounts_;  // once there is a link
};

// The folders that a walk is inside of. A link may lead back to one of them.
class Trail {
public:
    bool Enter(const YString& folder) {  // false: already inside of it
        std::error_code ignored;
        fs::path path = fs::canonical(YToSystemPath(folder), ignored);
        if (std::find(folders_.begin(), folders_.end(), path) != folders_.end()) return false;
        folders_.push_back(std::move(path));
        return true;
    }
    void Leave() { folders_.pop_back(); }

private:
    std::vector<fs::path> folders_;
};

struct Search {
    YStringList& list;
    int32_t wanted;
    bool recursive;
    const YFileFilters* filters;
    Trail trail;

    void CollectFiles(const YString& folder, const YString& prefix) {
        if (!trail.Enter(folder)) return;
        const int32_t listed = recursive ? wanted | YFile::kDirectories : wanted;
        for (const auto& entry : YFile::ListDirectory(folder, listed, filters)) {
            const YString name = YFile::CombinePath(prefix, entry.name);
            if (!entry.is_directory || wanted & YFile::kDirectories) list.Append(name);
            if (!entry.is_directory || !recursive) continue;
            const YString inner = YFile::CombinePath(folder, entry.name);
            if (YFile::IsDirectoryAccessible(inner)) CollectFiles(inner, name);
        }
        trail.Leave();
    }
};

void CopyInside(const YString& from, const YString& to, Trail& trail) {
    if (!YFile::IsDirectory(from)) return YFile::CopyFile(from, to);
    if (!trail.Enter(from)) return;
    YFile::CreatePath(to);
    for (const auto& entry : YFile::ListDirectory(from)) {
        CopyInside(YFile::CombinePath(from, entry.name), YFile::CombinePath(to, entry.name), trail);
    }
    trail.Leave();
}

}  // namespace

std::vector<YFile::DirectoryEntry> YFile::ListDirectory(const YString& path, int32_t wanted,
                                                        const YFileFilters* filters) {
    std::vector<DirectoryEntry> entries;
    if (path.IsEmpty()) {
        if (wanted & kDirectories) entries.push_back({"/", true});
        return entries;
    }

    Kinds kinds(path);
    VisitEntries(path, [&](const fs::directory_entry& entry, YString name) {
        const Kind kind = wanted & kWithoutWaiting ? kinds.WithoutWaiting(entry) : KindOf(entry);
        if (kind.is_directory) {
            if (wanted & kDirectories) entries.push_back({std::move(name), true});
        } else if (wanted & kFiles && PassesFilters(name, filters)) {
            if (!(wanted & kOnlyRegularFiles) || kind.is_regular_file) {
                entries.push_back({std::move(name), false});
            }
        }
        return true;
    });
    std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) {
        const int order = YCompareNoCase(a.name, b.name);
        return order != 0 ? order < 0 : a.name.UTF16() < b.name.UTF16();
    });
    return entries;
}

bool YFile::HasSubDirectory(const YString& path) {
    if (path.IsEmpty()) return true;
    bool found = false;
    Kinds kinds(path);
    VisitEntries(path, [&](const fs::directory_entry& entry, const YString&) {
        found = kinds.WithoutWaiting(entry).is_directory;
        return !found;
    });
    return found;
}

void YFile::GetFileList(YStringList& list, const YString& base, const YString& path, int32_t wanted, bool recursive,
                        const YFileFilters* filters) {
    const YString folder = GetAbsolutePath(path);
    const YString prefix = base.IsEmpty() ? folder : GetRelativePath(folder, GetAbsolutePath(base));
    if (IsDirectory(folder)) {
        Search{list, wanted, recursive, filters, {}}.CollectFiles(folder, prefix);
        if (!recursive) list.Sort();
    } else if (wanted & kFiles && Exists(folder) && PassesFilters(folder, filters)) {
        list.Append(prefix);
    }
}

void YFile::ForEachFile(const YString& path, const std::function<void(const YString&, bool)>& visit) {
    std::error_code ignored;
    const bool is_directory = fs::is_directory(fs::symlink_status(YToSystemPath(path), ignored));
    if (is_directory) {
        for (const auto& entry : ListDirectory(path)) {
            ForEachFile(CombinePath(path, entry.name), visit);
        }
    }
    visit(path, is_directory);
}

void YFile::DeleteEntry(const YString& path, bool is_directory) {
    if (is_directory) {
        RemoveDirectory(path);
    } else {
        Delete(path);
    }
}

void YFile::Copy(const YString& from, const YString& to) {
    Trail trail;
    if (IsDirectory(from)) {
        CreatePath(to);
        trail.Enter(to);  // a folder may be copied into itself
    }
    CopyInside(from, to, trail);
}

YString YFile::FindDirectoryIcon(const YString& path) {
    if (!IsDirectoryAccessible(path)) return {};
    for (YString folder = path; !folder.IsEmpty(); folder = GetFolder(folder)) {
        YString icon = CombinePath(folder, ".directoryicon");
        if (IsRegularFile(icon)) return icon;
    }
    return {};
}

YString YFile::GetFirstExtension(const YFileFilters& filters) {
    for (const auto& filter : filters) {
        if (!filter->extensions.IsEmpty()) return filter->extensions[0];
    }
    return {};
}
