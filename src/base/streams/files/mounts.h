#pragma once

#include <string>
#include <vector>

#include "base/core/list.h"

// Where file systems begin, and deleting that keeps within one.
namespace YFile {

YStringList GetDrives();  // "/", and the media that are mounted for the user
bool IsMountPoint(const YString& path);
bool IsLink(const YString& path);

// Whether renaming or deleting the entry would take the other path with it, by whatever links the two are reached.
// An entry that is itself a link stands for the link.
bool Encloses(const YString& entry, const YString& path);

// A folder with all that is in it, or a link without what it leads to. Throws before it deletes anything when another
// file system is mounted inside. On a YThread that is asked to stop it goes no further.
void DeleteTree(const YString& path);

}  // namespace YFile

// Mounts that may be slow to answer, or never do. Paths are the system's.
class YUntrustedMounts {
public:
    explicit YUntrustedMounts(std::vector<std::string> folders) : folders_(std::move(folders)) {}

    // The first of them on the way along an absolute path, by whatever links that leads; empty: none. Looks into none.
    std::string FindOn(const std::string& path) const;
    void Trust(const std::string& mount) { std::erase(folders_, mount); }  // from now on it may be looked into

private:
    std::vector<std::string> folders_;
};
