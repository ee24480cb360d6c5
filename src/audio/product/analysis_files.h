#pragma once

#include <functional>
#include <optional>

#include "audio/analyzer/analyzer_settings.h"
#include "audio/plugin/processing/channel_mode.h"
#include "base/core/text/string.h"
#include "base/dsp/audio_files/sample_buffer.h"

// Analyses from files. These functions touch nothing else: they may run on any thread, and end after the plug-in that
// wanted the result.

// The mean spectrum of an audio file, as if it had been played at that rate and analysed while the analyzer had these
// settings; none of a silent one. Of a stereo file it is that of the part which the plug-in processes in this mode.
// `progress` gets what is being done and which part of it is finished, and may throw to end it.
std::optional<YSpectrum> YAnalyseAudioFile(const YString& path, YAnalyzerSettings settings, double rate,
                                           const std::function<void(const YString& task, double part)>& progress,
                                           YChannelMode mode = YChannelMode::LeftRight);

// The same of one that is loaded.
std::optional<YSpectrum> YAnalyseAudio(YAudioSampleBuffer audio, YAnalyzerSettings settings, double rate,
                                       const std::function<void(const YString& task, double part)>& progress,
                                       YChannelMode mode = YChannelMode::LeftRight);

YSpectrum YLoadAnalysis(const YString& path);  // one that VeltrimAudioEffectPlugin has saved

bool YHasSound(const YSpectrum& spectrum);
