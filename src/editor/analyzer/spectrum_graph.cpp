#include "editor/analyzer/spectrum_graph.h"

#include <cmath>

#include "editor/analyzer/peak_label.h"
#include "graphics/drawer.h"
#include "graphs/graph_editor.h"

YSpectrumSampler YAnalyzerLook::SamplerFor(const YSpectrum& levels, const YGraphEditor& editor) const {
    return {levels, editor.View().x.Span() / Reach() * kYSpectrumPoints / editor.Plot().Width()};
}

void YSpectrumGraph::SetStyle(const YCurveStyle& style, YStdColor otherwise) {
    style_ = style;
    drawing_mode =
        (style.Fill ? YDrawingMode::Fill : 0) | (style.Thick ? YDrawingMode::ThickLine : YDrawingMode::ThinLine);
    style_color = otherwise;
    color = style.OverrideColor ? style.Color : kYTransparent;
}

float YSpectrumGraph::Update() {
    YSpectrum spectrum;
    source_(spectrum);
    return maximum_ = curve_.Update(spectrum, look_.display);
}

bool YSpectrumGraph::Scale(float shared_maximum) {
    const YSpectrum before = curve_.Levels();
    curve_.Scale(shares_maximum ? shared_maximum : maximum_, look_.display);
    bar_count = look_.display.BarCount();
    const auto looks_alike = [](float a, float b) { return a == b || std::max(a, b) <= 0; };
    return !std::ranges::equal(before, curve_.Levels(), looks_alike);
}

// A bare line is far fainter than an area of the same opacity, and gets that of two coats.
YColor YSpectrumGraph::GetColor(YDrawer& drawer) const {
    const YColor own = YGraph::GetColor(drawer);
    const auto alpha = static_cast<uint8_t>(style_.Fill ? own.a : own.a + own.a * (255 - own.a) / 255);
    return (stands_out ? drawer.AdaptColor(own) : own).WithAlpha(alpha);
}

double YSpectrumGraph::Evaluate(double x) {
    const double position = x / look_.Reach();
    return position > 1.0001 ? 0 : look_.SamplerFor(curve_.Levels(), *Editor())(position);
}

void YSpectrumGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (*std::ranges::max_element(curve_.Levels()) <= 0) return;  // nothing but a line along the floor
    if (bar_count == 0 && style_.ShowColorValues) PaintStrip(editor.Plot(), drawer);
    YFunctionGraph::Paint(editor, drawer);
    if (bar_count > 0 || !style_.Peaks) return;

    const std::vector<YSpectrumCurve::Peak> peaks = curve_.FindPeaks(look_.display);
    std::vector<YRect> labels;
    for (int32_t rank = 0; rank < std::ssize(peaks); ++rank) {
        const auto [frequency, level] = peaks[rank];
        const YPoint place = Mapping().ToPixelTruncated({kYAudibleLogRange.FractionOf(std::log10(frequency)), level});
        YPaintPeakLabel(drawer, editor.Plot(), place, frequency,
                        GetColor(drawer).Faded(static_cast<uint8_t>(255 - 31 * rank)).a, labels);
    }
}

void YSpectrumGraph::PaintStrip(const YRect& plot, YDrawer& drawer) {
    const bool fills = style_.ShowColorValuesFill;
    const int height = drawer.ScaleY(10);
    const int bottom = plot.bottom - (fills ? 0 : strip_row_ * height);
    const int top = fills ? plot.top : bottom - height + 1;
    const auto alpha = static_cast<uint8_t>(GetColor(drawer).a / (fills ? 2 : 1));
    for (int x = plot.left; x <= plot.right; ++x) {
        const YColor of_level = look_.colors.GetColor(Evaluate(Mapping().X().ToValue(x)));
        drawer.FillRectangle({x, top, x, bottom}, of_level.Faded(alpha), YColorOp::Alphablend);
    }
}
