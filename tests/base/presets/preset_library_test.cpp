/*
 * Checks how one owner's presets file holds up when other processes, other programs, failing disks
 * and foreign files get at it. A test usually writes raw text with Store, acts through the
 * library, and then judges the result from what a fresh reader lists or from the bytes on disk.
 * Work that needs a resource limit, a system call filter or a kill runs in a forked child, because
 * such a state would otherwise stay with the test program. The child reports through its exit
 * code. Later tests cover imports, which must bring in presets or an empty folder and keep within
 * limits.
 */
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>
#include <thread>

#include "base/core/text/format.h"
#include "base/platform/folder_lock.h"
#include "base/presets/preset_folder.h"
#include "base/streams/command.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"

using testing::ElementsAre;
using Library = PresetFolder;

namespace {

// The child leaves by _exit, so it runs no destructors of the fixture and the temporary folder
// stays for the parent. The result of work becomes the exit code, of which the parent sees the low
// 8 bits. The caller has to reap the child with ExitCodeOf.
template <typename Work>
pid_t InAnotherProcess(Work work) {
    const pid_t child = fork();
    if (child == 0) _exit(work());
    return child;
}

// Writing beyond file_size then fails with an error. Without ignoring SIGXFSZ the signal would end
// the process before the code under test could see that error. The hard limit is lowered too, so
// call this in a child.
void FillDiskAt(rlim_t file_size) {
    signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{file_size, file_size};
    setrlimit(RLIMIT_FSIZE, &limit);
}

// From now on this process can open files, but not ask whether there is one, as when a network disk fails for a moment.
// Questions about links are answered: the test finds its own program by one.
void FailToFindFiles() {
    // A call other than newfstatat jumps 3 rules ahead to ALLOW. For newfstatat the flags,
    // args[3], decide: 0 falls through to ETIMEDOUT, anything else, such as AT_SYMLINK_NOFOLLOW,
    // skips one rule to ALLOW. The jump distances count rules, so adding or removing one means
    // counting again.
    sock_filter rules[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_newfstatat, 0, 3),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args[3])),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, 0, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ETIMEDOUT),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(rules), rules};
    // Without this an unprivileged process may not install a filter. The filter cannot be taken
    // off again, so this too belongs in a child.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program);
}

