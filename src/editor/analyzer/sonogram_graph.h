#pragma once

#include <deque>

#include "editor/analyzer/spectrum_graph.h"
#include "ui/graphics/bitmap.h"

// The recent history of a spectrum: a row of pixels for each frame, the newest at the bottom. A paint colours only the
// rows that are new, and all of them again when the view or the look has changed.
class YSonogramGraph final : public YGraph {
public:
    explicit YSonogramGraph(const YAnalyzerLook& look) : look_(look) {}

    void AddRow(const YSpectrum& spectrum);  // dropped while there is no room to show it
    void Clear();
    void OnLookChanged() { ring_.Free(); }  // the next paint begins a new picture

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    void RenderRow(YSpectrum spectrum, const YGraphEditor& editor);

    const YAnalyzerLook& look_;
    std::deque<YSpectrum> rows_;  // the oldest first
    size_t unrendered_ = 0;       // of these, the last so many

    YBitmap ring_;  // as large as the plot
    int oldest_ = 0;
    YGraphRange rendered_view_;
};
