#include "base/platform/folders.h"

#include <mntent.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <string_view>
#include <vector>

namespace {

std::string WithoutFinalSlash(std::string path) {
    while (path.size() > 1 && path.back() == '/') path.pop_back();
    return path;
}

// A setting that names a folder; relative ones are to be ignored.
std::string Setting(const char* name) {
    const char* value = std::getenv(name);
    return value && *value == '/' ? WithoutFinalSlash(value) : "";
}

// A user whom the machine doesn't know, as in a container, has the home "/", as logins without one do.
std::string Home() {
    if (std::string home = Setting("HOME"); !home.empty()) return home;
    std::vector<char> buffer(16384);
    passwd user;
    passwd* found = nullptr;
    getpwuid_r(getuid(), &user, buffer.data(), buffer.size(), &found);
    return found && found->pw_dir && *found->pw_dir == '/' ? WithoutFinalSlash(found->pw_dir) : "/";
}

std::string Join(const std::string& folder, const std::string& name) {
    return (folder == "/" ? folder : folder + '/') + name;
}

std::string SettingOr(const char* name, const std::string& in_home) {
    std::string folder = Setting(name);
    return folder.empty() ? Join(Home(), in_home) : folder;
}

std::string UserData(const std::string& name) { return Join(SettingOr("XDG_DATA_HOME", ".local/share"), name); }

// The desktop keeps the user's own choice, as shell assignments: XDG_MUSIC_DIR="$HOME/Music".
std::string UserFolder(const std::string& key, const std::string& in_home) {
    std::ifstream settings(Join(SettingOr("XDG_CONFIG_HOME", ".config"), "user-dirs.dirs"));
    const std::string start = key + "=\"";
    for (std::string line; std::getline(settings, line);) {
        if (!line.starts_with(start)) continue;
        std::string folder;
        for (size_t i = start.size(); i < line.size() && line[i] != '"'; ++i) {
            if (line[i] == '\\' && i + 1 < line.size()) ++i;
            folder += line[i];
        }
        if (folder == "$HOME") folder = Home();
        constexpr std::string_view kHome = "$HOME/";
        if (folder.starts_with(kHome)) folder = Join(Home(), folder.substr(kHome.size()));
        if (folder.starts_with('/')) return WithoutFinalSlash(folder);
    }
    return Join(Home(), in_home);
}

// The first of the system's data folders in which the maker has something, else the first of all.
std::string CommonData(const std::string& maker) {
    const char* setting = std::getenv("XDG_DATA_DIRS");
    std::string_view folders = setting && *setting ? setting : "/usr/local/share:/usr/share";
    std::string first;
    while (!folders.empty()) {
        const std::string_view folder = folders.substr(0, folders.find(':'));
        folders.remove_prefix(std::min(folders.size(), folder.size() + 1));
        if (!folder.starts_with('/')) continue;

        const std::string path = WithoutFinalSlash(std::string(folder)) + '/' + maker;
        struct stat status;
        if (stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode)) return path;
        if (first.empty()) first = path;
    }
    return first;
}

template <typename Visit>
void VisitMounts(Visit visit) {
    std::FILE* const table = setmntent("/proc/self/mounts", "re");
    if (!table) return;
    std::vector<char> line(16384);
    for (mntent mount; getmntent_r(table, &mount, line.data(), static_cast<int>(line.size()));) visit(mount);
    endmntent(table);
}

bool IsLocal(const mntent& mount) {
    constexpr std::string_view kWithoutDevice[] = {"ecryptfs", "overlay", "ramfs", "tmpfs", "zfs"};
    return std::string_view(mount.mnt_fsname).starts_with("/dev/") ||
           std::ranges::find(kWithoutDevice, mount.mnt_type) != std::end(kWithoutDevice);
}

// All users write to /tmp, so the folder there must be ours alone.
std::string Temp(const std::string& maker) {
    std::string path = Setting("TMPDIR");
    if (path.empty()) path = "/tmp";
    path += '/' + maker + '-' + std::to_string(getuid());
    mkdir(path.c_str(), 0700);
    struct stat status;
    const bool ours = lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid() &&
                      (status.st_mode & 0077) == 0;
    return ours ? path : "";
}

}  // namespace

std::string YFindSystemFolder(YSystemFolder folder, const std::string& maker) {
    switch (folder) {
        case YSystemFolder::CommonData: return CommonData(maker);
        case YSystemFolder::UserData: return UserData(maker);
        case YSystemFolder::UserProfile: return Home();
        case YSystemFolder::CommonDocuments:
        case YSystemFolder::Documents: return UserFolder("XDG_DOCUMENTS_DIR", "Documents");
        case YSystemFolder::ProgramFiles:
        case YSystemFolder::CommonProgramFiles: return "/usr/lib";
        case YSystemFolder::CommonStartMenu:
        case YSystemFolder::CommonPrograms: return "/usr/share/applications";
        case YSystemFolder::StartMenu:
        case YSystemFolder::Programs: return UserData("applications");
        case YSystemFolder::CommonDesktop:
        case YSystemFolder::Desktop: return UserFolder("XDG_DESKTOP_DIR", "Desktop");
        case YSystemFolder::Windows: return "/usr";
        case YSystemFolder::Fonts: return "/usr/share/fonts";
        case YSystemFolder::Downloads: return UserFolder("XDG_DOWNLOAD_DIR", "Downloads");
        case YSystemFolder::Music: return UserFolder("XDG_MUSIC_DIR", "Music");
        case YSystemFolder::Pictures: return UserFolder("XDG_PICTURES_DIR", "Pictures");
        case YSystemFolder::Videos: return UserFolder("XDG_VIDEOS_DIR", "Videos");
        case YSystemFolder::Temp:
            if (std::string temp = Temp(maker); !temp.empty()) return temp;
            [[fallthrough]];
        case YSystemFolder::PrivateTemp: return UserData(maker + "/!temp");
    }
    return "";
}

std::vector<std::string> YFindFontFolders() {
    // the last one is where a Flatpak sandbox shows the fonts of the machine
    return {"/usr/share/fonts", "/usr/local/share/fonts", UserData("fonts"), Join(Home(), ".fonts"), "/run/host/fonts"};
}

std::vector<std::string> YSystemMountPoints() {
    std::vector<std::string> folders;
    VisitMounts([&](const mntent& mount) { folders.emplace_back(mount.mnt_dir); });
    if (folders.empty()) return {"/"};
    return folders;
}

std::vector<std::string> YSlowSystemMounts() {
    std::vector<std::string> folders;
    VisitMounts([&](const mntent& mount) {
        if (!IsLocal(mount)) folders.emplace_back(mount.mnt_dir);
    });
    return folders;
}

std::string YCurrentSystemDirectory() {
    char* path = getcwd(nullptr, 0);
    const std::string result = path && *path == '/' ? path : "/";
    std::free(path);
    return result;
}
