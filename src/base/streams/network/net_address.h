#pragma once

#include "base/core/text/string.h"

// An IPv4 address and the name that belongs to it. Failures are exceptions of the network category.
class YNetAddress {
public:
    void SetHost(const YString& host);  // a dotted address or a name
    void SetAddress(uint32_t address);  // in network byte order; asks for its name
    void Resolve(const YString& name);
    void SetLocalHost();  // this machine; a name that nobody knows stands for 127.0.0.1

    uint32_t Address() const { return address_; }
    const YString& HostName() const { return host_name_; }  // the official one
    YString ToText() const;                                 // dotted

private:
    uint32_t address_ = 0;
    YString host_name_;
};
