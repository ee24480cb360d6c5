#include "ui/graphics/waveform.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/failure.h"
#include "ui/graphics/pictures.h"

namespace {

// Well-covered pixels as "#".
std::vector<std::string> Sketch(YSize size, const std::vector<float>& samples, YWaveformView view = {}) {
    YAudioSampleBuffer audio;
    audio.Allocate(1, static_cast<int32_t>(samples.size()));
    std::ranges::copy(samples, audio.Channel(0));
    YBitmap bitmap(size, kYWhite.WithAlpha(0));
    view.last = 1000;
    YDrawWaveform(audio, bitmap, view);

    std::vector<std::string> rows;
    for (const auto& alphas : LevelsOf(bitmap, &YColor::a)) {
        rows.emplace_back();
        for (const int alpha : alphas) rows.back() += alpha > 150 ? '#' : '.';
    }
    return rows;
}

using Rows = std::vector<std::string>;

TEST(Waveform, ManySamplesBecomeConnectedSpans) {
    const std::vector<float> samples = {0.9f, 0.6f, 0.7f, 0.7f, -0.9f, -0.6f};
    EXPECT_EQ(Sketch({3, 4}, samples), (Rows{"###", "#.#", "#.#", "..#"}));
    EXPECT_EQ(Sketch({4, 3}, samples, {.vertical = true}), (Rows{"####", "#...", "###."}));
    EXPECT_EQ(Sketch({1, 4}, {0.2f, -0.6f}, {.bottom_value = 0, .mapping = YWaveformMapping::Magnitude}),
              (Rows{".", "#", "#", "#"}));
}

TEST(Waveform, FewSamplesBecomeLines) {
    EXPECT_EQ(Sketch({4, 4}, {0.5f}), (Rows{"....", "####", "....", "...."}));
    EXPECT_EQ(Sketch({4, 4}, {1, -1}), (Rows{"#...", "##..", "#.#.", "...#"}));
}

TEST(Waveform, ChannelsTakeTurnsInTheirColoursAndThePictureIsSoftened) {
    YAudioSampleBuffer audio;
    audio.Allocate(2, 6);
    std::fill_n(audio.Channel(0), 6, 0.5f);
    std::fill_n(audio.Channel(1), 6, -0.5f);
    YBitmap bitmap({3, 8}, kYWhite.WithAlpha(0));
    YDrawWaveform(audio, bitmap,
                  {.last = 5, .odd_color = YColor::FromRGB(0, 0, 255), .even_color = YColor::FromRGB(255, 0, 0)});
    EXPECT_EQ(bitmap.Pixel({2, 2}), YColor::FromRGB(254, 0, 0, 240));
    EXPECT_EQ(bitmap.Pixel({2, 6}), YColor::FromRGB(0, 0, 254, 240));
    EXPECT_EQ(bitmap.Pixel({1, 1}).a, 240 / 4 * 51 >> 8) << "a fifth of its neighbours' mean";
}

TEST(Waveform, SurvivesWhatIsNotANumberButNeedsPixels) {
    for (const int width : {2, 9}) Sketch({width, 4}, {NAN, INFINITY, -INFINITY, 1e30f});
    EXPECT_EQ(FailureOf([] { Sketch({}, {0}); }), "Bitmap is not initialized.");
}

}  // namespace
