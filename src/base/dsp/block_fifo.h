#pragma once

#include <algorithm>
#include <array>

#include "base/dsp/array_queue.h"

// Serves a processor that works on whole blocks, whatever lengths the host brings, at the price of one block's delay.
// Allocates only when it is constructed.
template <int32_t kBlock = 512>
class YBlockFIFO {
public:
    YBlockFIFO() {
        input_.Reserve(2 * kBlock);
        output_.Reserve(2 * kBlock);
        output_.PushValue(0, kBlock);
    }

    // `process(float* block)` changes kBlock samples in place. `destination` may be `source`.
    template <typename Process>
    void Transfer(float* destination, const float* source, int32_t count, Process&& process) {
        for (int32_t done = 0; done < count; done += kBlock) {
            const int32_t length = std::min(kBlock, count - done);
            input_.Push(source + done, length);
            if (input_.Count() >= kBlock) {
                input_.Pop(block_.data(), kBlock);
                process(block_.data());
                output_.Push(block_.data(), kBlock);
            }
            output_.Pop(destination + done, length);
        }
    }

private:
    YArrayQueue<float> input_, output_;
    std::array<float, kBlock> block_{};
};
