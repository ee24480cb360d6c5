#pragma once

#include "base/platform/socket.h"
#include "base/streams/network/net_address.h"
#include "base/streams/stream.h"

// A connection as a stream: writing sends, reading waits until all bytes have come or the peer has closed. Every call
// blocks its thread, and throws after 20 seconds of silence, beyond the time limit, or when its YThread is asked to
// end. Nothing is encrypted.
class YSocketStream : public YStream {
public:
    YSocketStream() { SetCancelCheck({}); }

    void SetTimeout(int32_t milliseconds) { socket_.patience = milliseconds; }  // of silence
    void SetTimeLimit(int32_t milliseconds);  // from now on, for all calls together; at first there is none
    void SetCancelCheck(std::function<bool()> cancelled);  // asked while a call waits; true makes it throw

    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;  // -1 at the end

    // Writes go to that port as one datagram each, without a connection.
    void SetDatagramTarget(uint32_t address, uint16_t port);
    int32_t SendTo(const void* data, int32_t count, uint32_t address, uint16_t port);  // the count; -1: nothing sent

    bool IsDisconnected() const { return disconnected_; }  // not connected yet, or the peer is gone
    const YNetAddress& LocalAddress() const { return local_; }

protected:
    void RequireOpen() const;
    // Fills an address by `ask`, on a thread of its own: nothing can interrupt the system's name service, so a call
    // that is cancelled leaves that thread behind.
    YNetAddress LookUp(const std::function<void(YNetAddress& address)>& ask) const;

    YSystemSocket socket_;
    YNetAddress local_;
    bool disconnected_ = true;

private:
    int64_t deadline_ = INT64_MAX;  // by YSystemClock
    struct {
        uint32_t address = 0;
        uint16_t port = 0;  // 0: writes go to the connection
    } datagram_target_;
};

// The client's end of a TCP connection: Reconnect(port, host), then write and read.
class YTCPClient : public YSocketStream {
public:
    void Create();
    void Connect(uint16_t port = 0);  // 0: the port of the last time
    void Reconnect(uint16_t port, const YString& host);

    YNetAddress& RemoteAddress() { return remote_; }
    uint16_t RemotePort() const { return port_; }

private:
    YNetAddress remote_;
    uint16_t port_ = 0;
};
