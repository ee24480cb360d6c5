#pragma once

#include <atomic>
#include <vector>

#include "audio/analyzer/spectrum.h"

// The spectra of an analyzer's latest frames on their way from the audio thread to the display. One writer, one reader,
// no lock; what comes while all rows are waiting is lost.
class YSonogramRows {
public:
    // `fill(spectrum)` is only called when there is room.
    template <typename Fill>
    void Push(Fill&& fill) {
        if (written_ - read_ == kRows) return;
        fill(rows_[written_ % kRows]);
        ++written_;
    }

    // Calls `take(spectrum)` for each waiting row, the oldest first.
    template <typename Take>
    void PopAll(Take&& take) {
        for (const uint32_t end = written_; read_ != end; ++read_) take(rows_[read_ % kRows]);
    }

private:
    static constexpr uint32_t kRows = 256;

    std::vector<YSpectrum> rows_ = std::vector<YSpectrum>(kRows);
    std::atomic<uint32_t> written_ = 0, read_ = 0;
};
