/*
 * Tests how a manager moves through the presets file and hands settings to its owner. The fixture
 * plays the owner: the manager calls Save and Load through its callbacks, and the tests read the
 * outcome from number and loaded. Most tests write a file with Store, let the manager step,
 * replace or breed, and compare the numbers that arrive. Refused, damaged and huge presets are
 * mixed in to show that they are passed over.
 */
#include "base/presets/preset_manager.h"

#include <map>

#include "base/presets/preset_folder.h"
#include "base/streams/documents.h"
#include "base/streams/memory_stream.h"
#include "support/eventually.h"
#include "support/processor_time.h"

using testing::ElementsAre;

// An owner whose settings are the number "N". It refuses negative ones.
class Manager : public PresetFolder {
protected:
    bool Save(YXMLItem& settings) const {
        settings.SetAttributeInt("N", number);
        return true;
    }
    // Throws before it changes anything, so after a refusal number and loaded still hold the last
    // preset that was accepted.
    bool Load(const YXMLItem& settings) {
        if (settings.GetAttribute("N").ToInteger() < 0) throw YException("refused");
        number = static_cast<int>(settings.GetAttribute("N").ToInteger());
        loaded.Assign(settings);
        return true;
    }
    // Collects the number after each successful step and stops at the first step that loads
    // nothing, so the result can be shorter than count.
    std::vector<int> Steps(int step, int count) {
        std::vector<int> numbers;
        while (count-- > 0 && manager.LoadNextPreset(step)) numbers.push_back(number);
        return numbers;
    }

    int number = 0, post_processed = 0;
    YXMLItem loaded;
    // As the last member it is destroyed before the members that its callbacks write to.
    YPresetManager manager{"Test",
                           {.store = [&](YXMLItem& settings) { return Save(settings); },
                            .load = [&](YXMLItem& settings) { return Load(settings); },
                            .post_process = [&] { ++post_processed; }}};
};

TEST_F(Manager, StepsThroughEqualAndOddNamesAndPassesOverWhatCannotBeLoaded) {
    Store(
        R"(<p><preset name="a" N="1"/><preset name="A" N="2"/><preset name="refused" N="-1"/><preset name="x~y" N="3"/>
             <preset name="damaged" compressed="1">789C</preset><preset N="4"/></p>)");
    // The refused preset at index 2 and the damaged one at index 4 are skipped in both directions,
    // and stepping wraps around at the ends: forward from 4 to 1, then back from 1 to 4.
    EXPECT_THAT(Steps(1, 5), ElementsAre(1, 2, 3, 4, 1));
    EXPECT_THAT(Steps(-1, 3), ElementsAre(4, 3, 2));
    EXPECT_EQ(manager.CurrentPreset().name.Narrow(), "A");

    // Asked for directly, the same two presets report failure instead of moving on to a neighbour,
    // and "A" stays current.
    EXPECT_FALSE(manager.LoadPresetByIndex(2));
    EXPECT_FALSE(manager.LoadPresetByIndex(4));
    EXPECT_EQ(manager.CurrentPreset().name.Narrow(), "A");
}

// A few kilobytes each, which would take a second to read.
TEST_F(Manager, PassesQuicklyOverPresetsThatAreHugeWhenUnpacked) {
    YXMLItem bomb("preset");
    // 30 MiB when unpacked. The loadable preset stands behind the packed ones, so a step has to
    // get past all of them to reach it.
    const std::string text = "<p>" + std::string(30 << 20, ' ') + "</p>";
    YMemoryStream document(text);
    bomb.SetBinaryValue(document, true);
    const std::string element = R"(<preset name="x" compressed="1">)" + bomb.GetText().Narrow() + "</preset>";
    const auto step_over = [&](int count) {
        Store("<p>" + Repeated(count, element) + R"(<preset name="a" N="1"/></p>)");
        library.Read();
        // Counts processor time of the step alone, so that neither writing the file nor other
        // programs on the machine add to it.
        return ProcessorSeconds([&] { manager.LoadNextPreset(1); });
    };
    EXPECT_LT(step_over(3), 1 * kSanitizerSlowdown);
    // A sanitizer makes it give up before, and a busy machine may.
    if (kSanitizerSlowdown == 1) {
        // A step may give up before it reaches the last preset, so it is repeated until one
        // succeeds.
        EXPECT_TRUE(Eventually([&] { return manager.LoadNextPreset(1); }));
        EXPECT_EQ(number, 1);
    }
    EXPECT_LT(step_over(300), 2 * kSanitizerSlowdown);  // it gives up before the user does
}

TEST_F(Manager, WithoutACurrentPresetPreviousLoadsTheLastButOne) {
    // With no presets at all, stepping and random choice fail without creating a file.
    EXPECT_FALSE(manager.LoadNextPreset(1));
    EXPECT_FALSE(manager.LoadRandomPreset());
    EXPECT_FALSE(std::filesystem::exists(File()));
    Store(R"(<p><preset name="a" N="1"/><preset name="b" N="2"/><preset name="c" N="3"/></p>)");
    // No current preset acts like index -1: a step back gives -2, which wraps to 1 among three
    // presets, and so loads "b". A step forward would give 0.
    EXPECT_THAT(Steps(-1, 1), ElementsAre(2));
}

