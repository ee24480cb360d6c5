#pragma once

#include "base/core/text/string.h"

// Copies a file that can't be read aside before a new one takes its place. Returns the copy's path: "NAME.damaged-1".
YString YKeepDamagedFile(const YString& path);
