#pragma once

#include <optional>
#include <vector>

// The columns of a splitter, or its rows, with the bars between them. Places are pixels from the first one's start.
struct YSplitterAxis {
    struct Record {
        double size = 100;  // pixels; until the next Distribute, a proportion
        int minimum = 1;
        bool expanded = true;  // else it keeps to its minimum
    };

    int Count() const { return static_cast<int>(records.size()); }
    int MinimalLength() const;
    void Distribute(int length);

    int Start(int index) const;
    int End(int index) const;  // inclusive; its bar follows
    std::optional<int> BarAt(int place) const;
    void MoveBar(int bar, int place);  // as far as the minimums of its two neighbours allow

    std::vector<Record> records;
    int bar_size = 0;

private:
    int BarsLength() const { return Count() > 1 ? (Count() - 1) * bar_size : 0; }
    void Scale(int room);
    void RaiseToMinimums();
};