TEST_F(Manager, ReplacesTheVeryPresetThatWasLoaded) {
    Store(R"(<p><preset name="a" SharedAttribute0="s" N="1"/><preset name="a" info="i" N="2"/></p>)");
    EXPECT_THROW(manager.ReplaceCurrentPreset(), YException);
    for (int i = 0; i < manager.GetPresetCount(); ++i) {
        ASSERT_TRUE(manager.LoadPresetByIndex(i));
        // The changed number has to land in the preset just loaded, although both are named "a": 1
        // becomes 10 and 2 becomes 20. Replacing by name would hit the first one twice.
        number *= 10;
        manager.ReplaceCurrentPreset();
    }
    EXPECT_THAT(Steps(1, 2), ElementsAre(10, 20));
    // Save writes nothing but "N", so the info must have been carried over from the replaced
    // preset.
    EXPECT_EQ(YGetPresetByIndex(library.Read()->root, 1).GetAttribute("info").Narrow(), "i");
    manager.LoadPresetByIndex(0);
    EXPECT_EQ(loaded.GetAttribute("SharedAttribute0").Narrow(), "s");
}

TEST_F(Manager, AProjectFindsItsPresetBesideOneThatOnlyDiffersInCase) {
    Store(R"(<p><preset name="Bass" N="1"/><preset name="bass" N="2"/></p>)");
    YPresetInfo stored{"bass", "bass"};
    YPresetManager opened{"Test",
                          {.store = [&](YXMLItem& settings) { return Save(settings); },
                           .load = [&](YXMLItem& settings) { return Load(settings); },
                           .current = &stored}};
    // A step of 0 loads the current preset again. A search that ignored case would stop at "Bass"
    // and give 1.
    opened.LoadNextPreset(0);
    EXPECT_EQ(number, 2);
}

TEST_F(Manager, BreedsFromTheRandomizersFoldersByTheirWeights) {
    Store(R"(<p><preset name="ordinary" N="9"/><Directory Name="Randomizer">
        <Directory Name="often" Probability="900" Merge="0" SharedAttribute0="s">
            <preset name="a" N="1" Probability="300"/><preset name="b" N="2"/><preset name="c" N="8" Probability="-5"/>
        </Directory>
        <Directory Name="seldom" AllowPostProcessing="0"><preset name="d" N="3"/><preset name="e" N="3"/></Directory>
        </Directory></p>)");
    // Makes "ordinary" current first, so that the empty identifier at the end shows that breeding
    // clears it.
    manager.LoadNextPreset(1);
    std::map<int, int> counts;
    for (int i = 0; i < 2000; ++i) {
        const int variety = manager.GenerateRandomPreset();
        // The expected variety matches the number of presets in the chosen folder, and "c" counts
        // although its negative weight keeps it from being picked.
        ASSERT_EQ(variety, number == 3 ? 2 : 3);
        ASSERT_EQ(loaded.GetAttribute("SharedAttribute0").IsEmpty(), number == 3);
        ++counts[number];
    }
    EXPECT_EQ(counts.size(), 3u);
    // A missing Probability weighs 100. "often" gets 900 of 1000, or 1800 rounds, and "a" gets 300
    // of 400 of those, which is 1350. "seldom" gets the other 200. The tolerances are more than
    // six standard deviations wide.
    EXPECT_NEAR(counts[1], 1350, 150);
    EXPECT_NEAR(counts[3], 200, 90);
    EXPECT_EQ(post_processed, 2000 - counts[3]);
    EXPECT_EQ(loaded.GetRequiredSubItem("ActivePreset")->GetAttribute("Edit").Narrow(), "1");
    EXPECT_TRUE(manager.CurrentPreset().id.IsEmpty());
}

TEST_F(Manager, AnOwnerThatFailsOverARandomPresetIsStillShownAnew) {
    Store(R"(<p><preset name="a" N="-1"/><preset name="b" N="-2"/></p>)");
    YEventTarget editor;
    int refreshed = 0;
    manager.OnPresetLoaded.AddHandler(editor, [&] { ++refreshed; });
    // Load refuses both presets. The exception must not come out of this call, and the handler
    // still has to run once.
    manager.GenerateRandomPreset();
    EXPECT_EQ(refreshed, 1);
}

TEST_F(Manager, ARandomPresetIsACrossOfSeveral) {
    Store(R"(<p><Directory Name="Randomizer Multi"><preset name="a" N="1" M="1"/><preset name="b" N="2" M="2"/>
             <preset name="damaged" compressed="1">00</preset></Directory></p>)");
    bool crossed = false;
    // Each parent has equal "N" and "M", so unequal ones prove that the values came from two
    // presets. A single round may take both from the same parent, hence up to 500 tries.
    for (int i = 0; i < 500 && !crossed; ++i) {
        ASSERT_EQ(manager.GenerateRandomPreset(), 9);
        crossed = loaded.GetAttribute("N") != loaded.GetAttribute("M");
    }
    EXPECT_TRUE(crossed);
}
