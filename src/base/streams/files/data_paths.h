#pragma once

#include <memory>

#include "base/core/path.h"
#include "base/streams/stream.h"

// The maker's data folders, where settings, presets, caches and documentation are. Each product has a sub-folder under
// its name, which its editions share: "Korvane Veltrim". Without a product these functions mean the folder of all
// products.

// A missing folder is created; when that is refused, the path comes all the same, and opening a file there tells why.
YString YGetUserDataPath(const YString& product = {});

// For all users of the machine, usually not writable. Never created here: of the system's data folders the first that
// has the maker's is taken, so an empty one would hide what is installed later in another.
YString YGetCommonDataPath(const YString& product = {});

// A file of the user's. On its first use the one for all users, or else the built-in one, is copied there, if there is
// any.
YString YGetUserDataFile(const YString& name, const YString& product = {});

// The library carries what an installer would bring (YBuiltInFiles). These two open the file on disk if there is one,
// else the built-in copy; null when there is neither. They create nothing.
std::unique_ptr<YStream> YOpenDataFile(const YString& path, const YString& built_in_name);
// The user's own, else the one for all users, else the built-in one.
std::unique_ptr<YStream> YOpenUserDataFile(const YString& name, const YString& product = {});

YString YLocateUserDataPath(const YString& product = {});  // YGetUserDataPath without creating the folder