// Waits until the child has ended. A child that died by a signal, for instance from an uncaught
// exception, gives -1 and so cannot pass for a success.
int ExitCodeOf(pid_t child) {
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace

TEST_F(Library, ListsAFoldersPresetsThenItsFoldersByNameButNotTheRandomizers) {
    Store(R"(<p><Directory Name="b"><preset name="3"/><Directory Name="Randomizer"><preset name="4"/></Directory>
        </Directory><Directory Name="randomizer"><preset name="no"/></Directory><preset name="z"/><preset/>
        <Directory Name="A"><preset name="2"/></Directory><Directory><preset name="1"/></Directory></p>)");
    // Two presets share the identifier "~1": the nameless one at the top, and the one named "1" in
    // the nameless folder. The top folder "randomizer" is left out whatever its case, while a
    // folder of that name inside "b" is listed.
    EXPECT_THAT(Listed(), ElementsAre("z", "~1", "~1", "A~2", "b~3", "b~Randomizer~4"));
}

TEST_F(Library, PythonReadsOurPackedPresetsAndWeReadPythons) {
    Store(R"(<p><preset Gain="1"/><preset name="Warm" info="i" Gain="2" ExchangeIndex="0"><Band Q="3"/></preset></p>)");
    // A change that does nothing still rewrites the file, which packs the named preset's settings.
    // The script relies on that when it unpacks the text of "Warm"; the nameless preset keeps its
    // Gain as a plain attribute.
    library.Change([](YXMLItem&) {});
    home.Store("repack.py", R"(import sys, zlib, xml.etree.ElementTree as E
tree = E.parse(sys.argv[1]); nameless, warm = tree.getroot()
settings = E.fromstring(zlib.decompress(bytes.fromhex(warm.text.strip())))
print(nameless.attrib, warm.attrib, settings.get("Gain"), settings[0].attrib)
settings.set("Gain", "5"); warm.text = zlib.compress(E.tostring(settings)).hex()
tree.getroot().set("SharedAttribute0", "s"); tree.write(sys.argv[1]))");
    EXPECT_EQ(OutputOf("python3 " + (home.path / "repack.py").native() + " '" + File().native() + "'"),
              "{'Gain': '1'} {'compressed': '1', 'ExchangeIndex': '0', 'info': 'i', 'name': 'Warm'} 2 {'Q': '3'}\n");

    // The new Gain comes from the text Python packed, while SharedAttribute0 was set on the root
    // element and reaches the preset's settings from there.
    YXMLItem settings;
    YReadPresetSettings(YGetPresetByIndex(library.Read()->root, 1), settings);
    EXPECT_EQ(settings.GetAttribute("Gain").Narrow(), "5");
    EXPECT_EQ(settings.GetAttribute("SharedAttribute0").Narrow(), "s");
}

TEST_F(Library, ProcessesAndThreadsThatAddAtOnceLoseNothing) {
    constexpr int kEach = 50;
    const auto add_all = [](int writer) {
        YPresetLibrary own("Test");
        // The counter moves on only after a successful Add, so a failed one is tried again under
        // the same name and the final count stays exact: 4 writers times 50 presets.
        for (int i = 0; i < kEach;) {
            try {
                Add(own, YFormat("{0}-{1}", writer, i));
                ++i;
            } catch (const YException&) {  // a busy machine: the user would try again
            }
        }
        return 0;
    };
    // Both forks come before the thread starts. A child forked from a process with several threads
    // has just the forking one, and locks held by the others would stay locked in it.
    const pid_t first = InAnotherProcess([&] { return add_all(0); });
    const pid_t second = InAnotherProcess([&] { return add_all(1); });
    std::thread third(add_all, 2);
    add_all(3);
    third.join();
    EXPECT_EQ(ExitCodeOf(first) + ExitCodeOf(second), 0);
    EXPECT_EQ(Listed().size(), 4u * kEach);
}

TEST_F(Library, AKilledWriterLeavesAWholeFile) {
    Add(library, "first");
    std::mt19937 random;
    size_t count = 1;
    for (int round = 0; round < 200; ++round) {
        const pid_t writer = InAnotherProcess([&]() -> int {
            for (;;) Add(library, "more");
        });
        // A delay of up to 4 milliseconds lets the kill strike at different stages of a write. The
        // generator has its default seed, so the delays are the same in each run.
        usleep(random() % 4000);
        kill(writer, SIGKILL);
        // Reaping makes sure that the writer is gone before the file is read; the exit code
        // itself, -1 for a killed child, is of no interest.
        ExitCodeOf(writer);
        ASSERT_EQ(library.Read()->condition, YPresetLibrary::Condition::Whole);
        const size_t count_before = count;
        count = Listed().size();
        // The writer may have finished any number of additions before it died, so the count can
        // grow by an unknown amount, but what an earlier round saw must still be there.
        ASSERT_GE(count, count_before);
        home.Store("left/" + std::to_string(round), Stored());
    }
    EXPECT_EQ(OutputOf("xmllint --noout " + (home.path / "left/*").native() + " 2>&1 && echo well-formed"),
              "well-formed\n");
}

TEST_F(Library, TheBytesAreOnTheDiskBeforeTheRenameAndTheNameAfterIt) {
    const std::string test = std::filesystem::read_symlink("/proc/self/exe").native();
    // Runs this same program again under strace, limited to one test that writes the file. Leak
    // detection is switched off because it does not work in a traced process.
    const std::string calls =
        OutputOf("ASAN_OPTIONS=detect_leaks=0 strace -f -y -o /dev/stdout -e trace=fsync,fdatasync,/^rename '" + test +
                 "' --gtest_filter=Library.BeginsWithTheInstalledPresets*");
    // As only syncs and renames are traced, the three calls must stand on adjacent lines: sync of
    // the temporary file, rename, fsync of the folder. The digits and spaces allow for the process
    // number at the start of a line, and -y supplies the paths behind the descriptors.
    EXPECT_THAT(calls, testing::ContainsRegex("sync\\([^\n]*presets.xml.tmp~[^\n]*\n[0-9 ]*rename[^\n]*\n"
                                              "[0-9 ]*fsync\\([^\n]*/" +
                                              File().parent_path().filename().native() + ">"));
}

TEST_F(Library, ALockEndsThoughTheHostHasForkedMeanwhile) {
    pid_t child = 0;
    // The child is forked in the middle of the change and sleeps with copies of all descriptors
    // open at that moment. A lock that lasted until the last copy is closed would still block the
    // next Add.
    library.Change([&](YXMLItem&) { child = InAnotherProcess(pause); });
    EXPECT_NO_THROW(Add(library, "next"));
    kill(child, SIGKILL);
    ExitCodeOf(child);
}

TEST_F(Library, AFullDiskOrAHeldLockIsAnErrorAndChangesNothing) {
    Add(library, "first");
    const std::string before = Stored();
    const pid_t writer = InAnotherProcess([&] {
        // The limit is the size of the present file, so the old contents would still fit but not
        // one preset more. The write therefore fails partway through instead of at its first byte.
        FillDiskAt(before.size());
        try {
            Add(library, "second");
        } catch (const YException&) {
            return 1;
        }
        return 0;
    });
    EXPECT_EQ(ExitCodeOf(writer), 1);

    // The test itself now holds the folder's lock, so Add has to give up with an exception, and
    // the file must still equal what it was before both failures.
    const YSystemFolderLock held(File().parent_path());
    EXPECT_THROW(Add(library, "third"), YException);
    EXPECT_EQ(Stored(), before);
}

TEST_F(Library, ADamagedFileIsListedAsFarAsItGoesAndKeptBeforeItIsOverwritten) {
    const std::string whole = R"(<p><preset name="a"/><Directory Name="d"><preset name="b"/></Directory></p>)";
    // Tries each possible cut, from the empty file, which counts as damaged too, to the one that
    // lacks just the last character.
    for (size_t length = 0; length < whole.size(); ++length) {
        const std::string cut = whole.substr(0, length);
        Store(cut);
        ASSERT_EQ(YPresetLibrary("Test").Read()->condition, YPresetLibrary::Condition::Damaged) << cut;
        EXPECT_EQ(Stored(), cut);
        const size_t readable = Listed().size();
        // "<Dir" starts at position 21, right after the first preset. From a length of 22 on, that
        // preset is complete and must be listed; for shorter cuts the bound is 0.
        EXPECT_GE(readable, size_t{length > whole.find("<Dir")}) << cut;

        const YString copy = Add(library, "new");
        // Copies of earlier rounds stay in place, so the numbers go up: length 0 gives
        // ".damaged-1", length 1 gives ".damaged-2".
        EXPECT_EQ(YToSystemPath(copy), File().native() + ".damaged-" + std::to_string(length + 1));
        EXPECT_EQ(home.Stored(YToSystemPath(copy)), cut);
        EXPECT_EQ(Listed().size(), readable + 1);
    }
    // The last Add left a whole file, so this one has nothing to keep and returns no name of a
    // copy.
    EXPECT_TRUE(Add(library, "again").IsEmpty());
}

TEST_F(Library, AnErrorOfANetworkDiskIsNoMissingFile) {
    // Each addition needs a child of its own, as the filter stays until the process ends. If the
    // failed question were taken for a missing file, "a" and "b" would be lost in the rewrite.
    const auto add_meanwhile = [&] {
        return ExitCodeOf(InAnotherProcess([&] {
            FailToFindFiles();
            Add(library, "new");
            return 0;
        }));
    };
    Store(R"(<p><preset name="a"/><preset name="b"/></p>)");
    EXPECT_EQ(add_meanwhile(), 0);
    EXPECT_THAT(Listed(), ElementsAre("a", "b", "new"));

    Store("<p><preset name='cut");
    EXPECT_EQ(add_meanwhile(), 0);
    EXPECT_EQ(home.Stored(File().native() + ".damaged-1"), "<p><preset name='cut");
}

TEST_F(Library, WhatCannotBeOpenedIsNotChanged) {
    // A folder in the file's place exists but cannot be read as a file, so it must count neither
    // as missing nor as damaged.
    std::filesystem::create_directory(File());
    EXPECT_EQ(library.Read()->condition, YPresetLibrary::Condition::Unreadable);
    EXPECT_THROW(Add(library, "new"), YException);

    // This owner's name would lead out of the data folder, and the change is refused.
    YPresetLibrary outside("../Test");
    EXPECT_THROW(Add(outside, "new"), YException);
}

TEST_F(Library, ALinkToAnAbsentDriveIsNotReplaced) {
    std::filesystem::create_directory(home.path / "drive");
    // Both links lead nowhere: in the first case the folder exists without the file, in the second
    // the folder is absent as well. Renaming a new file over the link would put a plain file in
    // its place, which is_symlink would show.
    for (const std::filesystem::path& folder : {home.path / "drive", home.path / "absent"}) {
        std::filesystem::remove(File());
        std::filesystem::create_symlink(folder / "presets.xml", File());
        EXPECT_EQ(library.Read()->condition, YPresetLibrary::Condition::Unreadable);
        EXPECT_THROW(Add(library, "new"), YException);
        EXPECT_THROW(YXMLItem("root").SaveToFile(library.GetPresetsFileName(), true), YException);
        EXPECT_TRUE(std::filesystem::is_symlink(File()));
    }
}

namespace {

// The characters of a private plane that end in these bytes.
std::string Hidden(std::string_view text) {
    // Each byte becomes one character of four UTF-8 bytes with the code 0x10FE00 plus the byte. A
    // quotation mark, 0x22, gives F4 8F B8 A2, which is U+10FE22. Code that cut characters down to
    // 8 bits would bring the mark-up back. The text has to be ASCII, as a negative char would
    // spoil the third byte.
    std::string characters;
    for (const char byte : text) {
        characters += {'\xF4', '\x8F', static_cast<char>(0xB8 | byte >> 6), static_cast<char>(0x80 | (byte & 0x3F))};
    }
    return characters;
}

}  // namespace

TEST_F(Library, ANameThatHidesMarkUpStaysAName) {
    Store(R"(<p><Directory Name="empty"/>)" + Repeated(50, R"(<preset name="mine"/>)") + "</p>");
    home.Store("foreign", R"(<p><preset name=")" + Hidden(R"("/></Directory></Testpresets>)") + R"("/></p>)");
    library.Change([&](YXMLItem& root) {
        YXMLItem imported;
        YLoadPresetDirectory(YFromSystemPath((home.path / "foreign").native()), imported, [] {});
        // The folder stands first in the file, so a name that turned into mark-up would cut off
        // what follows. The expected 52 are the 50 presets, the imported one and "next".
        YFoldersIn(root)[0]->CopyFrom(imported);
    });
    Add(library, "next");
    EXPECT_EQ(Listed().size(), 52u);
}

