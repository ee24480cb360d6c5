#include <arpa/inet.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "base/core/threads/thread.h"
#include "base/streams/failure.h"
#include "base/streams/network/http_stream.h"
#include "support/eventually.h"

namespace {

std::atomic<bool> name_service_hangs = false;

}  // namespace

// Stands before the C library's.
int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
    while (name_service_hangs) usleep(1000);
    static const auto find = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return find(name, service, wanted, found);
}

// The thread sanitizer doesn't see how the C++ library counts the owners of an exception.
extern "C" const char* __tsan_default_suppressions() { return "race:std::__exception_ptr"; }

namespace {

// Answers one connection after the other with the given replies, and keeps what it was asked. Each reply goes on with
// the `endless` text until the client has gone.
class Server {
public:
    explicit Server(std::vector<std::string> replies, std::string endless = {})
        : endless_(std::move(endless)), listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 4);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread_ = std::thread([this, replies = std::move(replies)] {
            for (const std::string& reply : replies) Answer(reply);
        });
    }
    ~Server() {
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }

    // What the server received, once every reply was given.
    const std::vector<std::string>& Requests() {
        if (thread_.joinable()) thread_.join();
        thread_ = std::thread([] {});
        return requests_;
    }

    uint16_t port;

private:
    void Answer(const std::string& reply) {
        const int peer = accept(listener_, nullptr, nullptr);
        if (peer < 0) return;
        std::string request;
        char buffer[4096];
        while (!IsComplete(request)) {
            const auto count = recv(peer, buffer, sizeof buffer, 0);
            if (count <= 0) break;
            request.append(buffer, count);
        }
        send(peer, reply.data(), reply.size(), MSG_NOSIGNAL);
        while (!endless_.empty() && send(peer, endless_.data(), endless_.size(), MSG_NOSIGNAL) > 0) usleep(1000);
        close(peer);
        requests_.push_back(request);
    }
    static bool IsComplete(const std::string& request) {
        const size_t end = request.find("\n\n");
        const size_t length = request.find("Content-Length: ");
        const size_t body = length == std::string::npos ? 0 : std::stoul(request.substr(length + 16));
        return end != std::string::npos && request.size() >= end + 2 + body;
    }

    const std::string endless_;
    int listener_;
    std::vector<std::string> requests_;
    std::thread thread_;
};

const YAttribute kFields[] = {{"a", "x y"}, {"b", "1"}};

TEST(HTTP, AsksWithAQuery) {
    Server server({"HTTP/1.1 200 All right \r\ncontent-LENGTH: 5\r\nX-Note:  some: text \r\n\r\nhe\r\nllo"});
    YHTTPStream http;
    http.OpenGet("127.0.0.1", u"/a b/\u0100\u0161.php", kFields, server.port);
    http.AddRequestHeader("X-Edition", "2");
    EXPECT_TRUE(http.SendHTTPRequest(1));
    EXPECT_EQ(http.GetStatus(), 200);
    EXPECT_EQ(http.GetStatusText(), YString("All right"));
    EXPECT_EQ(http.GetHeader("x-note"), YString("some: text"));
    EXPECT_EQ(http.GetSize(), 5);
    EXPECT_EQ(http.ReadText(), YString("he\nllo"));
    EXPECT_TRUE(http.IsDisconnected());
    EXPECT_EQ(FailureOf([&] { http.GetHeader("Location"); }), "Requested HTTP header not found.");
    EXPECT_EQ(server.Requests()[0], "GET /a%20b/%00\xC5\xA1.php?a=x%20y&b=1 HTTP/1.0\nHost: 127.0.0.1:" +
                                        std::to_string(server.port) + "\nConnection: Close\nX-Edition: 2\n\n");
}

TEST(HTTP, SendsForms) {
    Server server({"HTTP/1.0 201 Created\n\n", "HTTP/1.0 404 Not found\n\n"});
    const std::string port = std::to_string(server.port);
    const std::string head = "POST /form HTTP/1.0\nContent-Type: application/x-www-form-urlencoded\nContent-Length: ";
    YHTTPStream http;
    http.Open("127.0.0.1", "/form", kFields, server.port);
    EXPECT_TRUE(http.SendHTTPRequest(0));
    // a user's text must not turn into other fields
    const YAttribute text[] = {{"text", u"50% R&B\n1+1=2 \u20AC"}};
    http.Open("127.0.0.1", "/form", text, server.port);
    EXPECT_FALSE(http.SendHTTPRequest(0));
    EXPECT_EQ(server.Requests()[0], head + "9\nHost: 127.0.0.1:" + port + "\nConnection: Close\n\na=x y&b=1");
    EXPECT_EQ(server.Requests()[1], head + "32\nHost: 127.0.0.1:" + port +
                                        "\nConnection: Close\n\ntext=50%25 R%26B%0A1%2B1%3D2 \xE2\x82\xAC");
}

