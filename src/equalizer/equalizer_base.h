#pragma once

#include <vector>

#include "core/threads/lock.h"
#include "equalizer/band.h"

// A parametric equalizer as its user edits it: the bands and what is listened to.
// Whoever changes it calls Rebuild, and holds the design lock meanwhile if audio is running.
class YEqualizerBase {
public:
    YEqualizerBase(int32_t band_count, const YBandQScale& scale);

    std::vector<BandPoint>& Bands() { return bands_; }
    const YBandQScale& QScale() const { return scale_; }
    void InitBands();  // a flat curve: shelves at the ends, one band on in the middle
    // As "point" subitems of the context's item. Bands without one keep what they are.
    void StoreBands(const YStoreContext& context);

    // Designs the filters from all that is set here.
    virtual void Rebuild() = 0;

    // The lock under which filters are designed and run: the effect's, once it is known.
    YLock& DesignLock() { return *design_lock_; }
    void SetDesignLock(YLock& lock) { design_lock_ = &lock; }

    // Hearing one band alone, or the region around a frequency.
    struct Listening {
        bool AutoListenEnabled = false;
        int32_t ListenBand = -1;  // the one being dragged; -1: none
        bool ListenAtFrequency = false;
        double ListenFrequency = 1000;
        double ListenWidth = 0;  // on the scale of a band's q

        bool ToBand() const { return AutoListenEnabled && ListenBand >= 0; }
    };
    Listening listening;

protected:
    ~YEqualizerBase() = default;

private:
    std::vector<BandPoint> bands_;
    YBandQScale scale_;
    YLock own_lock_;
    YLock* design_lock_ = &own_lock_;
};
