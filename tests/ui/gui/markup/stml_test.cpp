#include "ui/gui/markup/stml.h"

#include <gtest/gtest.h>

#include <random>

#include "base/core/exception.h"
#include "support/recording_drawer.h"
#include "ui/gui/names.h"

namespace {

using Calls = RecordingDrawer::Calls;

template <typename Expected>
struct Case {
    YString text;
    Expected expected;
};

struct Document : YSTML {
    explicit Document(const YString& text) { Parse(text); }
};

struct Painted : RecordingDrawer {
    explicit Painted(const YString& text, YSize size = {100, 100}) {
        Document(text).PaintContent(*this, YRect::Of(size));
    }
};

YString Repeated(const YString& text, int count) {
    YString all;
    while (count-- > 0) all += text;
    return all;
}

TEST(Markup, LaysOutParagraphs) {
    const Case<const char*> cases[] = {
        {"<b>ab</b>c<p> d", "abc@0,0 d@0,10"},
        {"<p><p>a", "a@0,10"},
        {"<p/>a", "a@0,10"},
        {"<p>a</p> <p>b", "a@0,0 b@0,20"},
        {"<center>ab</center><p>c<right>d", "ab@40,0 c@45,10 d@90,20"},
        {"a<l1>B</l1>c", "a@0,8 B@10,0 c@30,8"},
        {"<B><i>a</b>b</b></b>c d", "abc@0,0 d@42,0"},
        {"a<header1>H</header1>b", "a@0,0 H@0,20 b@0,50"},
        {"a&#10;b&lt;", "a@0,0 b<@0,10"},
        {"<left>abcd efgh ijklmnopqrstu", "abcd@0,0 efgh@50,0 ijklmnopqr@0,10 stu@0,20"},
        {"a b c d eeeeee", "a@0,0 b@28,0 c@57,0 d@86,0 eeeeee@0,10"},
        {"<center singleline=1>abcdef ghijk", "abcdef@-10,0 ghijk@60,0"},
        {"<p singleline=0 singleline=1>aaaaaaaaaa b", "aaaaaaaaaa@0,0 b@0,10"},
        {"a<img icon=bell/> b<p>c", "a@0,0 b@36,0 c@0,16"},
        {"a<img number=7>b<unknown>c</unknown>", "abc@0,0"},
        {"a<rectangle height=5>b<hline>c", "ab@0,0 c@0,28"},
        {"<tagset name=x><p><b></tagset>a<x>bb</x>c", "a@0,0 bb@0,10 c@0,20"},
        {"<tagset name=b><p></tagset>a<b>b", "ab@0,0"},
        {"<tagset name=x><x><x><x></tagset><x>a</x>", "a@0,0"},
    };
    for (const auto& [text, words] : cases) EXPECT_EQ(Painted(text).Words(), words) << text.UTF8();
}

TEST(Markup, LaysOutTables) {
    const Case<const char*> cases[] = {
        {"<tr>x<td>a<td>b</td>y<td>c</tr>d", "a@2,2 b@35,2 c@68,2 d@0,14"},
        {"<tr><td width=30%>a<td>b", "a@2,2 b@32,2"},
        {"<tr><td width=16>a<td>b", "a@2,2 b@22,2"},
        {"<tr><td autosize=1>ab<td>c", "ab@2,2 c@30,2"},
        {"<tr cellspaces=10 padding=4 border=1><td padding=0>a<td padding=0>b", "a@5,5 b@55,5"},
        {"<tr height=100%><td valign=center>a<td valign=bottom>b", "a@2,45 b@52,88"},
        {"<tr height=30><td>a</tr>b", "a@2,2 b@0,30"},
        {"<tr><td><tr><td>a<td>b</tr>c</tr>", "a@4,4 b@52,4 c@2,16"},
        {"<td>a</td>b</tr>c", "abc@0,0"},
        {"<li>a</li>b", "a@26,2 b@0,20"},
    };
    for (const auto& [text, words] : cases) EXPECT_EQ(Painted(text).Words(), words) << text.UTF8();
    EXPECT_EQ(Painted(Repeated("<tr><td>", 50) + "a" + Repeated("</td></tr>", 50) + "b").Words(), "a@16,16 b@0,42");
}

TEST(Markup, PaintsObjectsAndBackgrounds) {
    const Case<Calls> cases[] = {
        {"<hline>", {"fill 6,6,93,6"}},
        {"<hline width=50% align=right size=3 hspace=0 vspace=1>", {"fill 50,1,99,3"}},
        {"<rectangle width=12 height=12 align=center bordercolor=000000>", {"outline 44,0,55,11", "fill 45,1,54,10"}},
        {"<indicator width=100% height=10 min=-1 value=5>",
         {"down 49,1,99,4", "down 49,5,99,8", "outline 1,1,98,8", "fill 48,2,50,7"}},
        {"<indicator width=100% height=10 min=1>", {"outline 1,1,98,8"}},
        {"<l1>a<img icon=bell bitmap=yes>", {"icon 20,2,35,17"}},
        {"<img bitmap=yes>", {"stretch 0,0,31,31 of 0,0,31,31"}},
        {"<ci>a b</ci>c", {"fill 0,0,9,9", "fill 10,0,19,9", "fill 20,0,29,9"}},
        {"<tr><td border=2 fill=FF0000>a",
         {"outline 0,0,99,17", "outline 1,1,98,16", "down 2,2,97,8", "down 2,9,97,15"}},
        {"<tr><td border=2 invert=1>a", {"down 0,0,99,8", "down 0,9,99,17"}},
    };
    for (const auto& [text, calls] : cases) EXPECT_EQ(Painted(text).calls, calls) << text.UTF8();
    EXPECT_EQ(Painted("<p fillalpha=80 fill=FF0000>").colors.at(0), RecordingDrawer::StyleColor(0).WithAlpha(128));
}

TEST(Markup, ColoursItsText) {
    const YColor text = RecordingDrawer::StyleColor(0), contrast{0, 255, 255, 255};
    const Case<YColor> cases[] = {
        {"<cred><cgreen></cred>a", RecordingDrawer::StyleColor(2)},
        {"<alpha value=1 value=80>a", text.WithAlpha(80)},
        {"<ci>a", contrast},
        {"<p invert=1>a", contrast},
        {"<p invert=1><ci>a", text},
        {"<tr><td invert=1><p invert=1>a", text},
        {"<tr><td invert=1><p fill=FFFFFF>a", text},
    };
    for (const auto& [markup, color] : cases) EXPECT_EQ(Painted(markup).glyphs.at(0).color, color) << markup.UTF8();
}

TEST(Markup, Measures) {
    const struct {
        YString text;
        YSize minimal;
        int unwrapped, height_at_60;
    } cases[] = {
        {"", {0, 0}, 0, 0},
        {"ab <img icon=bell>cde<p>f", {46, 20}, 76, 36},
        {"<p singleline=1>abcd efg", {80, 10}, 80, 10},
        {"<tr><td width=16><td>ab cd", {44, 14}, 74, 24},
        {"<tr><td width=25%>a<td>b", {56, 14}, 56, 14},
        {"<tr><td width=100%>a<td>bbbbbb", {14, 14}, 14, 14},
        {"<tr height=labelspace><td>ab cd", {24, 7}, 24, 7},
    };
    RecordingDrawer drawer;
    drawer.metrics[static_cast<int>(YStdMetric::LabelSpace)] = 7;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text.UTF8());
        const Document document(test.text);
        EXPECT_EQ((YSize{document.GetMinimalWidth(drawer), document.GetMinimalHeight(drawer)}), test.minimal);
        EXPECT_EQ(document.GetWidthForHeight(drawer, test.minimal.height), test.unwrapped);
        EXPECT_EQ(document.GetHeightForWidth(drawer, 60), test.height_at_60);
    }
    EXPECT_EQ(Document("one two three four").GetWidthForHeight(drawer, 20), 100);
    drawer.zoom = 2;
    EXPECT_EQ(Document("<tr><td width=16>").GetMinimalWidth(drawer), 36);
}

