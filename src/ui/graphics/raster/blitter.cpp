#include "ui/graphics/raster/blitter.h"

#include <bit>

#include "ui/graphics/pixel_range.h"
#include "ui/graphics/raster/pixel_quad.h"
#include "ui/graphics/raster/pixel_rows.h"

namespace {

// What reaches the screen must not show boxes and seams around its images.
bool IsExact(const YBlitter::Job& job) { return job.op == YColorOp::Alphablend && job.target.HasSystemBitmap(); }

// Null when nothing is to be drawn.
decltype(YPixelRows::source) SourceRowFor(const YBlitter::Job& job) {
    const YPixelRows* rows = job.source.IsEmpty() ? nullptr : YGetPixelRows(job.op);
    if (!rows) return nullptr;
    return IsExact(job) ? YBlendRowExactly : rows->source;
}

// The two neighbours between which a position lies, and their weights in 256ths.
struct Tap {
    int first, first_weight, second_weight;
};

Tap TapAt(float position, int length, bool exact) {
    position = position > 0 ? std::min(position, static_cast<float>(length - 1)) : 0;
    const int first = std::min(static_cast<int>(position), std::max(length - 2, 0));
    const float fraction = position - static_cast<float>(first);
    const int weight = static_cast<int>(exact ? fraction * 256 + 0.5f : fraction * 255);
    return {first, (exact ? 256 : 255) - weight, weight};
}

float Distance(int from, int to) { return static_cast<float>(int64_t{to} - from); }

// One axis of a blit: which target pixels are drawn, and where each of them looks into the source.
class Axis {
public:
    Axis(bool repeats, YPixelRange destination, YPixelRange clip, YPixelRange part, int source_length)
        : drawn_(destination.Within(clip)) {
        if (part.IsEmpty() || drawn_.IsEmpty()) {
            drawn_ = {0, -1};
        } else if (repeats) {
            Repeat(destination, part.Within({0, source_length - 1}));
        } else {
            Stretch(destination, part, static_cast<float>(source_length));
        }
    }

    YPixelRange Drawn() const { return drawn_; }
    int Period() const { return period_; }
    int Phase(int pixel) const { return (phase_ + pixel - drawn_.first) % period_; }
    float Position(int pixel) const {
        return period_ ? start_ + static_cast<float>(Phase(pixel)) : Distance(drawn_.first, pixel) * step_ + start_;
    }

private:
    void Repeat(YPixelRange destination, YPixelRange cell) {
        if (cell.IsEmpty()) {
            drawn_ = {0, -1};
            return;
        }
        start_ = static_cast<float>(cell.first);
        period_ = cell.Length();
        phase_ = static_cast<int>((int64_t{drawn_.first} - destination.first) % period_);
    }

    // A part that reaches beyond the source is cut, not squeezed.
    void Stretch(YPixelRange destination, YPixelRange part, float source_length) {
        const float steps = Distance(destination.first, destination.last);
        step_ = steps != 0 ? Distance(part.first, part.last) / steps : 0;
        start_ = static_cast<float>(part.first) + Distance(destination.first, drawn_.first) * step_;
        const float end = static_cast<float>(part.last) - Distance(drawn_.last, destination.last) * step_;
        const auto pixels_for = [&](float distance) {
            return step_ != 0 ? YPointF::Truncate(distance * (1 / step_)) : 0;
        };
        if (start_ < 0) {
            drawn_.first += std::min(pixels_for(-start_), drawn_.Length());
            start_ = 0;
        }
        if (end >= source_length) {
            drawn_.last = std::min(drawn_.last, drawn_.first + pixels_for(source_length - 1 - start_));
        }
    }

    YPixelRange drawn_;
    float start_ = 0, step_ = 0;
    int period_ = 0, phase_ = 0;  // of a repeating axis
};

}  // namespace

void YBlitter::Blit(const Job& job, YPoint from) {
    if (job.op == YColorOp::Copy) return job.target.CopyRect(job.destination, job.source, from);
    const auto draw_row = SourceRowFor(job);
    YRect block = job.destination;
    if (!draw_row || YClipBlit(job.target.Clip(), block, job.source.Size(), from)) return;
    for (int y = block.top; y <= block.bottom; ++y) {
        draw_row(job.target.EditRow(y) + block.left, block.Width(), job.source.Row(from.y++) + from.x, job.opacity);
    }
}

void YBlitter::Tile(const Job& job, const YRect& cell) {
    const auto draw_row = SourceRowFor(job);
    const Axis across(true, YColumnsOf(job.destination), YColumnsOf(job.target.Clip()), YColumnsOf(cell),
                      job.source.Width());
    const Axis down(true, YRowsOf(job.destination), YRowsOf(job.target.Clip()), YRowsOf(cell), job.source.Height());
    if (!draw_row) return;
    for (int y = down.Drawn().first; y <= down.Drawn().last; ++y) {
        const YColor* source_row = job.source.Row(static_cast<int>(down.Position(y)));
        for (int x = across.Drawn().first, count; x <= across.Drawn().last; x += count) {
            count = std::min(across.Period() - across.Phase(x), across.Drawn().last - x + 1);
            draw_row(job.target.EditRow(y) + x, count, source_row + static_cast<int>(across.Position(x)), job.opacity);
        }
    }
}

