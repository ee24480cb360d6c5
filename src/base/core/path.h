#pragma once

#include "base/core/text/string.h"

// Paths are texts with "/" between their pieces, in memory and in documents. One that begins with "/" is a path of this
// system: "\" is an ordinary character there, and the case of letters counts. Any other may have been stored on
// Windows: "\" separates too, and names that differ in case are one.
namespace YFile {

// Joins them with one slash. Each "../" at the front of the relative path takes one piece off the folder.
YString CombinePath(const YString& folder, const YString& relative);

YString GetFolder(const YString& path);    // what stands before the last separator, or the root; else empty
YString GetFileName(const YString& path);  // what stands behind it
YString GetFileNameWithoutExtension(const YString& path);
YString GetExtension(const YString& path);  // extensions come and go without their full stop
YString ChangeExtension(const YString& path, const YString& extension);
YString ReplaceFileName(const YString& path, const YString& name);

// How to get from the base folder to the path; empty when they are the same, the path itself when they share nothing.
YString GetRelativePath(const YString& path, const YString& base);

// The form that is stored and compared: from the root on, without a slash at its end. A drive letter counts as a root.
YString GetAbsolutePath(const YString& path);
YString GetCurrentDirectory();

}  // namespace YFile
