/*
 * Checks how a plug-in numbers, sets, announces, randomises and finds its parameters, from the
 * host's indices down to the adapters that hold the values. Plugin takes adapters through Add and
 * its base numbers their parameters in one common list; Values keeps plain numbers and notes how
 * it was called, while Host records what is sent to it. A test adds adapters to its own Plugin,
 * works through the plug-in or directly on an adapter, and then reads these records. The last two
 * tests use a real parameter with posted events, and a preset file in a temporary folder.
 */
#include "audio/plugin/parameters/automation.h"

#include <gmock/gmock.h>

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/parameters/automation_names.h"
#include "audio/plugin/parameters/parameter.h"
#include "base/presets/preset_library.h"
#include "base/streams/temporary_folder.h"

using testing::ElementsAre;
using testing::Pair;

namespace {

// A few values with the names "A 0", "A 1" ...
class Values : public YAutomationAdapter {
public:
    // Every value starts at 0.5, which the tests take as the sign of an untouched parameter.
    Values(int32_t count, YString name, int32_t order_key = 0)
        : YAutomationAdapter(count, order_key), values(static_cast<size_t>(count), 0.5), name_(std::move(name)) {}

    void SetParameter(int32_t index, double value, bool quiet) override {
        values[index] = value;
        // This stays true once a single call was not quiet, so one look at the end covers all
        // calls before it.
        told = told || !quiet;
    }
    double GetParameter(int32_t index) override { return values[index]; }
    YString GetParameterName(int32_t index) override { return name_ + " " + YString::FromInt(index); }
    bool IsRandomizable() override { return randomizable; }
    // The first parameter is barred, so that a test can see it keep its value while its neighbours
    // change.
    bool IsParameterRandomizable(int32_t index) override { return index > 0; }
    void UpdateEditor() override { ++editor_updates; }

    std::vector<double> values;
    bool told = false, randomizable = true;
    int editor_updates = 0;

private:
    YString name_;
};

class Host : public YAudioPluginAdapter {
public:
    void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
    void SendAllAutomation() override {}
    void SendBypassAutomation(bool) override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    std::vector<std::pair<int32_t, double>> sent;
};

class Plugin : public YAudioPlugin {
public:
    Plugin() { SetHostAdapter(&host); }
    // The body runs before the host member and the base class are destroyed, so events stop while
    // both still exist.
    ~Plugin() override { StopEvents(); }
    bool StoreToChunk(std::vector<uint8_t>&) override { return false; }
    bool LoadFromChunk(const uint8_t*, size_t) override { return false; }
    void Process(float**, float**, int32_t) override {}

    template <typename Adapter>
    Adapter& Add(std::unique_ptr<Adapter> adapter, bool temporary = false) {
        // The reference must be taken before the move, which leaves the pointer null.
        Adapter& result = *adapter;
        automation_.Add(std::move(adapter), temporary);
        return result;
    }
    Values& Add(int32_t count, YString name, int32_t order_key = 0, bool temporary = false) {
        return Add(std::make_unique<Values>(count, std::move(name), order_key), temporary);
    }
    std::string Ids() {
        YStringList ids;
        // TotalCount also covers the temporary adapters, which GetParameterCount leaves out.
        for (int32_t i = 0; i < automation_.TotalCount(); ++i) ids.Append(GetParameterID(i));
        return ids.Join(", ").UTF8();
    }

    using YAudioPlugin::DestroyTemporaryAutomationAdapters;
    using YAudioPlugin::RebuildAutomationTable;

