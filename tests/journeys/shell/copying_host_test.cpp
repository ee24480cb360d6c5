#include "journeys/shell/shell_journey.h"
#include "support/host/vst2_host.h"

// Many VST 2 hosts keep a copy of each parameter, believe only what they are told as automation, and write their copies
// over the state that they load. So whatever the user does, the copies must soon be right.

namespace {

class CopyingHost : public ShellJourney {
protected:
    CopyingHost() : ShellJourney(PLUGINS "/Veltrim.so") {
        Open();
        Click("eq_Collapse");
    }

    // The names of those that the host takes for something else.
    std::vector<std::string> WrongCopies() {
        constexpr double kRounding = 1e-6;
        const std::vector<double> copies = dynamic_cast<VST2Host&>(*plugin).CopyParameters();
        std::vector<std::string> wrong;
        for (int i = 0; i < plugin->ParameterCount(); ++i) {
            if (std::abs(copies[i] - plugin->GetParameter(i)) > kRounding) wrong.push_back(plugin->ParameterName(i));
        }
        return wrong;
    }
};

TEST_F(CopyingHost, HearsOfAllThatEachCommandHasChanged) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    const std::pair<const char*, std::function<void()>> commands[] = {
        {"Equalize", [&] { Click(At(kEqualize)); }},
        {"Separate", [&] { Click(At(kSeparate)); }},
        {"Invert", [&] { Click("eq_Invert"); }},
        {"Reset",
         [&] {
             Click("eq_copy");
             Click("eq_reset");
         }},
        {"Paste", [&] { Click("eq_paste"); }},
        {"slot B", [&] { Click(AtItem("container_presets", 1)); }},
        {"a random preset", [&] { Click("PresetRandom"); }},
        {"back to slot A", [&] { Click("AB"); }},
        {"a blend",
         [&] {
             Raise("Morph");
             DragPadHalfway();
         }},
        {"no blend", [&] { Click("cancelbutton"); }},
    };
    for (const auto& [name, run] : commands) {
        SCOPED_TRACE(name);
        plugin->automation.clear();
        run();
        EXPECT_TRUE(Soon([&] { return !plugin->automation.empty() && WrongCopies().empty(); }));
        EXPECT_THAT(WrongCopies(), testing::IsEmpty());
    }
}

}  // namespace
