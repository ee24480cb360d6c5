#include "editor/product/shell/shell_test.h"

namespace {

class Meters : public ShellTest {
protected:
    void Play() {  // in blocks of 100 ms
        for (int block = 0; block < 20; ++block) {
            Tick(4);
            for (int i = 0; i < 4; ++i) PlayBlock();
        }
        Tick();
    }
};

TEST_F(Meters, OutForgetsTheMaximumOfALouderSlotPresetOrProjectAndOfNothingElse) {
    Begin();
    ClickItem("presets", 1);
    Click("RightPanel_Collapse");  // each slot has its own panels
    ClickItem("presets", 0);
    Click("RightPanel_Collapse");
    const std::vector<uint8_t> project = Save();
    YXMLItem preset;
    plugin->StorePreset(preset);

    const std::pair<const char*, std::function<void()>> loads[] = {
        {"slot", [&] { ClickItem("presets", 1); }},
        {"preset", [&] { plugin->LoadPreset(preset); }},
        {"project", [&] { plugin->LoadFromChunk(project.data(), project.size()); }},
    };
    for (const auto& [what, load] : loads) {
        for (const char* gain : {"18", "12"}) {
            Boost(YString::Widen(gain));
            Play();
            EXPECT_NEAR(Reading("Out"), -2, 0.1) << gain << " dB";
        }
        load();
        Play();
        EXPECT_NEAR(Reading("Out"), -20, 0.1) << what;
    }
    Click("Freeze");
    ClickItem("presets", 1);
    Play();
    EXPECT_NEAR(Reading("Out"), -20, 0.1) << "frozen";
}

}  // namespace
