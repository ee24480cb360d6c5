#include "audio/product/heard_settings.h"

#include <array>
#include <cmath>
#include <utility>

namespace {

constexpr std::array kGlidingValues = {&BandPoint::X, &BandPoint::Y, &BandPoint::q, &BandPoint::HarmonicsDepth,
                                       &BandPoint::HarmonicsSemitones};

BandPoint Between(const BandPoint& from, const BandPoint& to, double way) {
    BandPoint band = way < 0.5 ? from : to;
    for (const auto value : kGlidingValues) band.*value = std::lerp(from.*value, to.*value, way);
    return band;
}

}  // namespace

void YHeardSettings::Set(const Bands& bands, double dry_wet) {
    from_.bands = to_.bands = last_.bands = now_.bands = bands;
    SetDryWet(dry_wet);
}

void YHeardSettings::Choose(const Bands& bands, double dry_wet) {
    now_.bands = bands;
    now_.dry_wet = dry_wet;
    has_choice_ = true;
    HearLate();
}

void YHeardSettings::BeginBlock(const Bands& bands, double dry_wet) {
    if (!std::exchange(has_choice_, false)) return;
    const auto is_on_lane = [](double from, double last, double chosen, double value) {
        const bool was_moving = from != last, is_set_again = value != chosen;
        return was_moving && is_set_again;
    };
    for (size_t i = 0; i < bands.size(); ++i) {
        const BandPoint from = from_.bands[i], to = to_.bands[i];
        from_.bands[i] = to_.bands[i] = bands[i];
        for (const auto value : kGlidingValues) {
            if (is_on_lane(from.*value, last_.bands[i].*value, now_.bands[i].*value, bands[i].*value)) {
                from_.bands[i].*value = from.*value;
                to_.bands[i].*value = to.*value;
            }
        }
    }
    if (!is_on_lane(from_.dry_wet, last_.dry_wet, now_.dry_wet, dry_wet)) from_.dry_wet = to_.dry_wet = dry_wet;
    GoTo(way_);
}

void YHeardSettings::Update(const Bands& bands) {
    for (size_t i = 0; i < bands.size(); ++i) {
        if (at_once_[i]) from_.bands[i] = to_.bands[i] = now_.bands[i] = bands[i];
    }
}

bool YHeardSettings::Follow(double way, const Bands& bands, double dry_wet) {
    last_.bands = bands;
    last_.dry_wet = dry_wet;
    const bool changes = changes_;
    if (way < std::exchange(way_, way)) {
        from_ = to_;
        to_ = last_;
        changes_ = from_ != to_;
    }
    if (changes) GoTo(way);
    return changes;
}

void YHeardSettings::GoTo(double way) {
    for (size_t i = 0; i < now_.bands.size(); ++i) now_.bands[i] = Between(from_.bands[i], to_.bands[i], way);
    now_.dry_wet = std::lerp(from_.dry_wet, to_.dry_wet, way);
}
