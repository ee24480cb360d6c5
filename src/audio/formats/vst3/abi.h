#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// What a VST 3 host and a plug-in agree on in memory: interfaces, which are tables of functions in a fixed order, and
// the records that pass through them. Natural alignment; the sizes are those of 64-bit systems.
//
// No interface has a virtual destructor, since that would move the functions behind it.
namespace Vst3 {

using tresult = int32_t;
inline constexpr tresult kNoInterface = -1;
inline constexpr tresult kResultOk = 0, kResultTrue = 0;
inline constexpr tresult kResultFalse = 1;
inline constexpr tresult kInvalidArgument = 2;
inline constexpr tresult kNotImplemented = 3;

using TBool = uint8_t;
using TChar = char16_t;
using String128 = TChar[128];
using ParamID = uint32_t;
using ParamValue = double;  // 0 to 1

// Of a class or an interface. Its functions pass it as `const char*`.
struct TUID {
    constexpr TUID(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        const uint32_t words[] = {a, b, c, d};
        for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(words[i / 4] >> (24 - i % 4 * 8));
    }
    constexpr bool operator==(const char* other) const {
        for (size_t i = 0; i < bytes.size(); ++i) {
            if (bytes[i] != other[i]) return false;
        }
        return true;
    }

    std::array<char, 16> bytes = {};
};

struct FUnknown {
    static constexpr TUID iid{0x00000000, 0x00000000, 0xC0000000, 0x00000046};

    virtual tresult queryInterface(const char* iid, void** object) = 0;  // adds a reference for the caller
    virtual uint32_t addRef() = 0;
    virtual uint32_t release() = 0;
};

struct IBStream : FUnknown {
    static constexpr TUID iid{0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B};

    virtual tresult read(void* buffer, int32_t size, int32_t* done) = 0;
    virtual tresult write(void* buffer, int32_t size, int32_t* done) = 0;
    virtual tresult seek(int64_t position, int32_t mode, int64_t* result) = 0;
    virtual tresult tell(int64_t* position) = 0;
};

// --- the factory ---

inline constexpr int32_t kManyInstances = 0x7FFFFFFF;
inline constexpr int32_t kUnicode = 16;

struct PFactoryInfo {
    char vendor[64] = {};
    char url[256] = {};
    char email[128] = {};
    int32_t flags = 0;
};

struct PClassInfo {
    char cid[16] = {};
    int32_t cardinality = 0;
    char category[32] = {};
    char name[64] = {};
};

struct PClassInfo2 : PClassInfo {
    uint32_t classFlags = 0;
    char subCategories[128] = {};
    char vendor[64] = {};
    char version[64] = {};
    char sdkVersion[64] = {};
};
static_assert(sizeof(PFactoryInfo) == 452 && sizeof(PClassInfo) == 116 && sizeof(PClassInfo2) == 440);

struct IPluginFactory : FUnknown {
    static constexpr TUID iid{0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F};

    virtual tresult getFactoryInfo(PFactoryInfo* info) = 0;
    virtual int32_t countClasses() = 0;
    virtual tresult getClassInfo(int32_t index, PClassInfo* info) = 0;
    virtual tresult createInstance(const char* cid, const char* iid, void** object) = 0;
};

struct IPluginFactory2 : IPluginFactory {
    static constexpr TUID iid{0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB};

    virtual tresult getClassInfo2(int32_t index, PClassInfo2* info) = 0;
};

// --- the component ---

struct IPluginBase : FUnknown {
    static constexpr TUID iid{0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625};

    virtual tresult initialize(FUnknown* context) = 0;
    virtual tresult terminate() = 0;
};

enum MediaType : int32_t { kAudio = 0, kEvent = 1 };
enum BusDirection : int32_t { kInput = 0, kOutput = 1 };
enum BusType : int32_t { kMain = 0, kAux = 1 };
inline constexpr uint32_t kDefaultActive = 1;

struct BusInfo {
    int32_t mediaType = 0;
    int32_t direction = 0;
    int32_t channelCount = 0;
    String128 name = {};
    int32_t busType = 0;
    uint32_t flags = 0;
};
static_assert(sizeof(BusInfo) == 276);

struct RoutingInfo;

struct IComponent : IPluginBase {
    static constexpr TUID iid{0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802};

