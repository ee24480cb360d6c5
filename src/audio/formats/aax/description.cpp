/*
 * Tells an AAX host what the plug-in consists of. GetEffectDescriptions makes one effect;
 * DescribeAAXEffect gives it names, a category and the functions that create the adapter and the
 * editor, then asks for a component for each pair of channel counts with no more inputs than
 * outputs. Each component gets its fields from DescribeFields, its own properties, and the same
 * render callback. An exception on the way makes the whole call fail.
 */
#include "audio/formats/aax/description.h"

#include "audio/formats/aax/gui.h"
#include "audio/formats/aax/stem_formats.h"
#include "audio/formats/shell/maker.h"
#include "base/core/boundary.h"

namespace Aax {

namespace {

constexpr AAX_CTypeID kAudioSuiteCode = YFourCharacters("KrAS");
constexpr uint32_t kAllMIDIChannels = 0xFFFF;

// Side chain and MIDI fields are described only if the plug-in uses them, so the render callback
// has to expect null for the others.
void DescribeFields(AAX_IComponentDescriptor& component, const YPluginDescription& plugin) {
    using NodeType = AAX_IComponentDescriptor::NodeType;
    component.AddAudioIn(RenderContext::kInputs);
    if (plugin.GetInputGroupCount() > 1) component.AddSideChainIn(RenderContext::kSideChain);
    component.AddAudioOut(RenderContext::kOutputs);
    // Bus 1 is the main output above, so the further ones count from 2, as "Output 02" to "Output
    // 09", then "Output 10".
    for (int32_t bus = 2; bus <= plugin.GetOutputGroupCount(); ++bus) {
        component.AddAuxOutputStem(0, AAX_EStemFormat::Stereo,
                                   (bus < 10 ? "Output 0" : "Output ") + std::to_string(bus));
    }
    component.AddAudioBufferLength(RenderContext::kLength);
    component.AddDataInPort(RenderContext::kBypass, sizeof(int32_t), AAX_IComponentDescriptor::PortType::Unbuffered);
    // Room for one pointer, which ResetFieldData fills in.
    component.AddPrivateData(RenderContext::kAdapter, sizeof(YAudioPluginAAXAdapter*));
    const std::string name = kYProductName;
    if (plugin.accepts_midi) {
        component.AddMIDINode(RenderContext::kMIDIIn, NodeType::LocalInput, name, kAllMIDIChannels);
    }
    if (plugin.sends_midi) {
        component.AddMIDINode(RenderContext::kMIDIOut, NodeType::LocalOutput, name + " Out", kAllMIDIChannels);
    }
}

void DescribeAAXEffect(AAX_IEffectDescriptor& effect) {
    using ProcID = AAX_IEffectDescriptor::ProcID;
    // Made only to read the description; it goes when this function ends.
    const YPluginInstance sample(CreatePluginObject);
    for (const char* ending : {" AAX (UI)", " (UI)", ""}) effect.AddName(std::string(kYProductName) + ending);
    effect.AddCategory(AAX_IEffectDescriptor::Category::Equalizer);
    effect.AddProcPtr([]() -> void* { return YAudioPluginAAXAdapter::Create(CreatePluginObject); },
                      ProcID::EffectParameters);
    effect.AddProcPtr([]() -> void* { return YAAXGUI::Create(); }, ProcID::EffectGUI);
    uint32_t index = 0;
    // With `kMaxChannels` at 2, the pairs 1/1, 1/2 and 2/2 get the indices 0, 1 and 2. The index
    // goes into the type IDs, so another order of the loops would give other IDs to the same
    // layouts. A higher maximum only adds new ones at the end.
    for (int32_t outputs = 1; outputs <= kMaxChannels; ++outputs) {
        for (int32_t inputs = 1; inputs <= outputs; ++inputs) {
            DescribeAAXConfiguration(effect, sample.Plugin().Description(), inputs, outputs, index++);
        }
    }
}

}  // namespace

void DescribeAAXConfiguration(AAX_IEffectDescriptor& effect, const YPluginDescription& plugin, int32_t inputs,
                              int32_t outputs, uint32_t index) {
    AAX_IComponentDescriptor* component = effect.NewComponentDescriptor();
    // This layout is left out then, but its index is used up, so the others keep their IDs.
    if (!component) return;
    DescribeFields(*component, plugin);

    AAX_IPropertyMap* map = component->NewPropertyMap();
    if (!map) return;
    const std::pair<AAX_EProperty, uint32_t> properties[] = {
        {AAX_EProperty::ManufacturerID, kManufacturerCode},
        {AAX_EProperty::ProductID, kYProductCode},
        {AAX_EProperty::CanBypass, 1},
        {AAX_EProperty::InputStemFormat, static_cast<uint32_t>(ChannelCountToStemFormat(inputs))},
        {AAX_EProperty::OutputStemFormat, static_cast<uint32_t>(ChannelCountToStemFormat(outputs))},
        {AAX_EProperty::NativeTypeID, kManufacturerCode + index},
        {AAX_EProperty::AudioSuiteTypeID, kAudioSuiteCode + index},
        {AAX_EProperty::Property304, 1},
    };
    for (const auto& [property, value] : properties) map->AddProperty(property, value);
    component->AddProcessProc_Native(YAudioPluginAAXAdapter::YAAXProcessCallback, map);
    effect.AddComponent(component);
}

}  // namespace Aax

AAX_Result GetEffectDescriptions(AAX_ICollection* collection) {
    return YGuardBoundary(kAAXFailed, [&] {
        AAX_IEffectDescriptor* effect = collection->NewDescriptor();
        if (!effect) return kAAXFailed;
        Aax::DescribeAAXEffect(*effect);
        collection->AddEffect(kYProductName, effect);
        collection->SetManufacturerName(kYMakerName);
        collection->AddPackageName(kYProductName);
        collection->SetPackageVersion(kYVersionNumber);
        return kAAXOk;
    });
}
