#pragma once

#include "audio/analyzer/analyzer_settings.h"
#include "audio/analyzer/frequency_areas.h"
#include "audio/product/matching.h"

// The long-term spectrum of a recording: the one that runs through the plug-in, or the one that it should resemble.
struct YAnalysis {
    YSpectrum spectrum = {};
    bool defined = false;

    bool operator==(const YAnalysis&) const = default;
};

// The colours of the product's curves
inline constexpr YColor kInputColor = YColor::FromRGB(0, 96, 0), kOutputColor = YColor::FromRGB(0, 172, 0);
inline constexpr YColor kTargetColor = YColor::FromRGB(0, 64, 172), kSourceColor = YColor::FromRGB(172, 64, 0);

// What the user sets in the editor beside parameters and bands.
struct YEditedSettings {
    YEditedSettings();
    bool operator==(const YEditedSettings&) const = default;

    YMatchingSettings matching;
    YEnvelope transformation;  // of the amounts that the matching adds, from 0 to 1
    YAnalyzerSettings analyzer;
    YEnvelope drawn_source;  // a source drawn by hand over the analyzer's levels: dB over log10 of the frequency
    YFrequencyAreas areas;
};

// All that the effect keeps in a project beside its parameters and bands. None of it is read while audio is processed.
struct YProductSettings : YEditedSettings {
    void Store(const YStoreContext& context);  // both ways

    YAnalysis target, source;
};

void YForgetAnalyses(YXMLItem& settings);  // that were stored