void YBlitter::Stretch(const Job& job, const YRect& part, YBitmapFill fill) {
    if (fill == YBitmapFill::Pattern) return Tile(job, part);
    const YBitmap& source = job.source;
    const auto draw_row = SourceRowFor(job);
    const YRect& clip = job.target.Clip();
    const Axis across(fill == YBitmapFill::HPattern, YColumnsOf(job.destination), YColumnsOf(clip), YColumnsOf(part),
                      source.Width());
    const Axis down(fill == YBitmapFill::VPattern, YRowsOf(job.destination), YRowsOf(clip), YRowsOf(part),
                    source.Height());
    if (!draw_row || fill == YBitmapFill::Disabled || across.Drawn().IsEmpty()) return;

    const bool exact = IsExact(job), one_column = source.Width() == 1;
    const int left = across.Drawn().first, width = across.Drawn().Length(), padded = (width + 3) / 4 * 4;
    columns_.resize(padded);
    for (auto* weights : {&left_weights_, &right_weights_}) weights->resize(padded);
    for (auto* row : {&blended_[0], &blended_[1], &samples_}) row->resize(padded);
    for (int i = 0; i < padded; ++i) {
        const Tap tap = TapAt(across.Position(left + i), source.Width(), exact || one_column);
        columns_[i] = tap.first;
        left_weights_[i] = tap.first_weight * 0x10001;
        right_weights_[i] = tap.second_weight * 0x10001;
    }

    // Even source rows are kept in one buffer and odd ones in the other: going down, each is blended only once.
    std::array<int, 2> held = {-1, -1};
    const auto blended_row = [&](int y) {
        if (held[y % 2] != y) {
            held[y % 2] = y;
            BlendAcross(source.Row(y), one_column ? 0 : 1, blended_[y % 2]);
        }
        return blended_[y % 2].data();
    };
    YColor* const samples = samples_.data();
    for (int y = down.Drawn().first; y <= down.Drawn().last; ++y) {
        const Tap tap = TapAt(down.Position(y), source.Height(), exact);
        const YColor* upper = blended_row(tap.first);
        const YColor* lower = tap.second_weight ? blended_row(tap.first + 1) : upper;
        const YPixelQuad upper_weight = YFillLanes(tap.first_weight), lower_weight = YFillLanes(tap.second_weight);
        for (int i = 0; i < padded; i += 4) {
            YStoreQuad(samples + i,
                       YWeighQuads(YLoadQuad(upper + i), upper_weight, YLoadQuad(lower + i), lower_weight));
        }
        draw_row(job.target.EditRow(y) + left, width, samples, job.opacity);
    }
}

void YBlitter::BlendAcross(const YColor* source_row, int next_pixel, std::vector<YColor>& blended) const {
    const int* columns = columns_.data();
    const uint32_t *left_weights = left_weights_.data(), *right_weights = right_weights_.data();
    YColor* result = blended.data();
    for (size_t i = 0, count = blended.size(); i < count; i += 4) {
        const auto gather = [&](const YColor* row) {
            const auto word = [&](size_t k) { return std::bit_cast<uint32_t>(row[columns[i + k]]); };
            return YPixelQuad(YQuadWords{word(0), word(1), word(2), word(3)});
        };
        YStoreQuad(result + i, YWeighQuads(gather(source_row), YLoadQuad(left_weights + i),
                                           gather(source_row + next_pixel), YLoadQuad(right_weights + i)));
    }
}

YColor YBitmap::SampleBilinear(float x, float y) const {
    const Tap across = TapAt(x, Width(), false), down = TapAt(y, Height(), false);
    const auto in_row = [&](int row) {
        const YColor* left = Row(std::min(row, Height() - 1)) + across.first;
        return Width() > 1 ? YMixColors(left[0], left[1], across.second_weight) : left[0];
    };
    return YMixColors(in_row(down.first), in_row(down.first + 1), down.second_weight);
}

void YBitmap::ResampleInto(YBitmap& target, YSize size) const {
    YBitmap scaled(size);
    const YBlitter::Job job = {scaled, scaled.Bounds(), *this, 255, YColorOp::Copy};
    if (size == Size()) {
        YBlitter::Blit(job, {});
    } else {
        YBlitter().Stretch(job, Bounds(), YBitmapFill::Stretch);
    }
    target = std::move(scaled);
}

void YBitmap::Resize(YSize size) {
    if (size != Size()) ResampleInto(*this, size);
}
