/*
 * Drives audio effects through the numbered operations and the requests that pass between them and
 * their host. Effect is a small plug-in with one parameter of each kind and counts its callbacks;
 * BandEffect turns the same table into two alike groups, and ColouredEffect adds a setting that is
 * no parameter. Tests call an effect by operation number, through Dispatch, or through
 * YAudioEffectPluginHost, and compare return values, counters and stored XML. State is carried
 * between effects in XML items, whose addresses travel in the argument sets.
 */
#include "audio/plugin/effect/effect_protocol.h"

#include <gmock/gmock.h>

#include "base/streams/documents.h"
#include "base/streams/xml/store_values.h"

using testing::ElementsAre;
using testing::Pair;

namespace {

class Effect : public YAudioEffectPlugin {
public:
    Effect() {
        parameters[0].SetFloat("Level", "level", "", -1, 1, 0.5);
        parameters[1].SetEnum("Shape", "shape", "", {"Sine", "Square", "Noise"}, 1);
        parameters[2].SetInt("Count", "count", "", 0, 9);
        parameters[3].SetGroup("More", "", false, "more");
        // The group's on/off state is kept in this member, not in the table.
        parameters[3].group_switch = &more;
        // A change of Count must not lead to a FullUpdate, which the test of the operations counts
        // on.
        parameters[2].flags &= ~kYParameterFullUpdate;
        // The base gets only a pointer to the table, which lives as long as the effect does.
        info_.descriptions = parameters.data();
        info_.description_count = static_cast<int32_t>(parameters.size());
    }
    // Any number would do, as long as it can be told from the other answers; operation 100 must
    // hand it back.
    int32_t Prepare(int32_t, double) override { return 7; }
    void ProcessBlock(const YTimingRecord*, float**, float**, int32_t) override {}
    void ParameterChanged(int32_t) override { ++changes; }
    void FullUpdate() override { ++updates; }

    std::array<YParameterInfo, 4> parameters;
    std::atomic<bool> more = false;
    int changes = 0, updates = 0;
};

TEST(EffectProtocol, AnswersEveryOperation) {
    Effect effect;
    double rate = 48000;
    const auto send = [&](int64_t operation, YArgument a0 = {}, YArgument a1 = {}) {
        YArgumentSet arguments = {a0, a1};
        return YCallEffect<Effect>(&effect, operation, &arguments);
    };
    // The answer is the address of the effect itself.
    EXPECT_EQ(send(8), reinterpret_cast<int64_t>(&effect));
    for (const int operation : {9, 10, 14, 16, 20, 21, 99, 107}) EXPECT_EQ(send(operation), -1) << operation;
    for (const int operation : {3, 7, 13, 104, 106}) EXPECT_EQ(send(operation), 0) << operation;
    EXPECT_EQ(send(102), 1);
    EXPECT_EQ(send(100, 2, &rate), 7);
    // Operation 100 called Prepare and then one FullUpdate.
    EXPECT_EQ(effect.updates, 1);
    // 4 and -1 are outside the table of four and are still passed on to ParameterChanged.
    for (const int index : {0, 2, 4, -1}) send(4, index);
    EXPECT_EQ(effect.changes, 4);
    // One update from operation 100 and three from the indices 0, 4 and -1.
    EXPECT_EQ(effect.updates, 4);  // parameter 2 asks for none
}

TEST(EffectProtocol, ReadsWhatItAndOlderVersionsHaveStored) {
    // An attribute's name is "parameter" and the parameter's id; a choice is stored by name with
    // "Enum" behind it, but its number is read too. Values outside the range go to the nearest
    // end: -7 becomes -1, 77 becomes 2. An unknown choice such as Triangle keeps the default 1,
    // and nan gives 0 rather than the default 0.5.
    const struct {
        std::vector<std::pair<const char*, const char*>> attributes;
        double level, shape, count;
        bool more;
    } cases[] = {
        {{}, 0.5, 1, 0, false},
        {{{"parameterlevel", "-0.25"},
          {"parametershapeEnum", "nOISE"},
          {"parametercount", "3"},
          {"parametermore", "1"}},
         -0.25,
         2,
         3,
         true},
        {{{"parameterlevel", "-7"}, {"parametershapeEnum", "Triangle"}, {"parametercount", "10"}}, -1, 1, 9, false},
        {{{"parameterlevel", "1e300"}, {"parametershape", "2"}, {"parametercount", "-99999999999"}}, 1, 2, 0, false},
        {{{"parameterlevel", "nan"}, {"parametershape", "77"}}, 0, 2, 0, false},
    };
    for (const auto& c : cases) {
        Effect effect, again;
        YXMLItem project("settings"), copy("settings");
        for (const auto& [name, value] : c.attributes) {
            project.SetAttribute(YString::FromUTF8(name), YString::FromUTF8(value));
        }
        YArgumentSet load = {&project}, store = {&copy};
        effect.Dispatch(static_cast<int64_t>(YOperation::LoadState), load);
        effect.Dispatch(static_cast<int64_t>(YOperation::StoreState), store);
        // What the first effect stored must give a fresh one the same values, including those that
        // were corrected while loading.
        again.Dispatch(static_cast<int64_t>(YOperation::LoadState), store);
        for (Effect* loaded : {&effect, &again}) {
            EXPECT_EQ(loaded->parameters[0].GetValue(), c.level);
            EXPECT_EQ(loaded->parameters[1].GetValue(), c.shape);
            EXPECT_EQ(loaded->parameters[2].GetValue(), c.count);
            EXPECT_EQ(loaded->more, c.more);
        }
    }
}

// Two groups of a kind.
class BandEffect : public Effect {
public:
    // The base has already filled the table, and this overwrites it: 0 and 2 are the groups, 1 and
    // 3 their gains. The ids Gain1 and Gain2 differ only in the band's number.
    BandEffect() {
        for (int32_t band : {0, 1}) {
            YParameterInfo& gain = parameters[2 * band + 1];
            const YString number = YString::FromInt(band + 1);
            parameters[2 * band].SetGroup("Band " + number, "");
            gain.SetFloat("Gain", "Gain" + number, "", -24, 24, 0);
        }
    }
    using YAudioEffectPlugin::Request;
};

TEST(EffectProtocol, GroupsOfAKindLoadEachOthersValues) {
    BandEffect effect;
    effect.parameters[1].value = 6;
    YXMLItem preset("preset");
    effect.StoreGroup(0, preset);
    // The number is left out of the stored name, so the preset fits either band.
    EXPECT_EQ(Brief(preset), R"(<preset parameterGain="6"/>)");
    effect.LoadGroup(2, preset);
    EXPECT_EQ(effect.parameters[3].value, 6);
    // One update for the whole group, not one for each value.
    EXPECT_EQ(effect.updates, 1);
    // Just outside the table on both sides: the item must stay empty.
    for (const int32_t nowhere : {-1, 4}) {
        YXMLItem nothing("preset");
        effect.StoreGroup(nowhere, nothing);
        EXPECT_EQ(Brief(nothing), "<preset/>");
    }
}

// Each band has a colour, which is no parameter.
class ColouredEffect : public BandEffect {
public:
    // The same method serves storing and loading, depending on the context. The groups begin at 0
    // and 2, so half the index is the band.
    void StoreGroupSettings(int32_t first_index, const YStoreContext& context) override {
        YStoreAlways(context, "colour", colours[first_index / 2]);
    }
    // Notes how many updates had run by then, which shows the order of the two calls.
    void OnSettingsLoaded() override { updates_before_loads.push_back(updates); }