    Host host;
};

TEST(Automation, OrdersTheHostsParametersAndKeepsTemporaryOnesBehindThem) {
    Plugin plugin;
    plugin.Add(1, "C", 3);
    plugin.Add(2, "A", 1);
    plugin.Add(1, "B", 1);
    plugin.Add(1, "Y", 1, true);
    plugin.Add(1, "X", 0, true);
    // The keys sort C (3) behind A and B (both 1), and equal keys keep the order of adding. X has
    // the lowest key of all, 0, yet stands behind C because it is temporary; keys order the
    // temporary ones only among themselves.
    EXPECT_EQ(plugin.Ids(), "A 0, A 1, B 0, C 0, X 0, Y 0");
    // 1 + 2 + 1 parameters; X and Y are not counted.
    EXPECT_EQ(plugin.GetParameterCount(), 4);
    plugin.DestroyTemporaryAutomationAdapters();
    EXPECT_EQ(plugin.Ids(), "A 0, A 1, B 0, C 0");
    plugin.Add(1, "Z", 0, true);
    plugin.RebuildAutomationTable();
    EXPECT_EQ(plugin.Ids(), "A 0, A 1, B 0, C 0, Z 0");

    // The valid indices are 0 to 4 here, so these two lie just outside. Setting them does nothing
    // and reading them gives 0.
    for (const int32_t nobodys : {-1, 5}) {
        plugin.SetParameter(nobodys, 1, false);
        EXPECT_EQ(plugin.GetParameter(nobodys), 0);
    }
    // The first and the last parameter are unchanged, so neither bad index was bent to the nearest
    // valid one.
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
    EXPECT_EQ(plugin.GetParameter(4), 0.5);
}

TEST(Automation, TellsTheHostUnlessItIsSuppressed) {
    Plugin plugin;
    plugin.Add(1, "A");
    Values& values = plugin.Add(2, "B");
    values.values[1] = 0.75;
    values.SendAllAutomation();
    // A has index 0, so B's parameters 0 and 1 are 1 and 2 for the host. To make sure that the
    // host sees a change, a slightly different value goes first: 1e-10 before 0, and 1 - 1e-10
    // before 1.
    values.SendAutomationValueWithChange(0, 0);
    values.SendAutomationValueWithChange(1, 1);
    {
        // The suppressor works as long as it lives, hence the block around it. The list below has
        // nothing from the call inside.
        const YAudioPlugin::AutomationSuppressor suppressor(plugin);
        values.SendAllAutomation();
    }
    EXPECT_THAT(plugin.host.sent,
                ElementsAre(Pair(1, 0.5), Pair(2, 0.75), Pair(1, 1e-10), Pair(1, 0), Pair(2, 1 - 1e-10), Pair(2, 1)));
    // This adapter belongs to no plug-in and so has no host to tell; the call must simply return.
    Values(1, "Nobody's").SendAutomation(0);
}

TEST(Automation, RandomisesQuietlyWhatMayBeRandomised) {
    Plugin plugin;
    Values& values = plugin.Add(3, "A");
    for (int i = 0; i < 100; ++i) {
        // The values are set again in each round, or the steps would add up. From 0.95 a step of
        // up to 0.1 could reach 1.05, so the result must be held at 1.
        values.values = {0.5, 0.95, 0.5};
        values.Randomize(0.1);
        EXPECT_EQ(values.values[0], 0.5);
        EXPECT_GE(values.values[1], 0.85);
        EXPECT_LE(values.values[1], 1);
        EXPECT_NEAR(values.values[2], 0.5, 0.1);
    }
    double lowest = 1, highest = 0;
    for (int i = 0; i < 1000; ++i) {
        // Here the values are not set again: with the amount 1, a thousand rounds must come near
        // both ends of the range.
        values.Randomize(1);
        lowest = std::min(lowest, values.values[2]);
        highest = std::max(highest, values.values[2]);
    }
    EXPECT_LT(lowest, 0.1);
    EXPECT_GT(highest, 0.9);
    EXPECT_FALSE(values.told);

    plugin.Add(2, "B").randomizable = false;
    // B is barred as a whole, A 0 by its adapter and A 1 by the "1" in its name, which leaves A 2
    // with index 2. The pick is random, so it is repeated.
    for (int i = 0; i < 20; ++i) EXPECT_EQ(plugin.PickRandomParameter({"1", "", "A 0"}), 2);
    // "A" is part of each name in the first adapter and B is barred, so nothing is left to pick.
    EXPECT_EQ(plugin.PickRandomParameter({"A"}), -1);
}

TEST(Automation, RefreshesTheEditorOncePerTick) {
    Plugin plugin;
    Values& values = plugin.Add(1, "A");
    // Three requests before a tick make one refresh, and the second tick finds nothing to do.
    for (int i = 0; i < 3; ++i) values.NeedUpdateEditor();
    plugin.UpdateEditor();
    plugin.UpdateEditor();
    EXPECT_EQ(values.editor_updates, 1);
    plugin.DriveParameter(0, 0.25);  // as a MIDI controller does
    plugin.UpdateEditor();
    EXPECT_EQ(values.editor_updates, 2);
}

TEST(Automation, TakesAParameterThatCameAfterTheHostForMovedByTheUser) {
    Plugin plugin;
    plugin.Add(1, "A");
    // Plugin's constructor sets the host, so A is added after it. Nothing has driven the
    // parameter, and the answer must be no.
    EXPECT_FALSE(plugin.IsDriven(0));
}

TEST(Automation, FindsParametersByTheNamesOfOlderVersions) {
    const YStringList ids = {
        "Input",         "Band 1 Gain",     "Band 1 - Left Gain", "Left Attack", "Band 1 - Shape - Shape",
        "Band 2 - Gain", "Output - Dry/wet"};
    // The index is the place in ids. "Gain" is in several of them and the first, 1, wins. A last
    // word in parentheses is looked for in front of the parameter's name, so "Gain (Left)" finds
    // "Left Gain" at 2. Case does not matter, and unpaired or repeated parentheses find nothing.
    const struct {
        YString name;
        int32_t index;
        const char* id;  // today's, if it has changed
    } cases[] = {
        {"", 0, ""},
        {"input", 0, ""},
        {"Gain", 1, ""},
        {"Band 1 Gain (Left)", 2, "Band 1 - Left Gain"},
        {"Gain (Left)", 2, "Band 1 - Left Gain"},
        {"Attack (Left)", 3, "Left Attack"},
        {"Band 1 Shape", 4, "Band 1 - Shape - Shape"},
        {"BAND 2 GAIN", 5, "Band 2 - Gain"},
        {"dry/wet", 6, "Output - Dry/wet"},
        {"(Left", -1, ""},
        {"Left) Gain (", -1, ""},
        {"a (b) (c", -1, ""},
        {" ()", 1, "Band 1 Gain"},  // a blank is left of it
        {"Release", -1, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name.UTF8());
        // A new string for each case, so that no id is left over from the case before.
        YString id;
        EXPECT_EQ(YFindParameterId(ids, c.name, &id), c.index);
        EXPECT_EQ(id.UTF8(), c.id);
    }
    Plugin plugin;
    plugin.Add(1, "A");
    plugin.Add(1, "Band 1 B", 0, true);
    // A part of the name is enough, and temporary parameters are searched too.
    EXPECT_EQ(plugin.FindParameterByName("B 0"), 1);
}

TEST(Automation, AnnouncesThePluginsOwnParameters) {
    struct Listener : YEventTarget {
        void OnChanged(const YOnNotifyParams& record) { changed.push_back(record.sender); }
        void OnEditorUpdate() { ++shown; }
        std::vector<YEventTarget*> changed;
        int shown = 0;
    } listener;
    // The adapter writes to this very object, as the check of depth.value shows. It is declared
    // before the plug-in and therefore outlives it.
    YParameterInfo depth;
    depth.SetFloat("Depth", "", "", 0, 10, 5);
    depth.group_name = "Shape";
    Plugin plugin;
    auto& parameter = plugin.Add(std::make_unique<ParameterBaseCustom>(depth, YString("Modulator 1")));
    EXPECT_EQ(plugin.Ids(), "Modulator 1 - Shape - Depth");
    parameter.OnChanged.AddHandler<&Listener::OnChanged>(listener);
    parameter.OnEditorUpdate.AddHandler<&Listener::OnEditorUpdate>(listener);

    plugin.SetParameter(0, 0.25, true);
    // A quarter of the range from 0 to 10.
    EXPECT_EQ(depth.value.Get(), 2.5);
    plugin.UpdateEditor();
    // Posted events are handled before the check, so that 0 means that none was posted and not
    // that one is still waiting.
    YEventProcessor::ProcessPostedEvents();
    EXPECT_EQ(listener.shown, 0);
    // Both refreshes are posted before any is handled, and they reach the listener as one.
    for (int i = 0; i < 2; ++i) {
        plugin.SetParameter(0, 0.75, false);
        plugin.UpdateEditor();
    }
    YEventProcessor::ProcessPostedEvents();
    EXPECT_EQ(listener.shown, 1);
    // OnChanged comes for each of the three calls, the quiet one too, whereas the editor hears
    // only of the others.
    EXPECT_THAT(listener.changed, ElementsAre(&parameter, &parameter, &parameter));
}

TEST(Automation, ReadsItsPresetsWhenTheyAreAskedFor) {
    const TemporaryFolder folder;
    // Sends the preset files to the temporary folder instead of the user's own.
    const EnvironmentSetting home("XDG_DATA_HOME", folder.path);
    Plugin plugin;
    plugin.LoadPresetsDocument("Test");
    EXPECT_EQ(plugin.PresetsDocument()->GetName(), YString("presets"));
    EXPECT_TRUE(plugin.PresetsDocument()->IsEmpty());

    // The file is changed behind the plug-in's back, after it was loaded. The next request for the
    // document must show the new preset without another LoadPresetsDocument.
    YPresetLibrary("Test").Change([](YXMLItem& root) { root.AddSubItem("preset"); });
    EXPECT_EQ(plugin.PresetsDocument()->SubItems().Count(), 1);
}

}  // namespace
