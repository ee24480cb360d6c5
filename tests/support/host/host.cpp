/*
 * Implements what the hosts of the different formats share: rendering in blocks, and the traffic
 * of parameter values between plug-in and host. A value that the plug-in tells goes through
 * HearValue into known_ and echoes_, and TakeValuesForBlock later hands it back along with the
 * values of the automation lanes. A gesture makes a lane yield, and while the song plays such a
 * lane is written from the known value instead of being read. values_lock_ guards this state,
 * because values can be told on another thread than the one that processes.
 */
#include "support/host/host.h"

#include <algorithm>
#include <stdexcept>
#include <thread>

#include "support/host/vst2_host.h"
#include "support/host/vst3_host.h"

std::unique_ptr<Host> LoadPlugin(const std::string& path) {
    if (path.ends_with(".vst3")) return VST3Host::FromFile(path);
    return VST2Host::FromFile(path);
}

// The channels of the input must be as long as the first. The list of sizes must not be empty, nor
// hold a 0, with which the loop would never end.
Audio Host::Render(const Audio& input, std::vector<int> block_sizes) {
    const size_t length = input.empty() ? 0 : input[0].size();
    Audio channels = input;
    // Adds silent channels up to what the plug-in takes, and drops surplus ones.
    channels.resize(static_cast<size_t>(Inputs()), std::vector<float>(length));
    Audio output(static_cast<size_t>(Outputs()), std::vector<float>(length));

    std::vector<float*> inputs(channels.size()), outputs(output.size());
    for (size_t done = 0, block = 0; done < length; ++block) {
        // The sizes repeat, and the last block is cut to what is left: 1000 samples in {300, 64}
        // run as 300, 64, 300, 64, 272.
        const auto count =
            std::min<size_t>(static_cast<size_t>(block_sizes[block % block_sizes.size()]), length - done);
        std::transform(channels.begin(), channels.end(), inputs.begin(), [&](auto& c) { return c.data() + done; });
        std::transform(output.begin(), output.end(), outputs.begin(), [&](auto& c) { return c.data() + done; });
        Process(inputs.data(), outputs.data(), static_cast<int>(count));
        done += count;
        // Samples become beats: 24000 of them at tempo 120 and 48000 Hz move the position by 24000
        // * 120 / (60 * 48000) = 1.
        if (transport && transport->playing && transport->position) {
            *transport->position += static_cast<double>(count) * transport->tempo.value_or(120) / (60 * sample_rate_);
        }
    }
    return output;
}

std::optional<double> Host::Known(int index) {
    const std::lock_guard lock(values_lock_);
    const auto known = known_.find(index);
    return known == known_.end() ? std::nullopt : std::optional(known->second);
}

void Host::ReadValues() {
    // NoteOwnValue also discards the pending echoes of the parameter, since its result is dropped
    // here. It takes the lock itself, so this loop must not hold it.
    for (int i = 0; i < ParameterCount(); ++i) NoteOwnValue(i, GetParameter(i));
}

void Host::HearValue(int index, double value) {
    {
        const std::lock_guard lock(values_lock_);
        known_[index] = value;
        echoes_.push_back({index, value, false});
    }
    // Sleeps after the lock is released, so that only the caller is held up and a block can still
    // take its values.
    std::this_thread::sleep_for(callback_time);
}

std::vector<double> Host::NoteOwnValue(int index, double value) {
    const std::lock_guard lock(values_lock_);
    known_[index] = value;
    return TakeEchoes(index);
}

// The caller holds values_lock_. Echoes that haven't waited yet are taken too, in the order they
// were told.
std::vector<double> Host::TakeEchoes(int index) {
    std::vector<double> values;
    for (const Echo& echo : echoes_) {
        if (echo.index == index) values.push_back(echo.value);
    }
    std::erase_if(echoes_, [index](const Echo& echo) { return echo.index == index; });
    return values;
}

std::vector<std::pair<int, double>> Host::TakeValuesForBlock(int count) {
    const std::lock_guard lock(values_lock_);
    std::vector<std::pair<int, double>> values;
    // An echo passes through two calls: the first marks it, the second hands it back. Marking
    // before collecting would return it one block early.
    for (const Echo& echo : echoes_) {
        if (echo.has_waited) values.emplace_back(echo.index, echo.value);
    }
    std::erase_if(echoes_, std::mem_fn(&Echo::has_waited));
    for (Echo& echo : echoes_) echo.has_waited = true;

    for (auto& [index, lane] : automation_lanes) {
        if (!lane.yields) {
            // A lane that insists doesn't let echoes wait: they go out now, ahead of its own
            // value, so that the lane has the last word.
            for (const double echo : TakeEchoes(index)) values.emplace_back(index, echo);
            known_[index] = lane.At(song_position_);
            values.emplace_back(index, known_[index]);
            continue;
        }
        // Holds once the first edit of the gesture comes back in this block. The older automation
        // value then follows it, a single time; a block of no samples uses it up without sending
        // it.
        if (std::ranges::count(values, index, &std::pair<int, double>::first) > 0) {
            const auto last_word = std::exchange(lane.last_word, std::nullopt);
            if (last_word && count > 0) values.emplace_back(index, *last_word);
        }
        // Writes the value told most recently, which may be newer than the echo handed back in
        // this block.
        if (song_plays_) lane.Write(song_position_, song_position_ + count, known_[index]);
    }
    // Moves on only after the loop, so that the lanes are read and written at the same position.
    if (song_plays_) song_position_ += count;
    return values;
}

// --- automation ---

void Host::PlaySong(bool plays) {
    const std::lock_guard lock(values_lock_);
    song_plays_ = plays;
    if (plays) song_position_ = 0;
    if (!transport) transport.emplace();
    transport->playing = plays;
    // This is what ends a latched lane, whether the song starts or stops.
    for (auto& [index, lane] : automation_lanes) lane.yields = false;
}

std::optional<double> Host::ReadLane(int index) {
    const std::lock_guard lock(values_lock_);
    const auto lane = automation_lanes.find(index);
    return lane == automation_lanes.end() ? std::nullopt : std::optional(lane->second.At(song_position_));
}

void Host::BeginGesture(int index) {
    const std::lock_guard lock(values_lock_);
    const auto found = automation_lanes.find(index);
    if (found == automation_lanes.end() || found->second.mode == AutomationLane::Mode::Play) return;
    AutomationLane& lane = found->second;
    // Only the first touch notes the automation value; another one while the lane yields must not
    // replace it.
    if (!std::exchange(lane.yields, true)) lane.last_word = lane.At(song_position_);
}

void Host::EndGesture(int index) {
    const std::lock_guard lock(values_lock_);
    const auto found = automation_lanes.find(index);
    if (found == automation_lanes.end()) return;
    AutomationLane& lane = found->second;
    // At a standstill Latch lets go like Touch, as there is no stop to wait for.
    if (lane.mode != AutomationLane::Mode::Latch || !song_plays_) lane.yields = false;
}

std::map<int, double> Host::KnownValues() {
    const std::lock_guard lock(values_lock_);
    return known_;
}

void Host::ForgetKnownValues() {
    const std::lock_guard lock(values_lock_);
    known_.clear();
    echoes_.clear();
}

int Host::FindParameter(const std::string& name) {
    for (int i = 0; i < ParameterCount(); ++i) {
        if (ParameterName(i) == name) return i;
    }
    throw std::runtime_error("There is no parameter " + name + ".");
}
