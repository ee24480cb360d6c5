#include "base/streams/network/net_address.h"

#include <algorithm>
#include <cstring>

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/platform/socket.h"

void YNetAddress::SetHost(const YString& host) {
    if (const auto address = YParseHostAddress(host.UTF8())) {
        SetAddress(*address);
    } else {
        Resolve(host);
    }
}

void YNetAddress::SetAddress(uint32_t address) {
    address_ = address;
    host_name_ = YString::FromUTF8(YFindHostName(address));
}

void YNetAddress::Resolve(const YString& name) {
    const std::string bytes = name.UTF8();
    const bool is_name = std::ranges::all_of(bytes, [](unsigned char byte) { return byte > ' '; });
    const auto host = is_name ? YFindHost(bytes) : std::nullopt;
    if (!host) {
        throw YException(YFormat(YTranslate("Could not resolve network name \"{0}\"."), name), YErrorCategory::Network);
    }
    address_ = host->address;
    host_name_ = YString::FromUTF8(host->name);
}

void YNetAddress::SetLocalHost() {
    const std::string name = YOwnHostName();
    if (name.empty()) throw YException(YTranslate("Could not resolve host network name."), YErrorCategory::Network);
    const auto host = YFindHost(name);
    address_ = host ? host->address : *YParseHostAddress("127.0.0.1");
    host_name_ = YString::FromUTF8(host ? host->name : name);
}

YString YNetAddress::ToText() const {
    uint8_t octets[4];
    std::memcpy(octets, &address_, sizeof octets);
    return YFormat("{0}.{1}.{2}.{3}", octets[0], octets[1], octets[2], octets[3]);
}
