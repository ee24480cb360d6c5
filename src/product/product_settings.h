#pragma once

#include "analyzer/spectral_analyzer.h"
#include "product/matching.h"

// The long-term spectrum of a recording: the one that runs through the plug-in, or the one that it should resemble.
struct YAnalysis {
    YSpectrum spectrum = {};
    bool defined = false;
};

// What the effect keeps in a project beside its parameters and bands. Copied under the effect's lock, so that saving and
// loading never hold the audio back.
struct YProductSettings {
    void Store(const YStoreContext& context);  // both ways

    YAnalysis target, source;
    YMatchingSettings matching;
    YSpectralAnalyzer::Settings analyzer;
};
