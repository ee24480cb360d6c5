#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

// Runs an executable file in `directory` (empty: the current one); a bare name that isn't there is searched like a
// command. Its exit code, or 0 at once when nobody waits; none when it is no program that the system can start.
std::optional<int> YRunSystemProgram(const std::string& path, const std::vector<std::string>& arguments,
                                     const std::string& directory, bool wait);

inline constexpr char kYDesktopOpener[] = "xdg-open";

// Hands a file or an address to the program that the user's desktop has for it. None without kYDesktopOpener.
// When nobody waits and the desktop soon answers that it has no such program, `on_refusal` runs on a thread of its own.
std::optional<int> YOpenWithDesktop(const std::string& target, bool wait, std::function<void()> on_refusal = {});
