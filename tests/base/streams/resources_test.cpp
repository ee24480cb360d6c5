/*
 * Checks a resource table that is filled from a package: a 12-byte header, an XML index and a data
 * area that index entries address by offset and size. Package builds such bytes by hand, a memory
 * stream hands them to the table, and Contents reads one resource back. Broken packages go to a
 * table that is already filled, so each refusal is followed by a look at the old contents.
 */
#include "base/streams/resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/core/module_identity.h"
#include "base/core/path.h"
#include "base/core/system_path.h"
#include "base/streams/built_in_resources.h"
#include "base/streams/codecs/zlib_stream.h"
#include "base/streams/command.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"

namespace {

// The header is three 32-bit words in native byte order: zero, index length, data length. A
// 10-byte index with 1 data byte gives 0, 10, 1 and then 11 more bytes.
std::string Package(std::string_view index, std::string_view data) {
    const uint32_t header[] = {0, static_cast<uint32_t>(index.size()), static_cast<uint32_t>(data.size())};
    return std::string(reinterpret_cast<const char*>(header), sizeof header).append(index).append(data);
}

std::string Contents(const YResources& resources, const YString& id) {
    return std::string(resources.GetResource(id).OpenStream().Bytes());
}

TEST(Resources, FindsPlainAndCompressedOnes) {
    YMemoryStream packed;
    YZLibStream deflater(&packed, true);
    deflater.Write("unpacked", 8);
    deflater.Finish();
    const std::string size = std::to_string(packed.GetSize());
    // Two filler bytes lead the data, so offset 2 with size 3 selects abc and offset 5 starts the
    // deflated part. The element called other has no id, yet must not fail the load.
    const std::string bytes = Package("<x><resources><resourceEq id=Peak offset=2 size=3 hotx=7 /><other/>"
                                      "<resources id=z offset=5 size=" +
                                          size + " compressed=1 /></resources></x>",
                                      "..abc" + std::string(packed.Bytes()));
    YMemoryStream package(bytes);
    YResources resources;
    resources.Load(package);

    YMemoryStream saved;
    resources.Save(saved);
    saved.Seek(0);
    // After this, hits can only come from the saved copy, not from the first load.
    resources.Clear();
    EXPECT_FALSE(resources.HasResource("Peak"));
    resources.Load(saved);
    EXPECT_EQ(Contents(resources, "PEAK"), "abc");
    EXPECT_EQ(Contents(resources, "z"), "unpacked");
    // Unpacking must not use up the stored bytes, hence the second read.
    EXPECT_EQ(Contents(resources, "z"), "unpacked");
    EXPECT_EQ(resources.GetResource("Peak").Element().GetAttribute("hotx"), YString("7"));
    EXPECT_EQ(FailureOf([&] { resources.GetResource("other"); }), "Cannot find requested resource (other).");
}

TEST(Resources, RejectsBrokenPackagesAndKeepsWhatItHas) {
    const std::string short_read = "Could not read required data from stream.";
    const auto entry = [](const std::string& attributes) {
        return "<x><resources><resource id=a " + attributes + "/></resources></x>";
    };
    // Eleven bytes are one short of a header, and a cut at 20 leaves 8 bytes of index. With one
    // data byte, offset 1 plus size 1 ends at 2, past the end; the largest 64-bit offset plus 1
    // would overflow in a plain sum.
    const std::pair<std::string, std::string> cases[] = {
        {"", short_read},
        {std::string(11, '\0'), short_read},
        {Package(entry("size=1"), "x").substr(0, 20), short_read},
        {std::string("\0\0\0\0\0\0\0\0\xFF\xFF\xFF\x7F", 12), short_read},  // 2 GB of data, it says
        {Package(entry("offset=1 size=1"), "x"), short_read},
        {Package(entry("offset=-1 size=1"), "x"), short_read},
        {Package(entry("offset=9223372036854775807 size=1"), "x"), short_read},
        {Package("<x><resources><resource/></resources></x>", ""), "Could not find required attribute (id)."},
        {Package("<x></y>", ""), "Invalid file contents. Invalid closing element name."},
    };
    YResources resources;
    const std::string good = Package(entry("offset=0 size=1"), "x");
    YMemoryStream stream(good);
    resources.Load(stream);
    for (const auto& [bytes, failure] : cases) {
        YMemoryStream package(bytes);
        EXPECT_EQ(FailureOf([&] { resources.Load(package); }), failure) << testing::PrintToString(bytes);
        EXPECT_EQ(Contents(resources, "a"), "x");
    }
}

TEST(Resources, OnlyAnEmptyTableTakesThePackageBesideTheLibrary) {
    const std::string beside = YToSystemPath(YFile::ChangeExtension(YGetLibraryPath(), "yrf"));
    // A file left by an interrupted run would spoil the load that expects none.
    std::filesystem::remove(beside);
    YResources empty, loaded;
    empty.LoadBesideLibrary();  // no file is no failure
    const std::string own = Package("<x><resources><resource id=own size=1 /></resources></x>", "o");
    YMemoryStream stream(own);
    loaded.Load(stream);

    // The temporary stream closes at the end of this statement, so the file is complete before
    // either table looks for it.
    std::ofstream(beside) << Package("<x><resources><resource id=beside size=1 /></resources></x>", "b");
    empty.LoadBesideLibrary();
    loaded.LoadBesideLibrary();
    std::filesystem::remove(beside);
    EXPECT_EQ(Contents(empty, "beside"), "b");
    EXPECT_EQ(Contents(loaded, "own"), "o");
}

TEST(Resources, CarriesTheImagesOfTheFamily) {
    const YResources& resources = YBuiltInResources();
    EXPECT_EQ(Saved(resources.Index()).size(), 1708u);  // ids, order and offsets that every version has
    const YXMLItem& last = resources.GetResource("Generallogo").Element();
    EXPECT_EQ(last.GetAttribute("offset").ToInteger() + last.GetAttribute("size").ToInteger(), 40184);

    const struct {
        YString id;
        int width, height;
    } images[] = {{"eqPEAK", 26, 16}, {"eqeqpoint10", 19, 19}, {"MultiBandMute1", 11, 11}, {"Generallogo", 32, 32}};
    for (const auto& [id, width, height] : images) {
        const std::string file = Contents(resources, id);
        ASSERT_GT(file.size(), 18u);
        // Adding 0 promotes each char to int, so the pair compares with the int sizes and prints
        // as numbers.
        EXPECT_EQ(std::pair(file[12] + 0, file[14] + 0), std::pair(width, height));
    }
}

}  // namespace
