#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// As much of AAX as the adapter uses. No host on Linux loads the format, so this is no binary interface: it has the
// format's names and numbers, so that its development kit can take this file's place.

using AAX_Result = int32_t;
constexpr AAX_Result kAAXOk = 0, kAAXFailed = -20004, kAAXBadChunkIndex = -20006, kAAXBadChunk = -20008;

using AAX_CTypeID = uint32_t;  // four characters
using AAX_CParamID = std::string_view;
constexpr AAX_CParamID kAAXMasterBypassID = "MasterBypassID";
constexpr AAX_CTypeID kAAXControlChunkID = 0x656C636B;  // "elck"
constexpr double kAAXTicksPerQuarterNote = 960000;

// The layout's number in the upper half, its channels in the lower.
enum class AAX_EStemFormat : uint32_t {
    Mono = 0x00000001,
    Stereo = 0x00010002,
    LCR = 0x00020003,
    LCRS = 0x00030004,
    Quad = 0x00040004,
    Surround50 = 0x00050005,
    Surround51 = 0x00060006,
    Surround60 = 0x00070006,
    Surround61 = 0x00080007,
    SDDS70 = 0x00090007,
    SDDS71 = 0x000A0008,
    DTS70 = 0x000B0007,
    DTS71 = 0x000C0008,
    None = 0xFF9C0000,
};

struct AAX_CMidiPacket {
    uint32_t timestamp;  // the sample of the block
    uint32_t length;
    uint8_t data[4];
    bool immediate;
};

struct AAX_SPlugInChunk {
    int32_t size;
    std::span<uint8_t> data;  // the host's room, of which `size` bytes count
};

struct AAX_Point {
    float vertical, horizontal;
};

// --- what the host offers to an instance, and keeps longer. A question that it can't answer leaves the value ---

class AAX_IController {
public:
    virtual void GetSampleRate(float* rate) = 0;
    virtual void GetInputStemFormat(AAX_EStemFormat* format) = 0;
    virtual void GetOutputStemFormat(AAX_EStemFormat* format) = 0;
    virtual void SetSignalLatency(int32_t samples) = 0;
    virtual void PostPacket(int32_t field, int32_t value) = 0;  // to a data-in port of the render context
};

class AAX_ITransport {
public:
    virtual void GetCurrentTempo(double* tempo) = 0;
    virtual void GetCurrentTickPosition(int64_t* ticks) = 0;
    virtual void GetCurrentMeter(int32_t* numerator, int32_t* denominator) = 0;
    virtual void GetCurrentLoopPosition(bool* looping, int64_t* start_ticks, int64_t* end_ticks) = 0;
    virtual void IsTransportPlaying(bool* playing) = 0;
};

class AAX_IAutomationDelegate {
public:
    virtual void TouchParameter(AAX_CParamID id) = 0;
    virtual void SetParameterNormalizedValue(AAX_CParamID id, double value) = 0;  // the host echoes it as an update
    virtual void ReleaseParameter(AAX_CParamID id) = 0;
};

class AAX_IMIDINode {
public:
    virtual std::span<const AAX_CMidiPacket> GetNodeBuffer() = 0;
    virtual void PostMIDIPacket(const AAX_CMidiPacket& packet) = 0;
};

class AAX_IViewContainer {
public:
    static constexpr int32_t kSystemWindow = 3;  // here an X11 window

    virtual int32_t GetType() = 0;
    virtual void* GetPtr() = 0;
    virtual AAX_Result SetViewSize(AAX_Point size) = 0;
};

// --- the description of a library. The host owns all that it hands out, and may hand out null ---

enum class AAX_EProperty : int32_t {
    ManufacturerID = 11,
    ProductID = 12,
    NativeTypeID = 13,
    AudioSuiteTypeID = 14,
    InputStemFormat = 51,
    OutputStemFormat = 52,
    CanBypass = 60,
    Property304 = 304,  // hosts expect it set
};

class AAX_IPropertyMap {
public:
    virtual void AddProperty(AAX_EProperty property, uint32_t value) = 0;
};

// One channel configuration. A field is an index into the record of pointers that the render callback gets.
class AAX_IComponentDescriptor {
public:
    using ProcessProc = void (*)(void* const* contexts, void* const* end);
    enum class PortType : int32_t { Unbuffered = 1 };
    enum class NodeType : int32_t { LocalInput = 0, LocalOutput = 1 };

