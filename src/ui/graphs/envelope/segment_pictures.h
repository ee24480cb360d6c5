#pragma once

#include "base/dsp/envelopes/envelope.h"
#include "ui/graphics/alpha_mask.h"

// A small picture of the shape, rising from the bottom left to the top right, with a dot for its curvature handle.
YAlphaMask YDrawSegmentPicture(YEnvelope::SegmentType type);
