/*
 * Keeps the coverage of a shape and two forms derived from it, the spans and a coloured bitmap.
 * Edits of the coverage go through EditRow, which drops both; the bitmap is made again on demand,
 * but spans return only with another BuildSpans. Lines and dots add up in AddCoverage. Load and
 * RotateInto fill a separate mask and move it into place at the end, so the target of a rotation
 * may be the source itself.
 */
#include "ui/graphics/alpha_mask.h"

#include <cmath>
#include "base/streams/memory_stream.h"
#include "ui/graphics/raster/line_walk.h"

namespace {

constexpr uint8_t kMinRegionCoverage = 100;

[[noreturn]] void ThrowInvalid() { throw YException("Alphamask stream content is invalid."); }

}  // namespace

void YAlphaMask::SetSize(YSize size) {
    Free();
    Reshape(size);
    // Free has emptied the vector, so every byte is new and 0; otherwise old coverage would
    // survive the resize.
    coverage_.resize(Area());
}

void YAlphaMask::Clear() { std::ranges::fill(EditCoverage(), 0); }

// Ask for the row again after BuildSpans: writing through a pointer from before does not drop the
// new spans.
uint8_t* YAlphaMask::EditRow(int y) {
    MarkModified();
    spans_.reset();
    if (!colored_.IsEmpty()) colored_.Free();
    return coverage_.data() + RowStart(y);
}

void YAlphaMask::AddLine(YPointF from, YPointF to, uint8_t opacity) {
    YWalkLineF(Clip(), from, to, [&](int x, int y, uint8_t added) { AddCoverage({x, y}, added, opacity); });
}

void YAlphaMask::LineTo(YPointF point, uint8_t opacity) {
    if (point != pen) AddLine(pen, point, opacity);
    pen = point;
}

void YAlphaMask::AddDot(YPoint center, uint8_t opacity) {
    constexpr int kRadius = 2;
    for (int y = -kRadius; y <= kRadius; ++y) {
        const int reach = std::abs(y) < kRadius ? kRadius : kRadius - 1;
        for (int x = -reach; x <= reach; ++x) {
            // Coverage is full up to a distance of 2 and fades beyond. The pixel at (2, 1) lies
            // 2.236 away and gets 0.764, which is 194 of 255.
            const double covered = std::min(kRadius + 1 - std::hypot(x, y), 1.0);
            AddCoverage(center + YPoint{x, y}, static_cast<uint8_t>(covered * 255), opacity);
        }
    }
}

void YAlphaMask::AddCoverage(YPoint point, uint8_t added, uint8_t opacity) {
    if (!Clip().Contains(point)) return;
    uint8_t& coverage = EditRow(point.y)[point.x];
    // An opacity of 255 adds the full amount, since 256 * added >> 8 is `added`; 127 adds half of
    // it. Sums stop at 255 instead of wrapping.
    coverage = static_cast<uint8_t>(std::min(255, coverage + ((opacity + 1) * added >> 8)));
}

void YAlphaMask::Load(YStream& stream) {
    char magic[4];
    stream.ReadRequired(magic, sizeof magic);
    if (std::string_view(magic, sizeof magic) != "MASK") ThrowInvalid();

    struct {
        int32_t width, height, unused[2];
    } header;
    stream.ReadRequired(&header, sizeof header);
    // Tested before anything is allocated; it also keeps the product of the sides small enough for
    // an int.
    if (!IsAcceptableSize(header.width, header.height)) ThrowInvalid();

    YAlphaMask loaded({header.width, header.height});
    if (!loaded.IsEmpty()) stream.ReadRequired(loaded.EditRow(0), header.width * header.height);
    *this = std::move(loaded);
}

void YAlphaMask::LoadFromMemory(const void* bytes, int32_t count) {
    YMemoryStream stream;
    stream.Attach(bytes, count);
    Load(stream);
}

std::vector<YAlphaMask::Span> YAlphaMask::FindSpans(uint8_t least_coverage) const {
    std::vector<Span> spans;
    for (int y = 0; y < Height(); ++y) {
        const uint8_t* row = Row(y);
        for (int x = 0; x < Width(); ++x) {
            if (row[x] < least_coverage) continue;
            const int first = x;
            while (x + 1 < Width() && row[x + 1] >= least_coverage) ++x;
            spans.push_back({y, first, x});
        }
    }
    return spans;
}

void YAlphaMask::BuildSpans() { spans_ = FindSpans(1); }

std::vector<YRect> YAlphaMask::CreateRegion() const {
    std::vector<YRect> region;
    for (const Span& span : FindSpans(kMinRegionCoverage)) region.push_back({span.first, span.y, span.last, span.y});
    return region;
}

const YBitmap& YAlphaMask::GetColoredBitmap(YColor color) const {
    // EditRow frees the bitmap, so after an edit the sizes differ and the image is made again.
    if (colored_.Size() != Size() || colored_in_ != color) {
        colored_.SetSize(Size());
        colored_in_ = color;
        std::ranges::transform(coverage_, colored_.EditPixels().begin(), [&](uint8_t k) { return color.Faded(k); });
    }
    return colored_;
}

void YAlphaMask::RotateInto(YAlphaMask& target) const {
    YAlphaMask turned(Size().Transposed());
    for (int x = 0; x < Width(); ++x) {
        uint8_t* row = turned.EditRow(x);
        // The top row becomes the rightmost column: in a mask 2 high, row 0 goes to column 1.
        for (int y = 0; y < Height(); ++y) row[Height() - 1 - y] = Row(y)[x];
    }
    target = std::move(turned);
}
