/*
 * Keeps a paragraph as a list of styled runs, and lets YLineLayout see them through Cursor as one
 * sequence of units. Appending maintains the positions of the runs; measuring and painting each
 * build a new layout with the same flags, so both break lines alike for the same width. While
 * painting, the cursor also tells which run and font a unit belongs to.
 */
#include "ui/gui/markup/paragraph.h"

#include <utility>

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/text/font.h"
#include "ui/graphics/text/line_layout.h"

namespace {

YFont& FontOf(const YSTMLContext& context, const YSTMLTextStyle& style) {
    return context.drawer.GetFont(style.font.value_or(context.font));
}

YColor ColorOf(const YSTMLContext& context, const YSTMLTextStyle& style) {
    return (style.color ? context.drawer.GetColor(*style.color) : context.color).Faded(style.alpha);
}

}  // namespace

// Reads the runs as one sequence, and stays in the run of the unit that was read last.
class YSTMLParagraph::Cursor final : public YTextUnits {
public:
    // Points into runs_, so nothing may be appended to the paragraph while a cursor is in use.
    Cursor(const YSTMLParagraph& paragraph, const YSTMLContext& context)
        : context_(context), run_(paragraph.runs_.data()), count_(paragraph.runs_.back().End()) {}

    int Count() const override { return count_; }

    YTextUnit At(int index) override {
        // Steps from run to run, which is short when neighbouring units are read in turn, and
        // passes over empty runs. The index must lie from 0 to Count() - 1, or the steps would
        // leave the array.
        const Run* const before = run_;
        while (index < run_->start) --run_;
        while (index >= run_->End()) ++run_;
        // The second test is for the first unit read, when the run hasn't changed but there is no
        // font yet.
        if (run_ != before || !font_) font_ = &FontOf(context_, run_->style);

        if (run_->object) {
            const YSize size = run_->object->GetNaturalSize(context_);
            return {YTextUnit::kObject, {size.width, 0}, 0, size.height};
        }
        const char16_t code = run_->text[index - run_->start];
        return {code, {font_->GetGlyph(code).advance.x, 0}, font_->Ascent(), font_->LineHeight()};
    }

    const Run& CurrentRun() const { return *run_; }
    YFont& Font() const { return *font_; }

private:
    const YSTMLContext& context_;
    const Run* run_;
    YFont* font_ = nullptr;
    int count_;
};

void YSTMLParagraph::SetStyle(const YSTMLTextStyle& style) {
    const int end = runs_.back().End();
    const bool is_empty = end == runs_.back().start;
    // An empty last run is reused, so several style changes in a row leave just one run with the
    // latest style.
    if (!is_empty) runs_.emplace_back().start = end;
    runs_.back().style = style;
}

void YSTMLParagraph::AppendText(YString text) {
    // Still 0 after text of nothing but white space, so the next text is trimmed as well.
    if (runs_.back().End() == 0) text.TrimLeft();
    runs_.back().text += text;
}

void YSTMLParagraph::AppendObject(std::unique_ptr<YSTMLObject> object) {
    // A copy, because SetStyle may make the vector move its runs.
    const YSTMLTextStyle style = runs_.back().style;
    SetStyle(style);
    runs_.back().object = std::move(object);
    // Opens a text run behind the object, which counts as one unit: "ab", an object and "c" start
    // at 0, 2 and 3.
    SetStyle(style);
}

YSize YSTMLParagraph::Measure(const YSTMLContext& context, int width) const {
    Cursor cursor(*this, context);
    YSize size = YLineLayout(cursor, YRect::Of({width, kYSTMLUnbounded}), Flags()).Size();
    // Gives a paragraph without contents the height of one line.
    if (size.height == 0) size.height = FontOf(context, runs_.front().style).LineHeight();
    return {YSTMLBounded(size.width), YSTMLBounded(size.height)};
}

int YSTMLParagraph::GetHeight(const YSTMLContext& context, YSize room) const {
    return Measure(context, room.width).height;
}

int YSTMLParagraph::GetMinimalWidth(const YSTMLContext& context) const {
    // Nothing can wrap here, so the whole line is the minimum, not the longest word.
    if (single_line) return Measure(context, kYSTMLUnbounded).width;
    Cursor cursor(*this, context);
    return YLineLayout::GetLongestWordWidth(cursor);
}

int YSTMLParagraph::GetMinimalHeight(const YSTMLContext& context) const {
    int height = 0;
    for (const Run& run : runs_) height = std::max(height, FontOf(context, run.style).LineHeight());
    return height;
}

void YSTMLParagraph::AppendPlainText(YString& text) const {
    if (!text.IsEmpty()) text.AppendLineBreak();
    for (const Run& run : runs_) text += run.text;
}

void YSTMLParagraph::Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    YDrawer& drawer = context.drawer;
    const YColor text_color = drawer.GetColor(YStdColor::Text);
    const YColor box_color = inverted ? text_color.Inverted() : text_color;
    // From here on this tells of the ground just painted, no longer of the one passed in.
    inverted = background.Paint(drawer, rect, inverted);

    Cursor cursor(*this, context);
    const Run* colored_run = nullptr;
    YColor color;
    const auto paint_unit = [&](const YTextUnit& unit, const YLineLayout::Cell& cell) {
        // Right only while the cursor's last read was this very unit.
        const Run& run = cursor.CurrentRun();
        if (run.object) return run.object->Paint(context, cell.rect, inverted);
        if (colored_run != &run) {
            colored_run = &run;
            // An inverse run on an inverted ground keeps its plain colour, as the two cancel out.
            color = YContrastIf(inverted != run.style.inverse, ColorOf(context, run.style));
        }
        if (run.style.inverse) drawer.FillRectangle(cell.rect, box_color, YColorOp::Alphablend);

        const YFont::Glyph& glyph = cursor.Font().GetGlyph(unit.code);
        // A glyph without a mask still has its box, filled above, so the box runs on without gaps.
        if (!glyph.mask) return;
        // The top of the font's line, from which the glyph's offset counts: a baseline of 20 and
        // an ascent of 12 give 8.
        const YPoint pen{cell.rect.left, cell.baseline - unit.ascent};
        drawer.AlphaMask(YRect::At(pen + glyph.offset, glyph.mask->Size()), *glyph.mask, {}, color,
                         YColorOp::Alphablend);
    };
    YLineLayout(cursor, rect, Flags()).ForEachUnit(std::cref(paint_unit));
}
