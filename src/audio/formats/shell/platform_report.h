#pragma once

#include "base/core/text/string.h"

// What a user who has agreed tells the maker's server about where the plug-in runs: each combination at most once a
// week. It holds copies only, so the plug-in may go while it is under way.
struct YPlatformReport {
    YString product;  // its short name
    YString host;
    int32_t format = -1;  // YHostSetup::GetFormatIndex
    int32_t editor_mode = 0;
    YString style;

    // Waits for the network, and throws when that fails. Without a server it does nothing.
    void Submit() const;
    void SubmitInBackground() const;  // nobody learns how it ends
};