// What is imported takes the place of a folder's presets.
TEST_F(Library, OnlyPresetsOrAnEmptyFolderCanBeImported) {
    const std::string none = "The file holds no presets.", page = "<body><h1>Not Found</h1>";
    // An empty second string means that the file is accepted. The outermost element does not count
    // as a preset even if it is called one, and an empty one passes or fails by its name. The
    // second page leaves tags open and is still reported as holding no presets, not as incomplete.
    const std::pair<std::string, std::string> files[] = {
        {"<!DOCTYPE html><html><head><title>404</title></head>" + page + "</body></html>", none},
        {"<html><head><meta charset=utf-8></head>" + page, none},
        {"<Error>Not Found</Error>", none},
        {R"(<error code="404"/>)", none},
        {R"(<preset name="Warm" Gain="1"><Band Q="3"/></preset>)", none},
        {R"(<preset name="Warm" compressed="1">789C</preset>)", none},
        {R"(<StyleConfiguration Style="Minimalistic"/>)", none},
        {R"(<settings Gain="1"><Preset1 Gain="2"/><Band Q="3"/></settings>)", none},
        {"", "The XML does not contain any elements."},
        {"\x78\xDA\x8B<a host's project is packed", "The XML does not contain any elements."},
        {R"(<p><preset name="Warm"/>)", "The file is incomplete."},
        {"<Testpresets>", "The file is incomplete."},
        {R"(<Directory Name="Empty"/>)", ""},
        {R"(<Testpresets ExchangeIndex="1"/>)", ""},
        {R"(<p><preset name="Warm"/></p>)", ""},
        {R"(<p><Directory Name="Empty"/></p>)", ""},
    };
    for (const auto& [contents, failure] : files) {
        home.Store("foreign", contents);
        YXMLItem imported;
        EXPECT_EQ(FailureOf([&] { YLoadPresetDirectory(home.Name("foreign"), imported, [] {}); }), failure) << contents;
    }
}

