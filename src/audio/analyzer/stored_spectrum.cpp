/*
 * Writes a spectrum as its raw floats, and reads one of another length back by resampling it to
 * the fixed number of points.
 */
#include "audio/analyzer/stored_spectrum.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/dsp/audio_files/resample.h"
#include "base/streams/memory_stream.h"

void YStoreSpectrum(YSpectrum& spectrum, const YStoreContext& context) {
    if (context.store) {
        context.item->SetBinaryData(spectrum.data(), sizeof(spectrum), false);
        return;
    }
    YMemoryStream stream;
    context.item->GetBinaryValue(stream, false);
    const auto count = static_cast<int32_t>(stream.Bytes().size() / sizeof(float));
    if (count == 0) return;
    // Resampling happens in place, so the buffer must hold the longer of input and result.
    std::vector<float> values(static_cast<size_t>(std::max(count, kYSpectrumPoints)));
    std::memcpy(values.data(), stream.Bytes().data(), static_cast<size_t>(count) * sizeof(float));
    for (float& value : values) {
        // Done before the resampling, which would spread a NaN to its neighbours.
        if (!std::isfinite(value)) value = 0;
    }
    YResampleLinearInPlace(values.data(), count, kYSpectrumPoints);
    std::copy_n(values.begin(), kYSpectrumPoints, spectrum.begin());
}
