#pragma once

#include <fcntl.h>
#include <sys/mount.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>

// A network mount whose server is dead, or with a device as its source a disk that sleeps: whoever asks it for anything
// waits. It comes to an end with this object, or after a minute, so that a test that waits for it can fail; the waiting
// ones get an error then.
class DeadMount {
public:
    explicit DeadMount(std::filesystem::path folder, const char* source = "dead") : folder_(std::move(folder)) {
        std::filesystem::create_directories(folder_);
        server_ = open("/dev/fuse", O_RDWR | O_CLOEXEC);  // from which nobody reads the questions
        const std::string options = "fd=" + std::to_string(server_) + ",rootmode=40000,user_id=0,group_id=0";
        exists_ = mount(source, folder_.c_str(), "fuse", MS_NOSUID | MS_NODEV, options.c_str()) == 0;
    }
    ~DeadMount() {
        end_.request_stop();
        end_.join();
        if (exists_) umount2(folder_.c_str(), MNT_DETACH);
    }
    DeadMount(const DeadMount&) = delete;
    DeadMount& operator=(const DeadMount&) = delete;

    bool Exists() const { return exists_; }     // only root may mount
    bool StillHangs() const { return hangs_; }  // so nobody has waited for its end

private:
    const std::filesystem::path folder_;
    int server_ = -1;
    bool exists_ = false;
    std::atomic<bool> hangs_ = true;
    std::jthread end_{[this](const std::stop_token& stop) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any().wait_for(lock, stop, std::chrono::minutes(1), [] { return false; });
        hangs_ = false;
        close(server_);
    }};
};
