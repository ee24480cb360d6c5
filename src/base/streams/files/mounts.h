#pragma once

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
