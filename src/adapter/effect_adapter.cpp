/*
 * Makes a whole plug-in of an effect that is known only by its table of descriptions. Initialize
 * creates the effect, names the channels, builds the host's parameters from the table and loads
 * the user's defaults. After that, audio goes through PrepareEffect and Process, while saved state
 * goes through Store, which writes or reads depending on its context. The chunk and
 * default-settings functions wrap Store in an XML item and hold a ConfigurationGuard while they
 * load.
 */
#include "adapter/effect_adapter.h"

#include <algorithm>
#include <cmath>

#include "core/boundary.h"
#include "core/case_folding.h"
#include "plugin/audio_plugin_processing.h"
#include "plugin/parameter.h"
#include "streams/memory_stream.h"
#include "streams/store_values.h"

namespace {

constexpr int32_t kOldGlidingBlockSize = 256;  // of projects that don't tell

}  // namespace

YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter() {
    // Events are stopped first, while the parameters and the effect still exist.
    StopEvents();
    automation_.Clear();  // before the effect, whose descriptions the parameters use
}

// The order matters: the parameters need effect_ and the bound table, and the defaults need the
// parameters. Throws if the effect can't be created, before anything else is set. Finding no
// stored defaults is no error; the initial values then stay.
void YAudioEffectPluginToAudioPluginAdapter::Initialize(YEffectInterface effect, const Identity& identity) {
    if (YPluginSystem(effect).CreatePlugin(host_) != 0) throw YException(YTranslate("Error creating plugin."));
    effect_ = host_->GetPluginObject();
    identifier_name_ = identity.interface_name;
    short_name_ = identity.product_name;
    product_name_ = identity.edition_name;
    maker_name_ = identity.maker_name;

    const YPluginInfo& info = *host_->Info();
    advance_song_position_ = (info.flags & kYPluginSongPosition) != 0;
    // The effect can ask for its temporary adapters to be removed. The handler captures this
    // object, so it must not be called once the object is gone.
    host_->SetHandler(YRequest::DestroyTemporaryAdapters, [this](int32_t) {
        const ConfigurationGuard guard(*this);
        automation_.DestroyTemporary();
        AutomationTableChanged();
    });

    CreateChannelNames(info.input_group_count);
    // The table points to the state lock and to editor_open_ in this object, and must be filled
    // before Bind hands it to the effect.
    parameter_table_ = {&StateLock(), &editor_open_};
    effect_->Bind(ProcessingLock(), &parameter_table_);
    CreateEffectParameters();
    automation_.Rebuild();
    AutomationTableChanged();
    LoadDefaultSettings();
}

// Group 0 is the main input and output; the other groups are sidechains and have inputs only. They
// are numbered only if there are several: two stereo groups give "Sidechain L", three give
// "Sidechain L 1" and "Sidechain L 2". In surround the group comes first, so "Sidechain 1 0" is
// channel 0 of group 1.
void YAudioEffectPluginToAudioPluginAdapter::CreateChannelNames(int32_t input_groups) {
    const bool surround = YPluginConfiguration().GetSurround();
    channels_per_group_ = surround ? kYGroupSize : 2;
    const auto name = [&](int32_t channel) {
        return surround ? YString::FromInt(channel) : channel == 0 ? YString("L") : YString("R");
    };
    for (int32_t channel = 0; channel < channels_per_group_; ++channel) {
        input_names_.Append("In " + name(channel));
        output_names_.Append("Out " + name(channel));
    }
    for (int32_t group = 1; group < input_groups; ++group) {
        const bool numbered = input_groups > 2;
        const YString front = numbered && surround ? YString::FromInt(group) + " " : YString();
        const YString back = numbered && !surround ? " " + YString::FromInt(group) : YString();
        for (int32_t channel = 0; channel < channels_per_group_; ++channel) {
            input_names_.Append("Sidechain " + front + name(channel) + back);
        }
    }
}

