/*
 * Makes the settings of an ADSR, or the first points of an envelope, into the rows of one special
 * parameter. Each row has a name, a scale and two functions that read and write the object itself,
 * so there is no second copy to keep in step. The functions hold references, so the ADSR or
 * envelope must outlive them. For an ADSR, each write and each random draw ends with an update of
 * its envelope.
 */
#include "audio/plugin/special/envelope_parameters.h"

#include <algorithm>
#include <cmath>

#include "base/core/random.h"
#include "base/core/text/format.h"
#include "base/dsp/envelopes/adsr.h"

namespace {

using Row = YSpecialParameter::Row;

// --- ADSR ---

constexpr YValueText kNumberText = {[](double value) { return YString::FromDouble(value, 6); },
                                    [](const YString& text) { return text.ToDouble(); }};
constexpr YSpecialScale kTime = {0, 10, &kYMillisecondsText, 4}, kLevel = {0, 1, &kYVolumeText};
constexpr YSpecialScale kRate = {-2, 2, &kYFrequencyLogText}, kNumber = {0, 1, &kNumberText};

struct ADSRSetting {
    YString name;  // empty: reserved, so that the parameters behind it keep their indices
    const YSpecialScale& scale;
};
// clang-format off
constexpr ADSRSetting kADSRSettings[YADSR::kSettingCount] = {
    {"Delay", kTime}, {"Attack", kTime}, {"Hold", kTime}, {"Decay", kTime}, {"Release", kTime},
    {"", kTime}, {"", kTime},
    {"Sustain", kLevel}, {"Smoothing", kYUnipolarScale}, {"Hold level", kLevel}, {"Tremolo", kYUnipolarScale},
    {"", kYUnipolarScale}, {"", kYUnipolarScale},
    {"Attack shape", kYBipolarScale}, {"Decay shape", kYBipolarScale}, {"Release shape", kYBipolarScale},
    {"", kYBipolarScale}, {"", kYBipolarScale},
    {"Tremolo rate", kRate}, {"", kRate}, {"", kRate},
};
// The smaller set has its rows in this order, not in that of the table above: sustain is the sixth
// here and the eighth there.
constexpr YADSR::Setting kMainSettings[] = {
    YADSR::kDelay, YADSR::kAttack, YADSR::kHold, YADSR::kDecay, YADSR::kRelease, YADSR::kSustain, YADSR::kSmoothing,
    YADSR::kAttackShape, YADSR::kDecayShape, YADSR::kReleaseShape,
};
// clang-format on

Row ADSRRow(YADSR& adsr, int32_t setting, const YSpecialScale& scale) {
    const YString& name = kADSRSettings[setting].name;
    // Setting 5, for example, is called "Reserved 5". Such a row still reads and writes its place
    // in the settings.
    return {name.IsEmpty() ? "Reserved " + YString::FromInt(setting) : name, scale,
            [&adsr, setting] { return adsr.settings[setting]; },
            [&adsr, setting](double value) {
                adsr.settings[setting] = value;
                adsr.UpdateEnvelope();
            }};
}

// Draws new settings within narrower bounds than the scales allow. Delay and hold level stay as
// they are.
void RandomizeADSR(YADSR& adsr, YADSRParameters which) {
    const auto draw = YRandomGenerator::NextFraction;
    // Squaring a fraction pulls it towards 0: 0.5 becomes 0.25. So half of the attacks lie below
    // 0.025, and half of the releases below 2.5.
    const auto mostly_small = [&] { return std::pow(draw(), 2); };
    const auto heads = [] { return YRandomGenerator::Next() & 1; };
    auto& settings = adsr.settings;
    settings[YADSR::kAttack] = 0.1 * mostly_small();
    settings[YADSR::kHold] = 0.01 * mostly_small();
    settings[YADSR::kDecay] = 0.1 * mostly_small();
    settings[YADSR::kRelease] = 10 * mostly_small();
    settings[YADSR::kSustain] = draw();
    settings[YADSR::kSmoothing] = mostly_small();
    for (const auto shape : {YADSR::kAttackShape, YADSR::kDecayShape, YADSR::kReleaseShape}) {
        const double bend = mostly_small();
        // The sign is drawn apart from the size, so that both directions are as likely and slight
        // bends are the most common.
        settings[shape] = heads() ? -bend : bend;
    }
    // The smaller set has no rows for the tremolo, so a draw there must not change it unseen.
    // Here, half of the draws turn it off.
    if (which == YADSRParameters::All) {
        settings[YADSR::kTremolo] = heads() ? 0 : mostly_small();
        settings[YADSR::kTremoloRate] = draw();
    }
    // Once, after the last setting, so that no envelope is made from a mixture of old and new
    // ones.
    adsr.UpdateEnvelope();
}

// --- envelopes ---

using Point = YEnvelope::Point;

// Puts a point at a part of the X range, but not past its neighbours: between points at 0.2 and
// 0.6 in a range from 0 to 1, a part of 0.9 ends just below 0.6. `point` must be an element of
// `envelope.points`, since its neighbours are found through its address.
void MoveBetweenNeighbours(YEnvelope& envelope, Point& point, double part) {
    constexpr double kGap = 1e-10;
    point.x = std::lerp(envelope.MinX, envelope.MaxX, part);
    // The first point has none before it and the last none behind it, so each of them is held on
    // one side only.
    if (&point != &envelope.points.front()) point.x = std::max(point.x, (&point - 1)->x + kGap);
    if (&point != &envelope.points.back()) point.x = std::min(point.x, (&point + 1)->x - kGap);
    envelope.Normalize();
}

// What can be set for each point. X and Y are given as parts of the envelope's range: in a range
// from -1 to 1, a Y of 0.5 reads as 0.75, and `set` turns that back. Smoothness is read from one
// of its two values but written to both.
constexpr struct {
    YString name;
    const YSpecialScale& scale;
    uint8_t held_by;  // the flags of a point that doesn't move this way
    double (*get)(const YEnvelope&, const Point&);
    void (*set)(YEnvelope&, Point&, double);
} kPointSettings[] = {
    {"Point {0} X", kYUnipolarScale, Point::kLocked | Point::kFixedX,
     [](const YEnvelope& e, const Point& point) { return (point.x - e.MinX) / (e.MaxX - e.MinX); },
     MoveBetweenNeighbours},
    {"Point {0} Y", kYUnipolarScale, Point::kLocked | Point::kFixedY,
     [](const YEnvelope& e, const Point& point) { return (point.y - e.MinY) / (e.MaxY - e.MinY); },
     [](YEnvelope& e, Point& point, double part) { point.y = std::lerp(e.MinY, e.MaxY, part); }},
    {"Point {0} curvature", kYBipolarScale, Point::kLocked,
     [](const YEnvelope&, const Point& point) { return point.c; },
     [](YEnvelope&, Point& point, double value) { point.c = value; }},
    {"Point {0} smoothness", kYUnipolarScale, Point::kLocked,
     [](const YEnvelope&, const Point& point) { return point.SmoothX1; },
     [](YEnvelope&, Point& point, double value) { point.SmoothX1 = point.SmoothX2 = value; }},
};

}  // namespace

