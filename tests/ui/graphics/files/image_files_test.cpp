/*
 * Checks the PNG, JPEG and TGA loaders, PNG saving and the search for a folder's icon. A Python
 * script writes sample files together with their expected raw pixels, and the fixture pairs them
 * up and picks a loader by the file name. The samples are then loaded whole, cut short, randomly
 * damaged or edited at known header positions. Loading goes through one helper that limits the
 * processor time and returns the failure text, empty on success. TGA files with unusual headers
 * are put together by hand.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <zlib.h>

#include <cstring>

#include "base/streams/command.h"
#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"
#include "support/paths.h"
#include "support/processor_time.h"
#include "ui/graphics/files/directory_icon.h"
#include "ui/graphics/pictures.h"

namespace {

using testing::HasSubstr;
using testing::StartsWith;

using Loader = void (YBitmap::*)(YStream&);

// The failure, if there is one. No file may take more than a second.
std::string Load(YBitmap& bitmap, Loader loader, const std::string& file) {
    // A fresh stream for each load, so that reading starts at the first byte.
    YMemoryStream stream(file);
    std::string failure;
    EXPECT_LT(ProcessorSeconds([&] { failure = FailureOf([&] { (bitmap.*loader)(stream); }); }), kSanitizerSlowdown);
    return failure;
}

std::string Tga(uint8_t type, int16_t width, int16_t height, uint8_t depth, const std::string& pixels) {
    // A TGA header has 18 bytes. Those not set here stay zero, which means no colour map and no
    // identification text before the pixels.
    std::string header(18, '\0');
    header[2] = static_cast<char>(type);
    // Copies the bytes as they lie in memory, which fits the little-endian format only on a
    // little-endian machine.
    std::memcpy(&header[12], &width, 2);
    std::memcpy(&header[14], &height, 2);
    header[16] = static_cast<char>(depth);
    return header + pixels;
}

// So that a damaged PNG file gets past its checksums.
void MendChecksums(std::string& png) {
    const auto number_at = [&](size_t at) {
        uint32_t number;
        std::memcpy(&number, &png[at], 4);
        return __builtin_bswap32(number);
    };
    // Chunks follow the 8-byte signature, each with 12 bytes around its data: length, type and
    // checksum. The 13-byte header chunk at 8 thus leads to the next at 33. A damaged length that
    // points past the end stops the walk.
    for (size_t at = 8; at + 12 <= png.size() && at + 12 + number_at(at) <= png.size(); at += 12 + number_at(at)) {
        // The checksum covers the type and the data but not the length, hence the start at 4 and
        // the 4 extra bytes.
        const uint32_t sum =
            __builtin_bswap32(crc32(0, reinterpret_cast<const Bytef*>(&png[at + 4]), number_at(at) + 4));
        std::memcpy(&png[at + 8 + number_at(at)], &sum, 4);
    }
}

class ImageFiles : public testing::Test {
protected:
    struct Sample {
        std::string name, file, pixels;
        Loader loader;
    };

    void SetUp() override {
        // The script prints nothing when it succeeds, so any output counts as a failure. It runs
        // anew for each test of this fixture.
        ASSERT_EQ(OutputOf("/usr/bin/python3 " TESTS "/ui/graphics/data/make_images.py " + folder.path.string()), "");
        for (const auto& entry : std::filesystem::directory_iterator(folder.path)) {
            if (entry.path().extension() != ".bgra") continue;
            // Only the last extension is dropped: "a.png.bgra" gives "a.png", the name of the
            // picture itself.
            const std::string name = entry.path().stem();
            const Loader loader = name.ends_with("png")   ? &YBitmap::LoadPNG
                                  : name.ends_with("jpg") ? &YBitmap::LoadJPEG
                                                          : &YBitmap::LoadTGA;
            samples.push_back({name, folder.Stored(name), folder.Stored(name + ".bgra"), loader});
        }
        // Without this, a script that wrote fewer files would let the loops below pass with less
        // tested.
        ASSERT_EQ(samples.size(), 50u);
    }

    TemporaryFolder folder;
    std::vector<Sample> samples;
    YBitmap bitmap;
};

TEST_F(ImageFiles, EveryFormLoadsAsAnotherProgramReadsIt) {
    for (const Sample& sample : samples) {
        ASSERT_EQ(Load(bitmap, sample.loader, sample.file), "") << sample.name;
        EXPECT_EQ(bitmap.Size(), (YSize{13, 11})) << sample.name;
        EXPECT_TRUE(std::ranges::equal(std::as_bytes(bitmap.Pixels()), std::as_bytes(std::span(sample.pixels))))
            << sample.name;
    }
}

TEST_F(ImageFiles, CutAndDamagedOnesGiveAPictureOrAnExceptionAndNoOutput) {
    // The image libraries print warnings to stderr by default, so this catches a loader that
    // leaves their handlers in place.
    testing::internal::CaptureStderr();
    for (const Sample& sample : samples) {
        for (size_t length = 0; length < sample.file.size(); ++length) {
            // The result does not matter, as a cut file may load or fail; Load itself still checks
            // the time.
            Load(bitmap, sample.loader, sample.file.substr(0, length));
        }
        std::minstd_rand random(static_cast<uint32_t>(sample.file.size()));
        for (int run = 0; run < 100; ++run) {
            std::string file = sample.file;
            for (int i = 0; i <= run % 3; ++i) {
                // Even runs aim at the first 40 bytes, where the headers are, and odd runs at the
                // whole file.
                file[random() % (run % 2 ? file.size() : 40)] = static_cast<char>(random());
            }
            // Otherwise most damage would end at the checksum test and never reach the code behind
            // it.
            if (sample.loader == &YBitmap::LoadPNG) MendChecksums(file);
            Load(bitmap, sample.loader, file);
        }
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST_F(ImageFiles, ACutJpegLoadsButForeignAndHugeFilesAreRefused) {
    std::string jpeg = folder.Stored("RGB-progressive0.jpg"), png = folder.Stored("type6-depth8-interlaced0.png");
    // A JPEG that lacks only its end still gives a picture, whereas half a PNG is refused below.
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadJPEG, jpeg.substr(0, jpeg.size() - 50)), "");
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadJPEG, ""), "Error loading JPEG file - Empty input file");
    EXPECT_THAT(Load(bitmap, &YBitmap::LoadJPEG, folder.Stored("print.jpg")), StartsWith("Error loading JPEG file - "));
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, jpeg), "Invalid file contents. Invalid TGA header.");
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadPNG, png.substr(0, png.size() / 2)), "Error loading a PNG file.");

    // After the frame marker come two bytes of length and one of precision, then height and width.
    // Both become 0x7001, or 28673; a zero byte would end the literal early.
    jpeg.replace(jpeg.find("\xFF\xC0") + 5, 4, "\x70\x01\x70\x01");
    EXPECT_THAT(Load(bitmap, &YBitmap::LoadJPEG, jpeg), HasSubstr("Maximum supported image dimension"));
    // Width is at 16 and height at 20, high byte first, so the third byte of each turns 13x11 into
    // 28685x28683. The mended checksum leaves the size as the only thing wrong.
    png[18] = png[22] = 0x70;
    MendChecksums(png);
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadPNG, png), "Error loading a PNG file.");
    EXPECT_TRUE(bitmap.IsEmpty());
}

TEST_F(ImageFiles, ATinyJpegThatClaimsMillionsOfPixelsIsRefused) {
    for (const auto& [name, frame] :
         {std::pair{"RGB-progressive0.jpg", "\xFF\xC0"}, {"RGB-progressive1.jpg", "\xFF\xC2"}}) {
        std::string jpeg = folder.Stored(name);
        // 0x0A01 is 2561, so a small file claims about 6.5 million pixels. Its data runs out far
        // too soon for the tolerance shown to a slightly cut file.
        jpeg.replace(jpeg.find(frame) + 5, 4, "\x0A\x01\x0A\x01");
        EXPECT_THAT(Load(bitmap, &YBitmap::LoadJPEG, jpeg), HasSubstr("premature end")) << name;
    }
}

TEST_F(ImageFiles, OnlyAPalettePngUsesItsTransparencyChunk) {
    for (const char* name : {"transparent-L.png", "transparent-RGB.png"}) {
        ASSERT_EQ(Load(bitmap, &YBitmap::LoadPNG, folder.Stored(name)), "");
        // The PNG format lets grey and RGB files name one colour as transparent; here that must
        // not affect the pixel.
        EXPECT_EQ(bitmap.Pixel({0, 0}), kYBlack) << name;
    }
}

TEST_F(ImageFiles, AJpegOfEndlessScansIsGivenUp) {
    const std::string jpeg = folder.Stored("L-progressive1.jpg");
    // Leaves off the two bytes of the end marker, so the repeated scans follow straight after the
    // last real one.
    const size_t last_scan = jpeg.rfind("\xFF\xDA"), end = jpeg.size() - 2;
    std::string endless = jpeg.substr(0, end);
    for (int scan = 0; scan < 200; ++scan) endless += jpeg.substr(last_scan, end - last_scan);
    // Each added scan is valid by itself, so only a limit on their number or cost can end the
    // load.
    EXPECT_THAT(Load(bitmap, &YBitmap::LoadJPEG, endless), HasSubstr("scan"));
}

TEST(Tga, OddButSoundFilesLoadAndOthersThrow) {
    YBitmap bitmap;
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, Tga(2, 2, 1, 16, "\xFF\x7F\x1F\x80")), "");
    // Five bits become eight by a shift of 3, so 31 gives 248, and the top bit gives alpha 0 or
    // 128. The bytes FF 7F read as 0x7FFF, white with alpha 0; 1F 80 read as 0x801F, blue with
    // alpha 128.
    EXPECT_EQ(PixelsOf(bitmap), (std::vector{YColor::Grey(248, 0), YColor::FromRGB(0, 0, 248, 128)}));
    // 0xFF announces a run of 128 pixels for a picture of 3; the surplus is dropped.
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, Tga(11, 3, 1, 8, "\xFF\x09")), "") << "a run beyond the end";
    EXPECT_EQ(PixelsOf(bitmap), std::vector(3, YColor::Grey(9)));
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, Tga(2, 0, 5, 32, "")), "");
    EXPECT_TRUE(bitmap.IsEmpty());

    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, std::string(17, 'x')), "Invalid file contents. No TGA header present.");
    for (const std::string& file :
         {Tga(4, 1, 1, 8, "x"), Tga(2, 1, 1, 12, "xx"), Tga(1, 1, 1, 8, "x"), Tga(2, 30000, 30000, 32, "")}) {
        EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, file), "Invalid file contents. Invalid TGA header.");
    }
    EXPECT_EQ(Load(bitmap, &YBitmap::LoadTGA, Tga(3, 2, 1, 8, "x")), "Could not read required data from stream.");

    // Builds a 2x1 picture of 8-bit indices, where the rest holds the map entries followed by the
    // two indices.
    const auto mapped = [&](int16_t map_length, uint8_t map_depth, const std::string& rest) {
        std::string file = Tga(1, 2, 1, 8, rest);
        file[1] = 1;
        std::memcpy(&file[5], &map_length, 2);
        file[7] = static_cast<char>(map_depth);
        return Load(bitmap, &YBitmap::LoadTGA, file);
    };
    EXPECT_EQ(mapped(1, 32, {1, 2, 3, 4, 0, 1}), "");
    EXPECT_EQ(PixelsOf(bitmap), (std::vector{YColor{1, 2, 3, 4}, kYWhite})) << "an index beyond the map";
    EXPECT_EQ(mapped(1, 32, {1, 2, 3, 4, 0}), "Could not read required data from stream.");
    for (const auto& [length, depth] : {std::pair{-1, 24}, {257, 24}, {1, 16}, {1, 40}}) {
        // 2000 bytes are more than enough for 257 entries of 3 bytes, so the refusal comes from
        // the header and not from missing data.
        EXPECT_EQ(mapped(length, depth, std::string(2000, 0)), "Invalid file contents. Invalid TGA header.");
    }
}

TEST(Png, WhatWeWriteIsSoundAndComesBackTheSame) {
    const TemporaryFolder folder;
    const YBitmap original = NoiseBitmap({31, 17});
    original.SavePNGFile(folder.Name("noise.png"));
    // An independent program judges the file, since a mistake shared by our writer and reader
    // would cancel out in the comparison below. It has to be installed.
    EXPECT_THAT(OutputOf("pngcheck " + (folder.path / "noise.png").string()), HasSubstr("OK: "));
    YBitmap loaded;
    loaded.LoadPNGFile(folder.Name("noise.png"));
    EXPECT_EQ(PixelsOf(loaded), PixelsOf(original));
    EXPECT_EQ(FailureOf([&] { YBitmap().SavePNGFile(folder.Name("noise.png")); }),
              "Empty image cannot be saved to PNG.");
}

TEST(Png, AStreamsOwnFailureReachesTheCaller) {
    struct BrokenStream : YStream {
        // The exception starts in a callback below the image library and must come out with its
        // own text, not as a general loading error.
        int32_t Read(void*, int32_t) override { throw YException("Unplugged."); }
        void Write(const void*, int32_t) override { throw YException("Unplugged."); }
    } stream;
    EXPECT_EQ(FailureOf([&] { YBitmap().LoadPNG(stream); }), "Unplugged.");
    EXPECT_EQ(FailureOf([&] { YBitmap().LoadJPEG(stream); }), "Unplugged.");
    // Needs a pixel, because an empty bitmap is refused before the stream is touched.
    EXPECT_EQ(FailureOf([&] { YBitmap({1, 1}).SavePNG(stream); }), "Unplugged.");
}

TEST(DirectoryIcon, ComesFromTheNearestFolderWithASoundOne) {
    const TemporaryFolder folder;
    folder.Store("broken/.directoryicon", "no picture");
    folder.Store("broken/pipe/empty/file");
    // Opening a pipe for reading blocks until someone writes, so the search would hang here if it
    // opened whatever bears the name.
    mkfifo((folder.path / "broken/pipe/.directoryicon").c_str(), 0600);
    YBitmap icon({1, 1});
    YFile::GetDirectoryIcon(folder.Name("broken/pipe/empty"), icon);
    // Neither the pipe nor the broken file yields a picture, so the caller's bitmap stays as it
    // was.
    EXPECT_EQ(icon.Width(), 1);

    YBitmap({5, 5}).SavePNGFile(folder.Name(".directoryicon"));
    // A sound picture in the nearest folder, but too large, so the search must go on up past the
    // pipe and the broken file to the 5x5 one.
    YBitmap({1025, 1024}).SavePNGFile(folder.Name("broken/pipe/empty/.directoryicon"));
    YFile::GetDirectoryIcon(folder.Name("broken/pipe/empty"), icon);
    EXPECT_EQ(icon.Width(), 5);
}

}  // namespace
