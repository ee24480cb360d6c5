/*
 * Checks the XML reader and writer against each other, against other programs and against damaged
 * or oversized input. Most tests build or load a tree, save it in the compact or the indented
 * layout, and compare the bytes or a short form of the reloaded tree. Two rules run through them:
 * a failed load leaves the item as it was, and the writer refuses what the reader would refuse.
 * Running the tests needs xmllint and python3 on the path.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/streams/codecs/zlib_stream.h"
#include "base/streams/command.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"
#include "base/streams/xml/xml_parser.h"

namespace {

constexpr std::string_view kDeclaration = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";

TEST(XMLDocument, WritesBothLayouts) {
    const auto root =
        Loaded("<settings b=2 Maxa=0 a=\"&lt;1&gt;\" Max_x=0><Band Gain=\"0.5\">x<g/></Band><Q/></settings>");
    // Attributes are sorted as if in lower case: a and b come before the names with a capital M,
    // and the underscore (0x5F) sorts before a (0x61), so Max_x precedes Maxa.
    EXPECT_EQ(Saved(*root, false), std::string(kDeclaration) +
                                       "<settings a=\"&lt;1&gt;\" b=\"2\" Max_x=\"0\" Maxa=\"0\">\n"
                                       "\t<Band Gain=\"0.5\">\n"
                                       "\t\tx\n"
                                       "\t\t<g/>\n"
                                       "\t</Band>\n"
                                       "\t<Q/>\n"
                                       "</settings>\n");
    // In the compact layout only the direct children of the root are followed by a line break; the
    // contents of Band stay on one line, so its text gains no white space.
    EXPECT_EQ(Saved(*root, true),
              std::string(kDeclaration) +
                  "<settings a=\"&lt;1&gt;\" b=\"2\" Max_x=\"0\" Maxa=\"0\"><Band Gain=\"0.5\">x<g/></Band>\n"
                  "<Q/>\n"
                  "</settings>\n");
}

TEST(XMLDocument, WrapsTextsAndIndentsDeepTrees) {
    std::string words = "tenletters";
    for (int i = 1; i < 14; ++i) words += " tenletters";
    YXMLItem root("r");
    root.SetText(Text(words));
    const std::string lines = Saved(root, false).substr(kDeclaration.size());
    // Six words of 10 letters and five spaces make 65 characters. The space at index 65 becomes
    // the line break, so the next line starts at 66, and the last two of the 14 words start at
    // 132.
    EXPECT_EQ(lines, "<r>\n\t" + words.substr(0, 65) + "\n\t" + words.substr(66, 65) + "\n\t" + words.substr(132) +
                         "\n</r>\n");
    EXPECT_EQ(Loaded(lines)->GetText(), root.GetText());

    YXMLItem* item = &root;
    for (int i = 0; i < 40; ++i) item = item->AddSubItem("d");
    // The innermost element lies 40 levels down but gets 32 tabs. The line break in the pattern
    // makes that an exact count, as more tabs would not match.
    EXPECT_NE(Saved(root, false).find("\n" + std::string(32, '\t') + "<d/>\n"), std::string::npos);

    // A nameless element can be built; only saving rejects it.
    item->AddSubItem("");
    EXPECT_EQ(FailureOf([&] { Saved(root); }), "XML entity cannot have empty name.");
}

// The other program's view of our documents: well-formed, and with the same contents.
TEST(XMLDocument, IsReadByOtherPrograms) {
    const std::string value = "&<>'\" \u00E9\u20AC\U0001F600 &amp;\ttab\nline";
    YXMLItem root("settings");
    root.SetAttribute("v", Text(value));
    root.SetText(Text(value));
    const TemporaryFolder folder;
    const std::string path = (folder.path / "settings").native();
    for (const bool compact : {false, true}) {
        root.SaveToFile(Text(path), compact);
        const std::string xmllint = "xmllint --xpath ";
        // xmllint adds the final line break itself. The indented layout also surrounds the text
        // with a break and a tab before it and a break after it, which become part of the
        // element's string.
        EXPECT_EQ(OutputOf(xmllint + "'string(/settings)' " + path), compact ? value + "\n" : "\n\t" + value + "\n\n");
        // XPath counts characters while size() counts bytes. The three non-ASCII characters take
        // 2, 3 and 4 bytes in UTF-8, so 1, 2 and 3 are subtracted.
        EXPECT_EQ(OutputOf(xmllint + "'string-length(/settings/@v)' " + path),
                  std::to_string(value.size() - 1 - 2 - 3) + "\n");
        YXMLItem loaded;
        EXPECT_TRUE(loaded.LoadFromFile(Text(path)));
        EXPECT_EQ(loaded.GetAttribute("v").UTF8(), value);
    }
    root.SaveToFileCompressed(Text(path));
    // The script has no single quotes, because the shell command puts it between them.
    const std::string unpack = "import sys, zlib; sys.stdout.buffer.write(zlib.decompress(sys.stdin.buffer.read()))";
    EXPECT_EQ(OutputOf("python3 -c '" + unpack + "' < " + path), Saved(root));
}

TEST(XMLDocument, ReadsWhatPeopleWrite) {
    // The reader is lenient: single quotes belong to the value, a line break inside quotes is
    // dropped, and names are compared without case, so the last of x, X and x wins. Runs of white
    // space shrink to one space, and text around a child is joined in front of it. Entities are
    // decoded once, unknown ones stay, and CDATA keeps them literal. Reading stops after the root,
    // and elements left open at the end are accepted.
    const std::pair<std::string, const char*> cases[] = {
        {"<a x=\"1\" y=2/>", R"(<a x="1" y="2"/>)"},
        {"<a x='1'/>", R"(<a x="&apos;1&apos;"/>)"},
        {"<a x = \"1\"\n y\n=\n2 />", R"(<a x="1" y="2"/>)"},
        {"<a x=\"ab\ncd\"/>", R"(<a x="abcd"/>)"},
        {"<a x=\"a  b\" X=\"c\" b=1 x=3/>", R"(<a b="1" x="3"/>)"},
        {"<a>  one\n\t two  </a>", "<a>one two</a>"},
        {"<a>x<b/>y</a>", "<a>x y<b/></a>"},
        {"<a>&lt;&#10;&AMP;&amp;lt;&other;&amp</a>", "<a>&lt;&#10;&amp;&amp;lt;&amp;other;&amp;</a>"},
        {"\xEF\xBB\xBF<!-- <x> --><!DOCTYPE a><a><![CDATA[ p  q<&lt; ]]></a>", "<a>p q&lt;&amp;lt;</a>"},
        {"<A></a>", "<A/>"},
        {"<a></a><b>&&& not read", "<a/>"},
        {"<a><b><c/>cut", "<a><b>cut<c/></b></a>"},
        {"<?xml encoding=\"windows-1250\"?>\n<a>\xB9</a>", "<a>\u0105</a>"},
        {std::string("<?xml encoding=utf-16 ?>\n<\0a\0/\0>\0", 33), "<a/>"},
    };
    for (const auto& [document, expected] : cases) {
        EXPECT_EQ(Brief(*Loaded(document)), expected) << document;
    }
}

TEST(XMLDocument, ExplainsWhatItCannotRead) {
    const std::string invalid = "Invalid file contents. ";
    // The one case with an empty message must load: a space may stand between the slash and the
    // closing bracket. A declaration with no element after it is a failure, unlike the blank
    // document tested below.
    const std::pair<std::string, std::string> cases[] = {
        {"<a b>", invalid + "Invalid character found where attribute expected."},
        {"<a b", invalid + "Invalid character found where attribute expected."},
        {"<a <b>", invalid + "Special character found where attribute expected."},
        {"<a x=\"1>", invalid + "No ending delimiter found."},
        {"<a><!-- >", invalid + "No ending delimiter found."},
        {"<a/ >x", ""},
        {"<a/x>", invalid + "Invalid element finishing sequence."},
        {"<a ?x>", invalid + "Invalid character found where attribute expected."},
        {"<a ? x>", invalid + "Invalid special element sequence."},
        {"<a></a b>", invalid + "Invalid closing element syntax."},
        {"<a></b>", invalid + "Invalid closing element name."},
        {"</a>", invalid + "Invalid closing element name."},
        {"<", invalid + "No element name found."},
        {"text", "Text outside of any element."},
        {std::string(kDeclaration), "The XML does not contain any elements."},
        {"<?xml encoding=\"klingon\"?><a/>", "No codec found for encoding klingon."},
        {"<a ?x=1/>", invalid + "An element or attribute has an invalid name."},
    };
    for (const auto& [document, message] : cases) {
        const auto item = Loaded("<before x=\"1\"/>");
        // The document is captured by name because a default capture could not take a structured
        // binding before C++20.
        EXPECT_EQ(FailureOf([&, &document = document] { Load(*item, document); }), message) << document;
        if (!message.empty()) {
            EXPECT_EQ(Brief(*item), "<before x=\"1\"/>") << document;
        }
    }
    const auto item = Loaded("<before/>");
    // White space alone is no failure, but the result is false and the item keeps its contents.
    EXPECT_FALSE(Load(*item, " \n"));
    EXPECT_EQ(Brief(*item), "<before/>");
}

TEST(XMLDocument, RefusesNestingThatWouldExhaustTheStack) {
    std::string deep;
    // The tags are never closed, so the depth equals their number. Each has three characters,
    // which makes the cut at 3 * 1000 exactly 1000 levels, the deepest nesting accepted.
    for (int i = 0; i < 100'000; ++i) deep += "<a>";
    EXPECT_EQ(FailureOf([&] { Loaded(deep); }), "Invalid file contents. Elements are nested too deeply.");
    EXPECT_EQ(FailureOf([&] { Loaded(deep.substr(0, 3 * 1000)); }), "");
}

std::string Compressed(const YXMLItem& item) {
    YMemoryStream stream;
    item.SaveToStreamCompressed(stream);
    return std::string(stream.Bytes());
}

TEST(XMLDocument, LoadsCompressedAndPlainStateFromTheMiddleOfAStream) {
    const auto item = Loaded("<settings a=\"1\"><Band/>text</settings>");
    for (const std::string& document : {Compressed(*item), Saved(*item), Saved(*item, false)}) {
        // The prefix is 7 bytes long and a complete document itself. Loading from the start
        // instead of the current position would return head.
        const std::string bytes = "<head/>" + document;
        YMemoryStream stream(bytes);
        stream.Seek(7);
        YXMLItem loaded;
        EXPECT_TRUE(loaded.LoadFromStreamCompressed(stream));
        EXPECT_EQ(Brief(loaded), Brief(*item));
    }
}

// A host may hand back anything. Whatever it is, the settings are replaced by a document or stay.
TEST(XMLDocument, SurvivesDamagedState) {
    const auto item = Loaded("<settings a=\"1\"><Band Gain=\"0.5\" Q=\"&lt;\">text</Band><!-- c --><Band/></settings>");
    for (const std::string& document : {Compressed(*item), Saved(*item, false)}) {
        // For each position the document is once cut off there and once has the byte there changed
        // by XOR with 0x55.
        for (size_t length = 0; length < document.size(); ++length) {
            for (const bool cut : {true, false}) {
                std::string damaged = cut ? document.substr(0, length) : document;
                if (!cut) damaged[length] ^= 0x55;
                YXMLItem loaded("before");
                YMemoryStream stream(damaged);
                bool replaced = false;
                FailureOf([&] { replaced = loaded.LoadFromStreamCompressed(stream); });
                // A failure leaves replaced at false. The old name must then still be there, and
                // must be gone when a load reports success, so a half-loaded item would be
                // noticed.
                EXPECT_EQ(loaded.GetName() == "before", !replaced) << length;
            }
        }
    }
}

TEST(XMLDocument, RefusesSmallFilesThatWouldFillTheMemory) {
    // Each input packs well but hits a different limit. The spaces plus the opening tag exceed 64
    // MiB. Two million elements unpack to only 8 MB, so their number is what counts. With three
    // attributes per element, the attribute limit is reached before the element limit.
    const struct {
        std::string piece;
        int count;
        std::string failure;
    } cases[] = {
        {std::string(1 << 20, ' '), 64, "Source compressed stream is too large."},
        {"<a/>", 2'000'000, "Invalid file contents. There are too many elements."},
        {"<a b=c d=e f=g/>", 1'000'000, "Invalid file contents. There are too many attributes."},
    };
    for (const auto& [piece, count, failure] : cases) {
        YMemoryStream stream;
        YZLibStream deflater(&stream, true);
        deflater.Write("<r>", 3);
        for (int i = 0; i < count; ++i) deflater.Write(piece.data(), static_cast<int32_t>(piece.size()));
        deflater.Finish();
        stream.Seek(0);
        YXMLItem item;
        EXPECT_EQ(FailureOf([&] { item.LoadFromStreamCompressed(stream); }), failure);
    }
}

// Names, order and nesting, without the texts.
std::string Structure(const YXMLItem& item) {
    std::string structure = item.GetName().UTF8();
    for (const YAttribute& attribute : item.Attributes()) structure += " " + attribute.name.UTF8();
    for (const auto& subitem : item.SubItems()) structure += "<" + Structure(*subitem);
    return structure + ">";
}

// What would be mark-up if its bytes, or parts of its characters, were taken for characters.
std::u16string HostileText(std::mt19937& random) {
    // Several units hide a mark-up character in one byte: 0x23C ends in 0x3C, the code of the
    // less-than sign, and 0x122 ends in 0x22, the quote. The surrogates often appear without their
    // partner.
    static constexpr char16_t kUnits[] = {u'"',   u'<',   u'>',   u'&',   u'/',   u'=',   u'!',   u'?',   u' ',
                                          u'\'',  u'a',   u';',   0,      1,      u'\n',  u'\r',  0x122,  0x23C,
                                          0xFF22, 0xD800, 0xD83D, 0xDBFF, 0xDE22, 0xDE3C, 0xFEFF, 0xFFFD, 0x20AC};
    std::u16string text(random() % 6, u'\0');
    for (char16_t& unit : text) {
        // One unit in four is fully random, the others come from the table.
        unit = random() % 4 == 0 ? static_cast<char16_t>(random()) : kUnits[random() % std::size(kUnits)];
    }
    return text;
}

void Grow(YXMLItem& item, std::mt19937& random, int levels) {
    const auto make_name = [&] {
        // One name in a hundred is hostile and may make saving fail; the others are n0 to n8, so
        // repeated names are common.
        return random() % 100 == 0 ? YString(HostileText(random)) : "n" + YString::FromUInt(random() % 9);
    };
    item.SetText(YString(HostileText(random)));
    for (auto count = random() % 4; count > 0; --count) item.SetAttribute(make_name(), YString(HostileText(random)));
    // The level falls by one with each call and no children are added at 0, which bounds the
    // recursion.
    for (auto count = random() % 4; count > 0 && levels > 0; --count) {
        Grow(*item.AddSubItem(make_name()), random, levels - 1);
    }
}

TEST(XMLDocument, WhatIsWrittenHasTheSameStructureWhenItIsReadAgain) {
    // The default seed gives the same trees on every run, so a failure can be repeated.
    std::mt19937 random;
    const YString encodings[] = {"utf-8", "utf-16", "", "windows-1250", "iso-8859-7"};
    for (const YString& encoding : encodings) {
        int written = 0;
        for (int i = 0; i < 2000; ++i) {
            YXMLItem item("root");
            Grow(item, random, 3);
            YMemoryStream stream;
            // Refusing to write is allowed, for instance because of a hostile name. What is
            // written must load and match.
            if (!FailureOf([&] { item.SaveToStream(stream, i % 2 == 0, encoding); }).empty()) continue;
            stream.Seek(0);
            YXMLItem loaded;
            ASSERT_EQ(FailureOf([&] { loaded.LoadFromStream(stream); }), "") << stream.Bytes();
            ASSERT_EQ(Structure(loaded), Structure(item)) << encoding.UTF8() << "\n" << stream.Bytes();
            ++written;
        }
        // Without a minimum, a writer that refused nearly everything would pass.
        EXPECT_GT(written, 500) << encoding.UTF8();
    }
}

TEST(XMLDocument, RefusesToWriteWhatItWouldNotRead) {
    const TemporaryFolder folder;
    const YString path = Text((folder.path / "settings").native());
    // This file must survive the three refused saves below, so a refusal may not first empty the
    // target.
    Loaded("<old/>")->SaveToFile(path, true);

    const auto make_deep = [](int levels) {
        auto root = std::make_unique<YXMLItem>(YString("a"));
        // The root counts as the first level: 1001 adds 1000 nested elements.
        for (YXMLItem* item = root.get(); --levels > 0;) item = item->AddSubItem("a");
        return root;
    };
    // The root counts here too, so 1'000'001 means one million children.
    const auto make_wide = [](int elements) {
        auto root = std::make_unique<YXMLItem>(YString("a"));
        while (--elements > 0) root->AddSubItem("a");
        return root;
    };
    YXMLItem long_text("a");
    long_text.SetText(Text(std::string(33 << 20, 'x')));
    EXPECT_NE(FailureOf([&] { make_deep(1001)->SaveToFile(path, true); }), "");
    EXPECT_NE(FailureOf([&] { make_wide(1'000'001)->SaveToFile(path, true); }), "");
    EXPECT_NE(FailureOf([&] { long_text.SaveToFileCompressed(path); }), "");
    YXMLItem file;
    file.LoadFromFile(path);
    EXPECT_TRUE(file.GetName() == "old");

    // Exactly at the limits both saving and loading must work, which shows that writer and reader
    // agree on them.
    for (const auto& largest : {make_deep(1000), make_wide(1'000'000)}) {
        largest->SaveToFile(path, true);
        EXPECT_TRUE(file.LoadFromFile(path));
    }
}

TEST(MarkupParser, ReportsRichText) {
    class Recorder : public YMLParser {
    public:
        bool OnElement(const YString& name, YList<YAttribute>& attributes, bool closing) override {
            report += (closing ? "[/" : "[") + name.UTF8();
            for (const auto& [key, value] : attributes) report += " " + key.UTF8() + "=" + value.UTF8();
            report += "]";
            // Returning true ends the parsing, so the y after stop is never reported.
            return name == "stop";
        }
        bool OnText(const YString& text) override {
            report += text.UTF8();
            return false;
        }
        std::string report;
    };
    // Unlike in documents, text may stand outside elements, and a run of white space at either end
    // stays as one space. An empty element is reported as opening and closing, and attributes
    // arrive sorted by name.
    const struct {
        YString text;
        const char* expected;
    } cases[] = {
        {"plain", "plain"},
        {" a\n b <b>bold</b>&lt;<br/> ", " a b [b]bold[/b]<[br][/br] "},
        {"<f size=2 color=\"r\">x<stop>y", "[f color=r size=2]x[stop]"},
    };
    for (const auto& [text, expected] : cases) {
        Recorder recorder;
        recorder.Parse(text);
        EXPECT_EQ(recorder.report, expected);
    }
}

}  // namespace
