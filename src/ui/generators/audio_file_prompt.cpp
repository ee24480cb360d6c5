/*
 * Loads audio files behind a progress window, and lets the user pick one to load. YAskForSample
 * runs the dialog, then YLoadSample inside a command, and passes path and sample on to the caller.
 */
#include "ui/generators/audio_file_prompt.h"

#include <cmath>

#include "base/dsp/audio_files/sample_buffer.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/dialogs/files/file_dialog.h"

YLoadedSample YLoadSample(const YString& path, YControl& parent) {
    const auto load = [path](const YReportProgress&) -> YLoadedSample {
        auto sample = std::make_shared<YAudioSampleBuffer>();
        sample->LoadAudioFile(path);
        for (int32_t channel = 0; channel < sample->Channels(); ++channel) {
            for (float& value : std::span(sample->Channel(channel), sample->Length())) {
                // One NaN or infinity would spread through every sum it enters later.
                if (!std::isfinite(value)) value = 0;
            }
        }
        return sample;
    };
    return YLoadInBackground(YTranslate("Loading the file..."), parent, load);
}

void YAskForSample(YControl& window, const YString& title,
                   const std::function<void(const YString&, YLoadedSample)>& use) {
    // The window can close during the dialog or the loading, so this is checked after each of
    // them.
    const YWeak<YControl> alive(&window);
    const YFileFilters filters = YMakeFileFilters(YTranslate("Audio files"), "wav;mp3;flac");
    const auto path = YFileDialog("AudioFileAnalysis", false, title, &filters, "").Ask(&window);
    if (!path || !alive) return;
    YRunCommand(window, [&] {
        const YLoadedSample sample = YLoadSample(*path, window);
        if (alive) use(*path, sample);
    });
}
