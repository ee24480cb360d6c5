#pragma once

#include <gmock/gmock.h>

#include "audio/product/product_settings.h"
#include "journeys/journey.h"
#include "support/paths.h"

// What the journeys through the equalizer's own part of the editor share. It begins with the editor open.
class EqualizerJourney : public Journey {
protected:
    explicit EqualizerJourney(const std::string& file = "Veltrim.vst3") : Journey(PLUGINS "/" + file) { Open(); }

    // The project, into a new instance with an open editor. Many VST 2 hosts then write their own copy of each parameter
    // over it.
    void Reload();

    // --- what the host is told ---
    std::string EnabledBands();  // ".....x...."
    YSpectrum Stored(const YString& analysis);
    double DistanceOfAnalyses();  // in dB rms
    bool Hears(double frequency, double gain, double within = 0.2);

    // --- what is seen ---
    YEditedSettings Settings();
    std::string LargeButtons();  // "x" can be clicked, "v" is down, "." is grey
    bool IsBright(int band);
    int TopOfSpectrum(double frequency);              // in rows from the top of the graph
    bool CurvePasses(double frequency, double gain);  // within a pixel
    bool ShowsLine(bool (*matches)(YColor));          // across most of the graph
    int LinesOfText(YPixelPoint from, YPixelPoint to) const;

    // --- the user ---
    void Drag(YPixelPoint from, YPixelPoint to, const std::string& key = {});  // which goes down after the button
    YString OpenBandWindow(int band);
    YString OpenAreasWindow();
    double TeachTheFirstMultiParameter();  // Gain 6, from this value upwards
    std::string Record(const std::string& name, const std::vector<float>& samples);
    void RecordSomethingEndless();  // "endless.wav", in a project where its analysis takes long
};

// The same in each library that INSTANTIATE_JOURNEYS names.
class JourneyInEach : public EqualizerJourney, public testing::WithParamInterface<std::string> {
protected:
    JourneyInEach() : EqualizerJourney(GetParam()) {}

    bool IsLinearPhase() const { return GetParam().starts_with("VeltrimLinearPhase"); }
};

#define INSTANTIATE_JOURNEYS(Suite, ...)                            \
    INSTANTIATE_TEST_SUITE_P(, Suite, testing::Values(__VA_ARGS__), \
                             [](auto run) { return run.param.replace(run.param.find('.'), 1, "_"); })
