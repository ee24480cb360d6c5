#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

// A blocking IPv4 socket. Addresses are in network byte order: the octet that is sent first has the lowest address.
// Connecting, sending and receiving give up after a time of silence, or when they are told to. One thread at a time.
class YSystemSocket {
public:
    enum class Kind { Stream, Datagram };

    YSystemSocket() = default;
    ~YSystemSocket() { Close(); }
    YSystemSocket(const YSystemSocket&) = delete;
    YSystemSocket& operator=(const YSystemSocket&) = delete;

    int32_t patience = 20'000;                // milliseconds of silence
    std::function<bool()> cancelled;          // asked before each wait, and 20 times a second during it
    bool GaveUp() const { return gave_up_; }  // for one of these two reasons, since it was opened

    bool Open(Kind kind);  // closes the old one first
    void Close();
    bool IsOpen() const { return handle_ >= 0; }
    bool Connect(uint32_t address, uint16_t port);

    // The bytes passed on; fewer than asked when the peer is gone.
    size_t Send(const void* data, size_t size);
    size_t Receive(void* buffer, size_t size);                                    // waits until all have come
    bool SendTo(const void* data, size_t size, uint32_t address, uint16_t port);  // one datagram

private:
    bool WaitUntilReady(short events);

    int handle_ = -1;
    bool gave_up_ = false;
};

struct YSystemHost {
    uint32_t address;
    std::string name;  // the official one
};

std::optional<YSystemHost> YFindHost(const std::string& name);
std::string YFindHostName(uint32_t address);  // empty when it has none
std::string YOwnHostName();                   // empty when it can't be read
std::optional<uint32_t> YParseHostAddress(const std::string& dotted);
