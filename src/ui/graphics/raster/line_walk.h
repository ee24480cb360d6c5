#pragma once

#include <cmath>
#include <cstdint>
#include <cstdlib>

#include "ui/graphics/line_clip.h"

// Smooth lines, one pixel wide. Both walks clip the line and call plot(x, y, coverage) for what it covers, never with
// a coverage of 0. A plotted pixel may lie one outside the clip.

// Bresenham's pixel gets most of the coverage, its neighbour on the other side of the true line the rest.
template <typename Plot>
void YWalkLine(const YRect& clip, YPoint from, YPoint to, Plot&& plot) {
    if (!YClipLine(clip, from, to)) return;
    const int width = std::abs(to.x - from.x), height = std::abs(to.y - from.y);
    const YPoint x_step = {to.x < from.x ? -1 : 1, 0}, y_step = {0, to.y < from.y ? -1 : 1};
    const YPoint forward = width > height ? x_step : y_step, sideways = width > height ? y_step : x_step;
    const int length = std::max(width, height), rise = std::min(width, height);

    YPoint at = from;
    int drift = 0;  // of the true line from the pixel's centre, in pixels times `length`
    for (int step = 0; step < length; ++step) {
        const int offset = 256 * drift / length;
        plot(at.x, at.y, static_cast<uint8_t>(255 - std::abs(offset)));
        if (offset != 0) {
            const YPoint neighbour = offset > 0 ? at + sideways : at - sideways;
            plot(neighbour.x, neighbour.y, static_cast<uint8_t>(std::abs(offset)));
        }
        at += forward;
        drift += rise;
        if (2 * drift >= length) {
            at += sideways;
            drift -= length;
        }
    }
    plot(to.x, to.y, uint8_t{255});
}

// Samples one pixel apart, each spread over the four pixels around it. The far end gets one only if a step lands on it.
template <typename Plot>
void YWalkLineF(const YRect& clip, YPointF from, YPointF to, Plot&& plot) {
    if (!YClipLineD(clip, from, to)) return;
    const YPointF way = to - from;
    const double length = std::sqrt(way.x * way.x + way.y * way.y);
    const YPointF direction = length > 0 ? way * (1 / length) : YPointF{};
    const auto spread = [&](int x, int y, int weight) {
        if (weight >= 256) plot(x, y, static_cast<uint8_t>(weight >> 8));
    };
    constexpr double kNearly = 0.05;  // or some of a curve's many short pieces would have no end, and leave dark dots
    for (int step = 0; step <= length + kNearly; ++step) {
        const YPointF at = from + direction * std::min<double>(step, length);
        const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
        const int right = static_cast<int>((at.x - x) * 255), down = static_cast<int>((at.y - y) * 255);
        spread(x + 1, y + 1, (right + 1) * down);
        spread(x + 1, y, (right + 1) * (255 - down));
        spread(x, y + 1, (256 - right) * down);
        spread(x, y, (256 - right) * (255 - down));
    }
}
