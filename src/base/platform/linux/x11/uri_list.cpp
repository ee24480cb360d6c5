/*
 * Cuts the list at its line ends and decodes each address into a path, silently dropping whatever
 * names no file of this machine.
 */
#include "base/platform/linux/x11/uri_list.h"

#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <optional>

namespace X11 {

namespace {

bool IsThisMachine(std::string_view host) {
    char name[256] = {};
    // A name that is cut short may come unterminated, so the last byte stays zero.
    gethostname(name, sizeof name - 1);
    return host.empty() || host == "localhost" || host == name;
}

std::optional<std::string> LocalFileOf(std::string_view address) {
    constexpr std::string_view kScheme = "file:";
    if (!address.starts_with(kScheme)) return {};
    address.remove_prefix(kScheme.size());
    if (address.starts_with("//")) {
        const size_t path = std::min(address.find('/', 2), address.size());
        if (!IsThisMachine(address.substr(2, path - 2))) return {};
        address.remove_prefix(path);
    }
    std::string path;
    for (size_t i = 0; i < address.size(); ++i) {
        unsigned char byte = 0;
        const char* digits = address.data() + i + 1;
        // Both hex digits must be there: "%20" becomes a space, while "%4g" or a final "%2" stays
        // as it is.
        const bool escaped = address[i] == '%' && i + 2 < address.size() &&
                             std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        path += escaped ? static_cast<char>(byte) : address[i];
        if (escaped) i += 2;
    }
    // Checked after decoding, since "%00" would end the path early for C functions.
    if (!path.starts_with('/') || path.find('\0') != std::string::npos) return {};
    return path;
}

}  // namespace

std::vector<std::string> LocalFilesOf(std::string_view uri_list) {
    std::vector<std::string> files;
    while (!uri_list.empty()) {
        const size_t end = std::min(uri_list.find_first_of("\r\n"), uri_list.size());
        if (auto file = LocalFileOf(uri_list.substr(0, end))) files.push_back(std::move(*file));
        // Takes one byte of "\r\n"; the other then ends an empty line, which yields no file.
        uri_list.remove_prefix(std::min(end + 1, uri_list.size()));
    }
    return files;
}

}  // namespace X11
