#include "base/core/list.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/core/text/name_index.h"

namespace {

std::string Letters(const YList<char>& list) { return {list.begin(), list.end()}; }

// Counts how many of its kind are alive.
struct Item {
    explicit Item(YString text = {}) : name(std::move(text)) { ++alive; }
    Item(const Item& other) : name(other.name) { ++alive; }
    virtual ~Item() { --alive; }

    YString name;
    static inline int alive = 0;
};

}  // namespace

TEST(List, RemovingNeedsAValidIndex) {
    YList<char> list{'a', 'b', 'c', 'd', 'e'};
    for (const int32_t index : {-1, 5}) EXPECT_THROW(list.RemoveAt(index), YException);
    list.RemoveAt(2);
    EXPECT_EQ(Letters(list), "abde");
    list.SetCount(9);
    EXPECT_EQ(list.Count(), 4);
    list.SetCount(-5);
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_THROW(list.RemoveFirst(), YException);
}

TEST(List, InsertingAndMovingClampTheirIndices) {
    YList<char> list{'b', 'c'};
    EXPECT_EQ(list.InsertAt(-2, 'a'), 0);
    EXPECT_EQ(list.InsertAt(100, 'd'), 3);
    EXPECT_EQ(Letters(list), "abcd");

    struct {
        int32_t from, to;
        const char* result;
    } const moves[] = {{0, 3, "bcda"}, {3, 0, "dabc"}, {7, -1, "dabc"}, {1, 2, "acbd"}, {2, 2, "abcd"}};
    for (const auto& [from, to, result] : moves) {
        YList<char> moved = list;
        moved.Move(from, to);
        EXPECT_EQ(Letters(moved), result) << from << " to " << to;
    }
    YList<char>().MoveToFront(3);
}

TEST(List, OwnedObjectsLiveAsLongAsTheirPlace) {
    {
        YList<Item, 2> list;
        for (int i = 0; i < 4; ++i) list.Append(std::make_unique<Item>());
        list.RemoveAt(0);
        EXPECT_EQ(Item::alive, 3);
        const auto detached = list.Detach(0);
        EXPECT_EQ(Item::alive, 3);
        list.KeepFirst();
        EXPECT_EQ(Item::alive, 2);

        YList<Item, 2> other;
        other.AppendCopies(list);
        other.TakeAll(list);
        EXPECT_EQ(other.Count(), 2);
        EXPECT_TRUE(list.IsEmpty());
        EXPECT_EQ(Item::alive, 3);
    }
    EXPECT_EQ(Item::alive, 0);
}

TEST(List, NamesAreSortedAndFoundWhateverTheirCase) {
    YStringList list;
    for (int i = 2999; i >= 0; --i) {
        const YString number = YString::FromInt(i, 10, 4, u'0');
        list.Append(i % 2 ? "preset " + number : "PRESET " + number);
    }
    list.Sort();
    for (int i = 0; i < 3000; ++i) {
        EXPECT_EQ(list.FindSorted("Preset " + YString::FromInt(i, 10, 4, u'0')), i);
    }
    EXPECT_EQ(list.FindSorted("preset"), -1);
    EXPECT_EQ(YStringList().FindSorted("preset"), -1);

    YStringList names{"a", "B", "c"};
    EXPECT_EQ(names.InsertSorted("b"), 1);  // in front of its equal
    EXPECT_EQ(names.InsertSorted("d"), 4);
    EXPECT_EQ(names.Join().UTF8(), "abBcd");
    EXPECT_EQ(names.FindNoCase("B"), 1);
    EXPECT_EQ(names.FindNoCase("e"), -1);
}

TEST(List, ObjectsAreSortedByTheirNames) {
    YList<Item, 2> list;
    for (const YString& name : {YString("Tilt"), YString("comb"), YString("Bell")}) {
        list.InsertSorted(std::make_unique<Item>(name), &Item::name);
    }
    EXPECT_EQ(list[0]->name, YString("Bell"));
    EXPECT_EQ(list.FindSorted("COMB", &Item::name), 1);
    list.Sort([](const auto& a, const auto& b) { return -YCompareNoCase(a->name, b->name); });
    EXPECT_EQ(list[0]->name, YString("Tilt"));
    list.Sort(YByName{&Item::name});
    EXPECT_EQ(list.FindNoCase("tilt", &Item::name), 2);
}

TEST(List, SortingNumbersSurvivesRoundingAndNaN) {
    EXPECT_EQ(YCompareReal(1e-21, -1e-21), 0);
    EXPECT_GT(YCompareReal(1e-19, 0.0), 0);
    EXPECT_LT(YCompareReal(-1e-19f, 0.0f), 0);

    YList<double> list;
    for (int i = 0; i < 5000; ++i) list.Append(i % 7 == 0 ? std::numeric_limits<double>::quiet_NaN() : std::sin(i));
    list.Sort(YCompareReal<double>);
    EXPECT_EQ(std::count_if(list.begin(), list.end(), [](double value) { return std::isnan(value); }), 715);

    YList<double> numbers;
    for (int i = 0; i < 5000; ++i) numbers.Append(std::sin(i));
    numbers.Sort(YCompareReal<double>);
    EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));
}

TEST(NameIndex, FindsNamesAsTheyAreStored) {
    static constexpr YEnumNameIndex kSlopes("LP 6", "LP 12", "LP 24");
    EXPECT_EQ(kSlopes.Parse("lp 12"), 1);
    EXPECT_EQ(kSlopes.Parse(u"\u0139P 24"), 2);  // diacritics are ignored as well
    EXPECT_EQ(kSlopes.Parse("LP 1"), 0);
    EXPECT_EQ(kSlopes.Find("LP 1"), -1);
    EXPECT_EQ(kSlopes.Find(""), 0);
    EXPECT_EQ(kSlopes.ToName(2).UTF8(), "LP 24");
}
