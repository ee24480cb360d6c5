#include "base/streams/files/category_cache.h"

#include <gtest/gtest.h>

#include "base/streams/documents.h"
#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"

namespace {

using Match = YCategoryCache::Category::Match;

class CategoryCache : public testing::Test {
protected:
    CategoryCache() {
        cache_.folder = folder_.Name();
        cache_.categories.Append({"Lead Vocal", {"Male", "Drum & Bass", "Lo/Hi = \"<any>\""}, Match::AllOf});
        cache_.categories.Append({"Use", {"Mix", "Master"}, Match::ExactlyIfAny});
    }

    bool Save(const YString& name, uint64_t vocal, uint64_t use) {
        YXMLItem settings("settings");
        settings.SetAttribute("Gain", "0.5");
        return cache_.Save(name, {vocal, use}, 0.5, {"Ann", "www", "mail", "info"}, settings);
    }

    std::string Matching(uint64_t vocal, uint64_t use) {
        cache_.Filter({vocal, use});
        YStringList names;
        for (const auto& entry : cache_.Entries()) {
            if (entry->matches) names.Append(entry->name);
        }
        return names.Join(" ").UTF8();
    }

    TemporaryFolder folder_;
    YCategoryCache cache_;
};

}  // namespace

TEST_F(CategoryCache, PresetsKeepTheirTags) {
    for (const YString& key : {YString(), YString("secret")}) {
        cache_.key = key;
        ASSERT_TRUE(Save("Warm", 0b110, 0b01));
        EXPECT_EQ(folder_.Stored("Warm").starts_with("<?xml"), key.IsEmpty());

        YXMLItem settings;
        ASSERT_TRUE(cache_.Load("Warm", settings));
        EXPECT_EQ(settings.GetAttribute("Gain").UTF8(), "0.5");
        EXPECT_EQ(cache_.LoadState(settings), (YCategoryCache::Masks{0b110, 0b01}));
        YCategorizerItemInfo info;
        info.LoadItemInfo(settings);
        EXPECT_EQ(YCategorizerItemInfo::Compare(info, {"ANN", "www", "mail", "info"}), 0);
    }
    EXPECT_EQ(cache_.Entries().Count(), 1);

    YXMLItem empty;
    EXPECT_EQ(cache_.LoadState(empty), YCategoryCache::Masks{});
}

TEST_F(CategoryCache, PlainPresetsLoadWhenAKeyIsSet) {
    ASSERT_TRUE(Save("Plain", 1, 1));
    cache_.key = "secret";
    YXMLItem settings;
    EXPECT_TRUE(cache_.Load("Plain", settings));
    EXPECT_EQ(settings.GetAttribute("Gain").UTF8(), "0.5");
}

TEST_F(CategoryCache, TheCatalogueListsEveryPreset) {
    ASSERT_TRUE(Save("b", 1, 0));
    ASSERT_TRUE(Save("A", 2, uint64_t{1} << 63));
    YXMLItem catalogue;
    ASSERT_TRUE(catalogue.LoadFromFileCompressed(cache_.GetCacheFileName()));
    EXPECT_EQ(Brief(catalogue),
              "<Cache Version=\"\"><Item C0=\"2\" C1=\"-9223372036854775808\" Name=\"A\" Time=\"1980-01-01 00:00:00\"/>"
              "<Item C0=\"1\" C1=\"0\" Name=\"b\" Time=\"1980-01-01 00:00:00\"/></Cache>");
}

TEST_F(CategoryCache, FilteringFollowsTheMatchMode) {
    ASSERT_TRUE(Save("a", 0b011, 0b01));
    ASSERT_TRUE(Save("b", 0b001, 0b10));
    ASSERT_TRUE(Save("c", 0b000, 0b11));
    EXPECT_EQ(Matching(0, 0), "a b c");
    EXPECT_EQ(Matching(0b001, 0), "a b");
    EXPECT_EQ(Matching(0, 0b10), "b");
    cache_.categories[0].match = Match::Exactly;
    EXPECT_EQ(Matching(0b001, 0), "b");
    EXPECT_EQ(Matching(0, 0), "c");
}

TEST_F(CategoryCache, AFailedSaveIsToldAndChangesNoFile) {
    ASSERT_TRUE(Save("kept", 1, 1));
    const std::string catalogue = folder_.Stored("cache.dat");
    for (const YString& name : {YString("../out"), YString(".."), YString("/a"), YString("a/../../b"), YString("a\\b"),
                                YString("cache.dat"), YString()}) {
        EXPECT_FALSE(Save(name, 1, 1)) << name.UTF8();
    }
    EXPECT_EQ(cache_.Entries().Count(), 1);
    EXPECT_EQ(folder_.Stored("cache.dat"), catalogue);

    cache_.folder = folder_.Name("missing");
    EXPECT_FALSE(Save("new", 1, 1));
    YXMLItem settings;
    EXPECT_NE(FailureOf([&] { cache_.Load("new", settings); }), "");
}

TEST_F(CategoryCache, NamesThatDifferInCaseAreOnePreset) {
    ASSERT_TRUE(Save("Lead", 1, 0));
    ASSERT_TRUE(Save("lead", 2, 0));
    EXPECT_FALSE(std::filesystem::exists(folder_.path / "lead"));
    YXMLItem settings;
    ASSERT_TRUE(cache_.Load("LEAD", settings));
    EXPECT_EQ(cache_.LoadState(settings)[0], 2u);
}
