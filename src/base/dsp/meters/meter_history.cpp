/*
 * Copies a source's finished points into a ring of graph columns, already converted to the graph's
 * scale. The source numbers its points; the history remembers how far it has read and takes the
 * rest in Drain. Both value rings share one length and one write position, so every change of size
 * or rotation must treat them alike.
 */
#include "base/dsp/meters/meter_history.h"

#include <algorithm>
#include <utility>

#include "base/dsp/meters/meter_source.h"

namespace YMeters {

YHistory::YHistory(const YSource& source) : source_(source), points_read_(source.Points().Count()) {}

bool YHistory::Drain(double time_graph_floor_db) {
    const uint64_t end = source_.Points().Count();
    // The points count as read even if there are no columns yet, so a later SetLength doesn't
    // bring old ones in.
    const uint64_t waiting = end - std::exchange(points_read_, end);
    if (waiting == 0 || values_.empty()) return false;

    // Points that are lost still take their columns, or graphs that are drained together would drift apart.
    const uint64_t taken = std::min({waiting, YPointRing::kCapacity, uint64_t{values_.size()}});
    // Of 14 points for 10 columns the last 10 are taken. From position 3 the start moves to 7, and
    // after 10 writes it is 7 again, just as if all 14 had been written.
    position_ = static_cast<int>((position_ + waiting - taken) % values_.size());
    for (uint64_t number = end - taken; number < end; ++number) {
        const YHistoryPoint point = source_.Points().At(number);
        values_[position_] = static_cast<float>(source_.ToGraphScale(point.value, time_graph_floor_db));
        second_values_[position_] = static_cast<float>(source_.ToGraphScale(point.second, time_graph_floor_db));
        position_ = (position_ + 1) % Length();
    }
    return true;
}

void YHistory::Skip() { points_read_ = source_.Points().Count(); }

void YHistory::Clear() {
    for (auto* columns : {&values_, &second_values_}) std::ranges::fill(*columns, static_cast<float>(source_.floor));
    Skip();
    position_ = 0;
}

void YHistory::SetLength(int length, bool static_mode) {
    length = std::max(length, 0);
    const int added = length - Length();
    if (added == 0) return;
    // Brings the oldest entry to column 0, so that a scrolling history grows and shrinks at its
    // old end and keeps the newest entries.
    if (!static_mode && position_ < Length()) RotateLeft(position_);
    if (!static_mode || position_ >= length) position_ = 0;

    const auto floor = static_cast<float>(source_.floor);
    for (auto* columns : {&values_, &second_values_}) {
        if (static_mode) {
            columns->resize(length, floor);
        } else if (added > 0) {
            columns->insert(columns->begin(), added, floor);
        } else {
            columns->erase(columns->begin(), columns->begin() - added);
        }
    }
}

void YHistory::SetPosition(int position) {
    if (position < 0) return;
    if (position < Length()) {
        // Moves the entry at the old position to the new one: with 10 columns, going from 8 to 2
        // turns the ring left by 6.
        RotateLeft((position_ - position + Length()) % Length());
    } else {
        // A position beyond the columns drops them all but is remembered. A static SetLength that
        // makes room for it keeps it; a scrolling one starts at 0.
        values_.clear();
        second_values_.clear();
    }
    position_ = position;
}

void YHistory::RotateLeft(int columns) {
    for (auto* ring : {&values_, &second_values_}) std::rotate(ring->begin(), ring->begin() + columns, ring->end());
}

}  // namespace YMeters
