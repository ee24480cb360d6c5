#pragma once

#include <array>

#include "audio/analyzer/block_processor.h"
#include "audio/analyzer/spectrum.h"
#include "base/core/color.h"
#include "base/dsp/envelopes/envelope.h"
#include "base/dsp/spectral/signal_window.h"
#include "base/values/gradient.h"

enum class YSpectralAnalyzerChannelMode : int32_t { Left, Right, Mix, LeftAndRight };
inline constexpr YEnumNameIndex kYAnalyzerChannelModeNames("Left", "Right", "Mix", "Left and right");

// How one curve of the analyzer looks.
struct YCurveStyle {
    void Store(const YStoreContext& context);
    bool operator==(const YCurveStyle&) const = default;

    bool Fill = false, Thick = true;
    bool Peaks = false;            // labels of the strongest peaks
    bool ShowColorValues = false;  // a strip of sonogram colours along the bottom
    bool ShowColorValuesFill = false;
    bool OverrideColor = false;  // its own colour in place of the style's
    YColor Color;
};

// Everything that users set of an analyzer; stored in projects and presets. A loaded value may be anything: the
// analyzer brings all of them into range when it applies them.
struct YAnalyzerSettings {
    YAnalyzerSettings();

    void Store(const YStoreContext& context);            // both ways; leaves a hidden comparison out
    void StoreComparison(const YStoreContext& context);  // into the same element
    bool operator==(const YAnalyzerSettings&) const = default;

    // Of an analyzer that analyses a recording for the matching. Such analyses are compared with each other, perhaps years
    // later, so all have the same frames: nothing but the channels and Freeze is taken from these settings.
    YAnalyzerSettings ForRecordings(double sample_rate) const;

    bool Enabled = true;
    int32_t Source = 1;  // without effect
    YSpectralAnalyzerChannelMode AnalyzerChannelMode = YSpectralAnalyzerChannelMode::Mix;
    bool Freeze = false;

    // Frames
    bool SuperResolution = false;  // five bands of 2048 points in place of one transform
    int32_t FFTSizePow = 12;       // 10 to 18
    int32_t OverlapPow = 2;        // 0 to 12; a frame starts every 1 / 2^n of its length
    YSignalWindowShape WindowType = YSignalWindowShape::Hann;
    double AverageLength = 0.1;           // seconds
    double TimeResolution = 0;            // 0 to 1
    double PeakDetection = 0;             // 0 to 1: how far everything but the peaks is lowered
    double PeakDetectionThreshold = -40;  // dB below the loudest bin
    struct Processor {
        bool Enabled = false;
        YCurveStyle style;
        bool operator==(const Processor&) const = default;
    };
    std::array<Processor, kProcessorKinds> Processors;

    // Display
    double Slope = 3;  // dB an octave
    double Gain = 0;   // dB
    double Deharmonize = 0;
    double Decay = 0;
    double Smoothness = 0.01;
    bool MaximizedSmoothing = false;
    bool Normalize = true;
    int32_t ViewType = 0;  // a curve, thirds of octaves, octaves
    int32_t ResolutiondB = -60;
    double Alpha = 1;
    bool EnableWhenHidden = true;
    YEnvelope Prefiltering;
    double Depth = 1;  // of the prefiltering
    bool ComparisonEnable = false;
    YSpectrum comparison = {};
    YCurveStyle comparison_style;
    struct SonogramSettings {
        bool Enabled = false;
        double Alpha = 1;
        YValueToColor Colors;
        bool operator==(const SonogramSettings&) const = default;
    } Sonogram;
};
