/*
 * Keeps an equalizer's bands and turns them into filter sections only when somebody needs them. An
 * edit changes the bands under the design lock, marks the design as outdated and, unless it
 * already was, counts the revision up. DesignChanges then designs the cut filters and calls the
 * derived class's Design, for which DesignBands fills a set. An editor keeps a snapshot and calls
 * Refresh, which copies under the lock only if the revisions differ.
 */
#include "audio/equalizer/equalizer_base.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/dsp/filters/filter_cascade.h"

using YAudioFilters::FilterType;

namespace {

// Whether somebody has switched or typed something. Otherwise he drags.
bool Jumps(const BandPoint& before, const BandPoint& after) {
    constexpr double kLargestStep = 3;  // dB between two ticks of the editor
    // A step of 2.5 dB counts as a drag and one of 4 dB as a jump; a new frequency or q alone is
    // never a jump.
    return after.Enabled != before.Enabled || after.type != before.type || std::abs(after.Y - before.Y) > kLargestStep;
}

}  // namespace

// DefaultBands reads `kind_`, so that member must stay declared before `bands_`.
YEqualizerBase::YEqualizerBase(const YEqualizerKind& kind) : kind_(kind), bands_(DefaultBands()) {
    response_.bands = YSectionSet(kind.band_count * kYSlotsPerBand + 2);  // listening to a frequency, LastSlot
    response_.cuts = YSectionSet(2 * kMaxCutSlope);
    designed_bands_.resize(bands_.size());
    for (DesignedBand& designed : designed_bands_) designed.slots.reserve(kYSlotsPerBand);
}

// Four bands lie at 1/5 to 4/5 of the axis, and the third is on. There must be at least one, for
// front() and back().
std::vector<BandPoint> YEqualizerBase::DefaultBands() const {
    const int32_t count = kind_.band_count;
    std::vector<BandPoint> bands;
    for (int32_t i = 0; i < count; ++i) {
        bands.push_back({.X = BandPoint::kMinX + (BandPoint::kMaxX - BandPoint::kMinX) * (i + 1) / (count + 1),
                         .Enabled = i == count / 2,
                         .q = QScale().Default()});
    }
    bands.front().type = FilterType::LowShelf;
    bands.back().type = FilterType::HighShelf;
    return bands;
}

// --- the user's operations ---

void YEqualizerBase::EditBand(int32_t index, const std::function<void(BandPoint&)>& change) {
    BandPoint before, after;
    {
        const YLockGuard lock(DesignLock());
        before = after = bands_[index];
        change(after);
        after.Clamp(QScale());
        bands_[index] = after;
        NoteNewBands();
        if (Jumps(before, after)) {
            FadeToNewSettings();
        } else {
            OnBandMoved();
        }
    }
    if (observer_) observer_->OnBandEdited(index, before, after);
}

void YEqualizerBase::EditBands(const std::function<void(std::span<BandPoint>)>& change) {
    {
        const YLockGuard lock(DesignLock());
        change(bands_);
        for (BandPoint& band : bands_) band.Clamp(QScale());
        NoteNewBands();
        FadeToNewSettings();
    }
    if (observer_) observer_->OnBandsReplaced();
}

void YEqualizerBase::Listen(const Listening& how) {
    const YLockGuard lock(DesignLock());
    if (how == listening) return;
    const bool is_heard = how.ToPart() || listening.ToPart();  // else it only tells which band is held
    listening = how;
    // Rebuild takes the design lock a second time, so the lock must let its own thread in again.
    Rebuild();
    if (is_heard) FadeToNewSettings();
}

// The memory is allocated before Refresh takes the lock. The snapshot's first revision, -1, never
// matches, since the counter starts at 0 and only rises.
YEqualizerBase::Snapshot YEqualizerBase::TakeSnapshot() {
    Snapshot snapshot;
    snapshot.bands = DefaultBands();
    snapshot.response.bands = YSectionSet(response_.bands.Capacity());
    snapshot.response.cuts = YSectionSet(response_.cuts.Capacity());
    Refresh(snapshot);
    return snapshot;
}

bool YEqualizerBase::Refresh(Snapshot& snapshot) {
    if (snapshot.revision == revision_) return false;
    const YLockGuard lock(DesignLock());
    DesignChanges();
    snapshot.bands = bands_;
    snapshot.listening = listening;
    snapshot.response = response_;
    snapshot.revision = revision_;
    return true;
}

// --- the owner's ---

void YEqualizerBase::InitBands() {
    const std::vector<BandPoint> bands = DefaultBands();
    const YLockGuard lock(DesignLock());
    bands_ = bands;
    NoteNewBands();
}

