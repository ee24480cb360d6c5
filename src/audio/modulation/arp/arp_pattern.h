#pragma once

#include <array>
#include <cstdint>

#include "base/streams/xml/storable.h"

// Switches in rows, with a column for each step of the arpeggiator.
class YArpMatrix {
public:
    static constexpr int32_t kSteps = 32, kMaxRows = 24;

    YArpMatrix(int32_t rows, int32_t default_row) : rows_(rows), default_row_(default_row) { Clear(); }

    int32_t Rows() const { return rows_; }
    bool IsSet(int32_t row, int32_t step) const { return cells_[row * kSteps + step] != 0; }
    void Set(int32_t row, int32_t step, bool on) { cells_[row * kSteps + step] = on; }
    int32_t FirstRow(int32_t step) const;  // that is set; Rows() when none is
    void Clear();                          // to the default row in every step

    // Sets only the rows that `pick` gives, `count` times for each step.
    template <typename Pick>
    void Fill(int32_t count, Pick pick) {
        cells_ = {};
        for (int32_t i = 0; i < kSteps * count; ++i) Set(pick(), i / count, true);
    }

    // Both ways, as the text of the context's item. One that is too short counts only where `partly` says so.
    void Store(const YStoreContext& context, bool partly);

private:
    int32_t rows_, default_row_;
    std::array<uint8_t, kMaxRows * kSteps> cells_;
};

// What the arpeggiator plays at each step. A plain value.
struct YArpPattern {
    // The rows of the notes
    enum Row : int32_t {
        kOctaveAbove,  // the lowest held note and 12 semitones, then 11 ...
        kLowest = 12,  // then the four held notes above it
        kRandom = 17,
        kUp,
        kUpBy2,
        kDown,
        kDownBy2,
        kUpDown,   // plays its ends once
        kUpDown2,  // twice
        kRowCount
    };

    void Randomize();
    void RandomizeNoteMatrix();
    void RandomizeOctaveMatrix();
    static void RandomizeLevelMatrix(YArpMatrix& matrix);  // mostly to 100 %
    void Store(const YStoreContext& context);              // both ways

    YArpMatrix notes{kRowCount, kUp};  // each set row plays; of the others only the first counts
    YArpMatrix octaves{5, 2};          // +2 to -2
    YArpMatrix velocities{4, 0}, lengths{4, 0}, probabilities{4, 0};  // 100 % to 25 %
    bool Monophonic = false;                                          // editing and randomising keep to one note a step
    bool IgnoreVelocity = true;                                       // of the held notes
};
