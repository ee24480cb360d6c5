/*
 * Shows a place on the scale from 0 to 1 as the filter's Q.
 */
#include "audio/equalizer/value_q.h"

#include "base/core/text/format.h"

YString YValueQ::Format(double q) const { return YFormat("{0;.2}", scale_.ToFilterQ(q)); }
