#pragma once

#include "core/path.h"

// The maker's data folders, where settings, presets, caches and documentation are. Each product has a sub-folder under
// its name, which its editions share: "Korvane Veltrim". Without a product these functions mean the folder of all
// products. Missing folders are created; when that is refused, the path comes all the same, and opening a file there
// tells why.

YString YGetUserDataPath(const YString& product = {});
YString YGetCommonDataPath(const YString& product = {});  // for all users of the machine, usually not writable

// A file of the user's. On its first use the one for all users is copied there, if there is any.
YString YGetUserDataFile(const YString& name, const YString& product = {});
