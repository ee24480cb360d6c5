#include "editor/product/file_analysis.h"

#include "ui/controls/prompts/background_work.h"

bool YAnalyseFileWithProgress(VeltrimAudioEffectPlugin& effect, VeltrimAudioEffectPlugin::Recording recording,
                              const YString& path, YControl& parent) {
    bool heard = false;
    YRunInBackground(YTranslate("Loading the file..."), parent,
                     [&](const YReportProgress& report) { heard = effect.AnalyseFile(recording, path, report); });
    return heard;
}
