/*
 * Fills a folder with empty files and subfolders, then times opening the file dialog on it and a
 * page down inside. The second measurement uses the dialog that the last opening left, so their
 * order matters.
 */
#include <fstream>

#include "base/core/system_path.h"
#include "bench.h"
#include "support/screen/screen.h"
#include "ui/dialogs/files/file_dialog.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"

namespace {

const Benchmark crowded("files: the dialog of 50,000 files and 10,000 folders", [](const std::string& name) {
    Screen screen;
    YWindows::CreateInstance({.make_style = YCreateStyle});
    const std::filesystem::path folder = screen.DataFolder() / "crowded";
    for (int i = 0; i < 10'000; ++i) std::filesystem::create_directories(folder / ("Session " + std::to_string(i)));
    // The temporary stream creates the file and closes it at once.
    for (int i = 0; i < 50'000; ++i) std::ofstream(folder / ("Take " + std::to_string(i) + ".wav"));
    const YFileFilters filters = YMakeFileFilters("Audio files", "wav;mp3;flac");
    std::optional<YFileDialog> dialog;
    const auto open = [&] {
        // Destroys the dialog of the previous call first, so each call builds a new one.
        dialog.emplace(YString("Bench"), false, YString("Files"), &filters, YFromSystemPath(folder.native()));
        dialog->ShowModeless();
        screen.Tick();
    };
    Report(name, {BestSeconds(open, 5), 0.3}, "the goal", "ms", 1e-3);
    Report("files: a page down in it", {BestSeconds([&] { screen.Key(YKey::PageDown); }), 0.016}, "the goal", "ms",
           1e-3);
});

}  // namespace
