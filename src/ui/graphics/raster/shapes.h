#pragma once

#include "ui/graphics/raster/paint.h"

// The shapes of the software drawer. Outlines are one pixel wide, slopes and curves smooth. Any coordinates will do. A
// negative radius counts as 0; a rectangle's is at most half its smaller side; one above 32767 draws nothing.

void YPaintLine(const YPaint& paint, YPoint from, YPoint to);
void YPaintLineF(const YPaint& paint, YPointF from, YPointF to);
void YPaintRectangle(const YPaint& paint, const YRect& rect);

void YPaintRoundRectangle(const YPaint& paint, const YRect& rect, int radius);
void YPaintCircle(const YPaint& paint, YPoint center, int radius);
void YFillRoundRectangle(const YPaint& paint, const YRect& rect, int radius);
void YFillCircle(const YPaint& paint, YPoint center, int radius);
