#pragma once

#include <cstdint>

#include "base/core/text/string.h"

// The maker's web server, which answers the update check, the contact form, the platform report and the preset
// exchange. There is none by default, and then nothing is sent. Any thread.
struct YMakerServer {
    YString host;
    uint16_t port = 80;

    static YMakerServer Get();
    static void Set(const YMakerServer& server);

    bool Exists() const { return !host.IsEmpty(); }
    YString Address(const YString& path) const;  // "host:port/path", without a scheme; empty when there is no server
};