    std::array<int32_t, 2> colours = {5, 0};
    std::vector<int> updates_before_loads;
};

TEST(EffectProtocol, AnEffectAddsToItsGroupsAndHearsOfEachLoadBeforeTheUpdate) {
    ColouredEffect effect;
    YXMLItem preset("preset");
    effect.StoreGroup(0, preset);
    effect.LoadGroup(2, preset);
    EXPECT_THAT(effect.colours, ElementsAre(5, 5));
    YArgumentSet project = {&preset};
    effect.Dispatch(static_cast<int64_t>(YOperation::LoadState), project);
    // The first load was heard of before any update, and the second after the one that ended the
    // first load.
    EXPECT_THAT(effect.updates_before_loads, ElementsAre(0, 1));
}

class RequestLog : public YEventTarget {
public:
    // Must come before the list is destroyed, since Note writes to it.
    ~RequestLog() override { StopEvents(); }
    void Note(const YOnRequestParams& request) { requests.emplace_back(request.request, request.index); }

    std::vector<std::pair<YRequest, int32_t>> requests;
};

TEST(EffectProtocol, RequestsReachTheHost) {
    YAudioEffectPluginHost host(YCallEffect<BandEffect>);
    // The host made its effect through YCallEffect<BandEffect>, so the cast fits.
    auto& effect = static_cast<BandEffect&>(host.Effect());
    effect.Request(YRequest::ParameterChanged, 3);  // to nobody
    RequestLog log;
    host.OnRequest.AddHandler<&RequestLog::Note>(log);
    effect.Request(YRequest::ParameterChanged, 3);
    YXMLItem preset;
    effect.LoadGroup(0, preset);
    // These numbers stand for no known request and must not reach the handler.
    for (const int unknown : {-1, 0, 8}) effect.Request(static_cast<YRequest>(unknown));
    // The request made before the handler was added is not delivered later. LoadGroup sends its
    // own, with -1 instead of an index.
    EXPECT_THAT(log.requests, ElementsAre(Pair(YRequest::ParameterChanged, 3), Pair(YRequest::ParametersLoaded, -1)));
}

}  // namespace
