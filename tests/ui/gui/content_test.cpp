#include "ui/gui/content.h"

#include <gtest/gtest.h>

#include "base/core/exception.h"
#include "base/streams/xml/xml_item.h"
#include "support/recording_drawer.h"

namespace {

using Calls = RecordingDrawer::Calls;

// Gaps of 4 beside and 5 below an image; borders of 2 and 1.
class Content : public testing::Test {
protected:
    Content() { drawer.metrics = {{0, 4}, {1, 5}, {2, 2}, {3, 1}}; }

    static YContent Labelled(YImageArrangement arrangement) {
        YContent content("ab cde", YStdIcon::Bell);
        content.Edit().arrangement = arrangement;
        content.Edit().text_flags = TextLeft;
        return content;
    }

    RecordingDrawer drawer;
};

TEST_F(Content, EditingACopyLeavesTheOriginal) {
    YContent original("a");
    const std::weak_ptr<const void> attachment = original.Edit().attachment = std::make_shared<int>();
    YContent copy = original;
    EXPECT_EQ(&copy.Data(), &original.Data());
    copy.SetText("b");
    EXPECT_EQ(original.GetText(), YString("a"));
    copy = {};
    EXPECT_FALSE(attachment.expired());
}

TEST_F(Content, MeasuresTextAndImage) {
    const YContent beside = Labelled(YImageArrangement::Left), above = Labelled(YImageArrangement::Above);
    EXPECT_EQ(beside.ComputeSize(drawer), (YSize{84, 18}));
    EXPECT_EQ(above.ComputeSize(drawer), (YSize{64, 33}));
    EXPECT_EQ(beside.GetWidth(drawer), 54);
    EXPECT_EQ(above.GetHeight(drawer), 33);
    EXPECT_EQ(beside.GetWidthForHeight(drawer, 22), 54);
    EXPECT_EQ(above.GetWidthForHeight(drawer, 42), 64);
    EXPECT_EQ(above.GetWidthForHeight(drawer, 43), 34);
    int used = 0;
    EXPECT_EQ(beside.GetHeightForWidth(drawer, 83, &used), 22);
    EXPECT_EQ(used, 54);
    EXPECT_EQ(above.GetHeightForWidth(drawer, 34), 43);

    EXPECT_EQ(YContent("ab cde", TextSingleLine).GetWidth(drawer), 64);
    EXPECT_EQ(YContent("").ComputeSize(drawer), (YSize{0, 12}));
    EXPECT_EQ(YContent().ComputeSize(drawer), (YSize{0, 2}));
    EXPECT_EQ(YContent::Notice("a").ComputeSize(drawer), (YSize{50, 34}));
    EXPECT_EQ(YContent::FromSTML("<b>ab</b> c<p>d").ComputeSize(drawer), (YSize{48, 22}));
}

TEST_F(Content, PaintsEachArrangement) {
    const struct {
        YImageArrangement arrangement;
        const char *words, *icon;
    } cases[] = {
        {YImageArrangement::Left, "ab@22,1 cde@52,1", "icon 2,17,17,32"},
        {YImageArrangement::Right, "ab@2,1 cde@32,1", "icon 82,17,97,32"},
        {YImageArrangement::Above, "ab@2,22 cde@32,22", "icon 42,1,57,16"},
        {YImageArrangement::Below, "ab@2,1 cde@32,1", "icon 42,33,57,48"},
    };
    for (const auto& test : cases) {
        drawer.calls.clear();
        drawer.glyphs.clear();
        Labelled(test.arrangement).Paint(drawer, {0, 0, 99, 49});
        EXPECT_EQ(drawer.Words(), test.words);
        EXPECT_EQ(drawer.calls, Calls{test.icon});
    }
}

TEST_F(Content, AlignsTheBlockAndFadesItsColour) {
    YContent content("ab");
    content.Edit().alpha = 128;
    for (const YAlignment alignment : {YAlignment::RightBottom, YAlignment::Center, YAlignment::Top}) {
        content.Edit().alignment = alignment;
        content.Paint(drawer, {0, 0, 99, 49});
    }
    EXPECT_EQ(drawer.Words(), "ab@78,39 ab@40,20 ab@40,1");
    EXPECT_EQ(drawer.glyphs.at(0).color, RecordingDrawer::StyleColor(0).WithAlpha(128));
}

TEST_F(Content, ACallbackPaintsInsideTheBordersUnderAClipThatIsRestored) {
    YContent content;
    YRect given, clip;
    content.Edit().paint_callback = [&](const YContent&, YDrawer& target, const YRect& rect) {
        given = rect;
        clip = target.GetClipRectangle();
    };
    drawer.clip = {5, 0, 200, 200};
    content.Paint(drawer, {0, 0, 99, 49});
    EXPECT_EQ(given, (YRect{2, 1, 97, 48}));
    EXPECT_EQ(clip, (YRect{5, 0, 99, 49}));
    EXPECT_EQ(drawer.clip, (YRect{5, 0, 200, 200}));
    EXPECT_EQ(content.ComputeSize(drawer), (YSize{0, 2}));
}

TEST_F(Content, ReadsItsDescription) {
    YXMLItem element;
    element.SetAttribute("text", "ab");
    element.SetAttribute("icon", "bell");
    element.SetAttribute("font", "Bold");
    element.SetAttribute("borderx", "50");  // does nothing by itself
    element.SetAttribute("spacebetweentextandbitmap", "9px");
    YContent content;
    content.LoadFromXml(element);
    EXPECT_EQ(content.ComputeSize(drawer), (YSize{53, 18}));
    element.SetAttribute("alignment", "left, top");
    EXPECT_THROW(content.LoadFromXml(element), YException);
}

}  // namespace
