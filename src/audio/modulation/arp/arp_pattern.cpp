/*
 * Reads, clears, randomises and stores the switch matrices that the arpeggiator plays from. Each
 * randomiser goes through Fill, which empties a matrix before it sets the drawn rows, and storing
 * passes each matrix to its own item.
 */
#include "audio/modulation/arp/arp_pattern.h"

#include "base/core/random.h"
#include "base/streams/xml/store_limited.h"

namespace {

int32_t Draw(int32_t choices) { return static_cast<int32_t>(YRandomGenerator::Next()) % choices; }

}  // namespace

int32_t YArpMatrix::FirstRow(int32_t step) const {
    int32_t row = 0;
    while (row < rows_ && !IsSet(row, step)) ++row;
    return row;
}

void YArpMatrix::Clear() {
    Fill(1, [this] { return default_row_; });
}

void YArpMatrix::Store(const YStoreContext& context, bool partly) {
    const int32_t size = rows_ * kSteps;
    if (context.store) return context.item->SetBinaryData(cells_.data(), size, true);
    const int32_t read = context.item->GetBinaryData(cells_.data(), size, true, YXMLItem::Missing::Keep);
    // The notes matrix accepts even one byte, while the octaves need all 5 * 32 = 160. Data that
    // is too short gives way to the default row.
    if (read < (partly ? 1 : size)) Clear();
}

void YArpPattern::Randomize() {
    RandomizeNoteMatrix();
    RandomizeOctaveMatrix();
    RandomizeLevelMatrix(velocities);
    RandomizeLevelMatrix(lengths);
    if (Draw(2)) {
        RandomizeLevelMatrix(probabilities);
    } else {
        probabilities.Clear();
    }
}

void YArpPattern::RandomizeNoteMatrix() {
    const int32_t count = Monophonic ? 1 : Draw(4) + 1;
    // Half of the time only the runs are drawn from, otherwise also the single held notes and the
    // random row. Two draws may hit the same row, so count is an upper limit.
    const int32_t first = Draw(2) ? kLowest : kUp;
    notes.Fill(count, [first] { return first + Draw(kRowCount - first); });
}

void YArpPattern::RandomizeOctaveMatrix() {
    // Five of the nine entries are row 2, which leaves the octave unchanged.
    static constexpr int32_t kRows[] = {4, 3, 2, 2, 2, 2, 2, 1, 0};
    octaves.Fill(1, [] { return kRows[Draw(std::size(kRows))]; });
}

void YArpPattern::RandomizeLevelMatrix(YArpMatrix& matrix) {
    // Row 0 can also come from the second draw, so with four rows it has 2/3 + 1/12 = 3/4 of the
    // steps.
    matrix.Fill(1, [&] { return Draw(3) == 0 ? Draw(matrix.Rows()) : 0; });
}

void YArpPattern::Store(const YStoreContext& context) {
    YStoreFlag(context, "Monophonic", Monophonic, false);
    YStoreFlag(context, "IgnoreVelocity", IgnoreVelocity, true);
    notes.Store(YSubContext(context, "Matrix"), true);
    octaves.Store(YSubContext(context, "OctaveMatrix"), false);
    velocities.Store(YSubContext(context, "VelocityMatrix"), false);
    lengths.Store(YSubContext(context, "LengthMatrix"), false);
    probabilities.Store(YSubContext(context, "ProbabilityMatrix"), false);
}
