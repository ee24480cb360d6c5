#include "base/platform/program.h"

#include <dlfcn.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <system_error>
#include <thread>

#include "base/platform/clock.h"
#include "base/platform/error.h"
#include "base/platform/linux/retry.h"

namespace {

constexpr int64_t kLatestRefusal = 30000;  // ms; a program that fails later than this had been started

int WaitFor(pid_t process) {
    int status = 0;
    if (YRetry([&] { return waitpid(process, &status, 0); }) < 0) return 0;  // the host collects every child itself
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

// Collects the process when it ends, so that it doesn't stay in the host's process table.
void WaitAside(pid_t process, std::function<void()> on_refusal) {
    try {
        std::thread([process, on_refusal = std::move(on_refusal), end = YSystemClock::Milliseconds() + kLatestRefusal] {
            sigset_t all;
            sigfillset(&all);
            pthread_sigmask(SIG_SETMASK, &all, nullptr);  // the host's signals are for the host's threads
            if (WaitFor(process) != 0 && on_refusal && YSystemClock::Milliseconds() < end) on_refusal();
        }).detach();
    } catch (const std::system_error&) {  // no thread to be had: the process runs all the same
    }
}

// The program's own `environ`, which may be null: a library that a host loads with RTLD_DEEPBIND sees another one, which
// is empty. Other programs would fail with the libraries that some hosts bring along.
std::vector<char*> EnvironmentForOthers() {
    std::vector<char*> entries;
    char** entry = *static_cast<char***>(dlsym(dlopen(nullptr, RTLD_LAZY), "environ"));
    for (; entry && *entry; ++entry) {
        if (!std::string_view(*entry).starts_with("LD_LIBRARY_PATH=")) entries.push_back(*entry);
    }
    entries.push_back(nullptr);
    return entries;
}

// `start` is posix_spawn, or posix_spawnp for a name that is searched like a command. Unlike exec's search, neither
// feeds a text file to the shell.
std::optional<int> Run(decltype(&posix_spawn) start, const std::string& path, const std::vector<std::string>& arguments,
                       const std::string& directory, bool wait, std::function<void()> on_refusal = {}) {
    std::vector<char*> vector{const_cast<char*>(path.c_str())};
    for (const std::string& argument : arguments) vector.push_back(const_cast<char*>(argument.c_str()));
    vector.push_back(nullptr);

    // What the host has open, blocks or ignores is not the program's business.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    if (!directory.empty()) posix_spawn_file_actions_addchdir_np(&actions, directory.c_str());
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigaddset(&signals, SIGPIPE);
    sigaddset(&signals, SIGCHLD);
    posix_spawnattr_setsigdefault(&attributes, &signals);

    pid_t process = 0;
    errno = start(&process, path.c_str(), &actions, &attributes, vector.data(), EnvironmentForOthers().data());
    const bool started = YSystemError::Keep(errno == 0);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    if (!started) return {};

    if (wait) return WaitFor(process);
    WaitAside(process, std::move(on_refusal));
    return 0;
}

}  // namespace

std::optional<int> YRunSystemProgram(const std::string& path, const std::vector<std::string>& arguments,
                                     const std::string& directory, bool wait) {
    const bool is_name = path.find('/') == std::string::npos;
    const bool is_there = !directory.empty() && access((directory + '/' + path).c_str(), F_OK) == 0;
    return Run(is_name && !is_there ? posix_spawnp : posix_spawn, path, arguments, directory, wait);
}

std::optional<int> YOpenWithDesktop(const std::string& target, bool wait, std::function<void()> on_refusal) {
    return Run(posix_spawnp, kYDesktopOpener, {target}, "", wait, std::move(on_refusal));
}
