#pragma once

#include "ui/graphics/bitmap.h"

class YControl;

// Small pictures of the built-in shapes, in the colours that the style gives to `shown_in`.

YBitmap YPaintShapePreview(const YControl& shown_in, int32_t shape);
YBitmap YPaintStepShapeIcon(const YControl& shown_in, int32_t step_shape);
