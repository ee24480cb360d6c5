/*
 * Checks an XML item tree from the outside, mostly by comparing printed forms and failure messages
 * with expected strings. Trees are loaded from text, changed through lookups, copies, merges and
 * deletions, and printed again. Some lookups leave their find in a cache on the item, so the order
 * of a lookup and the changes after it matters. The last tests build on the same items to store
 * named values as attributes.
 */
#include "base/streams/xml/xml_item.h"

#include <gtest/gtest.h>

#include <map>

#include "base/streams/documents.h"
#include "base/streams/failure.h"
#include "base/streams/xml/storable.h"

namespace {

// Names match without regard to case, and setting an existing one replaces the value but keeps the
// first spelling: Gain=1, then GAIN=2, gives Gain="2". Output is sorted by name, not by order of
// setting.
TEST(XMLItem, KeepsOneAttributeForAllSpellingsOfItsName) {
    YXMLItem item("i");
    item.SetAttribute("Gain", "1");
    item.SetAttribute("GAIN", "2");
    item.SetAttribute("c", "c");
    item.SetAttribute(u"\u00C4b", "b");  // sorts and is found as "ab"
    item.SetAttribute("_", "_");
    EXPECT_EQ(Brief(item), "<i _=\"_\" \u00C4b=\"b\" c=\"c\" Gain=\"2\"/>");
    EXPECT_EQ(item.GetAttribute("AB"), YString("b"));
    item.RemoveAttribute("gain");
    // Removing an attribute that is already gone must do nothing.
    item.RemoveAttribute("gain");
    EXPECT_EQ(item.GetAttributeWithDefault("Gain", "none"), YString("none"));
    EXPECT_EQ(FailureOf([&] { item.GetRequiredAttribute("Gain"); }), "Could not find required attribute (Gain).");
}

TEST(XMLItem, CachesTheAttributeFoundLast) {
    YXMLItem item("i");
    item.SetAttribute("m", "middle");
    ASSERT_TRUE(item.HasAttribute("M"));
    // The new attributes sort before and behind the cached m, so the cache has to follow m when
    // its position shifts.
    item.SetAttribute("a", "before");
    item.SetAttribute("z", "behind");
    EXPECT_EQ(item.GetCachedAttribute(), YString("middle"));
    item.RemoveAttribute("a");
    EXPECT_EQ(item.GetCachedAttribute(), YString("middle"));
    item.RemoveAttribute("m");
    const std::string failure =
        "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.";
    EXPECT_EQ(FailureOf([&] { item.GetCachedAttribute(); }), failure);
    EXPECT_TRUE(item.HasAttribute("z"));
    // A failed lookup has to clear the cache that the lookup of z has just filled.
    EXPECT_FALSE(item.HasAttribute("y"));
    EXPECT_EQ(FailureOf([&] { item.GetCachedAttribute(); }), failure);
}

// Doubles keep at most twelve significant digits, so 0.1 + 0.2 is written as 0.3. Floats get six
// fixed decimals, which turns 1e-7f into 0.000000.
TEST(XMLItem, WritesNumbersForOtherVersionsToRead) {
    YXMLItem item("i");
    const std::pair<double, const char*> doubles[] = {{0.5, "0.5"},       {440, "440"},    {1.0 / 3, "0.333333333333"},
                                                      {0.1 + 0.2, "0.3"}, {1e-7, "1e-07"}, {-1e12, "-1e+12"}};
    for (const auto& [value, text] : doubles) {
        item.SetAttributeDouble("n", value);
        EXPECT_EQ(item.GetAttribute("n").UTF8(), text);
    }
    item.SetAttributeFloat("n", 1e-7f);
    EXPECT_EQ(item.GetAttribute("n").UTF8(), "0.000000");
    item.SetAttributeInt64("n", INT64_MIN);
    EXPECT_EQ(item.GetAttribute("n").UTF8(), "-9223372036854775808");
    item.SetAttributeUInt64("n", UINT64_MAX);
    EXPECT_EQ(item.GetAttribute("n").UTF8(), "18446744073709551615");
}

// The names of the subitems, by the list and by the links of both directions.
std::string Order(const YXMLItem& item) {
    std::string names, forward, backward;
    for (const auto& subitem : item.SubItems()) names += subitem->GetName().UTF8();
    // Without subitems there is no first or last one to start the link walks from.
    if (item.SubItems().IsEmpty()) return names;
    for (const YXMLItem* i = item.SubItems()[0]; i; i = i->Next()) forward += i->GetName().UTF8();
    for (const YXMLItem* i = item.SubItems()[item.SubItems().Count() - 1]; i; i = i->Previous()) {
        // Putting each name in front turns the backward walk into list order, so both walks
        // compare with the same string.
        backward = i->GetName().UTF8() + backward;
    }
    EXPECT_EQ(forward, names);
    EXPECT_EQ(backward, names);
    return names;
}

TEST(XMLItem, LinksItsSubitems) {
    const auto root = Loaded("<r><a/><b/><c/><b x='1'/></r>");
    EXPECT_EQ(Order(*root), "abcb");
    EXPECT_EQ(root->GetOrAddSubItem("B"), root->SubItems()[1]);
    EXPECT_EQ(root->GetOrAddSubItem("d")->Depth(), 1);
    // Takes the first b, so abcbd becomes acbd; moving index 3 to 0 then gives dacb.
    root->FindSubItem("b")->Delete();
    EXPECT_EQ(Order(*root), "acbd");
    root->MoveSubItem(3, 0);
    EXPECT_EQ(Order(*root), "dacb");
    // Caches a, which stands at index 1 of dacb, so removing that index has to empty the cache as
    // well.
    ASSERT_TRUE(root->HasSubItem("a"));
    root->RemoveSubItemAt(1);
    EXPECT_EQ(FailureOf([&] { root->GetCachedSubItem(); }),
              "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    EXPECT_EQ(FailureOf([&] { root->GetRequiredSubItem("a"); }), "Could not find required subitem (a).");
    EXPECT_EQ(FailureOf([&] { root->RemoveSubItemAt(3); }), "Index out of range.");
    EXPECT_EQ(Order(*root), "dcb");
    EXPECT_EQ(root->FindSubItemWithAttribute("b", "X", "'1'"), root->SubItems()[2]);
    // A root has no parent to be taken out of: the object stays usable and is left empty.
    root->Delete();
    EXPECT_TRUE(root->IsEmpty());
}

TEST(XMLItem, CopiesDeeply) {
    const auto source = Loaded("<s x=\"1\">t<a><b><c k=\"v\"/></b></a></s>");
    YXMLItem root("root");
    YXMLItem* copy = root.AddSubItem("old");
    copy->AddSubItem("gone");
    copy->Assign(*source);
    EXPECT_EQ(Brief(*copy), Brief(*source));
    EXPECT_EQ(copy->Parent(), &root);
    YXMLItem* b = copy->FindSubItem("a")->FindSubItem("b");
    // Depth counts from the new root: copy 1, a 2, b 3. In the source b stood at 2, so copying
    // must set depths anew.
    EXPECT_EQ(b->Depth(), 3);
    b->FindSubItem("c")->SetText("changed");
    EXPECT_EQ(Brief(*source), "<s x=\"1\">t<a><b><c k=\"v\"/></b></a></s>");

    // b lies below copy, so its content has to be secured before the old subitems of copy go.
    copy->Assign(*b);  // a part of itself
    EXPECT_EQ(Brief(root), "<root><b><c k=\"v\">changed</c></b></root>");
    // CopyFrom appends rather than replaces, so one c becomes two. It has to stop at the subitems
    // that were there at the start.
    copy->CopyFrom(*copy);
    EXPECT_EQ(Brief(root), "<root><b><c k=\"v\">changed</c><c k=\"v\">changed</c></b></root>");
}

TEST(XMLItem, MergesAttributesAndAppendsSubitems) {
    const auto item = Loaded("<i a=\"1\" b=\"1\"><s/></i>");
    // The argument dies with this statement, so the merged subitems must not depend on it.
    // Subitems are not matched by name, which is why s appears twice.
    item->MergeAttributes(*Loaded("<o B=\"2\" c=\"2\"><s/><t u=\"3\"/></o>"));
    EXPECT_EQ(Brief(*item), "<i a=\"1\" b=\"2\" c=\"2\"><s/><s/><t u=\"3\"/></i>");
    EXPECT_EQ(Order(*item), "sst");
}

TEST(XMLItemIterator, VisitsOneName) {
    const auto root = Loaded("<r><Band i=\"0\"/><Gain/><Bass/><band i=\"3\"/></r>");
    const auto visited = [&](const YString& name, YXMLItem* (YXMLItemIterator::*next)()) {
        std::string names;
        YXMLItemIterator items(*root, name);
        while (const YXMLItem* item = (items.*next)()) names += item->GetName().UTF8() + " ";
        return names;
    };
    EXPECT_EQ(visited("BAND", &YXMLItemIterator::Next), "Band band ");
    EXPECT_EQ(visited("ba", &YXMLItemIterator::NextWithPrefix), "Band Bass band ");
    EXPECT_EQ(visited("", &YXMLItemIterator::NextWithPrefix), "Band Gain Bass band ");

    // The iterator has no current item before the first Next. Deleting the current one inside the
    // loop must not disturb the following Next, or the second band would survive.
    YXMLItemIterator bands(*root, "Band");
    EXPECT_EQ(FailureOf([&] { bands.GetCurrent(); }), "XML item iterator has not been initialized.");
    while (bands.Next()) bands.DeleteCurrent();
    EXPECT_EQ(Order(*root), "GainBass");
}

std::string Walk(const std::string& document, std::string_view deleted) {
    const auto root = Loaded(document);
    YXMLTreeIterator items(*root);
    std::string names;
    while (const YXMLItem* item = items.Next()) {
        const std::string name = item->GetName().UTF8();
        names += name;
        // Only subitems count here: an item with attributes but no subitems is deleted too.
        if (deleted.find(name) != deleted.npos && item->SubItems().IsEmpty()) items.DeleteCurrent();
    }
    return names;
}

// In the last case A and B still have subitems when first met, so they stay. Deleting C empties B,
// which is met again and deleted, then the same happens to A, and D follows: ABCBAD.
TEST(XMLTreeIterator, WalksOnAfterADeletion) {
    EXPECT_EQ(Walk("<r><A><a/></A><B/></r>", ""), "AaB");
    EXPECT_EQ(Walk("<r><A x=\"1\"/><B/></r>", "A"), "AB");
    EXPECT_EQ(Walk("<r><A/><B/><C/></r>", "AB"), "ABC");
    // what becomes empty is met again, and can go as well
    EXPECT_EQ(Walk("<r><A><B><C/></B></A><D/></r>", "ABC"), "ABCBAD");
}

// The four outcomes for the x pair add up to 1: dropped 1/16, joined 1/16, replaced 1/8, kept 1/8,
// and attributes merged 5/8, where the other's value wins one time in three.
TEST(XMLItem, BreedsSettingsFromTwoParents) {
    std::map<std::string, int> children;
    constexpr int kRounds = 4000;
    for (int i = 0; i < kRounds; ++i) {
        const auto mine = Loaded("<s k=\"1\"><a/><x v=\"1\"/><x v=\"2\"/></s>");
        const auto other = Loaded("<s k=\"2\"><x v=\"3\"/><c n=\"1\"><deep/></c></s>");
        mine->MergeRandomly(*other);
        ASSERT_EQ(Brief(*other), "<s k=\"2\"><c n=\"1\"><deep/></c></s>");  // x has found its partner
        // An item taken over from the other parent arrives without its subitems.
        ASSERT_EQ(Brief(*mine).find("deep"), std::string::npos);
        // Called for its checks of the sibling links; the returned names are not needed.
        Order(*mine);
        std::string bands;
        for (YXMLItemIterator x(*mine, "x"); const YXMLItem* item = x.Next();) bands += item->GetAttribute("v").UTF8();
        ++children["x" + bands];
        ++children["k" + mine->GetAttribute("k").UTF8()];
        if (mine->FindSubItem("c")) ++children["c"];
    }
    const auto share = [&](const char* outcome) { return children[outcome] / double(kRounds); };
    // Over 4000 independent rounds a share near 1/2 has a standard deviation of about 0.008, so a
    // tolerance of 0.05 leaves more than six of them.
    EXPECT_NEAR(share("k2"), 1.0 / 3, 0.05);
    EXPECT_NEAR(share("c"), 1.0 / 2, 0.05);
    EXPECT_NEAR(share("x2"), 1.0 / 16, 0.03);                // dropped
    EXPECT_NEAR(share("x123"), 1.0 / 16, 0.03);              // joined by the other's
    EXPECT_NEAR(share("x32"), 1.0 / 8 + 5.0 / 8 / 3, 0.05);  // replaced, or its value taken over
    EXPECT_NEAR(share("x12"), 1.0 / 8 + 5.0 / 8 * 2 / 3, 0.05);
}

class Value : public YStorable {
public:
    using YStorable::YStorable;
    YString GetText() const override { return text; }
    void SetText(const YString& value) override { text = value; }
    bool SetDefault() override {
        text = "default";
        return true;
    }
    YString text = "unset";
};

TEST(Storable, StoresItselfUnderItsName) {
    const auto item = Loaded("<i GAIN=\"1\" empty=\"\"/>");
    Value gain("Gain"), empty("empty"), missing("missing");
    gain.text = "0.5";
    gain.Store(*item);
    EXPECT_EQ(Brief(*item), "<i empty=\"\" GAIN=\"0.5\"/>");

    // gain has to come last, because the cache checked below holds the attribute found by the
    // latest load. A missing attribute leads to SetDefault, while an empty one is loaded as empty
    // text.
    for (Value* value : {&missing, &empty, &gain}) value->Load(*item);
    EXPECT_EQ(missing.text, YString("default"));
    EXPECT_EQ(empty.text, YString(""));
    EXPECT_EQ(gain.text, YString("0.5"));
    EXPECT_EQ(item->GetCachedAttribute(), YString("0.5"));
}

// Counted tracks living instances. Leaving the block destroys the one handed over as unique_ptr,
// while the one attached by plain pointer survives, so the count goes from 2 to 1.
TEST(Storable, OwnsWhatIsAttachedOnlyWhenItSaysSo) {
    struct Counted : YObject {
        explicit Counted(int& count) : count(count) { ++count; }
        ~Counted() override { --count; }
        int& count;
    };
    int count = 0;
    Counted referred(count);
    {
        Value owner, user;
        owner.Attach(YAttachedObject(std::make_unique<Counted>(count)));
        user.Attach(YAttachedObject(&referred));
        EXPECT_EQ(count, 2);
    }
    EXPECT_EQ(count, 1);
}

}  // namespace
