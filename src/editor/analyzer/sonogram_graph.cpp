#include "editor/analyzer/sonogram_graph.h"

#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

void YSonogramGraph::AddRow(const YSpectrum& spectrum) {
    rows_.push_back(spectrum);
    const int height = Editor() ? Editor()->Plot().Height() : 0;
    while (std::ssize(rows_) > std::max(height, 0)) rows_.pop_front();
    unrendered_ = std::min(unrendered_ + 1, rows_.size());
}

void YSonogramGraph::Clear() {
    rows_.clear();
    unrendered_ = 0;
    ring_.Free();
}

void YSonogramGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    const YRect& plot = editor.Plot();
    if (ring_.Size() != plot.Size() || rendered_view_ != editor.View().x) {
        ring_ = YBitmap(plot.Size(), kYTransparent);
        oldest_ = 0;
        rendered_view_ = editor.View().x;
        unrendered_ = rows_.size();
    }
    for (; unrendered_ > 0; --unrendered_) RenderRow(rows_[rows_.size() - unrendered_], editor);

    const auto alpha = static_cast<uint8_t>(std::clamp(opacity, 0.0f, 1.0f) * 255);
    const int seam = plot.bottom + 1 - oldest_;
    drawer.BitBlt({plot.left, plot.top, plot.right, seam - 1}, ring_, {0, oldest_}, alpha, YColorOp::Alphablend);
    drawer.BitBlt({plot.left, seam, plot.right, plot.bottom}, ring_, {0, 0}, alpha, YColorOp::Alphablend);
}

// Writes the spectrum over the oldest row of the ring.
void YSonogramGraph::RenderRow(YSpectrum spectrum, const YGraphEditor& editor) {
    look_.display.ApplyPrefilter(spectrum);
    look_.display.PostProcess(spectrum, false);
    look_.display.ToLevels(spectrum);
    const YSpectrumSampler level_at = look_.SamplerFor(spectrum, editor);

    const YRect& plot = editor.Plot();
    YColor* pixels = ring_.EditRow(oldest_);
    for (int x = plot.left; x <= plot.right; ++x) {
        const double position = Mapping().X().ToValue(x) / look_.Reach();
        *pixels++ = position > 1.0001 ? kYTransparent : look_.colors.GetColor(level_at(position));
    }
    oldest_ = (oldest_ + 1) % plot.Height();
}