TEST(Markup, FindsItsOwnBitmapsByNumberAndId) {
    const YBitmap small({3, 3}), large({40, 40});
    Document document("<img number=100><img id=ab>");
    for (uint32_t key = 0; key <= 100; ++key) document.SetBitmap(key, &small);
    document.SetBitmap(100, &large);
    document.SetBitmap('a' + 256 * 'b', &large);
    RecordingDrawer drawer;
    EXPECT_EQ(document.GetMinimalWidth(drawer), 43);
}

TEST(Markup, EscapedNamesAreShownAsTheyAre) {
    const YString name = "<b> \"Tom\" &amp; Jerry's\n<";
    EXPECT_THROW(Document{name}, YException);
    EXPECT_EQ(Document(YEscapeMarkup(name)).PlainText(), name);
}

TEST(Markup, MutatedTextsNeitherCrashNorHang) {
    const std::vector<std::string> pieces = {"<tr>",
                                             "<td>",
                                             "</tr>",
                                             "</td>",
                                             "<li>",
                                             "</li>",
                                             "<p>",
                                             "</p>",
                                             "<l4>",
                                             "</b>",
                                             "<ci>",
                                             "<header1>",
                                             "word ",
                                             "&#10;",
                                             "<x>",
                                             "</x>",
                                             "<tagset name=x><x><li></tagset>",
                                             "<img icon=bell height=9>",
                                             "<td autosize=1 padding=9>",
                                             "<td width=9% border=9>",
                                             "<tr height=9% cellspaces=9 padding=9>",
                                             "<hline size=9 hspace=9 vspace=9 width=9%>",
                                             "<indicator min=9 max=9 value=9 middle=9 height=9 width=9%>",
                                             "<rectangle width=9 height=9%>"};
    const std::vector<std::string> numbers = {
        "0", "1", "-1", "100", "32767", "-32768", "2147483647", "1e308", "99999999999999999999"};
    std::mt19937 random(1);
    RecordingDrawer drawer;
    int parsed = 0;
    for (int round = 0; round < 100000; ++round) {
        std::string text;
        for (size_t count = random() % 10; count > 0; --count) {
            for (const char character : pieces[random() % (pieces.size())]) {
                text += character == '9' ? numbers[random() % numbers.size()] : std::string{character};
            }
        }
        if (!text.empty() && round % 4 == 0) text[random() % text.size()] = static_cast<char>(random());
        YSTML document;
        try {
            document.Parse(YString::Widen(text));
            ++parsed;
        } catch (const YException&) {
        }
        document.GetMinimalHeight(drawer);
        ASSERT_GE(document.GetWidthForHeight(drawer, 50), 0) << text;
        document.GetHeightForWidth(drawer, INT32_MAX);
        document.PaintContent(drawer, {0, 0, 99, 99});
        drawer.calls.clear();
        drawer.colors.clear();
        drawer.glyphs.clear();
    }
    EXPECT_GT(parsed, 75000);
}

}  // namespace
