#include "editor/analyzer/spectrum_graph.h"

#include <cmath>

#include "editor/analyzer/curve_color.h"
#include "editor/analyzer/peak_label.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr int kStripHeight = 4;
constexpr double kFadedShare = 0.08;  // of the fill's opacity, at the bottom

}  // namespace

YSpectrumSampler YAnalyzerLook::SamplerFor(const YSpectrum& levels, const YGraphEditor& editor) const {
    return {levels, editor.View().x.Span() / Reach() * kYSpectrumPoints / editor.Plot().Width()};
}

void YSpectrumGraph::SetStyle(const YCurveStyle& style, YStdColor otherwise) {
    style_ = style;
    using Mode = YDrawingMode;
    drawing_mode = style.Thick ? Mode::ThickLine : Mode::ThinLine;
    if (stands_out && !style.Fill) drawing_mode = Mode::HeavyLine;
    style_color = otherwise;
    color = style.OverrideColor ? style.Color : kYTransparent;
}

float YSpectrumGraph::Update() {
    YSpectrum spectrum;
    source_(spectrum);
    maximum_ = curve_.Update(spectrum, look_.display);
    return maximum_;
}

bool YSpectrumGraph::Scale(float shared_maximum) {
    const YSpectrum before = curve_.Levels();
    curve_.Scale(shares_maximum ? shared_maximum : maximum_, look_.display);
    const bool on_top = drawing_mode == YDrawingMode::HeavyLine;  // as bars it would hide what it is compared with
    bar_count = on_top ? 0 : look_.display.BarCount();
    const auto looks_alike = [](float a, float b) { return a == b || std::max(a, b) <= 0; };
    return !std::ranges::equal(before, curve_.Levels(), looks_alike);
}

// A bare line is far fainter than an area of the same opacity, and gets that of two coats.
YColor YSpectrumGraph::GetColor(YDrawer& drawer) const {
    const YColor own = YGraph::GetColor(drawer);
    const auto alpha = static_cast<uint8_t>(style_.Fill ? own.a : own.a + own.a * (255 - own.a) / 255);
    const YColor shown =
        stands_out ? YBrightCurveColor(own) : YSoftenCurveColor(own, drawer.GetColor(YStdColor::Shape));
    return shown.WithAlpha(alpha);
}

double YSpectrumGraph::Evaluate(double x) {
    const double position = x / look_.Reach();
    return position > 1.0001 ? 0 : look_.SamplerFor(curve_.Levels(), *Editor())(position);
}

void YSpectrumGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    if (*std::ranges::max_element(curve_.Levels()) <= 0) return;  // nothing but a line along the floor
    if (bar_count == 0 && style_.ShowColorValues) PaintStrip(editor.Plot(), drawer);
    if (bar_count == 0 && style_.Fill) PaintFadingFill(editor.Plot(), drawer);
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

// In runs along the rows, which drawers fill fastest. The line hides their steps.
void YSpectrumGraph::PaintFadingFill(const YRect& plot, YDrawer& drawer) {
    tops_.clear();
    for (int x = plot.left; x <= plot.right; ++x) {
        tops_.push_back(Mapping().Y().ToPixelF(ranges.y.Clamp(Evaluate(Mapping().X().ToValue(x)))));
    }

    const YColor color = GetColor(drawer).Faded(fill_alpha);
    const auto column = [&](auto top) { return plot.left + static_cast<int>(top - tops_.begin()); };
    for (int y = plot.top; y <= plot.bottom; ++y) {
        const double height = 1.0 * (plot.bottom - y) / plot.Height();
        const YColor shade = color.Faded(static_cast<uint8_t>(255 * std::lerp(kFadedShare, 1.0, height * height)));
        const auto covers = [y](double top) { return top <= y; };
        for (auto run = std::ranges::find_if(tops_, covers); run != tops_.end();) {
            const auto end = std::find_if_not(run, tops_.end(), covers);
            drawer.FillRectangle({column(run), y, column(end) - 1, y}, shade, YColorOp::Alphablend);
            run = std::find_if(end, tops_.end(), covers);
        }
    }
}

void YSpectrumGraph::PaintStrip(const YRect& plot, YDrawer& drawer) {
    const bool fills = style_.ShowColorValuesFill;
    const int height = drawer.ScaleY(kStripHeight);
    const int bottom = plot.bottom - (fills ? 0 : strip_row_ * height);
    const int top = fills ? plot.top : bottom - height + 1;
    const auto alpha = static_cast<uint8_t>(YGraph::GetColor(drawer).a / (fills ? 2 : 1));
    for (int x = plot.left; x <= plot.right; ++x) {
        const YColor of_level = look_.colors.GetColor(Evaluate(Mapping().X().ToValue(x)));
        drawer.FillRectangle({x, top, x, bottom}, of_level.Faded(alpha), YColorOp::Alphablend);
    }
}
