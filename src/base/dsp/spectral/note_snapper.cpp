/*
 * Subtracts the smoothed distance to the nearest allowed note, weighted by a progress that
 * restarts at 0 with each new note.
 */
#include "base/dsp/spectral/note_snapper.h"

int32_t YNoteSnapper::FindNearestAllowedNote(double note) const {
    const auto nearest = static_cast<int32_t>(std::floor(note + 0.5));
    if (nearest < 0) return -1;
    const int32_t towards = note > nearest ? 1 : -1;
    for (int32_t i = 0; i < 12; ++i) {
        // Outwards by distance: 60.3 tries 60, 61, 59, 62 and so on up to 66, which covers all
        // twelve pitch classes.
        const int32_t candidate = nearest + (i + 1) / 2 * (i % 2 ? towards : -towards);
        if (allowed[(candidate + 12) % 12]) return candidate;
    }
    return -1;
}

double YNoteSnapper::Process(double note, int32_t samples) {
    const int32_t nearest = FindNearestAllowedNote(note);
    if (nearest != current_note_) {
        current_note_ = nearest;
        progress_ = 0;
        offset_.Set(0);
    }
    if (nearest < 0) return note;
    // Step runs once a block, so the time is counted in blocks.
    offset_.SetTime(smoothing_time / samples);
    const double snapped = note - offset_.Step(note - nearest) * progress_;
    progress_ = std::min(progress_ + samples * rate, 1.0);
    return snapped;
}