std::unique_ptr<YSpecialParameter> YCreateADSRParameters(YADSR& adsr, YADSRParameters which, YSpecialOwner owner) {
    std::vector<Row> rows;
    if (which == YADSRParameters::All) {
        // One row for each setting, reserved ones too, so that a row has the index of its setting.
        for (int32_t i = 0; i < YADSR::kSettingCount; ++i) rows.push_back(ADSRRow(adsr, i, kADSRSettings[i].scale));
    } else {
        for (const YADSR::Setting i : kMainSettings) {
            rows.push_back(ADSRRow(adsr, i, i == YADSR::kSustain ? kYUnipolarScale : kADSRSettings[i].scale));
        }
        // Belongs to no setting of the ADSR. Both functions share the number, which lives as long
        // as one of them does.
        const auto spare = std::make_shared<double>(0.5);
        rows.push_back(
            {"Reserved", kNumber, [spare] { return *spare; }, [spare](double value) { *spare = value; }, false});
    }
    return std::make_unique<YSpecialParameter>(
        std::move(owner),
        YSpecialParameter::Behaviour{std::move(rows), [&adsr, which](double) { RandomizeADSR(adsr, which); }});
}

std::unique_ptr<YSpecialParameter> YCreateEnvelopeParameters(YEnvelope& envelope, YSpecialOwner owner) {
    // The rows are fixed, whatever the envelope holds: four for each of five points, so "Point 2
    // Y" has index 5. Points behind the fifth get none.
    constexpr size_t kPoints = 5;
    YSpecialParameter::Behaviour behaviour = {.glides = [&envelope] { return envelope.interpolated; }};
    for (size_t i = 0; i < kPoints; ++i) {
        for (const auto& setting : kPointSettings) {
            // Looks the point up at each call instead of keeping its address, because the points
            // may change in number or move in memory. With three points, the rows of the fourth
            // and fifth have no value.
            const auto get = [&envelope, &setting, i] {
                return i < envelope.points.size() ? std::optional(setting.get(envelope, envelope.points[i]))
                                                  : std::nullopt;
            };
            const auto set = [&envelope, &setting, i](double value) {
                // A write to a point that is held this way is dropped, and the row goes on telling
                // the old value.
                if (!envelope.points[i].Has(setting.held_by)) setting.set(envelope, envelope.points[i], value);
            };
            behaviour.rows.push_back({YFormat(setting.name, i + 1), setting.scale, get, set});
        }
    }
    return std::make_unique<YSpecialParameter>(std::move(owner), std::move(behaviour));
}
