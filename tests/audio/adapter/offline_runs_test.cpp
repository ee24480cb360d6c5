/*
 * Runs the offline level measurement and the benchmark on a small instrument that logs the notes
 * it is given and counts its samples. The counts are compared with whole blocks of 256. A further
 * test sends a MIDI event after a measurement, while a configuration guard is held.
 */
#include "audio/plugin/processing/offline_runs.h"

#include <gmock/gmock.h>

#include <chrono>
#include <cmath>
#include <thread>

#include "audio/plugin/audio_plugin.h"
#include "base/core/threads/gui_thread.h"

namespace {

// While a note is held it plays 997 Hz, which the K-weighting raises by 0.691 dB.
class Instrument : public YAudioPlugin {
public:
    Instrument() {
        description_.output_names.Append("L");
        description_.output_names.Append("R");
    }
    bool StoreToChunk(std::vector<uint8_t>&) override { return false; }
    bool LoadFromChunk(const uint8_t*, size_t) override { return false; }

    std::vector<int> notes;
    int64_t samples = 0;

private:
    void Process(float**, float** outputs, int32_t count) override {
        for (int note = 0; note < 128; ++note) {
            if (IsHeld(0, note) && (notes.empty() || notes.back() != note)) notes.push_back(note);
        }
        for (int32_t i = 0; i < count; ++i) {
            const double wave = std::sin(2 * M_PI * 997 / 44100 * static_cast<double>(samples++));
            // Each held note adds 0.1, so notes that overlapped would raise the measured level.
            outputs[0][i] = outputs[1][i] = static_cast<float>(0.1 * HeldNoteCount() * wave);
        }
    }
};

TEST(OfflineRuns, AnInstrumentPlaysThreeNotesAndIsMeasuredAtItsLoudest) {
    Instrument instrument;
    // The sine's RMS is 0.1 / sqrt(2) = 0.0707, which the weighting makes 0.0766.
    EXPECT_NEAR(YMeasureInstrumentLevel(instrument), 0.1 / std::sqrt(2) * std::pow(10, 0.691 / 20), 0.001);
    EXPECT_THAT(instrument.notes, testing::ElementsAre(40, 59, 78));
    // 15 seconds at 44100 Hz are 661500 samples, which hold 2583 whole blocks.
    EXPECT_EQ(instrument.samples, 2583 * 256);
}

TEST(OfflineRuns, LeaveTheHostsBlocksInTime) {
    Instrument instrument;
    YGuiThread::Call([&] { YMeasureInstrumentLevel(instrument); });
    const YPluginLocks::ConfigurationGuard loading(instrument);
    // Locals go in reverse order, so the thread is joined before the guard is released and the
    // event runs under it.
    std::jthread audio([&] {
        const auto start = std::chrono::steady_clock::now();
        const uint8_t note[] = {0x90, 60, 100};
        instrument.ProcessMIDIEvent(0, note);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
    });
}

TEST(OfflineRuns, TheBenchmarkProcessesThirtySeconds) {
    Instrument instrument;
    EXPECT_GT(YMeasureProcessingTime(instrument, [](double) {}), 0);
    // 30 seconds are 1323000 samples, or 5167 whole blocks.
    EXPECT_EQ(instrument.samples, 5167 * 256);
}

}  // namespace
