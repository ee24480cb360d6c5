/*
 * Runs the probe plugin inside the test and plays the part of its host. A test drives it with
 * parameters, MIDI messages, presets and projects, and Play pushes audio through it block by
 * block. What the plugin sends back arrives in the private overrides, which record it, count it or
 * ignore it, so that the test can look at the public fields afterwards. Tick runs posted events,
 * which leaves their order relative to the audio up to the test.
 */
#pragma once

#include <gmock/gmock.h>

#include "audio/modulation/arp/arp.h"
#include "audio/modulation/lfo/modulators.h"
#include "audio/modulation/modulation.h"
#include "base/streams/documents.h"
#include "support/plugins/probe_effect.h"
#include "support/single_quotes.h"

// The probe in this process at 48 kHz, with a host that only takes notes.
class ProbeTest : public testing::Test, private YAudioPluginAdapter {
protected:
    static constexpr int32_t kA = 0, kB = 1;

    // The host and the sample rate are in place before InitProcessing, so processing is set up
    // with both.
    ProbeTest() {
        plugin.SetHostAdapter(this);
        plugin.HostSetup().sample_rate = 48000;
        plugin.InitProcessing();
    }

    // What "A" was at each sample.
    std::vector<float> Play(int32_t samples, int32_t block = 480) {
        // The input takes the level of this moment, so a test sets level before it calls Play.
        // With 0 samples no block is processed; block must be above 0, or the loop would not
        // advance.
        std::vector<float> a(static_cast<size_t>(samples)), rest(a.size()), input(a.size(), level);
        for (int32_t i = 0; i < samples; i += block) {
            float* inputs[kYMaxChannels] = {&input[i], &input[i]};
            // Both inputs share one buffer, but the second output needs memory of its own,
            // although only the first is returned.
            float* outputs[kYMaxChannels] = {&a[i], &rest[i]};
            // The last block may be shorter: 1000 samples go through as 480, 480 and 40.
            plugin.ProcessBlock(inputs, outputs, std::min(block, samples - i), true);
        }
        return a;
    }
    void Send(std::array<uint8_t, 3> message, int32_t offset = 0) { plugin.ProcessMIDIEvent(offset, message.data()); }
    void Set(const YString& id, double value) { plugin.SetParameter(Index(id), value, false); }
    double Get(const YString& id) { return plugin.GetParameter(Index(id)); }
    int32_t Index(const YString& id) {
        const int32_t index = plugin.FindParameterByName(id);
        // Catches a name that leads to another parameter. The test goes on after a mismatch, with
        // the index that was found.
        EXPECT_EQ(plugin.GetParameterID(index).UTF8(), id.UTF8());
        return index;
    }
    // As an editor does it.
    void Move(int32_t parameter, std::initializer_list<double> values) {
        for (const double value : values) {
            plugin.SetParameter(parameter, value, false);
            plugin.SendAutomationToHost(parameter, value);
        }
    }
    bool LoadProject(const std::string& content, const std::string& attributes = "") {
        // The attributes must not repeat MaxLFOBlockSize, because an XML element can't have the
        // same attribute twice.
        const std::string text =
            Requoted("<settings MaxLFOBlockSize='32' " + attributes + ">" + content + "</settings>");
        return plugin.LoadFromChunk(reinterpret_cast<const uint8_t*>(text.data()), text.size());
    }
    std::string Preset() {
        YXMLItem item("preset");
        plugin.StorePreset(item);
        return Brief(item);
    }
    static void Tick() { YEventProcessor::ProcessPostedEvents(); }

    YMultiParameter& Multi(int32_t index = 0) { return plugin.Modulation().MultiParameters()[index]; }
    YLFO& Modulator(int32_t index = 0) { return plugin.Modulation().Modulators()->list[index]; }

    float level = 0;  // of the input
    std::vector<std::pair<int32_t, double>> automation;
    int reports = 0;              // of values that a command has changed
    std::vector<int> notes;       // that were started
    std::vector<int> velocities;  // of these
    std::vector<int> offsets;     // of all messages
    int sounding = 0;
    // Declared after the vectors and therefore destroyed before them: a message sent during its
    // destruction still finds them.
    ProbePlugin plugin;

private:
    void SendAutomation(int32_t index, double value) override { automation.emplace_back(index, value); }
    void SendAllAutomation() override {}
    void ReportValuesChanged() override { ++reports; }
    void SendBypassAutomation(bool) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }
    void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override {
        // Each message adds an offset, but only a 0x90 adds a note, so the two lists stop matching
        // index by index after the first other message.
        offsets.push_back(offset);
        if (message[0] == 0x90) {
            notes.push_back(message[1]);
            velocities.push_back(message[2]);
        }
        // Any status but 0x90 counts as the end of a note. Two starts and one end leave 1 here,
        // with two notes and three offsets.
        sounding += message[0] == 0x90 ? 1 : -1;
    }
};
