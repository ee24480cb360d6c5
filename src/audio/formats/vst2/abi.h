#pragma once

#include <cstddef>
#include <cstdint>

// What a VST 2 host and a plug-in agree on in memory: a record of functions for each instance, and operations told
// apart by number. Natural alignment; the sizes are those of 64-bit systems.
namespace Vst2 {

struct AEffect;

// The plug-in's operations and the host's have this one form. What the arguments mean depends on the opcode.
using Dispatcher = intptr_t (*)(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt);
using audioMasterCallback = Dispatcher;

inline constexpr int32_t kEffectMagic = 0x56737450;  // "VstP"

enum EffectFlags : int32_t {
    effFlagsHasEditor = 1,
    effFlagsCanReplacing = 16,
    effFlagsProgramChunks = 32,
    effFlagsIsSynth = 256,
};

struct AEffect {
    int32_t magic = kEffectMagic;
    Dispatcher dispatcher = nullptr;
    void (*process)(AEffect* effect, float** inputs, float** outputs, int32_t count) = nullptr;  // adds to the outputs
    void (*setParameter)(AEffect* effect, int32_t index, float value) = nullptr;
    float (*getParameter)(AEffect* effect, int32_t index) = nullptr;
    int32_t numPrograms = 0;
    int32_t numParams = 0;
    int32_t numInputs = 0;
    int32_t numOutputs = 0;
    int32_t flags = 0;
    intptr_t reserved_for_host[2] = {};
    int32_t initialDelay = 0;
    int32_t unused[2] = {};
    float unused_ratio = 1;
    void* object = nullptr;  // the plug-in's own
    void* user = nullptr;
    int32_t uniqueID = 0;
    int32_t version = 0;
    void (*processReplacing)(AEffect* effect, float** inputs, float** outputs, int32_t count) = nullptr;
    void (*processDoubleReplacing)(AEffect* effect, double** inputs, double** outputs, int32_t count) = nullptr;
    char future[56] = {};
};
static_assert(sizeof(AEffect) == 192 && offsetof(AEffect, flags) == 56 && offsetof(AEffect, initialDelay) == 80 &&
              offsetof(AEffect, object) == 96 && offsetof(AEffect, uniqueID) == 112 &&
              offsetof(AEffect, processReplacing) == 120);

// What the host asks of the plug-in. Texts go to `ptr`, where the host has room for a few dozen bytes.
enum EffectOpcode : int32_t {
    effOpen = 0,
    effClose = 1,
    effSetProgram = 2,
    effGetProgram = 3,
    effGetProgramName = 5,
    effGetParamLabel = 6,    // index; the unit
    effGetParamDisplay = 7,  // index; the value
    effGetParamName = 8,     // index
    effSetSampleRate = 10,   // opt
    effSetBlockSize = 11,    // value
    effMainsChanged = 12,    // value: 1 on, 0 off
    effEditGetRect = 13,     // ptr: ERect**
    effEditOpen = 14,        // ptr: the host's window
    effEditClose = 15,
    effEditIdle = 19,
    effIdentify = 22,            // answers kIdentity
    effGetChunk = 23,            // ptr: void**; answers the size
    effSetChunk = 24,            // ptr, value: its size
    effProcessEvents = 25,       // ptr: VstEvents
    effCanBeAutomated = 26,      // index
    effGetInputProperties = 33,  // index, ptr: VstPinProperties
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42,  // value: the inputs' VstSpeakerArrangement, ptr: the outputs'
    effGetEffectName = 45,
    effGetVendorString = 47,
    effGetProductString = 48,
    effGetVendorVersion = 49,
    effCanDo = 51,  // ptr: a text; answers 1 yes, -1 no, 0 don't know
    effGetVstVersion = 58,
    effEditKeyDown = 59,  // index: the character, value: the virtual key; answers 1 when it was used
    effEditKeyUp = 60,
    effBeginSetProgram = 67,  // from here to effEndSetProgram the host sets a whole program
    effEndSetProgram = 68,
    effGetSpeakerArrangement = 69,  // value and ptr: VstSpeakerArrangement**
};
inline constexpr int32_t kIdentity = 0x4E764566;  // "NvEf"
inline constexpr int32_t kVstVersion = 2400;
inline constexpr int32_t kPlugCategSynth = 2;

// What the plug-in asks of the host.
enum HostOpcode : int32_t {
    audioMasterAutomate = 0,       // index, opt: the value
    audioMasterVersion = 1,        // 0: no host
    audioMasterWantMidi = 6,       // value: 1
    audioMasterGetTime = 7,        // value: the TimeFlags wanted; answers a VstTimeInfo* or 0
    audioMasterProcessEvents = 8,  // ptr: VstEvents
    audioMasterIOChanged = 13,     // channels or delay are no longer what the host has read
    audioMasterSizeWindow = 15,    // index: the width, value: the height; answers 1 when it is done
    audioMasterGetCurrentProcessLevel = 23,
    audioMasterGetProductString = 33,  // ptr: char[256]
    audioMasterUpdateDisplay = 42,     // parameters have other values than the host has read
};
inline constexpr int32_t kVstProcessLevelOffline = 4;

struct ERect {
    int16_t top = 0, left = 0, bottom = 0, right = 0;
};

enum TimeFlags : int32_t {
    kVstTransportChanged = 1,
    kVstTransportPlaying = 2,
    kVstTransportCycleActive = 4,
    kVstAutomationWriting = 0x40,
    kVstAutomationReading = 0x80,
    kVstPpqPosValid = 0x200,
    kVstTempoValid = 0x400,
    kVstBarsValid = 0x800,
    kVstCyclePosValid = 0x1000,
    kVstTimeSigValid = 0x2000,
};

struct VstTimeInfo {
    double samplePos = 0;
    double sampleRate = 0;
    double nanoSeconds = 0;
    double ppqPos = 0;  // this and the next four in quarter notes
    double tempo = 0;   // quarter notes a minute
    double barStartPos = 0;
    double cycleStartPos = 0;
    double cycleEndPos = 0;
    int32_t timeSigNumerator = 0;
    int32_t timeSigDenominator = 0;
    int32_t smpteOffset = 0;
    int32_t smpteFrameRate = 0;
    int32_t samplesToNextClock = 0;
    int32_t flags = 0;
};
static_assert(sizeof(VstTimeInfo) == 88);

inline constexpr int32_t kVstMidiType = 1;

struct VstMidiEvent {
    int32_t type = kVstMidiType;
    int32_t byteSize = 32;
    int32_t deltaFrames = 0;  // from the start of the block
    int32_t flags = 0;
    int32_t noteLength = 0;
    int32_t noteOffset = 0;
    uint8_t midiData[4] = {};
    char detune = 0;
    char noteOffVelocity = 0;
    char reserved[2] = {};
};
static_assert(sizeof(VstMidiEvent) == 32 && offsetof(VstMidiEvent, midiData) == 24);

struct VstEvents {
    int32_t numEvents;
    intptr_t reserved;
    VstMidiEvent* events[];  // of any type: look at it first
};
static_assert(offsetof(VstEvents, events) == 16);

enum PinFlags : int32_t { kVstPinIsActive = 1, kVstPinIsStereo = 2, kVstPinUseSpeaker = 4 };
enum SpeakerArrangementType : int32_t { kSpeakerArrMono = 0, kSpeakerArrStereo = 1, kSpeakerArr80Music = 25 };

struct VstPinProperties {
    char label[64] = {};
    int32_t flags = 0;
    int32_t arrangementType = 0;
    char shortLabel[8] = {};
    // Most hosts have 48 unused bytes here, but some have nothing: they must not be written to.
};
static_assert(sizeof(VstPinProperties) == 80);

struct VstSpeakerArrangement {
    int32_t type;
    int32_t numChannels;
    char speakers[8][112];
};
static_assert(sizeof(VstSpeakerArrangement) == 904);

}  // namespace Vst2
