#pragma once

#include <exception>
#include <utility>

#include "base/streams/stream.h"

// A stream as a C library's callbacks use it. No exception may pass through the library, so a failure is kept until
// the library has given up.
class YLibraryStream {
public:
    explicit YLibraryStream(YStream& stream) : stream_(stream) {}

    // False when work(stream) threw.
    template <typename Work>
    bool Try(Work&& work) {
        try {
            std::forward<Work>(work)(stream_);
        } catch (const YException&) {
            failure_ = std::current_exception();
        } catch (const std::exception&) {
            failure_ = std::current_exception();
        }
        return !failure_;
    }

    void RethrowFailure() const {
        if (failure_) std::rethrow_exception(failure_);
    }

private:
    YStream& stream_;
    std::exception_ptr failure_;
};
