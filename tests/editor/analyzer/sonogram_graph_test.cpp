/*
 * Feeds a sonogram twenty rows and checks that two changes of the look in a row reproduce the same
 * picture, pixel by pixel.
 */
#include "editor/analyzer/sonogram_graph.h"

#include "ui/graphs/graph_test.h"

namespace {

TEST_F(GraphTest, ASonogramShowsItsFramesOnceAfterANewLook) {
    YAnalyzerLook look{YSpectrumDisplay(YAnalyzerSettings(), 44100), {}};
    YSonogramGraph sonogram(look);
    editor.AddGraph(sonogram);
    const auto show = [&] {
        sonogram.RequestPaint();
        Tick();
        return Picture(editor);
    };
    for (int frame = 0; frame < 20; ++frame) {  // a tenth of the plot
        YSpectrum spectrum;
        // Loud and quiet rows alternate, so a row repeated, lost or shifted would alter the
        // picture.
        spectrum.fill(frame % 2 ? 1 : 1e-3f);
        sonogram.AddRow(spectrum);
    }
    const YBitmap before = show();
    for (int change = 0; change < 2; ++change) {
        sonogram.OnLookChanged();
        EXPECT_TRUE(std::ranges::equal(show().Pixels(), before.Pixels()));
    }
}

}  // namespace