// Walks through the descriptions in their order, because a group entry names the group of the
// parameters after it. Adapters that the effect brings itself follow at the end.
void YAudioEffectPluginToAudioPluginAdapter::CreateEffectParameters() {
    const YPluginInfo& info = *host_->Info();
    YString group, outer_group;
    for (int32_t i = 0; i < info.description_count; ++i) {
        const YParameterInfo& description = info.descriptions[i];
        // Tested before the host flag, so an entry that the host never sees can still end a group.
        if (description.Has(kYParameterEndsGroup)) group = outer_group = {};
        if (!description.Has(kYParameterHost)) continue;
        switch (description.type) {
            case YParameterType::Group:
                // A top group sets both names. A lower group joins its name to the top one and
                // leaves outer_group alone, so the next lower group is joined to the same top
                // group and not to its sibling.
                group = description.Has(kYParameterTopGroup) ? description.name
                                                             : YJoinWithDash(outer_group, description.name);
                if (description.Has(kYParameterTopGroup)) outer_group = description.name;
                // A group with a switch goes on to become a parameter itself, within the group it
                // has just named. Without one it only gives its name, and the loop moves on.
                if (!description.group_switch) continue;
                break;
            case YParameterType::Float:
            case YParameterType::Int:
            case YParameterType::Enum:
            case YParameterType::Bool:
                break;
            case YParameterType::None:
            case YParameterType::Text:
            case YParameterType::Tab:
                continue;
            default:
                throw YException("Invalid plugin parameter type.");
        }
        // The parameter gets the index in the description table, which differs from its place in
        // automation_ as soon as an entry has been skipped.
        automation_.Add(std::make_unique<ParameterBase>(*this, *effect_, i, group));
    }
    for (const YSpecialItem& item : info.special_items) {
        if (item.kind != YSpecialItem::kAdapter) continue;
        item.adapter->Bind(*this, item.order_key);
        automation_.AddForeign(*item.adapter);
    }
}

// --- processing ---

void YAudioEffectPluginToAudioPluginAdapter::PrepareEffect(int32_t channels, double sample_rate) {
    // Without an effect there is nothing to prepare.
    if (!effect_) return;
    effect_->Prepare(channels, sample_rate);
    // The full update comes after Prepare, so that it works with the new channel count and sample
    // rate.
    effect_->FullUpdate();
    effect_->SyncParameterValues();
}

void YAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
    YAudioPlugin::InitProcessing();
    UpdateLatency();
}

void YAudioEffectPluginToAudioPluginAdapter::ComputeSubBlockSize(float**, float**, int32_t, bool) {
    // At least 1, even if the effect states 0 as its longest block.
    sub_block_size_ = std::max(host_->Info()->maximum_block, 1);
    interpolation_block_size_ = gliding_block_size_;
}

void YAudioEffectPluginToAudioPluginAdapter::Process(float** inputs, float** outputs, int32_t count) {
    // The exchange takes the request and clears it in one step. A request that arrives during the
    // update stays set and is served at the next block.
    if (host_->Info()->full_update_pending.exchange(false)) effect_->FullUpdate();
    const YTimingRecord timing{tempo, position, bar_start};
    effect_->ProcessBlock(&timing, inputs, outputs, count);
}

// Changes only the first parameter marked as output gain, and returns false if there is none. The
// factor becomes decibels: 2 adds about 6.02 dB and 0.5 takes away as much. The sum is clamped to
// the parameter's range before the effect is told.
bool YAudioEffectPluginToAudioPluginAdapter::AdjustOutputGain(double factor) {
    const YPluginInfo& info = *host_->Info();
    for (int32_t i = 0; i < info.description_count; ++i) {
        YParameterInfo& gain = info.descriptions[i];
        if (!gain.Has(kYParameterOutputGain)) continue;
        gain.value = gain.value + 20 * std::log10(factor);
        gain.ClampValue();
        host_->Send(YOperation::ParameterChanged, i);
        return true;
    }
    return false;
}

// --- state ---