TEST(HTTP, FollowsRedirections) {
    const struct {
        std::string path, location, next;
    } cases[] = {
        {"/folder/page", "other", "/folder/other"},
        {"/page", "other", "/other"},
        {"/folder/page", "/top?u=http://elsewhere/", "/top?u=http://elsewhere/"},
        {"/folder/page", "http://127.0.0.1:PORT/there", "/there"},
    };
    for (const auto& [path, location, next] : cases) {
        Server second({"HTTP/1.0 200 OK\n\nfound"});
        std::string target = location;
        if (const size_t port = target.find("PORT"); port != std::string::npos) {
            target.replace(port, 4, std::to_string(second.port));
        }
        Server first({"HTTP/1.0 302 Found\nLocation: " + target + "\n\n", "HTTP/1.0 200 OK\n\nfound"});
        YHTTPStream http;
        http.OpenGet("127.0.0.1", YString::Widen(path), kFields, first.port);
        EXPECT_TRUE(http.SendHTTPRequest(1)) << location;
        EXPECT_EQ(http.ReadText(), YString("found"));
        Server& asked = target == location ? first : second;
        EXPECT_EQ(asked.Requests().back().substr(0, next.size() + 5), "GET " + next + " ");
    }
    Server server({"HTTP/1.0 302 Found\nLocation: /x\n\n"});
    YHTTPStream http;
    http.OpenGet("127.0.0.1", "/", {}, server.port);
    EXPECT_FALSE(http.SendHTTPRequest(0));
}

TEST(HTTP, RefusesMalformedReplies) {
    const std::pair<const char*, const char*> replies[] = {
        {"", "Invalid HTTP reply header."},
        {"nonsense\n", "Invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\nno colon\n\n", "YHTTPStream invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\nName: value\n", "YHTTPStream reading HTTP reply header."},
    };
    for (const auto& [reply, message] : replies) {
        Server server({reply});
        YHTTPStream http;
        http.OpenGet("127.0.0.1", "/", {}, server.port);
        EXPECT_EQ(FailureOf([&] { http.SendHTTPRequest(1); }), message);
    }
}

TEST(HTTP, RefusesAReplyWithoutEnd) {
    const std::string status = "HTTP/1.0 200 OK\n", line(5000, 'x');
    const std::pair<std::string, std::string> replies[] = {
        {"", line},
        {status, line},
        {status, "Name: " + line + "\n"},
        {status + "\n", line},
        {status + "\n", line + "\n"},
    };
    for (const auto& [start, endless] : replies) {
        Server server({start}, endless);
        YHTTPStream http;
        http.OpenGet("127.0.0.1", "/", {}, server.port);
        EXPECT_NE(FailureOf([&] {
                      http.SendHTTPRequest(0);
                      while (true) http.ReadLineRequired();
                  }),
                  "");
    }
}

TEST(HTTP, GivesUpOnAServerThatNeverComesToAnEnd) {
    for (const std::string start : {"", "HTTP/1.0 200 OK\n\n"}) {
        Server server({start}, "x");
        YHTTPStream http;
        http.OpenGet("127.0.0.1", "/", {}, server.port);
        http.SetTimeLimit(300);
        EXPECT_NE(FailureOf([&] {
                      http.SendHTTPRequest(0);
                      http.ReadLineRequired();
                  }),
                  "");
        EXPECT_EQ(FailureOf([&] { http.ReadLineRequired(); }), "The server has not answered in time.");
    }
}

TEST(HTTP, SplitsAddresses) {
    const struct {
        YString url, host, path;
        uint16_t port;
    } cases[] = {
        {"example.com", "example.com", "/", 80},
        {"http://example.com:8080/a/b", "example.com", "/a/b", 8080},
        {"example.com:/x", "example.com", "/x", 80},
        {"a/b?u=http://c", "a", "/b?u=http://c", 80},
    };
    for (const auto& expected : cases) {
        const YHTTPStream::URL url = YHTTPStream::ParseURL(expected.url);
        EXPECT_EQ(url.host, expected.host);
        EXPECT_EQ(url.path, expected.path);
        EXPECT_EQ(url.port, expected.port);
    }
    EXPECT_EQ(YHTTPStream::EncodeFormValue("A-z 9."), YString("A%2Dz%209%2E"));
}

