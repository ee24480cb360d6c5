#pragma once

#include <optional>

#include "base/core/text/string.h"

// Asks the maker's server for an edition's newest version. Nothing: it is this one, or the server doesn't tell. The
// text is a stranger's, cut to a sensible length. Waits for the network; throws when there is no server or no answer.
std::optional<YString> YFindNewerVersion(const YString& edition, const YString& this_version);
