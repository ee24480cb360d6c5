/*
 * Creates and ends one AAX instance, fits the plug-in to the host's channels and sample rate, and
 * moves its settings in and out as a chunk. EffectInit asks the host for the rate, then
 * PreparePlugin settles the channels and starts processing. For saving, GetChunkSize stores the
 * state and GetChunk hands out those same bytes; SetChunk loads them. Exceptions inside the
 * guarded calls become the result named there, so they don't reach the host.
 */
#include "audio/formats/aax/adapter.h"

#include <cstring>
#include <utility>

#include "audio/formats/aax/gui.h"
#include "audio/formats/aax/stem_formats.h"
#include "base/core/boundary.h"

// An instance's life, and its state.

namespace Aax {

namespace {

constexpr double kDefaultSampleRate = 44100;

}  // namespace

AAX_CEffectParameters* YAudioPluginAAXAdapter::Create(YPluginCreator create_plugin) {
    return YGuardBoundary<AAX_CEffectParameters*>(nullptr, [&] { return new YAudioPluginAAXAdapter(create_plugin); });
}

YAudioPluginAAXAdapter::YAudioPluginAAXAdapter(YPluginCreator create_plugin) : instance_(create_plugin) {
    // Our chunk's index follows from this count: with 1 chunk in the base, index 0 is the base's
    // and 1 is ours.
    AAX_CEffectParameters::GetNumberOfChunks(&base_chunks_);
    YHostSetup& setup = plugin_.HostSetup();
    setup.format_name = "AAX";
    setup.host_name = "ProTools";
    setup.sample_rate = kDefaultSampleRate;
    instance_.InitProcessing();
    plugin_.SetHostAdapter(this);
}

YAudioPluginAAXAdapter::~YAudioPluginAAXAdapter() {
    // The editor has to let go of the adapter before the plug-in is destroyed.
    if (gui_) gui_->Unbind();
    instance_.Destroy();
}

AAX_Result YAudioPluginAAXAdapter::EffectInit() {
    return YGuardBoundary(kAAXFailed, [this] {
        float rate = 0;
        Controller().GetSampleRate(&rate);
        // A rate of 0, which also remains if the host gives none, falls back to the default.
        plugin_.HostSetup().sample_rate = rate > 0 ? rate : kDefaultSampleRate;
        CreateParameters();
        packet_dispatcher_.RegisterPacket(kAAXMasterBypassID, RenderContext::kBypass);
        PreparePlugin();
        instance_.messages.SetListening(true);
        return kAAXOk;
    });
}

void YAudioPluginAAXAdapter::PreparePlugin() {
    AAX_EStemFormat input = AAX_EStemFormat::None, output = AAX_EStemFormat::None;
    Controller().GetInputStemFormat(&input);
    Controller().GetOutputStemFormat(&output);
    inputs_ = StemFormatToChannelCount(input);
    outputs_ = StemFormatToChannelCount(output);
    // Mono in and stereo out, with groups of 2, give 2 channels with 1 input. Six in and out give
    // 2 of each, and two counts of 0 still give 1 channel.
    channels_ = std::clamp(std::max(inputs_, outputs_), 1, plugin_.Description().channels_per_group);
    plugin_.HostSetup().inputs = std::min(inputs_, channels_);
    plugin_.HostSetup().forced_channels = channels_;
    instance_.InitProcessing();
    Controller().SetSignalLatency(plugin_.ReportedLatency());
}

AAX_Result YAudioPluginAAXAdapter::ResetFieldData(int32_t field, void* data, uint32_t size) {
    if (field != RenderContext::kAdapter) return kAAXOk;
    YAudioPluginAAXAdapter* const self = this;
    if (size < sizeof(void*)) return kAAXFailed;
    std::memset(data, 0, size);
    // `RenderContext::adapter` points to this field, so it must hold the address of this object.
    std::memcpy(data, &self, sizeof(void*));
    return kAAXOk;
}

// --- state: our chunk comes behind the base's ---

AAX_Result YAudioPluginAAXAdapter::GetNumberOfChunks(int32_t* count) {
    *count = base_chunks_ + 1;
    return kAAXOk;
}

AAX_Result YAudioPluginAAXAdapter::GetChunkIDFromIndex(int32_t index, AAX_CTypeID* id) {
    if (index != base_chunks_) return AAX_CEffectParameters::GetChunkIDFromIndex(index, id);
    *id = kManufacturerCode;
    return kAAXOk;
}

void YAudioPluginAAXAdapter::PrepareChunkData() {
    if (!chunk_.empty()) return;
    std::vector<uint8_t> stored;
    if (!instance_.StoreToChunk(stored)) throw YException("The settings can't be stored.");
    chunk_ = std::move(stored);
}

AAX_Result YAudioPluginAAXAdapter::GetChunkSize(AAX_CTypeID id, int32_t* size) {
    return YGuardBoundary(kAAXFailed, [&] {
        if (id != kManufacturerCode) return AAX_CEffectParameters::GetChunkSize(id, size);
        // Forces a fresh store, or the size could be that of settings kept from an earlier call.
        chunk_.clear();
        PrepareChunkData();
        *size = static_cast<int32_t>(chunk_.size());
        return kAAXOk;
    });
}

AAX_Result YAudioPluginAAXAdapter::GetChunk(AAX_CTypeID id, AAX_SPlugInChunk* chunk) {
    return YGuardBoundary(kAAXFailed, [&] {
        if (id != kManufacturerCode) return AAX_CEffectParameters::GetChunk(id, chunk);
        PrepareChunkData();
        // Taken out of `chunk_`, so that a later GetChunk without a GetChunkSize before it stores
        // the current settings anew.
        const std::vector<uint8_t> bytes = std::exchange(chunk_, {});
        if (bytes.size() > chunk->data.size()) return kAAXFailed;
        std::ranges::copy(bytes, chunk->data.begin());
        chunk->size = static_cast<int32_t>(bytes.size());
        return kAAXOk;
    });
}

AAX_Result YAudioPluginAAXAdapter::SetChunk(AAX_CTypeID id, const AAX_SPlugInChunk* chunk) {
    return YGuardBoundary(kAAXBadChunk, [&] {
        if (id != kManufacturerCode) return AAX_CEffectParameters::SetChunk(id, chunk);
        // Checked before `first`, which needs a size within the data.
        if (chunk->size < 1 || chunk->size > std::ssize(chunk->data)) return kAAXBadChunk;
        return instance_.LoadFromChunk(chunk->data.first(chunk->size)) ? kAAXOk : kAAXBadChunk;
    });
}

}  // namespace Aax
