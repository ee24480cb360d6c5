#pragma once

#include <vector>

#include "audio/equalizer/band.h"

// The bands and "Dry/wet" as they are heard while a filter is late: now and then it takes them up as they are, and goes over
// to them until it does so again.
//
// What the user chooses or moves is heard at once nevertheless, since other filters stand in for the late one. There all
// that automation moves has to sound as it does in that one, or it would jump with each change between them. A choice sets
// such a value, too; but before the next block the host sets it back to where its lane is, and so it stays on its late
// course. Only the constructor allocates.
class YHeardSettings {
public:
    using Bands = std::vector<BandPoint>;

    explicit YHeardSettings(const Bands& bands)
        : from_{bands}, to_{bands}, last_{bands}, now_{bands}, at_once_(bands.size()) {}

    const Bands& NowBands() const { return now_.bands; }
    double NowDryWet() const { return now_.dry_wet; }

    void Set(const Bands& bands, double dry_wet);  // as if they had always been so
    void SetDryWet(double dry_wet) { from_.dry_wet = to_.dry_wet = last_.dry_wet = now_.dry_wet = dry_wet; }

    void Choose(const Bands& bands, double dry_wet);      // they are a user's choice, such as a slot
    void BeginBlock(const Bands& bands, double dry_wet);  // they are as the host wants them in the next block

    void HearAtOnce(int32_t band) { at_once_[band] = true; }  // from the next Update on
    void HearLate() { at_once_.assign(at_once_.size(), false); }
    void Update(const Bands& bands);  // whenever some have changed

    // `way`: how far the filter has gone over, from 0 to 1. When that begins anew, it has just taken up the others. Whether
    // something is heard to change.
    bool Follow(double way, const Bands& bands, double dry_wet);

private:
    struct Settings {
        Bands bands;
        double dry_wet = 1;

        bool operator==(const Settings&) const = default;
    };
    void GoTo(double way);

    Settings from_, to_;       // of the filter
    Settings last_;            // as the host wanted them in the last block
    Settings now_;             // as they are heard
    bool has_choice_ = false;  // `now_` is what was chosen since that block
    bool changes_ = false;     // on this way
    double way_ = 0;
    std::vector<bool> at_once_;  // by band
};
