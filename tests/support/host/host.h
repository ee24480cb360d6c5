#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "support/host/automation_lane.h"

using Audio = std::vector<std::vector<float>>;  // a channel each

// Three bytes, and the sample of the next block (in) or of its own block (out) at which they count.
struct MIDIMessage {
    int32_t offset;
    std::array<uint8_t, 3> bytes;

    friend bool operator==(const MIDIMessage&, const MIDIMessage&) = default;
};

// What the host says about the song. What is empty it doesn't know.
struct Transport {
    std::optional<double> tempo = 120;
    std::optional<double> position = 0;  // of the next block; Render moves it on while the host plays
    std::optional<double> bar_start = {};
    std::optional<std::pair<int, int>> signature = {{4, 4}};
    std::optional<std::pair<double, double>> cycle = {};
    bool playing = false;
};

// One instance of a plug-in in a host, whatever the format. The library is loaded by its file, as foreign hosts do it:
//
//     const auto plugin = LoadPlugin(PLUGINS "/Veltrim.so");
//     plugin->Start(48000, 512);
//     plugin->SetParameter(plugin->FindParameter("Gain"), 0.75);
//     const Audio output = plugin->Render(input, {64});
//
// Failures are std::runtime_error.
class Host {
public:
    virtual ~Host() = default;

    virtual std::string Name() = 0;
    virtual std::string Maker() = 0;
    virtual int Inputs() = 0;
    virtual int Outputs() = 0;
    virtual int Latency() = 0;  // as the plug-in last reported it

    virtual void Start(double sample_rate, int longest_block) = 0;
    virtual void Stop() = 0;
    virtual void Process(float** inputs, float** outputs, int count) = 0;
    virtual void PlaySong(bool plays);  // from its start, as it does at first; between two blocks
    // All of the input, in blocks of these sizes in turn. Silence where the plug-in has more inputs.
    Audio Render(const Audio& input, std::vector<int> block_sizes = {512});

    virtual int ParameterCount() = 0;
    virtual std::string ParameterName(int index) = 0;
    virtual std::string ParameterText(int index) = 0;  // of its value
    virtual double GetParameter(int index) = 0;        // 0 to 1
    virtual void SetParameter(int index, double value) = 0;
    int FindParameter(const std::string& name);

    virtual std::vector<uint8_t> Save() = 0;
    virtual bool Load(std::span<const uint8_t> chunk) = 0;  // false: refused

    // The editor, on one thread, which calls Idle as long as it is open
    using Size = std::pair<int, int>;
    virtual std::optional<Size> EditorSize() = 0;  // nothing: it has no editor
    virtual bool OpenEditor(uintptr_t parent_window) = 0;
    virtual void CloseEditor() = 0;
    virtual void Idle() = 0;
    virtual void ResizeEditor(Size) {}  // without asking for its limits; VST 2 has no way
    virtual bool SendKey(char16_t character, int virtual_key, bool down) = 0;
    std::function<bool(Size)> on_size_request = [](Size) { return true; };

    // What the plug-in gets to know with the next block
    std::optional<Transport> transport;  // empty: this host has none
    std::vector<MIDIMessage> midi_in;
    bool offline = false;
    std::map<int, AutomationLane> automation_lanes;  // by parameter; each speaks with every block, also at a standstill

    // What the plug-in has told
    std::vector<std::pair<int, double>> automation;  // parameter and value
    std::vector<MIDIMessage> midi_out;
    std::atomic<int> latency_changes = 0;

    // What the host takes a parameter to be: what it has set or was told last. Nothing: neither, and it asks.
    std::optional<double> Known(int index);
    // It takes them all from the plug-in, as after a load, and hands back nothing that it was told before.
    void ReadValues();
    std::chrono::microseconds callback_time{0};  // that it keeps waiting whoever tells it a value

protected:
    // Real hosts hand every value back that the plug-in tells them, in the block after the next one, when the user has
    // long turned on. They keep the order: before a value of their own comes what they were told earlier.
    void HearValue(int index, double value);
    std::vector<double> NoteOwnValue(int index, double value);          // the echoes that come before it
    std::vector<std::pair<int, double>> TakeValuesForBlock(int count);  // what it was told, and then its lanes
    std::optional<double> ReadLane(int index);                          // at this place of the song
    void BeginGesture(int index);
    void EndGesture(int index);
    std::map<int, double> KnownValues();
    void ForgetKnownValues();

    double sample_rate_ = 44100;
    bool song_plays_ = true;

private:
    struct Echo {
        int index;
        double value;
        bool has_waited;
    };
    std::vector<double> TakeEchoes(int index);

    int64_t song_position_ = 0;  // in samples
    std::mutex values_lock_;     // guards the next two, and the lanes while it plays
    std::vector<Echo> echoes_;
    std::map<int, double> known_;
};

std::unique_ptr<Host> LoadPlugin(const std::string& path);  // NAME.so as VST 2, the bundle NAME.vst3 as VST 3
