#pragma once

#include "base/core/path.h"
#include "base/platform/folders.h"

// What the system does with files and folders as a whole. Paths have the form of YFile::GetAbsolutePath. The empty path
// stands above all roots: it exists, is a folder, and can't be changed. Failures are exceptions and tell the system's
// reason.
namespace YFile {

using SystemFolder = YSystemFolder;

// The system is asked each time. Both data folders and both temporary ones are the maker's own.
YString GetSystemPath(SystemFolder folder);

bool Exists(const YString& path);         // also true while a failing disk can't tell: opening it says why
bool IsDirectory(const YString& path);    // true for a drive letter, whatever the drive
bool IsRegularFile(const YString& path);  // no pipe or device, which could keep a reader waiting for ever
bool IsDirectoryAccessible(const YString& path);

void CreateDirectory(const YString& path);
void CreatePath(const YString& path);       // with all folders above; nothing when it exists
void RemoveDirectory(const YString& path);  // an empty one

void Delete(const YString& path);
void Rename(const YString& from, const YString& to);    // never replaces a file
void CopyFile(const YString& from, const YString& to);  // replaces a file once the copy is complete

}  // namespace YFile
