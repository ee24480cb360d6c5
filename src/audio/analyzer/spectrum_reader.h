#pragma once

#include <vector>

#include "audio/analyzer/analysis_state.h"

// Turns what an analysis state has accumulated into a spectrum. One thread at a time; only the constructor allocates.
class YSpectrumReader {
public:
    YSpectrumReader(const YAnalysisFormat& format, bool super_resolution);

    // Zeros for a kind that the state doesn't run. `deharmonize` (0 to 1) favours bins whose harmonics sound too.
    void Read(AnalysisState& state, ProcessorKind kind, double deharmonize, YSpectrum& spectrum);

private:
    bool CopyLevels(AnalysisState& state, ProcessorKind kind);
    void BlendBands(YSpectrum& spectrum);
    float* BinsOf(int32_t band) { return bins_.data() + band * format_.Bins(); }

    const YAnalysisFormat& format_;
    int32_t band_count_;
    std::vector<float> bins_;  // band after band
};
