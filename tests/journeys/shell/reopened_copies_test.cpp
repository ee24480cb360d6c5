#include "journeys/equalizer/equalizer_journey.h"
#include "support/host/vst2_host.h"

// Many VST 2 hosts write their copies of all parameters over a project that they have loaded.

namespace {

class ReopenedCopies : public EqualizerJourney {
protected:
    ReopenedCopies() : EqualizerJourney("Veltrim.so") {}

    void TurnTheMultiParameter() {
        Press(At("multiparam0_value"));
        for (int step = 0; step < 10; ++step) {
            User("mousemove_relative -- 0 60");
            LetItAct();
        }
        User("mouseup 1");
    }

    // As the host has it at this moment, between two blocks.
    void Reopen(const std::function<void()>& before) {
        std::vector<uint8_t> project;
        std::vector<double> copies;
        BetweenBlocks([&] {
            before();
            project = plugin->Save();
            copies = dynamic_cast<VST2Host&>(*plugin).CopyParameters();
        });
        NewInstance();
        plugin->Load(project);
        for (int i = 0; i < std::ssize(copies); ++i) plugin->SetParameter(i, copies[i]);
        Rest(YGuiThread::Now() + 1000);
    }
};

TEST_F(ReopenedCopies, OfAPresetTriggerChooseNoPreset) {
    Trigger("next");
    WaitFor("the preset", [&] { return Shows("PresetsButton") == "Default"; });
    Set("Dry/wet", 0.17);
    Reopen([] {});
    EXPECT_NEAR(Value("Dry/wet"), 0.17, 1e-6);
}

TEST_F(ReopenedCopies, KeepWhatAMultiParameterMovedWhileTheHostStoodStill) {
    const double bottom = TeachTheFirstMultiParameter();
    Reopen([&] {
        TurnTheMultiParameter();
        Rest(YGuiThread::Now() + 1000);
    });
    EXPECT_NEAR(Value("Gain 6"), bottom, 0.01);
}

// Its glide takes a second or two, so the host may not be told too early what it drives.
TEST_F(ReopenedCopies, KeepWhereASlowMultiParameterHasArrived) {
    TeachTheFirstMultiParameter();
    Set("Speed", 0.5);
    TurnTheMultiParameter();
    double last = 0;
    WaitFor("the end of the glide", [&] {
        Rest(YGuiThread::Now() + 1500);
        return std::exchange(last, Value("Gain 6")) == Value("Gain 6");
    });
    Reopen([] {});
    EXPECT_NEAR(Value("Gain 6"), last, 1e-6);
}

}  // namespace
