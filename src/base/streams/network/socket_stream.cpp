#include "base/streams/network/socket_stream.h"

#include <future>

#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "base/platform/clock.h"

namespace {

template <typename... Values>
[[noreturn]] void Fail(const YString& message, const Values&... values) {
    throw YException(YFormat(YTranslate(message), values...), YErrorCategory::Network);
}

class LookupThread final : public YThread {
public:
    explicit LookupThread(std::packaged_task<YNetAddress()> lookup) : lookup_(std::move(lookup)) {}

private:
    int32_t Run() override {
        lookup_();
        return 0;
    }

    std::packaged_task<YNetAddress()> lookup_;
};

}  // namespace

void YSocketStream::SetCancelCheck(std::function<bool()> cancelled) {
    socket_.cancelled = [this, cancelled = std::move(cancelled)] {
        return YSystemClock::Milliseconds() >= deadline_ || YThread::IsCurrentAskedToStop() ||
               (cancelled && cancelled());
    };
}

void YSocketStream::SetTimeLimit(int32_t milliseconds) { deadline_ = YSystemClock::Milliseconds() + milliseconds; }

YNetAddress YSocketStream::LookUp(const std::function<void(YNetAddress&)>& ask) const {
    std::packaged_task<YNetAddress()> lookup([ask] {
        YNetAddress address;
        ask(address);
        return address;
    });
    std::future<YNetAddress> answer = lookup.get_future();
    auto thread = std::make_unique<LookupThread>(std::move(lookup));
    thread->Start();
    YThread::LetGo(std::move(thread));
    while (answer.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready) {
        if (socket_.cancelled()) Fail("The server has not answered in time.");
    }
    return answer.get();
}

void YSocketStream::RequireOpen() const {
    if (!socket_.IsOpen()) Fail("The network socket stream has not been initialized.");
}

void YSocketStream::Write(const void* data, int32_t count) {
    if (datagram_target_.port != 0) {
        if (SendTo(data, count, datagram_target_.address, datagram_target_.port) < count) {
            Fail("Not all data have been sent.");
        }
        return;
    }
    if (!socket_.IsOpen()) Fail("Could not write to socket stream.");
    if (count <= 0) return;
    const auto sent = static_cast<int32_t>(socket_.Send(data, count));
    if (sent == count) return;
    disconnected_ = true;
    if (sent == 0) Fail("All data were not sent before target disconnected.");
    Fail("Not all data have been sent.");
}

int32_t YSocketStream::Read(void* buffer, int32_t count) {
    RequireOpen();
    if (count <= 0) return 0;
    const auto received = static_cast<int32_t>(socket_.Receive(buffer, count));
    if (received < count) disconnected_ = true;
    if (socket_.GaveUp()) Fail("The server has not answered in time.");
    return received > 0 ? received : -1;
}

void YSocketStream::SetDatagramTarget(uint32_t address, uint16_t port) {
    datagram_target_ = {address, port};
    if (port != 0 && !socket_.Open(YSystemSocket::Kind::Datagram)) Fail("Could not create UDP socket.");
}

int32_t YSocketStream::SendTo(const void* data, int32_t count, uint32_t address, uint16_t port) {
    RequireOpen();
    return count > 0 && socket_.SendTo(data, count, address, port) ? count : -1;
}

void YTCPClient::Create() {
    SetDatagramTarget(0, 0);
    if (!socket_.Open(YSystemSocket::Kind::Stream)) Fail("Could not create TCP socket.");
    local_ = LookUp([](YNetAddress& address) { address.SetLocalHost(); });
}

void YTCPClient::Connect(uint16_t port) {
    RequireOpen();
    if (port != 0) port_ = port;
    if (!socket_.Connect(remote_.Address(), port_)) {
        Fail("Could not connect to a TCP server (host {0}, port {1}, code {2}).", remote_.ToText(), port_, -1);
    }
    disconnected_ = false;
}

void YTCPClient::Reconnect(uint16_t port, const YString& host) {
    Create();
    remote_ = LookUp([host](YNetAddress& address) { address.SetHost(host); });
    Connect(port);
}
