/*
 * Keeps two parameter values in an adapter that the automation table owns, and reaches them
 * through a plain pointer for sound, chunks and rounding. A chunk is a fixed mark followed by the
 * raw values, and loading refuses anything of another size or beginning. PrepareEffect has to come
 * before Process, which takes its number of channels from there; until then it writes nothing.
 */
#include "support/plugins/test_plugin.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "audio/formats/shell/create_plugin.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "audio/plugin/processing/channel_groups.h"

namespace {

constexpr char kChunkStart[] = {'T', 'e', 's', 't'};

}  // namespace

class TestPlugin::Parameters final : public YAutomationAdapter {
public:
    static constexpr int32_t kCount = 2;

    Parameters() : YAutomationAdapter(kCount) {}

    void SetParameter(int32_t index, double value, bool) override {
        // With a step of 0.25, a value of 0.6 is 2.4 steps, rounds to 2 and is kept as 0.5. A step
        // of 0 leaves values as they are.
        values[index] = step > 0 ? std::round(value / step) * step : value;
    }
    double GetParameter(int32_t index) override { return values[index]; }
    YString GetParameterName(int32_t index) override {
        return index == 0 ? YString("Gain") : YString("A parameter with a longer name");
    }
    YString GetParameterValueName(int32_t index) override { return YString::FromDouble(values[index], 2); }
    YString GetParameterUnitsName(int32_t index) override {
        // These are 24 characters but 25 bytes in UTF-8, because the degree sign takes two.
        return index == 0 ? u"%" : u"12345678901234567890123\u00B0";
    }

    // A gain of 1 lets the sound through unchanged until somebody turns it.
    std::array<YSharedValue, kCount> values = {1.0, 0.5};
    double step = 0;
};

TestPlugin::TestPlugin(int32_t channels_per_group, int32_t input_groups, int32_t output_groups) {
    description_.product_name = "Test plug-in";
    description_.version_number = 0x10203;
    description_.channels_per_group = channels_per_group;
    // Names count from 1 through all groups: two groups of two channels give "In 1" to "In 4".
    for (int32_t i = 0; i < input_groups * channels_per_group; ++i) {
        description_.input_names.Append("In " + YString::FromInt(i + 1));
    }
    for (int32_t i = 0; i < output_groups * channels_per_group; ++i) {
        description_.output_names.Append("Out " + YString::FromInt(i + 1));
    }
    description_.accepts_midi = description_.sends_midi = true;

    auto parameters = std::make_unique<Parameters>();
    // Taken before the move, which leaves the unique pointer empty. It is valid as long as the
    // table keeps the adapter.
    parameters_ = parameters.get();
    automation_.Add(std::move(parameters));
}

TestPlugin::~TestPlugin() { StopEvents(); }

void TestPlugin::RoundValuesTo(double step) { parameters_->step = step; }

bool TestPlugin::StoreToChunk(std::vector<uint8_t>& chunk) {
    chunk.assign(std::begin(kChunkStart), std::end(kChunkStart));
    // The copy into a plain double matters, since its bytes are what is written. Two of them after
    // the mark make 4 + 2 * 8 = 20 bytes, in the byte order of the machine.
    for (const double value : parameters_->values) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
        chunk.insert(chunk.end(), bytes, bytes + sizeof value);
    }
    return true;
}

bool TestPlugin::LoadFromChunk(const uint8_t* data, size_t size) {
    std::array<double, Parameters::kCount> values;
    // The size is checked first, so the comparison can't read past the end of a short chunk. A
    // refused chunk leaves the values untouched.
    if (size != sizeof kChunkStart + sizeof values ||
        !std::equal(std::begin(kChunkStart), std::end(kChunkStart), data)) {
        return false;
    }
    // Copied by bytes, since the data needn't be aligned for a double.
    std::memcpy(values.data(), data + sizeof kChunkStart, sizeof values);
    // Held until the return, so both values change under one guard. They are written directly and
    // so aren't rounded to the step.
    const ConfigurationGuard guard(*this);
    std::ranges::copy(values, parameters_->values.begin());
    return true;
}

void TestPlugin::PrepareEffect(int32_t channels, double) {
    ++prepared;
    prepared_channels = channels;
}

void TestPlugin::Process(float** inputs, float** outputs, int32_t count) {
    // Thrown before anything is written to the outputs.
    if (broken) throw YException("Broken.");
    if (description_.GetInputGroupCount() > 1) {
        // The second group begins at kYGroupSize. No more than two channels are kept, and just the
        // first sample of each.
        for (int32_t i = 0; i < std::min(prepared_channels, 2); ++i) side_chain[i] = inputs[kYGroupSize + i][0];
    }
    // Read once, so a gain that changes during the block counts from the next one.
    const auto gain = static_cast<float>(parameters_->values[0]);
    for (int32_t channel = 0; channel < prepared_channels; ++channel) {
        for (int32_t i = 0; i < count; ++i) outputs[channel][i] = inputs ? gain * inputs[channel][i] : 0;
    }
}

void TestPlugin::ProcessNote(const YMIDINoteEvent& event) {
    // Note 60 goes out as 72. Its end is shifted in the same way, or the higher note would never
    // be released.
    GenerateNote(event.offset, event.channel, static_cast<int8_t>(event.note + 12), event.value,
                 event.kind == YMIDINoteEvent::Kind::On);
}

// What the entry points find when this plug-in is a library of its own.
std::unique_ptr<YAudioPlugin> CreatePluginObject() { return std::make_unique<TestPlugin>(); }
void YRegisterServices(YModule&) {}
extern const char* const kYProductName = "Test plug-in";
extern const uint32_t kYProductCode = YFourCharacters("Test");
