/*
 * Turns the history of a meter source into points for the graph editor, and paints the marker that
 * shows the writing place. Changed settings reach the drawn graph only through ApplySettings,
 * while ShowHistory hands over the points.
 */
#include "ui/graphs/meters/time_graph.h"

#include "base/dsp/meters/meter_source.h"
#include "ui/graphics/contrast.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace YMeters {

YTimeGraph::YTimeGraph(const YSource& source, bool interval) : history(source), source_(source), interval_(interval) {
    enabled = false;
}

void YTimeGraph::ApplySettings() {
    visible = IsShown();
    color = settings.color;
    opacity = settings.opacity;
    baseline = source_.floor;
}

void YTimeGraph::ShowHistory(bool static_mode) {
    // In static mode drawing starts at index 0, so a value keeps its column. Otherwise it starts
    // at the history's position, and the curve moves as that advances.
    const size_t start = static_mode ? 0 : history.Position();
    if (interval_) {
        UpdatePoints({history.Values(), start}, {history.SecondValues(), start});
    } else {
        UpdatePoints({history.Values(), start});
    }
}

// The colours are chosen for a dark face. On a light one they keep their hue, but look no lighter than a middle grey.
YColor YTimeGraph::GetColor(YDrawer& drawer) const {
    constexpr int kLightest = 110;
    YColor shown = YArrayGraph::GetColor(drawer);
    const int luminance = YLuminance(shown);
    // A dark shape colour is taken as the sign of a light face.
    const bool on_light_face = !YIsLight(drawer.GetColor(YStdColor::Shape));
    if (on_light_face && luminance > kLightest) {
        // Brightness 200 at luminance 220 becomes 200 * 110 / 220 = 100.
        shown.SetBrightness(static_cast<uint8_t>(shown.Brightness() * kLightest / luminance));
    }
    return shown;
}

void YPositionMarker::Paint(YGraphEditor& editor, YDrawer& drawer) {
    constexpr int kWidth = 5;
    constexpr uint8_t kAlpha = 120;
    const YRect& plot = editor.Plot();
    const int x = plot.left + position;
    const YColor own = GetColor(drawer);
    // Near the left edge the band would reach out of the plot.
    if (const YClipScope clip{drawer, plot}) {
        drawer.FillRectangleGradient({x - drawer.ScaleX(kWidth), plot.top, x, plot.bottom}, own.WithAlpha(0),
                                     own.Faded(kAlpha), YGradientDirection::Horizontal, YColorOp::Alphablend);
    }
}

}  // namespace YMeters
