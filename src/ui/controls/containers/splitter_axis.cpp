/*
 * Shares a length among columns or rows, and finds and moves the bars between them. Distribute
 * scales the sizes to the room that the bars leave, then raises those below their minimum at the
 * cost of others. Sizes are fractional, but Start and End round each one down to whole pixels.
 */
#include "ui/controls/containers/splitter_axis.h"

#include <algorithm>

int YSplitterAxis::MinimalLength() const {
    int length = BarsLength();
    for (const Record& record : records) length += record.minimum;
    return length;
}

void YSplitterAxis::Distribute(int length) {
    const int room = length - BarsLength();
    // Without room the sizes stay as they are, so the shares outlast a splitter that is briefly
    // too small.
    if (room < 1) return;
    Scale(room);
    RaiseToMinimums();
}

void YSplitterAxis::Scale(int room) {
    double fixed = 0, weight = 0;
    for (Record& record : records) {
        if (!record.expanded || record.size < record.minimum) record.size = record.minimum;
        double& sum = record.expanded ? weight : fixed;
        sum += std::max(record.size, 1.0);
    }
    const double free = std::max(0.0, room - fixed);
    int remaining = Count();
    for (Record& record : records) {
        // Each expanded record weighs at least 1, so this means that none is expanded. The room is
        // then split evenly: 100 among three gives 33, 33 and 34.
        if (weight < 1) {
            const int share = room / remaining--;
            record.size = share;
            room -= share;
        } else if (record.expanded && weight != free) {  // sizes that fit stay exactly as they were dragged
            // With a room of 620 and 20 fixed, 600 are free; sizes of 100 and 200 become 200 and
            // 400.
            record.size = std::max(1.0, std::min(free * record.size / weight, free));
        }
    }
}

// The pixels come from the first that can spare them; if together they can't, nothing changes.
void YSplitterAxis::RaiseToMinimums() {
    const auto spare = [](const Record& record) { return static_cast<int>(record.size - record.minimum); };
    int deficit = 0, surplus = 0;
    for (const Record& record : records) {
        int& sum = spare(record) < 0 ? deficit : surplus;
        sum += std::abs(spare(record));
    }
    // Sizes 10, 100 and 100 with minimums 30, 50 and 90 lack 20 and can spare 60, so they become
    // 30, 80 and 100.
    if (deficit == 0 || surplus < deficit) return;
    for (Record& record : records) {
        if (spare(record) < 0) {
            record.size = record.minimum;
        } else if (record.expanded) {
            const int given = std::min(spare(record), deficit);
            record.size -= given;
            deficit -= given;
        }
    }
}

int YSplitterAxis::Start(int index) const { return index == 0 ? 0 : End(index - 1) + 1 + bar_size; }

int YSplitterAxis::End(int index) const { return Start(index) + static_cast<int>(records[index].size) - 1; }

std::optional<int> YSplitterAxis::BarAt(int place) const {
    for (int bar = 0; bar + 1 < Count(); ++bar) {
        if (place > End(bar) && place < Start(bar + 1)) return bar;
    }
    return {};
}

void YSplitterAxis::MoveBar(int bar, int place) {
    Record &before = records[bar], &after = records[bar + 1];
    const int both = static_cast<int>(before.size + after.size);
    // The two neighbours keep their sum, so other bars stay put. With sizes of 100 each, minimums
    // of 30 and a start of 0, a place of 190 gives 170 and 30. If both minimums don't fit, the
    // first one wins.
    before.size = std::max(std::min(place - Start(bar), both - after.minimum), before.minimum);
    after.size = both - before.size;
}
