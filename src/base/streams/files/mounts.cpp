#include "base/streams/files/mounts.h"

#include <deque>
#include <filesystem>

#include "base/core/error.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "base/platform/file.h"
#include "base/platform/folders.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kMediaFolders[] = {"/media", "/run/media", "/mnt"};

fs::path Resolved(const fs::path& path) {
    std::error_code ignored;
    return fs::weakly_canonical(path, ignored);
}

// Only the links on the way to it are followed, also when a slash ends the path.
fs::path ResolvedEntry(const fs::path& path) {
    const fs::path entry = path.has_filename() ? path : path.parent_path();
    return Resolved(entry.parent_path()) / entry.filename();
}

bool BeginsWith(const fs::path& path, const fs::path& folder) {
    return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
}

}  // namespace

YStringList YFile::GetDrives() {
    YStringList drives{"/"};
    for (const std::string& mount : YSystemMountPoints()) {
        const YString path = YFromSystemPath(mount);
        const bool is_medium = std::ranges::any_of(kMediaFolders, [&](auto media) { return BeginsWith(mount, media); });
        if (is_medium && std::ranges::find(drives, path) == drives.end()) drives.Append(path);
    }
    return drives;
}

bool YFile::IsMountPoint(const YString& path) {
    const std::vector<std::string> mounts = YSystemMountPoints();
    return std::ranges::find(mounts, ResolvedEntry(YToSystemPath(path)).native()) != mounts.end();
}

bool YFile::IsLink(const YString& path) {
    std::error_code ignored;
    return fs::is_symlink(YToSystemPath(path), ignored);
}

bool YFile::Encloses(const YString& entry, const YString& path) {
    const fs::path outer = ResolvedEntry(YToSystemPath(entry)), inner = YToSystemPath(path);
    for (fs::path on_the_way = inner; on_the_way.has_relative_path(); on_the_way = on_the_way.parent_path()) {
        if (ResolvedEntry(on_the_way) == outer) return true;
    }
    return BeginsWith(Resolved(inner), outer);
}

void YFile::DeleteTree(const YString& path) {
    const fs::path folder = ResolvedEntry(YToSystemPath(path));
    for (const std::string& mount : YSystemMountPoints()) {
        if (!BeginsWith(mount, folder)) continue;
        throw YException(YFormat(YTranslate("Could not remove directory \"{0}\"."), YFromSystemPath(mount)));
    }
    if (YDeleteSystemTree(folder, YThread::IsCurrentAskedToStop)) return;
    YThrowSystemError(YFormat(YTranslate("Could not remove directory \"{0}\"."), path));
}

std::string YUntrustedMounts::FindOn(const std::string& path) const {
    constexpr int kMostLinks = 40;  // as many as the system follows
    int links = 0;
    fs::path reached = "/", way = path;
    if (way.is_relative()) return {};
    std::deque<fs::path> ahead(way.begin(), way.end());
    while (!ahead.empty() && links <= kMostLinks) {
        const fs::path piece = std::move(ahead.front());
        ahead.pop_front();
        if (piece.empty() || piece == ".") continue;
        if (piece == "..") {
            reached = reached.parent_path();
            continue;
        }
        const fs::path next = reached / piece;  // from the top when the piece is that
        if (std::ranges::find(folders_, next.native()) != folders_.end()) return next;
        std::error_code is_no_link;
        way = fs::read_symlink(next, is_no_link);
        if (is_no_link) {
            reached = next;
        } else {
            ++links;
            ahead.insert(ahead.begin(), way.begin(), way.end());
        }
    }
    return {};
}