    virtual void AddAudioIn(int32_t field) = 0;
    virtual void AddSideChainIn(int32_t field) = 0;  // one channel
    virtual void AddAudioOut(int32_t field) = 0;
    virtual void AddAuxOutputStem(int32_t field, AAX_EStemFormat format, std::string_view name) = 0;
    virtual void AddAudioBufferLength(int32_t field) = 0;
    virtual void AddDataInPort(int32_t field, uint32_t packet_bytes, PortType type) = 0;
    virtual void AddPrivateData(int32_t field, uint32_t bytes) = 0;
    virtual void AddMIDINode(int32_t field, NodeType type, std::string_view name, uint32_t channel_mask) = 0;
    virtual AAX_IPropertyMap* NewPropertyMap() = 0;
    virtual void AddProcessProc_Native(ProcessProc process, AAX_IPropertyMap* properties) = 0;
};

class AAX_IEffectDescriptor {
public:
    using Creator = void* (*)();  // the host deletes the object as the class that its ProcID names
    enum class ProcID : int32_t { EffectParameters = 0, EffectGUI = 1 };
    enum class Category : uint32_t { Equalizer = 1 };

    virtual void AddName(std::string_view name) = 0;  // the longest first
    virtual void AddCategory(Category category) = 0;
    virtual void AddProcPtr(Creator creator, ProcID id) = 0;
    virtual AAX_IComponentDescriptor* NewComponentDescriptor() = 0;
    virtual void AddComponent(AAX_IComponentDescriptor* component) = 0;
};

class AAX_ICollection {
public:
    virtual AAX_IEffectDescriptor* NewDescriptor() = 0;
    virtual void AddEffect(std::string_view id, AAX_IEffectDescriptor* descriptor) = 0;
    virtual void SetManufacturerName(std::string_view name) = 0;
    virtual void AddPackageName(std::string_view name) = 0;
    virtual void SetPackageVersion(uint32_t version) = 0;
};

// --- parameters. A taper maps normalised values to real ones and back; a display makes a real one a text ---

template <typename T>
struct AAX_CBinaryTaperDelegate {
    T ToReal(double normalized) const { return normalized >= 0.5; }
    double ToNormalized(T real) const { return real; }
};

template <typename T, int32_t /*RealPrecision*/>
struct AAX_CLinearTaperDelegate {
    T min, max;
    T ToReal(double normalized) const { return static_cast<T>(min + normalized * (max - min)); }
    double ToNormalized(T real) const { return (real - min) / (max - min); }
};

template <typename T>
struct AAX_CBinaryDisplayDelegate {
    std::string if_false, if_true;
    std::string ToText(T value) const { return value ? if_true : if_false; }
};

std::string AAXNumberText(double value, int32_t decimals);

template <typename T, int32_t Decimals, int32_t /*SpaceAfter*/>
struct AAX_CNumberDisplayDelegate {
    std::string ToText(T value) const { return AAXNumberText(value, Decimals); }
};

// Its value may be read and recorded on any thread.
class AAX_IParameter {
public:
    enum class Type : int32_t { Discrete = 0, Continuous = 1 };

    AAX_IParameter(AAX_CParamID id, std::string name, double default_value)
        : id(id), name(std::move(name)), default_value(default_value), value_(default_value) {}
    virtual ~AAX_IParameter() = default;

    double GetNormalizedValue() const { return value_; }
    void SetNormalizedValue(double value) { value_ = Quantized(value); }
    virtual std::string GetValueString(double normalized) const = 0;

    const std::string id, name;
    const double default_value;
    bool automatable = true;
    Type type = Type::Continuous;
    int32_t steps = 0;  // of a discrete one

private:
    virtual double Quantized(double normalized) const = 0;

    std::atomic<double> value_;
};

template <typename Taper, typename Display>
class AAX_CParameter final : public AAX_IParameter {
public:
    template <typename T>
    AAX_CParameter(AAX_CParamID id, std::string name, T default_value, Taper taper, Display display)
        : AAX_IParameter(id, std::move(name), taper.ToNormalized(default_value)),
          taper_(taper),
          display_(std::move(display)) {}

    std::string GetValueString(double normalized) const override { return display_.ToText(taper_.ToReal(normalized)); }

private:
    double Quantized(double normalized) const override { return taper_.ToNormalized(taper_.ToReal(normalized)); }

    Taper taper_;
    Display display_;
};

