#pragma once

#include "ui/graphics/geometry.h"

// Where tabs lie in a row. Each is its caption with a margin on either side, and overlaps its neighbours.
struct YTabRow {
    YRect area;
    int left = 0, right = 0, overlap = 0;

    constexpr int Step(int caption_width) const { return caption_width + left + right - overlap; }  // to the next tab
    constexpr YRect CaptionRect(const YRect& tab) const {
        return {tab.left + left, tab.top, tab.right - right, tab.bottom};
    }
    // A tab of its caption's width that begins `offset` into the row.
    constexpr YRect NaturalTab(int offset, int caption_width) const {
        return YRect::At({area.left + offset, area.top}, {caption_width + left + right, area.Height()});
    }
    // One of `count` tabs that share the row equally.
    constexpr YRect FittedTab(int index, int count) const {
        const int captions = area.right - area.left - FittedWidth(count, 0);
        const int start = area.left + index * Step(0);
        return {start + captions * index / count, area.top, start + left + right + captions * (index + 1) / count,
                area.bottom};
    }
    constexpr int FittedWidth(int count, int caption_width) const { return count * Step(caption_width) + overlap; }
};
