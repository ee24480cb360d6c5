#pragma once

#include "ui/graphics/geometry.h"

// Cut a segment down to its part inside the rectangle, with its left end first. False when nothing is left; the ends
// may have been changed even then.

// The new ends are truncated, not rounded.
bool YClipLine(const YRect& clip, YPoint& a, YPoint& b);

// False also for a rectangle with a single row or column, and for an end that is not finite.
bool YClipLineD(const YRect& clip, YPointF& a, YPointF& b);
