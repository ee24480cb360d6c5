/*
 * Invents random stories of 25 moves from a seed, plays each in a session and checks that the
 * plug-in, the host, the saved project and the sound agree in the end. FindFault keeps its own
 * small model of who set what last and when the host could know it, and judges the session by
 * that. A story that fails is shortened by playing it again without one move after another, and
 * then told in words. So a story has to hold all that it takes to play it again.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <sstream>

#include "support/plugins/session.h"

// Any mix of what the user and the host do with the same parameters, at a hand's speed.

namespace {

using Mode = AutomationLane::Mode;
constexpr int kGain = Session::kGain, kSwitch = Session::kSwitch;

// Presets and loaded states ignore the index, as they set both parameters. HostRests and SongStops
// use neither index nor value: each one switches between off and on, so dropping one turns the
// meaning of the later ones round.
struct Move {
    enum Kind { UserTurns, KnobTurns, UserCommands, UserLoadsPreset, HostSets, HostLoads, HostRests, SongStops } kind;
    int index;
    double value;
    double wait;  // ms before it
};

struct Story {
    Format format;
    int block;
    double listens_every;
    std::optional<AutomationLane> lane = {};  // of the gain
    std::vector<Move> moves = {};

    static Story Invent(Format format, bool has_lane, uint32_t seed);
    std::string Tell() const;
    std::string FindFault() const;  // empty: there is none
    void Shorten();                 // to what it takes for a fault
};

// Braces call in order, whatever the compiler.
Story Story::Invent(Format format, bool has_lane, uint32_t seed) {
    std::mt19937 random(seed);
    // A choice that is listed more than once is more likely. Of the 13 kinds of move below, three
    // are UserTurns and thus have 3 chances in 13.
    const auto pick = [&](auto... choices) { return std::array{choices...}[random() % sizeof...(choices)]; };
    const auto pick_value = [&] { return static_cast<double>(random() % 1000) / 1000; };
    Story story{.format = format, .block = pick(128, 480, 1024), .listens_every = pick(20.0, 50.0)};
    if (format == Format::VST2 && pick(true, false)) story.listens_every = 1000;  // the plug-in doesn't wait for that
    if (has_lane) {
        story.lane = AutomationLane{pick_value(), pick(Mode::Play, Mode::Touch, Mode::Latch)};
        const bool moves = pick(true, false);  // in ramps, and in single steps
        // Without moves the steps stay empty and the lane keeps its one value. Otherwise a step
        // comes after 1000 samples, about 21 ms at 48 kHz, or now and then after 50000, about a
        // second.
        for (int64_t sample = 0; moves && sample < 30 * 48000; sample += pick(1000, 1000, 1000, 50000)) {
            story.lane->steps[sample] = pick_value();
        }
    }
    for (int i = 0; i < 25; ++i) {
        Move move{pick(Move::UserTurns, Move::UserTurns, Move::UserTurns, Move::KnobTurns, Move::KnobTurns,
                       Move::UserCommands, Move::UserLoadsPreset, Move::HostSets, Move::HostSets, Move::HostSets,
                       Move::HostLoads, Move::HostRests, Move::SongStops),
                  pick(kGain, kGain, kSwitch), pick_value(),
                  60.0 + static_cast<double>(random() % pick(100, 100, 100, 100, 600, 2000))};
        // The switch knows only 0 and 1, so 0.4 becomes 0 and 0.5 becomes 1.
        if (move.index == kSwitch) move.value = std::round(move.value);
        const bool yields_to_lane = move.kind == Move::HostSets || move.kind == Move::KnobTurns;
        if (has_lane && move.index == kGain && yields_to_lane) move.kind = Move::UserTurns;
        story.moves.push_back(move);
    }
    return story;
}

// The two flags start and change as in FindFault, so that the words fit what has been played.
// Times are sums of the waits: moves after 60 and 100 ms are told at 60 and 160 ms.
std::string Story::Tell() const {
    std::ostringstream text;
    text << ToString(format) << ", blocks of " << block << ", the host listens every " << listens_every << " ms";
    if (lane) {
        text << ", the gain has a lane in " << AutomationLane::kModeNames[static_cast<int>(lane->mode)] << " with "
             << lane->steps.size() << " values from " << lane->At(0);
    }
    bool runs = true, song_plays = true;
    double time = 0;
    for (const Move& move : moves) {
        text << "\n  " << (time += move.wait) << " ms: ";
        const char* const parameter = move.index == kGain ? "the gain to " : "the switch to ";
        switch (move.kind) {
            case Move::UserTurns: text << "the user turns " << parameter << move.value; break;
            case Move::KnobTurns: text << "a MIDI knob turns " << parameter << move.value; break;
            case Move::UserCommands: text << "a command sets " << parameter << move.value; break;
            case Move::UserLoadsPreset: text << "a preset sets both to " << move.value << ", rounded"; break;
            case Move::HostSets: text << "the host sets " << parameter << move.value; break;
            case Move::HostLoads: text << "the host loads a state with both at " << move.value << ", rounded"; break;
            case Move::HostRests: text << ((runs = !runs) ? "blocks come again" : "no more blocks come"); break;
            case Move::SongStops: text << ((song_plays = !song_plays) ? "the song plays" : "the song stops"); break;
        }
    }
    return text.str();
}

// Each call starts a new session, so that Shorten can play variants one after another. The first
// fault ends it.
std::string Story::FindFault() const {
    struct Parameter {
        double value;
        double known_since = -1e9;  // to the host, what the user did last
        bool contested = false;     // the host has set it before it could know that: nobody can say who was last
    };
    constexpr double kWait = 500, kDoubt = 60;                                // ms
    // For a host that listens every 20 ms this gives 50 ms, for 50 ms it gives 80, and for 1000 ms
    // it is capped at 155.
    const double hears_within = std::min(listens_every, 125.0) + kDoubt / 2;  // with the blocks in between

    Session session(format);
    Host& host = *session.host;
    session.block = block;
    session.listens_every = listens_every;
    if (lane) host.automation_lanes[kGain] = *lane;
    std::array<Parameter, 2> parameters = {
        {{session.plugin.GetParameter(kGain)}, {session.plugin.GetParameter(kSwitch)}}};

    double to_be_heard_until = 0;  // the gain that was set last
    bool is_heard = true;
    // Checks each block against the model until the time set by the last move. A time of 0
    // switches the check off, for when nobody can say yet which gain is due.
    session.on_block = [&](float gain) {
        if (session.Now() < to_be_heard_until && std::abs(gain - parameters[kGain].value) > 1e-6) is_heard = false;
    };
    bool runs = true, song_plays = true;
    for (const Move& move : moves) {
        // The wait comes before the move, so a fault found here belongs to the moves before it.
        session.Go(move.wait);
        if (!is_heard) return "What was set before the last move isn't heard.";
        Parameter& its = parameters[move.index];
        const double now = session.Now();
        switch (move.kind) {
            case Move::UserCommands:
                if (session.plugin.GetParameter(move.index) == move.value) break;  // it has nothing to do
                session.Command(move.index, move.value);
                // If the user moves at 1000 ms and the host listens every 20, it knows at 1050.
                // What it sets before 1110 counts as contested.
                its = {move.value, now + hears_within};
                if (move.index == kGain) to_be_heard_until = now + kWait;
                break;
            case Move::UserTurns:
                session.Turn(move.index, move.value);
                its = {move.value, now + hears_within};
                if (move.index == kGain) to_be_heard_until = now + kWait;
                break;
            case Move::KnobTurns:
                // It comes with blocks. And a value of the host's that still waits for the user's rest counts after it.
                if (!runs || now < its.known_since + kWait + kDoubt) break;
                session.TurnKnob(move.index, move.value);
                // The other fields go back to their defaults: the host needn't learn of it first,
                // and nothing is contested.
                its = {move.value};
                if (move.index == kGain) to_be_heard_until = now + kWait;
                break;
            case Move::UserLoadsPreset:
                session.LoadPreset(move.value, std::round(move.value));
                parameters = {{{move.value}, {std::round(move.value)}}};
                to_be_heard_until = 0;
                break;
            case Move::HostSets:
                if (host.Known(move.index) == move.value) break;  // it has no cause to
                host.SetParameter(move.index, move.value);
                // The braces are evaluated before the assignment, so known_since is still that of
                // the user's last move.
                its = {move.value, its.known_since, now < its.known_since + kDoubt};
                // With a user's move known at 1080 ms, a value set at 1600 isn't checked, as that
                // is before 1640. One set at 1700 has to be heard until 1760.
                if (move.index == kGain) {  // the next block has it, unless the user has only just moved
                    to_be_heard_until = now < its.known_since + kWait + kDoubt ? 0 : now + 60;
                }
                break;
            case Move::HostLoads:
                session.LoadState(move.value, std::round(move.value));
                parameters = {{{move.value}, {std::round(move.value)}}};
                to_be_heard_until = 0;
                // Until then the plug-in would take the former values for some that the host hands back late.
                if (format != Format::VST3Repeating) session.Go(kWait);
                break;
            case Move::HostRests: session.Run(runs = !runs); break;
            case Move::SongStops: host.PlaySong(song_plays = !song_plays); break;
        }
    }
    session.Go(kDoubt);
    session.Run(true);
    // Even a host that has listened only once a second now hears everything before the final
    // comparison.
    session.listens_every = 20;
    session.Go(3000);  // a gesture lasts a second longer than the user's move
    session.Listen();

    TestPlugin saved;
    const std::vector<uint8_t> project = host.Save();
    if (!saved.LoadFromChunk(project.data(), project.size())) return "The project can't be loaded.";
    for (const int index : {kGain, kSwitch}) {
        // A host that knows no value yet is taken to agree with the plug-in.
        const double has = session.plugin.GetParameter(index), known = host.Known(index).value_or(has);
        // If it is contested, either value will do, as long as all four places have the same one.
        // If the lane doesn't yield, its value counts, whatever the user did last.
        double wanted = parameters[index].contested ? has : parameters[index].value;
        if (lane && index == kGain && !host.automation_lanes[kGain].yields) wanted = known;
        const double all[] = {has, known, host.GetParameter(index), saved.GetParameter(index)};
        if (std::ranges::all_of(all, [&](double value) { return std::abs(value - wanted) <= 1e-6; })) continue;
        std::ostringstream text;
        text << (index == kGain ? "The gain" : "The switch") << " should be " << wanted << ". The plug-in has " << has
             << ", the host believes " << known << " and reads " << all[2] << ", the project has " << all[3] << ".";
        return text.str();
    }
    if (std::abs(session.Play() - session.plugin.GetParameter(kGain)) > 1e-6) return "Another gain is heard.";
    return {};
}

// Needs a story that has a fault. It drops a move for good if a fault remains without it, though
// that may be another fault. Its wait goes to the next move, so that the later ones keep their
// times. After each success it starts again from the first, as a move that was needed before may
// now be superfluous. It ends because each restart has one move less.
void Story::Shorten() {
    for (size_t i = 0; i < moves.size();) {
        Story shorter = *this;
        if (i + 1 < moves.size()) shorter.moves[i + 1].wait += moves[i].wait;
        shorter.moves.erase(shorter.moves.begin() + static_cast<ptrdiff_t>(i));
        if (shorter.FindFault().empty()) {
            ++i;
        } else {
            *this = shorter;
            i = 0;
        }
    }
}

struct Walk : testing::TestWithParam<std::tuple<Format, bool>> {};

INSTANTIATE_TEST_SUITE_P(, Walk,
                         testing::Values(std::tuple(Format::VST2, false), std::tuple(Format::VST3, false),
                                         std::tuple(Format::VST3Repeating, false), std::tuple(Format::AAX, false),
                                         std::tuple(Format::VST2, true), std::tuple(Format::VST3, true),
                                         std::tuple(Format::AAX, true)),
                         [](const auto& info) {
                             return ToString(std::get<0>(info.param)) + (std::get<1>(info.param) ? "WithALane" : "");
                         });

// SEEDS="1000 4999" tries others. What fails is told as short as it can be.
TEST_P(Walk, AllAgreeOnTheLastValueThatAnybodySet) {
    constexpr int kMostStories = 3;
    uint32_t first = 0, last = 49;
    if (const char* seeds = std::getenv("SEEDS")) std::istringstream(seeds) >> first >> last;
    int faults = 0;
    for (uint32_t seed = first; seed <= last; ++seed) {
        Story story = Story::Invent(std::get<0>(GetParam()), std::get<1>(GetParam()), seed);
        // Every faulty seed is counted, but only the first three are shortened and told, as
        // shortening plays a story many times.
        if (story.FindFault().empty() || ++faults > kMostStories) continue;
        story.Shorten();
        ADD_FAILURE() << "Seed " << seed << ": " << story.Tell() << "\n" << story.FindFault();
    }
    EXPECT_EQ(faults, 0) << "of " << last - first + 1;
}

}  // namespace
