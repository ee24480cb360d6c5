/*
 * Sleeps until a descriptor has input, time runs out or another thread writes to an eventfd, whose
 * count lasts until Sleep drains it, so a wake that comes early ends the next sleep at once.
 */
#include "base/platform/waker.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <iterator>

YSystemWaker::YSystemWaker() noexcept : descriptor_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

YSystemWaker::~YSystemWaker() {
    if (Exists()) close(descriptor_);
}

void YSystemWaker::Sleep(int descriptor, int64_t milliseconds) noexcept {
    pollfd watched[] = {{descriptor_, POLLIN, 0}, {descriptor, POLLIN, 0}};
    poll(watched, std::size(watched), static_cast<int>(std::min<int64_t>(milliseconds, INT32_MAX)));
    eventfd_t wakes = 0;
    if (watched[0].revents) eventfd_read(descriptor_, &wakes);
}

void YSystemWaker::Wake() noexcept { eventfd_write(descriptor_, 1); }