    virtual tresult getControllerClassId(char* cid) = 0;
    virtual tresult setIoMode(int32_t mode) = 0;
    virtual int32_t getBusCount(int32_t type, int32_t direction) = 0;
    virtual tresult getBusInfo(int32_t type, int32_t direction, int32_t index, BusInfo& info) = 0;
    virtual tresult getRoutingInfo(RoutingInfo& in, RoutingInfo& out) = 0;
    virtual tresult activateBus(int32_t type, int32_t direction, int32_t index, TBool state) = 0;
    virtual tresult setActive(TBool state) = 0;
    virtual tresult setState(IBStream* stream) = 0;
    virtual tresult getState(IBStream* stream) = 0;
};

// --- processing ---

using SpeakerArrangement = uint64_t;  // a bit for each channel
inline constexpr SpeakerArrangement kStereo = 3, k80Music = 0x737;

enum ProcessModes : int32_t { kRealtime = 0, kPrefetch = 1, kOffline = 2 };
enum SymbolicSampleSizes : int32_t { kSample32 = 0, kSample64 = 1 };
inline constexpr uint32_t kInfiniteTail = 0xFFFFFFFF;

struct ProcessSetup {
    int32_t processMode = 0;
    int32_t symbolicSampleSize = 0;
    int32_t maxSamplesPerBlock = 0;
    double sampleRate = 0;
};

struct AudioBusBuffers {
    int32_t numChannels = 0;
    uint64_t silenceFlags = 0;  // a bit for each channel that holds nothing but zeros
    float** channelBuffers32 = nullptr;
};

struct IParamValueQueue : FUnknown {
    static constexpr TUID iid{0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA};

    virtual ParamID getParameterId() = 0;
    virtual int32_t getPointCount() = 0;
    virtual tresult getPoint(int32_t index, int32_t& offset, ParamValue& value) = 0;
    virtual tresult addPoint(int32_t offset, ParamValue value, int32_t& index) = 0;
};

struct IParameterChanges : FUnknown {
    static constexpr TUID iid{0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D};

    virtual int32_t getParameterCount() = 0;
    virtual IParamValueQueue* getParameterData(int32_t index) = 0;
    virtual IParamValueQueue* addParameterData(const ParamID& id, int32_t& index) = 0;
};

struct NoteOnEvent {
    int16_t channel;
    int16_t pitch;
    float tuning;
    float velocity;
    int32_t length;
    int32_t noteId;
};

struct NoteOffEvent {
    int16_t channel;
    int16_t pitch;
    float velocity;
    int32_t noteId;
    float tuning;
};

struct PolyPressureEvent {
    int16_t channel;
    int16_t pitch;
    float pressure;
    int32_t noteId;
};

struct DataEvent {
    uint32_t size;
    uint32_t type;
    const uint8_t* bytes;
};

enum EventTypes : uint16_t { kNoteOnEvent = 0, kNoteOffEvent = 1, kDataEvent = 2, kPolyPressureEvent = 3 };

struct Event {
    int32_t busIndex = 0;
    int32_t sampleOffset = 0;
    double ppqPosition = 0;
    uint16_t flags = 0;
    uint16_t type = 0;
    union {
        NoteOnEvent noteOn;
        NoteOffEvent noteOff;
        DataEvent data;
        PolyPressureEvent polyPressure;
        uint64_t longest[3] = {};  // of the types that aren't used here
    };
};
static_assert(sizeof(Event) == 48 && offsetof(Event, noteOn) == 24);

struct IEventList : FUnknown {
    static constexpr TUID iid{0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44};

    virtual int32_t getEventCount() = 0;
    virtual tresult getEvent(int32_t index, Event& event) = 0;
    virtual tresult addEvent(Event& event) = 0;
};

struct ProcessContext {
    enum StatesAndFlags : uint32_t {
        kPlaying = 2,
        kCycleActive = 4,
        kProjectTimeMusicValid = 0x200,
        kTempoValid = 0x400,
        kBarPositionValid = 0x800,
        kCycleValid = 0x1000,
        kTimeSigValid = 0x2000,
    };

    uint32_t state = 0;
    double sampleRate = 0;
    int64_t projectTimeSamples = 0;
    int64_t systemTime = 0;
    int64_t continousTimeSamples = 0;
    double projectTimeMusic = 0;  // this and the next three in quarter notes
    double barPositionMusic = 0;
    double cycleStartMusic = 0;
    double cycleEndMusic = 0;
    double tempo = 0;  // quarter notes a minute
    int32_t timeSigNumerator = 0;
    int32_t timeSigDenominator = 0;
    uint8_t chord[4] = {};
    int32_t smpteOffsetSubframes = 0;
    uint32_t frameRate[2] = {};
    int32_t samplesToNextClock = 0;
};

struct ProcessData {
    int32_t processMode = 0;
    int32_t symbolicSampleSize = 0;
    int32_t numSamples = 0;
    int32_t numInputs = 0;  // buses
    int32_t numOutputs = 0;
    AudioBusBuffers* inputs = nullptr;
    AudioBusBuffers* outputs = nullptr;
    IParameterChanges* inputParameterChanges = nullptr;
    IParameterChanges* outputParameterChanges = nullptr;
    IEventList* inputEvents = nullptr;
    IEventList* outputEvents = nullptr;
    ProcessContext* processContext = nullptr;
};
static_assert(sizeof(ProcessSetup) == 24 && sizeof(AudioBusBuffers) == 24 && sizeof(ProcessContext) == 112 &&
              sizeof(ProcessData) == 80);

struct IAudioProcessor : FUnknown {
    static constexpr TUID iid{0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D};