TEST_F(Library, RefusesForeignPresetsThatWouldStopTheEditor) {
    Store(R"(<p><preset name="mine"/></p>)");
    YXMLItem bomb("preset");
    // 20 MiB of spaces, which pack into a short text, so that the size shows only on unpacking.
    const std::string text(20 << 20, ' ');
    YMemoryStream spaces(text);
    bomb.SetBinaryValue(spaces, true);
    // Each entry goes too far in one respect: length of a name, an attribute or a text, number of
    // elements or presets, unpacked size, or depth of folders.
    const std::string foreign[] = {
        R"(<preset name=")" + std::string(2'000, 'x') + R"("/>)",
        R"(<Directory Name=")" + std::string(2'000, 'x') + R"("/>)",
        R"(<preset name="a" info=")" + std::string(100'000, 'x') + R"("/>)",
        R"(<Directory Name="a" Other=")" + std::string(400'000, 'x') + R"("/>)",
        R"(<Directory Name="a">)" + std::string(400'000, 'x') + "</Directory>",
        R"(<preset name="a">)" + Repeated(30'000, "<Item/>") + "</preset>",
        R"(<preset name="a" compressed="1">)" + bomb.GetText().Narrow() + "</preset>",
        Repeated(30'000, R"(<preset name="a"/>)"),
        Repeated(999, R"(<Directory Name="a">)") + Repeated(999, "</Directory>"),
    };
    for (const std::string& presets : foreign) {
        const std::string before = Stored();
        home.Store("foreign", "<p>" + presets + "</p>");
        // The import runs inside Change, as the exception has to pass through it and leave the
        // stored bytes as they were.
        const auto import = [&](YXMLItem& root) {
            YXMLItem imported;
            YLoadPresetDirectory(YFromSystemPath((home.path / "foreign").native()), imported, [] {});
            root.AddSubItem("Directory")->CopyFrom(imported);
        };
        EXPECT_THROW(library.Change(import), YException) << presets.substr(0, 50);
        EXPECT_TRUE(Stored() == before);
    }
}

TEST_F(Library, TakesTenThousandHonestPresetsFromAFile) {
    std::string settings;  // as large as real ones, which hold two analyses
    // Squares modulo 16 are 0, 1, 4 or 9, so the text repeats "ABEJAJEB". It packs well, yet
    // 10,000 presets would unpack to some 200 million characters, which the limits for foreign
    // files must let through.
    for (int i = 0; i < 20'000; ++i) settings += static_cast<char>('A' + i * i % 16);
    YXMLItem packed(kYPresetElement);
    packed.SetBinaryDocument(
        *Loaded(R"(<preset name="Warm"><TargetAnalysis>)" + settings + "</TargetAnalysis></preset>"));
    const std::string preset = R"(<preset name="Warm" compressed="1">)" + packed.GetText().Narrow() + "</preset>";
    home.Store("collection", "<p>" + Repeated(10'000, preset) + "</p>");
    YXMLItem imported;
    YLoadPresetDirectory(YFromSystemPath((home.path / "collection").native()), imported, [] {});
    EXPECT_EQ(YPresetsIn(imported).size(), 10'000u);
}

TEST_F(Library, WhatLeavesTheMachineTellsNoEarlierOrOtherNames) {
    Store(R"(<p><preset name="ClientB" info="for B" CurrentPresetID="Secret" Gain="1">
             <Areas CurrentPresetID="Secret" CurrentPresetName="Secret" Row="2"/></preset>
             <preset Color="1" CurrentPresetName="Secret"/></p>)");
    // Packs the settings while the old name and info are still in place. The next two changes then
    // replace them, so a leftover in the packed text would show up after unpacking.
    library.Change([](YXMLItem&) {});
    library.Change([](YXMLItem& root) { YGetPresetByIndex(root, 0).SetAttribute("name", "Warm"); });
    library.Change([](YXMLItem& root) { YGetPresetByIndex(root, 0).SetAttribute("info", ""); });

    YXMLItem shared, settings;
    // YRemoveHistory alters what it is given, so it works on a copy of what was read.
    shared.Assign(library.Read()->root);
    YRemoveHistory(shared, [] {});
    YDecompressPreset(YGetPresetByIndex(shared, 0), settings);
    EXPECT_EQ(Brief(settings), R"(<preset Gain="1" info="" name="Warm"><Areas Row="2"/></preset>)");
    EXPECT_EQ(Brief(YGetPresetByIndex(shared, 1)), R"(<preset Color="1"/>)");
}

// The test that watches system calls runs this one by the start of its name, so it has to keep
// that name and go on writing the file.
TEST_F(Library, BeginsWithTheInstalledPresetsWhichNeverComeBack) {
    home.Store("common/Korvane/" + YToSystemPath(YGetProductName()) + "/Testpresets.xml",
               R"(<p><preset name="factory"/></p>)");
    EXPECT_THAT(Listed(), ElementsAre("factory"));
    library.Change([](YXMLItem& root) { YGetPresetByIndex(root, 0).Delete(); });
    EXPECT_THAT(Listed(), ElementsAre());
}

TEST_F(Library, TakesOverAnOlderVersionsFileOnlyWhenItIsWhole) {
    const std::string older = R"(<p><preset name="A" Old="1"/><Directory Name="d"><preset name="b"/></Directory></p>)";
    Add(library, "a");
    // Dropping two characters leaves the closing tag as "</", so the older file is not whole and
    // must be ignored.
    home.Store("user/Korvane/Testpresets.xml", older.substr(0, older.size() - 2));
    EXPECT_THAT(Listed(), ElementsAre("a"));
    home.Store("user/Korvane/Testpresets.xml", older);
    const auto list_on_a_full_disk = [] {
        FillDiskAt(0);
        return static_cast<int>(Listed().size());
    };
    // The exit code is the number of presets listed. With no room to write, the takeover fails,
    // the list still has its one preset, and the older file must survive for the next attempt.
    EXPECT_EQ(ExitCodeOf(InAnotherProcess(list_on_a_full_disk)), 1);
    // The older "A" differs from the existing "a" only in case and is not added; the preset in the
    // folder is.
    EXPECT_THAT(Listed(), ElementsAre("a", "d~b"));
    EXPECT_FALSE(std::filesystem::exists(home.path / "user/Korvane/Testpresets.xml"));
    EXPECT_EQ(YCollectPresets(library.Read()->root)[1]->GetAttribute("ExchangeIndex").Narrow(), "0");
}

TEST_F(Library, APlaceIsFoundAgainAfterOthersHaveChangedTheFile) {
    Store(R"(<p><preset Color="1"/><preset Color="2"/><preset name="a" N="1"/><preset name="a" N="2"/></p>)");
    const auto before = library.Read();
    const YPresetList list = YCollectPresets(before->root);
    // One place has no name to go by and another shares its name with the preset before it. After
    // the deletion they have moved from 1 to 0 and from 3 to 2, so neither the old index nor the
    // first equal name would find them.
    const YPresetPlace gone(*list[0]), nameless(*list[1]), second_of_a_name(*list[3]);

    YPresetLibrary("Test").Change([](YXMLItem& root) { YGetPresetByIndex(root, 0).Delete(); });
    const auto after = library.Read();
    EXPECT_THROW(gone.Require(after->root), YException);
    EXPECT_EQ(nameless.Require(after->root).GetAttribute("Color").Narrow(), "2");
    EXPECT_EQ(&second_of_a_name.Require(after->root), YCollectPresets(after->root)[2]);
}