TEST(TCPClient, ReadsUntilThePeerCloses) {
    Server server({std::string(40, 'x')});
    YTCPClient client;
    char bytes[100];
    EXPECT_EQ(FailureOf([&] { client.Write("x", 1); }), "Could not write to socket stream.");
    EXPECT_EQ(FailureOf([&] { client.Read(bytes, 1); }), "The network socket stream has not been initialized.");
    client.Reconnect(server.port, "localhost");
    EXPECT_FALSE(client.IsDisconnected());
    client.Write("\n\n", 2);
    EXPECT_EQ(client.Read(bytes, 100), 40);
    EXPECT_TRUE(client.IsDisconnected());
    EXPECT_EQ(client.Read(bytes, 100), -1);
    // The first bytes may still leave; a peer that is gone answers them, and the next write fails without a signal.
    EXPECT_NE(FailureOf([&] {
                  for (int i = 0; i < 100; ++i) {
                      client.Write("x", 1);
                      usleep(1000);
                  }
              }),
              "");
}

TEST(TCPClient, SaysWhatItCouldNotReach) {
    uint16_t port;
    {
        const Server gone({});
        port = gone.port;
    }
    YTCPClient client;
    EXPECT_EQ(FailureOf([&] { client.Reconnect(port, "127.0.0.1"); }),
              "Could not connect to a TCP server (host 127.0.0.1, port " + std::to_string(port) + ", code -1).");
    // a host's text ends up in the request, where it must not add a line
    for (const YString& host : {YString("bad host\nX: y"), YString("127.0.0.1\nX: y")}) {
        EXPECT_EQ(FailureOf([&] { client.Reconnect(port, host); }),
                  "Could not resolve network name \"" + host.UTF8() + "\".");
    }
}

TEST(TCPClient, LeavesANameServiceThatHangs) {
    name_service_hangs = true;
    YTCPClient client;
    client.SetTimeLimit(100);
    EXPECT_EQ(FailureOf([&] { client.Reconnect(80, "localhost"); }), "The server has not answered in time.");
    name_service_hangs = false;
}

TEST(SocketStream, SendsDatagrams) {
    const int receiver = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(receiver, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(receiver, reinterpret_cast<sockaddr*>(&address), &size);

    YSocketStream stream;
    stream.SetDatagramTarget(address.sin_addr.s_addr, ntohs(address.sin_port));
    stream.Write("hello", 5);
    char bytes[10];
    EXPECT_EQ(recv(receiver, bytes, sizeof bytes, 0), 5);

    const std::string huge(70'000, 'x');  // more than a datagram holds
    EXPECT_EQ(stream.SendTo(huge.data(), 7, address.sin_addr.s_addr, ntohs(address.sin_port)), 7);
    EXPECT_EQ(stream.SendTo(huge.data(), 70'000, address.sin_addr.s_addr, ntohs(address.sin_port)), -1);
    EXPECT_EQ(FailureOf([&] { stream.Write(huge.data(), 70'000); }), "Not all data have been sent.");
    close(receiver);
}

TEST(HTTP, GivesUpOnASilentServer) {
    Server silent({});  // the system accepts for it
    const auto ask = [&](YHTTPStream& http) {
        return FailureOf([&] {
            http.OpenGet("127.0.0.1", "/", {}, silent.port);
            http.SendHTTPRequest(0);
        });
    };
    YHTTPStream impatient, cancelled;
    impatient.SetTimeout(200);
    EXPECT_NE(ask(impatient), "");
    char byte;
    EXPECT_EQ(FailureOf([&] { impatient.Read(&byte, 1); }), "The server has not answered in time.");

    int asked = 0;
    cancelled.SetTimeout(INT32_MAX);
    cancelled.SetCancelCheck([&] { return ++asked > 4; });
    EXPECT_NE(ask(cancelled), "");

    YThread thread;
    std::atomic<bool> waits = false;
    thread.OnRun.AddHandler(thread.OnFinished, [&] {
        YHTTPStream endless;
        endless.SetTimeout(INT32_MAX);
        endless.SetCancelCheck([&] {
            waits = true;
            return false;
        });
        ask(endless);
    });
    thread.Start();
    EXPECT_TRUE(Eventually([&] { return waits.load(); }));
    thread.Terminate();
}

}  // namespace
