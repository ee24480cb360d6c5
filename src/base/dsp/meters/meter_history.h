#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace YMeters {

class YSource;

// What a time graph shows of a source: for each of its columns a position on the graph's scale. It belongs to the
// reading thread and takes no lock.
//
// The columns are a ring. A scrolling graph starts painting at Position(), where the oldest entry is; a static one
// starts at 0 and marks Position().
class YHistory {
public:
    explicit YHistory(const YSource& source);

    // Takes the points that have come since the last call; answers whether there were any.
    bool Drain(double time_graph_floor_db);
    void Skip();  // passes over them
    void Clear();
    // A scrolling history keeps its newest entries, a static one keeps every entry in its column.
    void SetLength(int length, bool static_mode);
    // Turns the ring so that this column is written next. Goes with YSource::AlignPoints.
    void SetPosition(int position);

    int Position() const { return position_; }
    std::span<const float> Values() const { return values_; }
    std::span<const float> SecondValues() const { return second_values_; }

private:
    int Length() const { return static_cast<int>(values_.size()); }
    void RotateLeft(int columns);

    const YSource& source_;
    uint64_t points_read_;
    std::vector<float> values_, second_values_;
    int position_ = 0;
};

}  // namespace YMeters
