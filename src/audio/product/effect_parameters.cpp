/*
 * Declares the effect's parameters in two groups, general and analyser: names, ranges, defaults,
 * help texts, flags and places in the editor. One function serves both editions, and
 * kLinearPhaseEdition decides at compile time whether the mode parameter is set up. For a
 * parameter the Set call comes first, and flags and places are then adjusted on top of it. The
 * last five analyser parameters are declared in full and then hidden.
 */
#include "audio/product/effect_parameters.h"

#include "base/streams/files/documentation.h"

void YDescribeEffectParameters(YEffectParameters& p) {
    p[kGeneralGroup].SetGroup("General parameters",
                              "<name>General parameters panel</name> contains general processing parameters, such gain "
                              "or dry/wet controls.");
    // The other edition leaves kMode without a name, choices or flags from here, so code shared by
    // both has to check the edition before relying on it.
    if constexpr (kLinearPhaseEdition) {
        p[kMode].SetEnum("Mode", "mode", YLoadDocumentation("E_LinearPhaseMode"),
                         {"Normal", "Linear-phase", "Linear-phase FFT based"}, 1);
        // Takes the mode out of the host's parameters and out of randomisation, so neither
        // automation nor a random setting switches the kind of processing. Other flags stay as
        // they were.
        p[kMode].flags &= ~(kYParameterHost | kYParameterRandomisable);
        p[kMode].flags |= kYParameterLargeLabel;
        // A slider or a value button beside it would be as wide, and the editor too wide for a small screen.
        p[kMode].look.sliders.span = p[kMode].look.buttons.span = 2;
    }
    // Runs from 0 to 1 and starts at 1, fully wet; the text shows this as a percentage.
    p[kDryWet].SetFloat("Dry/wet", "depth", YLoadDocumentation("E_DryWet"), 0, 1, 1, {}, &kYPercentText);
    p[kDryWet].flags |= kYParameterLargeLabel;
    // No cell stays empty: it fills its row, unless its knob stands beside the mode.
    p[kDryWet].look.SetPlaces({.span = 2});
    // Has to follow SetPlaces, whose span of 2 it narrows for knobs. The mode takes 2 columns as
    // slider or buttons but not as a knob, so there the two can share a row.
    if constexpr (kLinearPhaseEdition) p[kDryWet].look.knobs.span = 1;
    p[kGain].SetFloat("Gain", "gain", "<name>Gain</name> defines output gain applied after the equalization.", -24, 24,
                      0, "{+0.2} dB");
    // Without the randomisable flag, a random setting can't shift the output level by as much as
    // 24 dB.
    p[kGain].flags &= ~(kYParameterFullUpdate | kYParameterRandomisable);
    p[kGain].flags |= kYParameterOutputGain;
    p[kSoftSaturation].SetFloat(
        "Soft saturation", "SoftSaturation",
        "<name>Soft saturation</name> defines amount of saturation simulating analog equalizers.", 0, 1, 0, {},
        &kYPercentText);

    p[kAnalyserGroup].SetGroup("Analyser",
                               "<name>Analyser panel</name> contains settings of the analyser engine. None of the "
                               "parameters affect the resulting sound, <reference>Smoothness</reference> affects "
                               "automatic equalization however.",
                               true);
    // Few rows in every editor mode, which leaves the most room to the graph.
    p[kGeneralGroup].look.SetPlaces({.columns = 2});
    // Set after the general group's two columns: the analyser keeps to a single column and shares
    // the row with that group.
    p[kAnalyserGroup].look.SetPlaces({.columns = 1, .ratio = 55, .same_row = true});
    // The range ends at 0.2, so the percentage shown runs from 0 to 20% and starts at 5%.
    p[kSmoothness].SetFloat(
        "Smoothness", "smooth",
        "<name>Smoothness</name> makes the analyser smooth out the curve, so it contains less bumping. It approximates "
        "energy in each frequency and the resulting graph may be easier to understand. Also the smoothness affects the "
        "automatic equalization. Usually higher value provides more natural results, however you should verify using "
        "your ears.",
        0, 0.2, 0.05, {}, &kYPercentText);
    p[kSmoothness].flags |= kYParameterLargeLabel;
    p[kAverageLength].SetFloat(
        "Average length", "average",
        "<name>Averaging</name> makes the analyser show mean values over a specified period of time, which makes the "
        "values \"jump\" less and display more user-friendly value, which is however not so accurate in the "
        "time-domain.",
        0, 5, 1, {}, &kYMillisecondsText);

    // From here on the shown names are placeholders, while the second strings, such as "slope" and
    // "overlap", still tell the parameters apart. Keep them distinct from those of the visible
    // parameters.
    p[kReserved1].SetFloat(
        "RESERVED1", "slope",
        "<name>Slope</name> makes the analyser increase magnitude of higher frequencies, since they are typically "
        "lower in energy. 3dB per octave is a typical value, which makes pink noise horizontal as pink noise contains equal "
        "energy in each octave.",
        0, 6, 3, "{+0.2} dB");
    p[kReserved2].SetFloat(
        "RESERVED2", "overlap",
        "<name>Overlapping</name> makes the analyser perform multiple FFT processing on the same data which results in "
        "better precision at the cost of higher CPU impact.",
        0, 0.8, 0.5, {}, &kYPercentText);
    p[kReserved3].SetEnum("RESERVED3", "channelmode",
                          "<name>Channel mode</name> defines which channels should be analyzed.",
                          {"Left", "Right", "Mix", "Left and right"}, 2);
    p[kReserved4].SetFloat("RESERVED4", "analyzergain",
                           "<name>Gain</name> defines input gain applied on the analyzed signal.", -24, 24, 0,
                           "{+0.2} dB");
    p[kReserved5].SetBool(
        "RESERVED5", "psychoacousticsimulation",
        "<name>Psycho-acoustic simulation</name> makes the source signal processed through a filter "
        "that emulates human perceivation of sound. Theory says, that if the result is a horizontal "
        "line in 0dB slope, then the frequencies are equally balanced. When enabled, <reference>Slope</reference> parameter is ignored.");
    // Relies on kReserved1 to kReserved5 being consecutive: an index placed between them would be
    // hidden as well. It adds the flag after the Set calls, so the others they may have set
    // remain.
    for (int32_t i = kReserved1; i <= kReserved5; ++i) p[i].flags |= kYParameterHidden;
}
