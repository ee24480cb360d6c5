#include "base/streams/network/maker_server.h"

#include "base/core/text/format.h"
#include "base/core/threads/lock.h"

namespace {

constinit YLock lock;

YMakerServer& Setting() {
    static auto& server = *new YMakerServer;  // reports may still be under way when the process ends
    return server;
}

}  // namespace

YMakerServer YMakerServer::Get() {
    const YLockGuard guard(lock);
    return Setting();
}

void YMakerServer::Set(const YMakerServer& server) {
    const YLockGuard guard(lock);
    Setting() = server;
}

YString YMakerServer::Address(const YString& path) const {
    if (!Exists()) return {};
    return port == 80 ? host + path : YFormat("{0}:{1}{2}", host, port, path);
}
