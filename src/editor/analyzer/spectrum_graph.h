#pragma once

#include <functional>

#include "audio/analyzer/spectrum_curve.h"
#include "ui/graphs/function_graph.h"

// What all graphs of one analyzer are drawn by.
struct YAnalyzerLook {
    YSpectrumDisplay display;
    YValueToColor colors;  // of levels, in the sonogram and the strips

    // Where the spectra end, as a fraction of the axis from 20 Hz to 20 kHz.
    double Reach() const { return kYAudibleLogRange.FractionOf(display.TopLogFrequency()); }
    YSpectrumSampler SamplerFor(const YSpectrum& levels, const YGraphEditor& editor) const;
};

// A spectrum as a curve or as bars, with labels at its peaks and a strip of colours along the bottom. Painting reads
// only what the last Update has left.
class YSpectrumGraph final : public YFunctionGraph {
public:
    using Source = std::function<void(YSpectrum&)>;

    YSpectrumGraph(const YAnalyzerLook& look, Source source) : look_(look), source_(std::move(source)) {}

    bool shares_maximum = true;  // else it is normalised by itself
    bool stands_out = false;     // as bright as the style's shapes, and bold if it is a bare line; before SetStyle

    // Without a colour of its own it has the style's.
    void SetStyle(const YCurveStyle& style, YStdColor otherwise = YStdColor::Shape);
    bool HasStripRow() const { return visible && style_.ShowColorValues && !style_.ShowColorValuesFill; }
    void SetStripRow(int32_t row) { strip_row_ = row; }  // from the bottom

    float Update();                    // fetches; the largest magnitude
    bool Scale(float shared_maximum);  // afterwards; whether it now looks different

    YColor GetColor(YDrawer& drawer) const override;
    double Evaluate(double x) override;
    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    void PaintFadingFill(const YRect& plot, YDrawer& drawer);
    void PaintStrip(const YRect& plot, YDrawer& drawer);

    const YAnalyzerLook& look_;
    Source source_;
    YCurveStyle style_;
    int32_t strip_row_ = 0;
    YSpectrumCurve curve_;
    float maximum_ = 0;
    std::vector<double> tops_;  // of the fill, in each column of the plot
};
