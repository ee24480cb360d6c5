#include "audio/product/heard_settings.h"

#include <cmath>
#include <utility>

namespace {

BandPoint Between(const BandPoint& from, const BandPoint& to, double way) {
    BandPoint band = way < 0.5 ? from : to;
    for (double BandPoint::*value :
         {&BandPoint::X, &BandPoint::Y, &BandPoint::q, &BandPoint::HarmonicsDepth, &BandPoint::HarmonicsSemitones}) {
        band.*value = std::lerp(from.*value, to.*value, way);
    }
    return band;
}

}  // namespace

void YHeardSettings::HearAtOnce(const Bands& bands, double dry_wet) {
    at_once_.assign(at_once_.size(), true);
    Update(bands);
    SetDryWet(dry_wet);
}

void YHeardSettings::Update(const Bands& bands) {
    for (size_t i = 0; i < bands.size(); ++i) {
        if (at_once_[i]) from_.bands[i] = to_.bands[i] = now_.bands[i] = bands[i];
    }
}

bool YHeardSettings::Follow(double way, const Bands& bands, double dry_wet) {
    const bool changes = changes_;
    if (way < std::exchange(way_, way)) {
        std::swap(from_, to_);
        to_.bands = bands;
        to_.dry_wet = dry_wet;
        changes_ = from_ != to_;
    }
    if (!changes) return false;
    for (size_t i = 0; i < now_.bands.size(); ++i) now_.bands[i] = Between(from_.bands[i], to_.bands[i], way);
    now_.dry_wet = std::lerp(from_.dry_wet, to_.dry_wet, way);
    return true;
}