    virtual tresult setBusArrangements(SpeakerArrangement* inputs, int32_t input_count, SpeakerArrangement* outputs,
                                       int32_t output_count) = 0;
    virtual tresult getBusArrangement(int32_t direction, int32_t index, SpeakerArrangement& arrangement) = 0;
    virtual tresult canProcessSampleSize(int32_t size) = 0;
    virtual uint32_t getLatencySamples() = 0;
    virtual tresult setupProcessing(ProcessSetup& setup) = 0;
    virtual tresult setProcessing(TBool state) = 0;
    virtual tresult process(ProcessData& data) = 0;
    virtual uint32_t getTailSamples() = 0;
};

// --- the controller ---

struct ParameterInfo {
    enum Flags : int32_t { kCanAutomate = 1, kIsBypass = 0x10000 };

    ParamID id = 0;
    String128 title = {};
    String128 shortTitle = {};
    String128 units = {};
    int32_t stepCount = 0;  // 0: continuous
    ParamValue defaultNormalizedValue = 0;
    int32_t unitId = 0;
    int32_t flags = 0;
};
static_assert(sizeof(ParameterInfo) == 792);

inline constexpr int32_t kParamValuesChanged = 4, kLatencyChanged = 8;

struct IComponentHandler : FUnknown {
    static constexpr TUID iid{0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6};

    virtual tresult beginEdit(ParamID id) = 0;
    virtual tresult performEdit(ParamID id, ParamValue value) = 0;
    virtual tresult endEdit(ParamID id) = 0;
    virtual tresult restartComponent(int32_t flags) = 0;
};

// Not every host has it.
struct IComponentHandler2 : FUnknown {
    static constexpr TUID iid{0xF040B4B3, 0xA36045EC, 0xABCDC045, 0xB4D5A2CC};

    virtual tresult setDirty(TBool state) = 0;
    virtual tresult requestOpenEditor(const char* name) = 0;
    virtual tresult startGroupEdit() = 0;
    virtual tresult finishGroupEdit() = 0;
};

struct IHostApplication : FUnknown {
    static constexpr TUID iid{0x58E595CC, 0xDB2D4969, 0x8B6AAF8C, 0x36A664E5};

    virtual tresult getName(TChar* name) = 0;  // String128
    virtual tresult createInstance(char* cid, char* iid, void** object) = 0;
};

struct IPlugView;

struct IEditController : IPluginBase {
    static constexpr TUID iid{0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E};

    virtual tresult setComponentState(IBStream* stream) = 0;
    virtual tresult setState(IBStream* stream) = 0;
    virtual tresult getState(IBStream* stream) = 0;
    virtual int32_t getParameterCount() = 0;
    virtual tresult getParameterInfo(int32_t index, ParameterInfo& info) = 0;
    virtual tresult getParamStringByValue(ParamID id, ParamValue value, TChar* text) = 0;  // String128
    virtual tresult getParamValueByString(ParamID id, TChar* text, ParamValue& value) = 0;
    virtual ParamValue normalizedParamToPlain(ParamID id, ParamValue value) = 0;
    virtual ParamValue plainParamToNormalized(ParamID id, ParamValue value) = 0;
    virtual ParamValue getParamNormalized(ParamID id) = 0;
    virtual tresult setParamNormalized(ParamID id, ParamValue value) = 0;
    virtual tresult setComponentHandler(IComponentHandler* handler) = 0;
    virtual IPlugView* createView(const char* name) = 0;
};

enum ControllerNumbers : int16_t { kAfterTouch = 128, kPitchBend = 129, kCountCtrlNumber = 130 };

struct IMidiMapping : FUnknown {
    static constexpr TUID iid{0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5};

    virtual tresult getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, ParamID& id) = 0;
};

struct UnitInfo;
struct ProgramListInfo;

struct IUnitInfo : FUnknown {
    static constexpr TUID iid{0x3D4BD6B5, 0x913A4FD2, 0xA886E768, 0xA5EB92C1};

    virtual int32_t getUnitCount() = 0;
    virtual tresult getUnitInfo(int32_t index, UnitInfo& info) = 0;
    virtual int32_t getProgramListCount() = 0;
    virtual tresult getProgramListInfo(int32_t index, ProgramListInfo& info) = 0;
    virtual tresult getProgramName(int32_t list, int32_t program, TChar* name) = 0;
    virtual tresult getProgramInfo(int32_t list, int32_t program, const char* attribute, TChar* value) = 0;
    virtual tresult hasProgramPitchNames(int32_t list, int32_t program) = 0;
    virtual tresult getProgramPitchName(int32_t list, int32_t program, int16_t pitch, TChar* name) = 0;
    virtual int32_t getSelectedUnit() = 0;
    virtual tresult selectUnit(int32_t unit) = 0;
    virtual tresult getUnitByBus(int32_t type, int32_t direction, int32_t bus, int32_t channel, int32_t& unit) = 0;
    virtual tresult setUnitProgramData(int32_t unit, int32_t program, IBStream* data) = 0;
};

}  // namespace Vst3
