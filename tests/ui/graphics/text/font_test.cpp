#include "ui/graphics/text/font.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <random>

#include "base/streams/command.h"
#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"
#include "support/processor_time.h"
#include "ui/graphics/alpha_mask.h"

namespace {

namespace fs = std::filesystem;

const fs::path kFonts = "/usr/share/fonts/truetype", kDejaVu = kFonts / "dejavu";
const fs::path kLiberation = kFonts / (fs::exists(kFonts / "liberation2") ? "liberation2" : "liberation");

std::shared_ptr<std::vector<uint8_t>> Contents(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return std::make_shared<std::vector<uint8_t>>(std::istreambuf_iterator<char>(file),
                                                  std::istreambuf_iterator<char>());
}

// With a data folder of its own, for the cache.
class SystemFonts : public testing::Test {
protected:
    SystemFonts() { fs::create_directories(folder_ / "fonts/deep"); }
    ~SystemFonts() override { YFont::SetSystemFontFolders({}); }

    static void InstallOnly(const fs::path& fonts) {
        YFont::SetSystemFontFolders(std::vector{YString("/no/such/folder"), YFromSystemPath(fonts.string())});
    }
    static std::string FileOf(const YString& family, bool bold = false, bool italic = false, bool any_style = false) {
        return fs::path(YFont::FindSystemFont(family, bold, italic, any_style).path.UTF8()).filename();
    }

