#pragma once

#include "base/core/text/string.h"

// What kind of failure an exception reports; the hundreds group streams, network and graphics.
enum class YErrorCategory : int32_t {
    General = 0,
    NotProvided = 1,  // an operation that the class does not have
    InvalidArgument = 2,
    StreamData = 256,  // reading, writing or seeking failed, or the contents are not accepted
    StreamOpen = 257,  // a file or a coder could not be opened or set up
    StreamNotReady = 258,
    Network = 512,
    HttpReply = 513,
    Graphics = 768,
};

// The one exception of the system, thrown by value. Nothing of it leaves the library: see YGuardBoundary.
class YException {
public:
    explicit YException(YString message, YErrorCategory category = YErrorCategory::General)
        : message_(std::move(message)), category_(category) {}
    virtual ~YException() = default;

    const YString& Message() const { return message_; }
    YErrorCategory Category() const { return category_; }

private:
    YString message_;
    YErrorCategory category_;
};
