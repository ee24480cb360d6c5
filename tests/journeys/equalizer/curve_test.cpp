#include <fstream>
#include <sstream>

#include "journeys/equalizer/equalizer_journey.h"
#include "support/paths.h"

// The curve on the screen against the response that SciPy computes from rendered audio.

namespace {

class TheCurve : public JourneyInEach {
protected:
    static constexpr int kBands[] = {2, 6, 9};

    TheCurve() {
        for (const auto& [name, value] : {std::pair{"Enable 2", 1.0},
                                          {"Gain 2", 0.3},
                                          {"Gain 6", 0.75},
                                          {"Enable 9", 1.0},
                                          {"Frequency 9", 0.9},
                                          {"Gain 9", 0.35}}) {
            Set(name, value);
        }
    }

    std::string Write(const std::string& name, const std::vector<double>& values) {
        std::ofstream(home / name, std::ios::binary)
            .write(reinterpret_cast<const char*>(values.data()), std::ssize(values) * sizeof(double));
        return " '" + (home / name).string() + "'";
    }
    // In each column of the plot; counted from its top.
    std::vector<double> HeardRows() {
        constexpr float kImpulse = 0.1f;
        std::vector<float> input(4 * kRate);  // first, whatever glides comes to rest
        input[2 * kRate] = kImpulse;
        const std::vector<float> played = Play(input);
        std::vector<double> response, frequencies, rows;
        for (const float sample : std::span(played).subspan(2 * kRate)) response.push_back(sample / kImpulse);
        const int width = bottom_right.x - top_left.x;
        for (int x = 0; x <= width; ++x) frequencies.push_back(20 * std::pow(1000, 1.0 * x / width));

        std::istringstream levels(XDesktop::Run("/usr/bin/python3 " TESTS "/journeys/data/response.py " +
                                                std::to_string(kRate) + Write("response", response) +
                                                Write("frequencies", frequencies)));
        for (double level; levels >> level;) rows.push_back((24 - level) / 48 * (bottom_right.y - top_left.y));
        EXPECT_EQ(rows.size(), frequencies.size());
        return rows;
    }
    // In pixels. The middle of the line is where its brightness has its centre. Handles and their bars cover it.
    double LargestDistance(const std::vector<double>& rows) {
        constexpr int kReach = 6, kGround = 110;
        std::vector<YRect> covered;
        for (const int band : kBands) {
            const YPixelPoint handle = Handle(band);
            covered.push_back(YRect::Around({handle.x - top_left.x, handle.y - top_left.y}, 12).Inflated(36, 0));
        }
        const YBitmap plot = Grab(top_left, bottom_right);
        double largest = 0;
        for (int x = 0; x < std::ssize(rows); ++x) {
            const YPoint heard{x, static_cast<int>(std::lround(rows[x]))};
            if (std::ranges::any_of(covered, [&](const YRect& rect) { return rect.Contains(heard); })) continue;
            double weight = 0, moment = 0;
            for (int y = heard.y - kReach; y <= heard.y + kReach; ++y) {
                const int brightness = std::max(plot.Row(y)[x].b - kGround, 0);
                weight += brightness;
                moment += brightness * (y - rows[x]);
            }
            largest = std::max(largest, weight > 0 ? std::abs(moment / weight) : kReach);
        }
        return largest;
    }
    void Compare(const YString& mode) {
        for (const double dry_wet : {1.0, 0.5}) {
            Set("Dry/wet", dry_wet);
            const std::vector<double> rows = HeardRows();
            EXPECT_TRUE(Soon([&] { return LargestDistance(rows) <= 1; }))
                << mode.UTF8() << ", " << dry_wet << " wet: " << LargestDistance(rows);
        }
    }

    const YPixelPoint top_left = Place(20, 24), bottom_right = Place(20000, -24);
};
INSTANTIATE_JOURNEYS(TheCurve, "Veltrim.so", "VeltrimLinearPhase.vst3");

TEST_P(TheCurve, IsWithinAPixelOfWhatIsHeardInEveryMode) {
    Compare("as it starts");
    if (!IsLinearPhase()) return;

    Click("mode_Left");
    for (const YString& mode : {YString("Normal"), YString("Linear-phase FFT based")}) {
        ASSERT_TRUE(Soon([&] { return Project()->GetAttribute("parametermodeEnum") == mode; }));
        Compare(mode);
        Click("mode_Right");
        Click("mode_Right");
    }
}

}  // namespace
