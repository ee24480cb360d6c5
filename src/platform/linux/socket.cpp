/*
 * Blocking IPv4 connections, datagrams and name lookups over the system's sockets. The methods of
 * YSystemSocket share handle_, which is -1 while nothing is open. Addresses travel as 32 bits in
 * network byte order, as YFindHost and YParseHostAddress give them, so they enter the system's
 * structure unconverted. Open and Connect keep an error code for YSystemError::Text; the transfers
 * and lookups report failure by their result alone.
 */
#include "platform/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <memory>

#include "platform/error.h"

namespace {

sockaddr_in MakeAddress(uint32_t address, uint16_t port) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(port);
    result.sin_addr.s_addr = address;
    return result;
}

const sockaddr* Generic(const sockaddr_in& address) { return reinterpret_cast<const sockaddr*>(&address); }

// Calls the system again when a signal of the host's interrupted it.
template <typename Call>
auto Retry(Call call) {
    decltype(call()) result;
    do {
        result = call();
    } while (result < 0 && errno == EINTR);
    return result;
}

}  // namespace

bool YSystemSocket::Open(Kind kind) {
    // An open socket is closed first, so a second Open doesn't leave its descriptor behind.
    Close();
    handle_ = socket(AF_INET, (kind == Kind::Stream ? SOCK_STREAM : SOCK_DGRAM) | SOCK_CLOEXEC, 0);
    return YSystemError::Keep(IsOpen());
}

void YSystemSocket::Close() {
    if (IsOpen()) close(handle_);
    handle_ = -1;
}

bool YSystemSocket::Connect(uint32_t address, uint16_t port) {
    constexpr int kTimeout = 21000;  // milliseconds; the system alone would try for two minutes
    const sockaddr_in peer = MakeAddress(address, port);
    // The socket is non-blocking for this one call and gets its old flags back below, because Send
    // and Receive count on waiting.
    const int flags = fcntl(handle_, F_GETFL);
    fcntl(handle_, F_SETFL, flags | O_NONBLOCK);
    bool connected = connect(handle_, Generic(peer), sizeof peer) == 0;
    if (!connected && errno == EINPROGRESS) {
        // The socket becomes writable when the attempt is over, whether it worked or not, so
        // SO_ERROR has to tell which. A result of 0 from poll is the timeout.
        pollfd progress{handle_, POLLOUT, 0};
        int error = 0;
        socklen_t size = sizeof error;
        connected = Retry([&] { return poll(&progress, 1, kTimeout); }) > 0 &&
                    getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    }
    YSystemError::Keep(connected);
    fcntl(handle_, F_SETFL, flags);
    return connected;
}

size_t YSystemSocket::Send(const void* data, size_t size) {
    size_t sent = 0;
    while (sent < size) {
        // without the flag, a peer that is gone would end the host's process
        const auto count = Retry([&] {
            return send(handle_, static_cast<const char*>(data) + sent, size - sent, MSG_NOSIGNAL);
        });
        // The caller recognises a failure by a result smaller than `size`.
        if (count <= 0) break;
        sent += count;
    }
    return sent;
}

size_t YSystemSocket::Receive(void* buffer, size_t size) {
    size_t received = 0;
    while (received < size) {
        const auto count =
            Retry([&] { return recv(handle_, static_cast<char*>(buffer) + received, size - received, 0); });
        // 0 means that the peer has closed its side; what came before is kept and counted.
        if (count <= 0) break;
        received += count;
    }
    return received;
}

bool YSystemSocket::SendTo(const void* data, size_t size, uint32_t address, uint16_t port) {
    const sockaddr_in peer = MakeAddress(address, port);
    return Retry([&] { return sendto(handle_, data, size, MSG_NOSIGNAL, Generic(peer), sizeof peer); }) ==
           static_cast<ssize_t>(size);
}

std::optional<YSystemHost> YFindHost(const std::string& name) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_CANONNAME;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    // Frees the list on return, after the address and the name have been copied from it.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> release(found, freeaddrinfo);
    return YSystemHost{reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr,
                       found->ai_canonname ? found->ai_canonname : name};
}

std::string YFindHostName(uint32_t address) {
    const sockaddr_in host = MakeAddress(address, 0);
    char name[NI_MAXHOST];
    // NI_NAMEREQD makes an address without a name a failure; otherwise its digits would come back
    // as the name.
    const int failure = getnameinfo(Generic(host), sizeof host, name, sizeof name, nullptr, 0, NI_NAMEREQD);
    return failure ? std::string() : name;
}

std::string YOwnHostName() {
    // Zeroed and one byte larger than what the call may fill, so even a cut name ends in a zero.
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : std::string();
}

std::optional<uint32_t> YParseHostAddress(const std::string& dotted) {
    in_addr address;
    if (inet_pton(AF_INET, dotted.c_str(), &address) != 1) return std::nullopt;
    return address.s_addr;
}
