#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "audio/equalizer/band_design.h"
#include "audio/equalizer/equalizer_response.h"
#include "base/core/threads/lock.h"

// What tells one equalizer from another.
struct YEqualizerKind {
    int32_t band_count;
    YBandQScale q_scale;
    int32_t slope_factor = 1;  // how often a section of a pass or notch band acts
};

// Hears of all changes to an equalizer's bands, so that the host can be told.
class YBandObserver {
public:
    virtual void OnBandsChanged() = 0;  // by anybody else, on any thread, under the design lock
    // By the user, without a lock
    virtual void OnBandEdited(int32_t index, const BandPoint& before, const BandPoint& after) = 0;
    virtual void OnBandsReplaced() = 0;

protected:
    ~YBandObserver() = default;
};

// A parametric equalizer as its user edits it: the bands, two cut filters, and what is listened to. A derived class
// designs its sections from them and runs these.
//
// The user's operations take the design lock themselves. Whoever changes anything else holds it if audio is running,
// and calls Rebuild. Changed bands are designed when somebody needs the filters: once, however many parameters the host
// has moved before a block.
class YEqualizerBase {
public:
    // Hearing one band alone, or the region around a frequency.
    struct Listening {
        bool AutoListenEnabled = false;
        int32_t ListenBand = -1;  // the one being dragged; -1: none
        bool ListenAtFrequency = false;
        double ListenFrequency = 1000;
        double ListenWidth = 0;  // on the scale of a band's q

        bool ToBand() const { return AutoListenEnabled && ListenBand >= 0; }
        // Whether a part of the sound is heard alone, in any of these ways. The AGC doesn't listen meanwhile.
        bool ToPart() const { return ToBand() || ListenAtFrequency; }
        bool operator==(const Listening&) const = default;
    };

    // All that an editor shows. Copying into one for the second time allocates nothing.
    struct Snapshot {
        std::vector<BandPoint> bands;
        Listening listening;
        YEqualizerResponse response;
        int64_t revision = -1;
    };

    explicit YEqualizerBase(const YEqualizerKind& kind);

    const YEqualizerKind& Kind() const { return kind_; }
    const YBandQScale& QScale() const { return kind_.q_scale; }
    std::vector<BandPoint> DefaultBands() const;  // a flat curve: shelves at the ends, one band on in the middle

    // --- the user's operations; never with a lock held, since the host hears of them ---
    void EditBand(int32_t index, const std::function<void(BandPoint&)>& change);  // as automation
    void EditBands(const std::function<void(std::span<BandPoint>)>& change);      // as new values, not to be recorded
    void Listen(const Listening& how);
    Snapshot TakeSnapshot();
    bool Refresh(Snapshot& snapshot);  // false: it was up to date

    // --- the owner's ---
    std::vector<BandPoint>& Bands() { return bands_; }
    void InitBands();
    // As "point" subitems of the context's item. Bands without one keep what they are.
    void StoreBands(const YStoreContext& context);
    void Rebuild();         // designs the filters from all that is set here
    void NoteBandChange();  // the observer's, under the lock: it has changed a band itself

    // The lock under which filters are designed and run: the effect's, once it is known.
    YLock& DesignLock() { return *design_lock_; }
    void SetDesignLock(YLock& lock) { design_lock_ = &lock; }
    void SetObserver(YBandObserver* observer) { observer_ = observer; }

    double ResponseDb(double frequency);  // what is heard at a frequency in Hz

    Listening listening;
    // The cut filters behind the bands: log10 of Hz, or none. Slope 0 is 6 dB an octave, 1 to 10 are 12 to 120.
    std::optional<double> LowCut, HighCut;
    int32_t LowCutSlope = 1, HighCutSlope = 1;
    bool Active = true;  // off: the signal passes the bands by

protected:
    static constexpr int32_t kMaxCutSlope = 10;

    ~YEqualizerBase() = default;

    // Under the design lock: the user has switched something, or moves a band
    virtual void FadeToNewSettings() {}
    virtual void OnBandMoved() {}

    // Under the design lock, before `response_` is read: designs what has changed.
    void DesignChanges();
    // Brings `response_.bands`, its passes and its mix up to date.
    virtual void Design() = 0;

    // The sections of all that is heard now, into `response_.bands`. The rule gives a band's design; without one, a band
    // is as it stands. After a change of the rule, call Rebuild. Another set is designed anew each time.
    using DesignRule = std::function<YBandDesign(const BandPoint&)>;
    void DesignBands(const DesignRule& rule = {}) { DesignBands(response_.bands, rule, &designed_bands_); }
    void DesignBands(YSectionSet& set, const DesignRule& rule) const { DesignBands(set, rule, nullptr); }
    void AppendRegion(YSectionSet& set) const;  // around the frequency that is listened to, as one more section
    // Behind the bands, for a section of the derived class's own.
    int32_t LastSlot() const { return response_.bands.Capacity() - 1; }
    const YSectionSet& HeardSections() const { return IfActive(response_.bands); }
    const YSectionSet& IfActive(const YSectionSet& sections) const { return Active ? sections : no_sections_; }

    YEqualizerResponse response_;  // nothing is designed until it has a sample rate

private:
    struct DesignedBand {
        std::optional<BandPoint> band;  // as it was then; none: it must be designed anew
        std::vector<int32_t> slots;     // of its sections in `response_.bands`
    };

    // `known`: the bands that the set has sections of, so that only those are designed which have changed
    void DesignBands(YSectionSet& set, const DesignRule& rule, std::vector<DesignedBand>* known) const;
    void DesignCuts();
    void NoteNewBands();

    YEqualizerKind kind_;
    std::vector<BandPoint> bands_;
    std::vector<DesignedBand> designed_bands_;
    bool outdated_ = true;  // something has changed since the last design
    YSectionSet no_sections_;
    std::atomic<int64_t> revision_ = 0;
    YBandObserver* observer_ = nullptr;
    YLock own_lock_;
    YLock* design_lock_ = &own_lock_;
};
