/*
 * Runs a block processor on overlapping stretches of a stream. Each stretch is the kept input, the
 * new input and zeros for silent margins; its first `count` samples go out and the rest waits in
 * overlap_ to be joined with the next.
 */
#include "base/dsp/overlap_add.h"

#include <algorithm>

YAudioOverlapAdd::YAudioOverlapAdd(Margin lead, Margin tail, int32_t longest_block)
    : lead_(lead),
      tail_(tail),
      history_(static_cast<size_t>((lead.silent ? 0 : lead.length) + (tail.silent ? 0 : tail.length))),
      overlap_(static_cast<size_t>(lead.length + tail.length)) {
    work_.reserve(overlap_.size() + static_cast<size_t>(longest_block));
}

void YAudioOverlapAdd::Reset() {
    std::ranges::fill(history_, 0.0f);
    std::ranges::fill(overlap_, 0.0f);
}

void YAudioOverlapAdd::Process(const float* source, float* destination, int32_t count) {
    const int32_t margins = lead_.length + tail_.length;
    // The history is refilled from this block alone, which takes at least that many samples.
    if (count < margins) {
        std::fill_n(destination, count, 0.0f);
        return;
    }
    // Stays within the reserved memory as long as count doesn't exceed longest_block.
    work_.assign(static_cast<size_t>(margins + count), 0);
    const auto input = std::ranges::copy(history_, work_.begin() + (lead_.silent ? lead_.length : 0)).out;
    std::copy_n(source, count, input);
    // With margins of 3 and 2, neither silent, the last 5 input samples are kept. This comes
    // before any output is written, so source and destination may be the same buffer.
    std::copy(source + count - history_.size(), source + count, history_.begin());
    ProcessBlock(work_);

    // Without `added` the old overlap replaces the new lead, whereas in the tail margin the new
    // samples stay.
    for (int32_t i = 0; i < lead_.length; ++i) work_[i] = lead_.added ? work_[i] + overlap_[i] : overlap_[i];
    if (tail_.added) {
        for (int32_t i = lead_.length; i < margins; ++i) work_[i] += overlap_[i];
    }
    std::copy_n(work_.begin(), count, destination);
    std::copy(work_.begin() + count, work_.end(), overlap_.begin());
}
