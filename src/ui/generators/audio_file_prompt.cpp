#include "ui/generators/audio_file_prompt.h"

#include <cmath>

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/files/file_system.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/dialogs/files/file_dialog.h"

YLoadedSample YLoadSample(const YString& path) {
    if (!YFile::IsRegularFile(path)) throw YException(YFormat(YTranslate("{0} is not a file that can be read."), path));
    auto sample = std::make_shared<YAudioSampleBuffer>();
    sample->LoadAudioFile(path);
    for (int32_t channel = 0; channel < sample->Channels(); ++channel) {
        for (float& value : std::span(sample->Channel(channel), sample->Length())) {
            if (!std::isfinite(value)) value = 0;
        }
    }
    return sample;
}

void YAskForSample(YControl& window, const YString& title,
                   const std::function<void(const YString&, YLoadedSample)>& use) {
    const YWeak<YControl> alive(&window);
    const YFileFilters filters = YMakeFileFilters(YTranslate("Audio files"), "wav;mp3;flac");
    const auto path = YFileDialog("AudioFileAnalysis", false, title, &filters, "").Ask(&window);
    if (path && alive) YRunCommand(window, [&] { use(*path, YLoadSample(*path)); });
}
