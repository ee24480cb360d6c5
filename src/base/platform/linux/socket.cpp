#include "base/platform/socket.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <memory>

#include "base/platform/clock.h"
#include "base/platform/error.h"
#include "base/platform/linux/retry.h"

namespace {

sockaddr_in MakeAddress(uint32_t address, uint16_t port) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(port);
    result.sin_addr.s_addr = address;
    return result;
}

const sockaddr* Generic(const sockaddr_in& address) { return reinterpret_cast<const sockaddr*>(&address); }

// Whether the result of send or recv tells that the connection has ended.
bool IsOver(ssize_t count) { return count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR); }

}  // namespace

bool YSystemSocket::Open(Kind kind) {
    Close();
    gave_up_ = false;
    handle_ = socket(AF_INET, (kind == Kind::Stream ? SOCK_STREAM | SOCK_NONBLOCK : SOCK_DGRAM) | SOCK_CLOEXEC, 0);
    return YSystemError::Keep(IsOpen());
}

void YSystemSocket::Close() {
    if (IsOpen()) close(handle_);
    handle_ = -1;
}

bool YSystemSocket::WaitUntilReady(short events) {
    const int64_t deadline = YSystemClock::Milliseconds() + patience;
    pollfd wanted{handle_, events, 0};
    while (!(cancelled && cancelled()) && YSystemClock::Milliseconds() < deadline) {
        if (poll(&wanted, 1, 50) > 0) return true;
    }
    gave_up_ = true;
    errno = ETIMEDOUT;
    return false;
}

bool YSystemSocket::Connect(uint32_t address, uint16_t port) {
    const sockaddr_in peer = MakeAddress(address, port);
    if (connect(handle_, Generic(peer), sizeof peer) == 0) return true;
    int error = 0;
    socklen_t size = sizeof error;
    return YSystemError::Keep(errno == EINPROGRESS && WaitUntilReady(POLLOUT) &&
                              getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0);
}

size_t YSystemSocket::Send(const void* data, size_t size) {
    size_t sent = 0;
    while (sent < size && WaitUntilReady(POLLOUT)) {
        // without the flag, a peer that is gone would end the host's process
        const auto count = send(handle_, static_cast<const char*>(data) + sent, size - sent, MSG_NOSIGNAL);
        if (IsOver(count)) break;
        if (count > 0) sent += count;
    }
    return sent;
}

size_t YSystemSocket::Receive(void* buffer, size_t size) {
    size_t received = 0;
    while (received < size && WaitUntilReady(POLLIN)) {
        const auto count = recv(handle_, static_cast<char*>(buffer) + received, size - received, 0);
        if (IsOver(count)) break;
        if (count > 0) received += count;
    }
    return received;
}

bool YSystemSocket::SendTo(const void* data, size_t size, uint32_t address, uint16_t port) {
    const sockaddr_in peer = MakeAddress(address, port);
    const ssize_t sent = YRetry([&] { return sendto(handle_, data, size, MSG_NOSIGNAL, Generic(peer), sizeof peer); });
    return sent == static_cast<ssize_t>(size);
}

std::optional<YSystemHost> YFindHost(const std::string& name) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_CANONNAME;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> release(found, freeaddrinfo);
    return YSystemHost{reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr,
                       found->ai_canonname ? found->ai_canonname : name};
}

std::string YFindHostName(uint32_t address) {
    const sockaddr_in host = MakeAddress(address, 0);
    char name[NI_MAXHOST];
    const int failure = getnameinfo(Generic(host), sizeof host, name, sizeof name, nullptr, 0, NI_NAMEREQD);
    return failure ? std::string() : name;
}

std::string YOwnHostName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : std::string();
}

std::optional<uint32_t> YParseHostAddress(const std::string& dotted) {
    in_addr address;
    if (inet_pton(AF_INET, dotted.c_str(), &address) != 1) return std::nullopt;
    return address.s_addr;
}