class AAX_CParameterManager {
public:
    AAX_IParameter& AddParameter(std::unique_ptr<AAX_IParameter> parameter);
    AAX_IParameter* GetParameterByID(AAX_CParamID id) const;  // null: there is none
    std::span<const std::unique_ptr<AAX_IParameter>> All() const { return parameters_; }

private:
    std::vector<std::unique_ptr<AAX_IParameter>> parameters_;
};

// Hands the value of a switch to the render context whenever the host updates it.
class AAX_CPacketDispatcher {
public:
    void RegisterPacket(AAX_CParamID id, int32_t field) { ports_.push_back({std::string(id), field}); }
    void Dispatch(const AAX_IParameter& parameter, AAX_IController& controller) const;

private:
    struct Port {
        std::string id;
        int32_t field;
    };
    std::vector<Port> ports_;
};

// --- what a plug-in derives from ---

// An instance. The host initialises it before anything else. By itself it serves the parameters of its manager, and
// keeps their values in one chunk. A text is cut to `length` unless that is negative.
class AAX_CEffectParameters {
public:
    virtual ~AAX_CEffectParameters() = default;

    AAX_Result Initialize(AAX_IController& controller, AAX_ITransport& transport, AAX_IAutomationDelegate& automation);
    virtual void TimerWakeup() {}  // many times a second, on the host's user-interface thread
    virtual AAX_Result ResetFieldData(int32_t field, void* data, uint32_t size);

    const AAX_CParameterManager& Parameters() const { return parameters_; }
    virtual AAX_Result GetParameterName(AAX_CParamID id, std::string* name);
    virtual AAX_Result GetParameterNameOfLength(AAX_CParamID id, std::string* name, int32_t length);
    virtual AAX_Result GetParameterDefaultNormalizedValue(AAX_CParamID id, double* value);
    virtual AAX_Result GetParameterStringFromValue(AAX_CParamID id, double value, std::string* text, int32_t length);
    virtual AAX_Result GetParameterNormalizedValue(AAX_CParamID id, double* value);
    virtual AAX_Result SetParameterNormalizedValue(AAX_CParamID id, double value);  // and tells the host
    virtual AAX_Result SetParameterNormalizedRelative(AAX_CParamID id, double delta);
    // The host has set the value.
    virtual AAX_Result UpdateParameterNormalizedValue(AAX_CParamID id, double value, int32_t source);

    virtual AAX_Result GetNumberOfChunks(int32_t* count);
    virtual AAX_Result GetChunkIDFromIndex(int32_t index, AAX_CTypeID* id);
    virtual AAX_Result GetChunkSize(AAX_CTypeID id, int32_t* size);
    virtual AAX_Result GetChunk(AAX_CTypeID id, AAX_SPlugInChunk* chunk);
    virtual AAX_Result SetChunk(AAX_CTypeID id, const AAX_SPlugInChunk* chunk);

protected:
    virtual AAX_Result EffectInit() = 0;

    AAX_IController& Controller() const { return *controller_; }
    AAX_ITransport& Transport() const { return *transport_; }
    void TouchParameter(AAX_CParamID id) const { automation_->TouchParameter(id); }
    void ReleaseParameter(AAX_CParamID id) const { automation_->ReleaseParameter(id); }

    AAX_CParameterManager parameters_;
    AAX_CPacketDispatcher packet_dispatcher_;

private:
    AAX_IController* controller_ = nullptr;
    AAX_ITransport* transport_ = nullptr;
    AAX_IAutomationDelegate* automation_ = nullptr;
};

// The view of an instance. The host's user-interface thread only.
class AAX_CEffectGUI {
public:
    virtual ~AAX_CEffectGUI() = default;

    void Initialize(AAX_CEffectParameters* parameters);
    void SetViewContainer(AAX_IViewContainer* container);  // null takes it away
    AAX_IViewContainer* GetViewContainer() const { return container_; }
    virtual AAX_Result GetViewSize(AAX_Point* size) = 0;

protected:
    virtual void CreateViewContents() = 0;
    virtual void CreateViewContainer() = 0;
    virtual void DeleteViewContainer() = 0;
    virtual void ParameterUpdated(AAX_CParamID) {}

    AAX_CEffectParameters* GetEffectParameters() const { return parameters_; }
    void ForgetEffectParameters() { parameters_ = nullptr; }  // when they go first
    void* GetViewContainerPtr() const { return container_ ? container_->GetPtr() : nullptr; }
    int32_t GetViewContainerType() const { return container_ ? container_->GetType() : 0; }

private:
    void UpdateAllParameters();

    AAX_CEffectParameters* parameters_ = nullptr;
    AAX_IViewContainer* container_ = nullptr;
};
