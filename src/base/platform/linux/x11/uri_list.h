#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace X11 {

// The files of this machine among the addresses of a "text/uri-list". Any program may have written it: what is not a
// plain absolute path afterwards is left out.
std::vector<std::string> LocalFilesOf(std::string_view uri_list);

}  // namespace X11
