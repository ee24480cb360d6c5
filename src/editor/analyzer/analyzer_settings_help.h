#pragma once

#include "base/core/text/string.h"

// The help texts of the analyzer's settings window, page by page.
namespace YAnalyzerSettingsHelp {

inline constexpr YString kMainPage =
    "<name>Main settings panel</name> contains the most useful settings controlling the analyzer behaviour and view.";
inline constexpr YString kFreeze = "<name><img icon=pause> Freeze button</name> stops processing temporarily.";
inline constexpr YString kReset = "<name><img icon=reset> button</name> resets analyzer state. This is particularly "
                                  "useful when analyzing infinite average and maximum.";
inline constexpr YString kViewType =
    "<name>View type</name> controls the way the spectrum is displayed. The default smooth curve gives the best "
    "resolution and detail, while the octave modes may be easier to read.";
inline constexpr YString kOpacity = "<name>Opacity</name> controls opacity of all analyzer graphs.";
inline constexpr YString kResolution =
    "<name>Resolution</name> defines vertical range on the display. Human hearing spans roughly 90 dB; choose a larger "
    "range to check for aliasing and distortion.";
inline constexpr YString kChannelMode =
    "<name>Channel mode</name> defines which channels should be analyzed. By default all channels are merged into a "
    "mono sum. You can also choose a single channel, or see left and right together.";
inline constexpr YString kDecay =
    "<name>Decay</name> controls the speed the magnitudes return to the minimum value, the silence. At 0% they return "
    "at once; at 100% they are held for ever, which shows their maximum.";
inline constexpr YString kEnableWhenHidden =
    "<name>Enable when hidden</name> causes the engine to process even when GUI is hidden. Otherwise the sonogram "
    "stops, and is not available at once when the editor is shown again.";

inline constexpr YString kAnalysisPage = "<name>Analysis panel</name> contains more advanced settings controlling the "
                                         "scientific parameters of the audio analysis.";
inline constexpr YString kSlope =
    "<name>Slope</name> makes the analyser increase magnitude of higher frequencies, since they are typically lower in "
    "energy. 3 dB per octave is the typical value, which makes pink noise horizontal.";
inline constexpr YString kGain = "<name>Gain</name> makes all frequencies change magnitude by specified amount. This "
                                 "has no meaning when normalization is enabled.";
inline constexpr YString kTimeResolution =
    "<name>Time resolution</name> improves time resolution, but lowers spectral resolution.";
inline constexpr YString kDeharmonize =
    "<name>Deharmonize</name> tries to remove harmonics in the content and leave only fundamentals. This may help you "
    "find the dominant frequencies in the signal.";
inline constexpr YString kPeakDetection = "<name>Peak detection</name> tries to remove skirts of separate sinusoids "
                                          "letting you view the frequencies contained in your audio material.";
inline constexpr YString kThreshold =
    "<name>Peak threshold</name> defines the level of a peak below the maximum used for peak detection. You can use "
    "this to control which peaks get through and get rid of small insignificant ones.";
inline constexpr YString kOverlap = "<name>Overlapping</name> makes the analyser perform multiple FFT processing on "
                                    "the same data which results in better precision at the cost of higher CPU impact.";
inline constexpr YString kFFTSize =
    "<name>FFT size</name> defines FFT processing block size. Larger blocks resolve more frequencies and follow the "
    "signal more slowly. For detail in the bass, <reference>Super-resolution mode</reference> is the better choice.";
inline constexpr YString kWindowType =
    "<name>Window type</name> defines type of the window used to preprocess source samples.";
inline constexpr YString kSmoothing =
    "<name>Analytical smoothing mode</name> activates a more complicated smoothing algorithm, which provides more "
    "accurate results, however it may require much more CPU power. Unlike the normal smoothing, it keeps the "
    "proportions of the louder frequencies.";

inline constexpr YString kGraphsPage =
    "<name>Graphs panel</name> contains visual settings for the different graphs you can show in the analyzer.";
inline constexpr YString kCopy =
    "<name><img icon=clipboardcopy> Copy analysis button</name> copies current state of the analysis into a clipboard "
    "so you can paste it into another analyzer for comparison.";
inline constexpr YString kPaste =
    "<name><img icon=clipboardpaste> Paste analysis button</name> pastes analysis from the system clipboard and "
    "displays it as this comparison. You can compare an analysis copied from any other analyzer this way.";
inline constexpr YString kTrackPeaks =
    "<name>Track peaks</name> enables detection of frequencies with highest magnitudes. Displayed are those "
    "frequencies, which are at most 20dB lower than the maximum, and there may be at most 8 of them. Note that this "
    "feature requires additional CPU power. ";
inline constexpr YString kMicroSonogram =
    "<name>Sonogram</name> displays a small single-state sonogram in the bottom of the graph. This may help you "
    "compare relevant frequencies, because it is usually easier to compare colors than graph values.";
inline constexpr YString kSonogramFill =
    "<name>Fill</name> makes the sonogram enabled by <reference>Show sonogram</reference> fill the whole area.";
inline constexpr YString kThick = "<name>Thick</name> makes the analysis graph use a thick line.";
inline constexpr YString kFillArea =
    "<name>Fill area</name> makes the analysis graph filled. Note that this takes additional CPU power.";
inline constexpr YString kColor = "<name>Color</name> changes color of the graph to the one editable next to it.";

inline constexpr YString kSonogramPage =
    "<name>Sonogram panel</name> contains visual settings of the sonogram, mainly the sonogram colors. The lowest "
    "level takes the first color and the highest the last one; the levels between are interpolated.";
inline constexpr YString kSonogramOpacity = "<name>Opacity</name> controls opacity of the sonogram.";

inline constexpr YString kPrefilteringPage =
    "<name>Prefiltering panel</name> provides the optional prefiltering, which means that level of each frequency is "
    "either increased or decreased. With a loudness curve, for example, the analyzer shows how hearing weighs the "
    "frequencies.";
inline constexpr YString kDepth = "<name>Depth</name> controls the amount of prefiltering. 100% makes the analyzer "
                                  "follow the prefiltering graph precisely, 0% essentially disables this feature.";

}  // namespace YAnalyzerSettingsHelp