void YEqualizerBase::StoreBands(const YStoreContext& context) {
    std::vector<BandPoint> bands(static_cast<size_t>(kind_.band_count));  // outside the lock, for which audio waits
    {
        const YLockGuard lock(DesignLock());
        bands = bands_;
    }
    YStoreBands(context, bands, QScale());
    if (context.store) return;
    const YLockGuard lock(DesignLock());
    bands_ = bands;
    NoteNewBands();
}

void YEqualizerBase::NoteBandChange() {
    // Several changes before a design count as one revision. No snapshot misses any: Refresh has
    // the flag cleared before it notes the revision, so the next change counts again.
    if (!std::exchange(outdated_, true)) ++revision_;
}

void YEqualizerBase::NoteNewBands() {
    NoteBandChange();
    if (observer_) observer_->OnBandsChanged();
}

void YEqualizerBase::Rebuild() {
    const YLockGuard lock(DesignLock());
    // A design is remembered by its band alone. Sample rate, listening and the rule aren't part of
    // that comparison, so after a change of these the old sections would be taken for current
    // ones.
    for (DesignedBand& designed : designed_bands_) designed.band.reset();
    NoteNewBands();
    DesignChanges();
}

void YEqualizerBase::DesignChanges() {
    // The flag is cleared even without a sample rate, so whoever sets the rate has to call
    // Rebuild.
    if (!std::exchange(outdated_, false) || response_.sample_rate <= 0) return;
    DesignCuts();
    Design();
}

double YEqualizerBase::ResponseDb(double frequency) {
    const YLockGuard lock(DesignLock());
    DesignChanges();
    return response_.Db(frequency);
}

void YEqualizerBase::DesignBands(YSectionSet& set, const DesignRule& rule, std::vector<DesignedBand>* known) const {
    set.Clear();
    if (listening.ListenAtFrequency) return AppendRegion(set);
    const bool alone = listening.ToBand();
    for (int32_t i = 0; i < kind_.band_count; ++i) {
        const BandPoint& band = bands_[i];
        if (!band.Enabled || (alone && i != std::min(listening.ListenBand, kind_.band_count - 1))) continue;
        // A band's slots depend only on its index, so no other band has written over its sections,
        // and one that was switched off and on again unchanged is reused as well.
        if (known && (*known)[i].band == band) {
            set.AppendAgain((*known)[i].slots);
            continue;
        }
        const int32_t before = set.Count();
        YDesignBand(band, QScale(), rule ? rule(band) : YBandDesign{band.Y}, alone, response_.sample_rate,
                    i * kYSlotsPerBand, set);
        if (!known) continue;
        const auto slots = set.Slots().subspan(static_cast<size_t>(before));
        (*known)[i].slots.assign(slots.begin(), slots.end());
        (*known)[i].band = band;
    }
}

void YEqualizerBase::AppendRegion(YSectionSet& set) const {
    set.SkipTo(kind_.band_count * kYSlotsPerBand);
    set.Append(FilterType::BandPass, 0, listening.ListenFrequency, response_.sample_rate,
               QScale().ToFilterQ(listening.ListenWidth));
}

// At the ends of the axis a cut filter is off.
void YEqualizerBase::DesignCuts() {
    YSectionSet& set = response_.cuts;
    set.Clear();
    if (listening.ToPart()) return;
    const auto append = [&](FilterType biquad, FilterType one_pole, double frequency, int32_t slope) {
        // Slope 0 takes a single one-pole section, slope 4 takes four biquads, each with its own Q
        // so that together they form one Butterworth filter of 48 dB an octave.
        const int32_t count = std::clamp(slope, 1, kMaxCutSlope);
        for (int32_t i = 0; i < count; ++i) {
            set.Append(slope > 0 ? biquad : one_pole, 0, frequency, response_.sample_rate,
                       YAudioFilters::ButterworthQ(count, i));
        }
    };
    if (const double frequency = LowCut ? std::pow(10, *LowCut) : 0; frequency >= 21) {
        append(FilterType::HighPass, FilterType::OnePoleHighPass, frequency, LowCutSlope);
    }
    // The high cut begins at slot 10 whatever slope the low cut has, so a change of one doesn't
    // move the other's sections.
    set.SkipTo(kMaxCutSlope);
    if (const double frequency = HighCut ? std::pow(10, *HighCut) : 20000; frequency <= 19999) {
        append(FilterType::LowPass, FilterType::OnePoleLowPass, frequency, HighCutSlope);
    }
}