    const TemporaryFolder home_;
    const fs::path folder_ = home_.path;
    const EnvironmentSetting data_home_{"XDG_DATA_HOME", folder_};
};

TEST_F(SystemFonts, DejaVuAloneStandsInForTheUsualFamilies) {
    InstallOnly(kDejaVu);
    EXPECT_EQ(FileOf("Arial"), "DejaVuSans.ttf");
    EXPECT_EQ(FileOf("tahoma", true), "DejaVuSans-Bold.ttf");
    EXPECT_EQ(FileOf("Courier New"), "DejaVuSansMono.ttf");
    EXPECT_EQ(FileOf("MS Serif"), "DejaVuSerif.ttf");
    EXPECT_EQ(FailureOf([] { FileOf("Verdana"); }), "Font Verdana was not found in the system.");
}

TEST_F(SystemFonts, LiberationAloneStandsInForTheUsualFamilies) {
    InstallOnly(kLiberation);
    EXPECT_EQ(FileOf("Tahoma"), "LiberationSans-Regular.ttf");
    EXPECT_EQ(FileOf("Arial", true), "LiberationSans-Bold.ttf");
    EXPECT_EQ(FileOf("Arial Narrow", true, true), "LiberationSans-BoldItalic.ttf");
}

TEST_F(SystemFonts, AMissingStyleIsRefusedOrImitated) {
    fs::copy(kDejaVu / "DejaVuSans-Bold.ttf", folder_ / "fonts/deep/a.TTF");
    std::ofstream(folder_ / "fonts/broken.otf") << "no font";
    InstallOnly(folder_ / "fonts");
    EXPECT_EQ(FailureOf([] { FileOf("DejaVu Sans"); }),
              "Font DejaVu Sans was not found in the system with correct styles.");

    YFont upright, slanted;
    upright.SelectSystemFont("DejaVu Sans", true, false, false);
    slanted.SelectSystemFont("DejaVu Sans", true, true, true);
    for (YFont* font : {&upright, &slanted}) font->SetSize(40, 40);
    EXPECT_TRUE(slanted.bold && slanted.italic);
    EXPECT_EQ(slanted.GetGlyph(u'l').advance, upright.GetGlyph(u'l').advance);
    EXPECT_GT(slanted.GetGlyph(u'l').mask->Size().width, upright.GetGlyph(u'l').mask->Size().width + 5);
}

TEST_F(SystemFonts, TheCacheAnswersWithoutAScanUntilItsFileIsGone) {
    fs::copy(kDejaVu / "DejaVuSans.ttf", folder_ / "fonts/a.ttf");
    InstallOnly(folder_ / "fonts");
    EXPECT_EQ(FileOf("Lucinda Sans"), "a.ttf");
    InstallOnly(folder_ / "fonts/deep");
    EXPECT_EQ(FileOf("lucindasans"), "a.ttf");
    fs::remove(folder_ / "fonts/a.ttf");
    EXPECT_EQ(FailureOf([] { FileOf("Lucinda Sans"); }), "Font Lucinda Sans was not found in the system.");
}

TEST_F(SystemFonts, ACharacterThatTheFaceLacksComesFromAnInstalledFont) {
    YFont font;
    font.LoadFromMemory(Contents(kLiberation / "LiberationMono-Regular.ttf"));
    font.SetSize(20, 20);
    const auto looks = [&](char16_t code) {
        font.ClearGlyphs();
        const YAlphaMask& mask = *font.GetGlyph(code).mask;
        return std::vector<uint8_t>(mask.Coverage().begin(), mask.Coverage().end());
    };
    constexpr char16_t kAlef = 0x627, kBeh = 0x628;
    InstallOnly(folder_ / "fonts");
    const std::vector<uint8_t> box = looks(kAlef);
    EXPECT_EQ(looks(kBeh), box);

    fs::copy(kDejaVu / "DejaVuSans.ttf", folder_ / "fonts/a.ttf");
    EXPECT_EQ(looks(kBeh), box) << "searched again";
    InstallOnly(folder_ / "fonts");
    EXPECT_NE(looks(kAlef), box);
    EXPECT_NE(looks(kBeh), box);
    EXPECT_NE(looks(kAlef), looks(kBeh));
}

TEST_F(SystemFonts, WithNoFontAtAllTheLookupThrows) {
    InstallOnly(folder_ / "fonts");
    YFont font;
    EXPECT_EQ(FailureOf([&] { font.SelectSystemFont("Arial", false, false, true); }),
              "Font Arial was not found in the system.");
    EXPECT_EQ(font.MeasureText("nothing"), YSize{});
}

// The test runs itself anew, where a scan would find nothing.
TEST_F(SystemFonts, ASecondProcessHasItsFontsWithoutAScan) {
    const auto select_eight = [] {
        for (int i = 0; i < 8; ++i) {
            YFont font;
            font.SelectSystemFont(i & 4 ? YString("Arial") : YString("Tahoma"), i & 2, i & 1, false);
            font.SetSize(12, 12);
        }
    };
    if (const char* first_home = getenv("FIRST_HOME")) {
        const EnvironmentSetting same_home("XDG_DATA_HOME", first_home);
        InstallOnly(folder_ / "fonts");
        EXPECT_LT(ProcessorSeconds(select_eight), 0.02 * kSanitizerSlowdown);
        return;
    }
    InstallOnly(kLiberation);
    select_eight();
    EXPECT_THAT(OutputOf("FIRST_HOME=" + folder_.string() + " " + fs::read_symlink("/proc/self/exe").string() +
                         " --gtest_filter=SystemFonts.ASecondProcess*"),
                testing::HasSubstr("[  PASSED  ] 1 test."));
}

TEST(Font, RendersGlyphsWithTheStylesCorrections) {
    YFont font;
    font.LoadFromMemory(Contents(kLiberation / "LiberationMono-Regular.ttf"));
    font.SetSize(20, 20);
    EXPECT_EQ(font.family, YString("Liberation Mono"));
    const YFont::Glyph plain = font.GetGlyph(u'H');
    EXPECT_EQ(plain.advance, (YPoint{12, 0}));  // 0.6 em
    EXPECT_EQ(plain.offset.y + plain.mask->Size().height, font.Ascent());
    EXPECT_FALSE(font.GetGlyph(u' ').mask);
    EXPECT_NE(font.GetGlyph(0x100).mask, font.GetGlyph(0).mask);

    font.space_between_chars = 0.5f;
    font.vertical_space = 4;
    font.vertical_shift = 1;
    font.uppercase = true;
    font.SetSize(-20, -20);
    EXPECT_EQ(font.GetGlyph(u'h').advance.x, 13);
    EXPECT_EQ(font.GetGlyph(u'h').offset, (plain.offset + YPoint{0, 1}));
    EXPECT_EQ(font.MeasureText("a\nb").height, 2 * (font.FaceHeight() + 4));
    const std::u16string small = u"éñøþœčńőšųźž÷ßµ", capitals = u"ÉÑØÞŒČŃŐŠŲŹŽ÷ßµ";
    for (size_t i = 0; i < small.size(); ++i) EXPECT_EQ(font.GetGlyph(small[i]).mask, font.GetGlyph(capitals[i]).mask);

    font.space_between_chars = 0;
    font.SetSyntheticStyle(true, false);
    EXPECT_EQ(font.GetGlyph(u'H').advance.x, 15);
}

TEST(Font, SmallWordsStayApart) {
    YFont font;
    font.LoadFromMemory(Contents(kLiberation / "LiberationSans-Regular.ttf"));
    for (const auto& [size, blank] : {std::pair{8, 3}, {9, 3}, {20, 6}}) {
        font.SetSize(size, size);
        EXPECT_EQ(font.GetGlyph(u' ').advance.x, blank) << size;
    }
}

TEST(Font, RefusesWhatItCannotUse) {
    YFont font;
    EXPECT_EQ(FailureOf([&] { font.LoadFromFile({.path = "/no/such.ttf", .family = {}}); }),
              "Invalid file contents. Invalid font file format.");
    EXPECT_THAT(FailureOf([&] { font.LoadFromMemory(std::make_shared<std::vector<uint8_t>>(1000, 'x')); }),
                testing::StartsWith("Invalid file contents. "));  // the rest depends on FreeType's version
    EXPECT_EQ(font.MeasureText("no face"), YSize{});
    font.LoadFromMemory(Contents(kDejaVu / "DejaVuSans.ttf"));
    for (const double size : {1025.0, -20000.0, double{NAN}, double{INFINITY}}) {
        EXPECT_EQ(FailureOf([&] { font.SetSize(size, size); }), "Unable to accept required font size.");
    }
}

TEST(Font, AGlyphOfThousandsOfPixelsIsEmpty) {
    const auto file = Contents(kLiberation / "LiberationMono-Regular.ttf");
    const uint8_t magic[] = {0x5F, 0x0F, 0x3C, 0xF5};  // of the table "head"
    std::search(file->begin(), file->end(), std::begin(magic), std::end(magic))[6] =
        1;  // 256 units to the em, not 2048
    YFont font;
    font.LoadFromMemory(file);
    font.SetSize(800, 800);  // 4200 pixels high, 3840 wide
    EXPECT_FALSE(font.GetGlyph(u'H').mask);
    font.SetSize(10, 10);
    EXPECT_TRUE(font.GetGlyph(u'H').mask);
}

TEST(Font, ABrokenFileGivesGlyphsOrAnException) {
    const auto whole = Contents(kLiberation / "LiberationMono-Regular.ttf");
    std::mt19937 random(1);
    int loaded = 0, refused = 0;
    for (int round = 0; round < 1000; ++round) {
        auto file = std::make_shared<std::vector<uint8_t>>(*whole);
        const size_t reach = round % 2 ? 600 : file->size();  // the tables of contents and sizes come first
        for (size_t i = 0; i < reach / 100; ++i) (*file)[random() % reach] = static_cast<uint8_t>(random());
        if (round % 10 == 0) file->resize(random() % file->size());
        const auto use = [&] {
            YFont font;
            font.LoadFromMemory(file);
            font.SetSize(14, 14);
            font.MeasureText(u"Ag\u00E9\u0416");
        };
        EXPECT_LT(ProcessorSeconds([&] { ++(FailureOf(use).empty() ? loaded : refused); }), kSanitizerSlowdown);
    }
    EXPECT_GT(loaded, 100);
    EXPECT_GT(refused, 100);
}

}  // namespace
