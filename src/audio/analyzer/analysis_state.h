#pragma once

#include <array>
#include <memory>

#include "audio/analyzer/analysis_format.h"
#include "audio/analyzer/block_processor.h"
#include "base/core/threads/lock.h"

// One analysed signal: the frame that is being filled, and what is kept of the frames before it. The analyzer feeds and
// configures it, and holds its lock while a block of audio comes in; the display reads between two blocks.
class AnalysisState {
public:
    struct Settings {
        double overlap = 0.75;  // part of a frame that the next one repeats
        bool super_resolution = false;
        std::array<bool, kProcessorKinds> kinds = {};

        bool operator==(const Settings&) const = default;
    };

    // Frames of silence are left out: they would drag an average of levels down, the loudest frequencies most.
    bool skip_silence = false;

    void Reset();                        // forgets all frames, also the one being filled
    bool HasFrames(ProcessorKind kind);  // of every band

private:
    friend class YSpectralAnalyzer;
    friend class YSpectrumReader;

    struct Band {
        std::vector<float> samples;
        int32_t fill = 0;
        double sample_rate = 0, frames_per_second = 0;
        LowpassCascade::States filter;  // towards the next band
        std::array<std::unique_ptr<BlockProcessor>, kProcessorKinds> processors;
    };
    struct Bands {
        Bands() = default;
        Bands(const YAnalysisFormat& format, const Settings& settings);

        int32_t overlap = 0;
        bool silent = false;      // frames are being left out
        std::vector<Band> bands;  // one, or five in super-resolution
        LowpassCascade::States decimation_filter;
        int32_t next_kept = 0;  // by the decimation, counted from the next sample that comes in
    };

    // Takes the new bands over, with everything accumulated that still fits; leaves the old ones in `bands`.
    void Exchange(Bands& bands);
    void SetAverageLength(double seconds);  // on the thread that exchanges bands

    YLock lock_;
    Bands current_;
};
