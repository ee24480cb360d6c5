#pragma once

#include <cstdint>

// What the plug-in asks of the format that hosts it. Called on any thread but the audio thread, except
// GenerateMIDIEvent.
class YAudioPluginAdapter {
public:
    virtual void SendAutomation(int32_t index, double value) = 0;
    virtual void SendAllAutomation() = 0;
    virtual void ReportValuesChanged() {}  // by a command, or what is in the project and no parameter
    virtual void SendBypassAutomation(bool on) = 0;
    virtual void GenerateMIDIEvent(int32_t offset, const uint8_t* message) = 0;  // on the audio thread
    virtual void ReportLatency() = 0;
    virtual bool ChangeEditorSize(int32_t width, int32_t height) = 0;

protected:
    ~YAudioPluginAdapter() = default;
};
