#include <gtest/gtest.h>

#include "base/core/boundary.h"
#include "base/core/threads/thread.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/temporary_folder.h"
#include "support/eventually.h"

namespace {

TEST(AudioFiles, LoadingEndsWhenItsThreadIsAskedToStop) {
    const TemporaryFolder disk;
    for (const std::string name : {"tone.wav", "tone.flac"}) {
        ASSERT_EQ(std::system(("sox -V1 -n -b 16 " + (disk.path / name).native() + " synth 1 sine 440").c_str()), 0);
        const auto loads = [&] {
            return YGuardBoundary(false, [&] { return YAudioSampleBuffer().LoadAudioFile(disk.Name(name)), true; });
        };
        std::optional<bool> loaded;
        std::atomic<bool> running = false;
        {
            YEventTarget listener;
            YThread worker;
            worker.OnRun.AddHandler(listener, [&] {
                running = true;
                Eventually(YThread::IsCurrentAskedToStop);
                loaded = loads();
            });
            worker.Start();
            Eventually([&] { return running.load(); });
        }
        EXPECT_EQ(loaded, false) << name;
        EXPECT_TRUE(loads());
    }
}

}  // namespace
