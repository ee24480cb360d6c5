/*
 * Goes through the file dialog by keyboard and mouse: a recording is picked, presets are exported,
 * and an existing file is about to be overwritten. The fixture makes the folders before the editor
 * opens, since GoTo can only enter one that exists. The test moves between them to show that
 * recordings and presets each remember their own folder.
 */
#include <fstream>

#include "audio/product/veltrim_effect.h"
#include "journeys/journey.h"
#include "recordings/wav_writer.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/file_selector.h"

// The file dialog and the boxes under real keys and a real window manager.

namespace {

namespace fs = std::filesystem;

class FileJourney : public Journey {
protected:
    FileJourney() {
        fs::create_directory(home / "Music");
        fs::create_directory(home / "Exports");
        Loop(Plain());
        Open();
    }

    bool HasSource() { return Effect().GetAnalysis(VeltrimAudioEffectPlugin::Recording::Source).defined; }
    bool ShowsFolder(const fs::path& folder) {
        return Soon([&] {
            return Ask("path", [](YControl& edit) { return static_cast<YEdit&>(edit).GetText().UTF8(); }) == folder;
        });
    }
    void GoTo(const fs::path& folder) {
        Click("path");
        User("key ctrl+a");
        Type(folder);
        User("key Return");
        // Asks for the dialog's directory and not for the text, which equals the folder as soon as
        // it is typed.
        ASSERT_TRUE(Soon([&] {
            return Ask("fileselector", [](YControl& it) { return static_cast<YFileSelector&>(it).GetDirectory(); }) ==
                   YString::FromUTF8(folder.string());
        }));
    }
};

TEST_F(FileJourney, AFileIsPickedByKeysPresetsAreExportedAndEachKindKeepsItsFolder) {
    // This one is a WAV by name alone, with four bytes in it. The list must still show both files.
    std::ofstream(home / "Music/a broken one.wav") << "RIFF";
    WriteWav(home / "Music/plain.wav", {Plain()}, kRate);
    const YString audio = Raise("analyse_analyse");
    GoTo(home / "Music");
    WaitForFiles(2);
    User("key Tab key Tab key Down");
    Photograph("file-dialog");
    Leave(audio, "Return");
    ASSERT_TRUE(Soon([&] { return HasSource() && !HasDialog(); }));

    const YString presets = Raise("PresetsButton");
    const YString exporting = Raise("export");
    // Picking a recording in Music must not have moved the folder for presets.
    EXPECT_TRUE(ShowsFolder(home));
    GoTo(home / "Exports");
    Click("filename");
    Type("mine");
    Leave(exporting, "Return");
    EXPECT_TRUE(Soon([&] { return fs::exists(home / "Exports/mine.ypresets"); }));
    Raise("export");
    EXPECT_TRUE(ShowsFolder(home / "Exports"));
    // The question about overwriting must not interrupt the sound while it is open.
    silent_blocks = 0;
    Raise([] { User("key Return"); });
    Photograph("overwrite");
    EXPECT_EQ(silent_blocks, 0);
    User("key Escape key Return");  // a question wants its answer, which is No
    // The export dialog has the same ID each time it opens, so the ID from the first time still
    // fits.
    ASSERT_TRUE(Soon([&] { return TopID() == exporting; }));
    Click(exporting + "_cancel");
    ASSERT_TRUE(Soon([&] { return !IsThere(exporting); }));
    Leave(presets, "Escape");

    // Nor may the export have moved the folder for recordings.
    Raise("analyse_analyse");
    EXPECT_TRUE(ShowsFolder(home / "Music"));
}

}  // namespace