bool YAudioEffectPluginToAudioPluginAdapter::StoreToChunk(std::vector<uint8_t>& chunk) {
    return YGuardBoundary(false, [&] {
        YXMLItem settings("settings");
        Store({true, &settings});
        YMemoryStream stream;
        settings.SaveToStreamCompressed(stream);
        chunk.assign(stream.Bytes().begin(), stream.Bytes().end());
        return true;
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::LoadFromChunk(const uint8_t* data, size_t size) {
    return YGuardBoundary(false, [&] {
        // All of it is read before anything changes.
        if (!data || size == 0 || size > INT32_MAX) return false;
        // The size was checked against INT32_MAX above because the stream counts in 32 bits.
        YMemoryStream stream;
        stream.Attach(data, static_cast<int32_t>(size));
        YXMLItem settings;
        // The name is compared without case, as chunks are written with "settings" and the
        // defaults with "Settings".
        if (!settings.LoadFromStreamCompressed(stream) || YCompareNoCase(settings.GetName(), "settings") != 0) {
            return false;
        }
        {
            const ConfigurationGuard guard(*this);
            Store({false, &settings});
            // Calls the base class and not this class's own override, which would also update the
            // latency while the guard is still held. That follows below, once the guard is gone.
            YAudioPlugin::InitProcessing();
        }
        UpdateLatency();
        return true;
    });
}

// Reads the file before taking the guard, so the configuration is held only while the values are
// applied. Processing isn't initialised here. The defaults are filed under short_name_, the
// product's name, so its editions share them.
bool YAudioEffectPluginToAudioPluginAdapter::LoadDefaultSettings() {
    return YGuardBoundary(false, [&] {
        YXMLItem settings;
        if (!YGlobalConfiguration(short_name_).LoadDefaultSettings(settings)) return false;
        const ConfigurationGuard guard(*this);
        Store({false, &settings});
        return true;
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::SetDefaultSettingsToCurrent() {
    return YGuardBoundary(false, [&] {
        YXMLItem settings("Settings");
        Store({true, &settings});
        YGlobalConfiguration(short_name_).SaveDefaultSettings(settings);
        return true;
    });
}

// The mode is kept by name, not by number. The surround switches are written only in surround
// mode, as one digit for each channel.
void YAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (context.store) {
        item.SetAttribute("ChannelMode", YGetChannelModeInfo(channel_mode_).name);
        if (channel_mode_ != YChannelMode::Surround) return;
        YString enabled;
        for (const bool on : surround_enabled_) enabled += on ? YString("1") : YString("0");
        item.SetAttribute("SurroundChannelsEnable", enabled);
        return;
    }
    // GetCachedAttribute takes no name and gives what the HasAttribute before it has found, so the
    // two belong together.
    if (item.HasAttribute("ChannelMode")) {
        for (int32_t mode = 0; mode < static_cast<int32_t>(YChannelMode::Count); ++mode) {
            const YString& name = YGetChannelModeInfo(static_cast<YChannelMode>(mode)).name;
            // A name that matches no mode leaves the current mode as it is.
            if (YCompareNoCase(name, item.GetCachedAttribute()) == 0) channel_mode_ = static_cast<YChannelMode>(mode);
        }
    }
    if (item.HasAttribute("SurroundChannelsEnable")) {
        const YString enabled = item.GetCachedAttribute();
        // "101" means on, off, on. A shorter text leaves the remaining channels unchanged, and a
        // longer one is cut off at kYGroupSize.
        for (int32_t i = 0; i < std::min(enabled.Length(), kYGroupSize); ++i) surround_enabled_[i] = enabled[i] != u'0';
    }
    // Read after ChannelMode, so this attribute wins if an item has both.
    if (item.HasAttribute("EnableSurroundProcessing")) {  // of older versions
        channel_mode_ = item.GetCachedAttribute().ToInteger() ? YChannelMode::Surround : YChannelMode::LeftRight;
    }
    // A project saved in surround may be opened where a group has only two channels; it then falls
    // back to left and right.
    if (channel_mode_ == YChannelMode::Surround && channels_per_group_ < 3) channel_mode_ = YChannelMode::LeftRight;
}

// Everything a project keeps, in both directions. The adapter's own values and those of the effect
// go into the same item. The version is only written here, never read.
void YAudioEffectPluginToAudioPluginAdapter::Store(const YStoreContext& context) {
    YXMLItem& item = *context.item;
    if (context.store) item.SetAttributeInt("Version", version_number_);
    StoreChannelMode(context);
    // Goes through a local copy, so that a loaded value is applied by SetBypass and not written
    // straight into the member.
    bool bypass = bypass_;
    YStoreFlag(context, "Bypass", bypass, false);
    if (!context.store) SetBypass(bypass);
    YStoreInteger(context, "MaxLFOBlockSize", gliding_block_size_, kOldGlidingBlockSize);
    // A loaded value may be anything; 0 becomes 1, so the block size can't stop the processing
    // from moving on.
    gliding_block_size_ = std::clamp(gliding_block_size_, 1, 65536);
    // When loading, a missing attribute leaves the size as it was.
    const auto store_size = [&](const YString& name, YEditorSize& size) {
        if (context.store)
            item.SetAttribute(name, YFormatSize(size));
        else if (item.HasAttribute(name))
            size = YParseSize(item.GetCachedAttribute());
    };
    store_size("EditorSizeEasy", easy_editor_size_);
    store_size("EditorSize", editor_size_);
    StoreSettings(context);
}

// The effect reads or writes its own values in the given item. Before Initialize has created it,
// nothing happens.
void YAudioEffectPluginToAudioPluginAdapter::StoreSettings(const YStoreContext& context) {
    if (effect_) host_->Send(context.store ? YOperation::StoreState : YOperation::LoadState, context.item);
}
