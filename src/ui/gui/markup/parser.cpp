/*
 * Builds a tree of items while the XML parser reports elements and texts one by one. Elements
 * inside a tag set are recorded; the others go to Handle, which tries styles, blocks and objects
 * and then replays recorded sets, whose elements come back to Handle. Members keep what is open:
 * stacks of styles and rows, the container that takes new items and the paragraph that takes text.
 * A change of container ends the paragraph, since that belongs to the container before.
 */
#include "ui/gui/markup/parser.h"

#include "base/streams/xml/xml_parser.h"
#include "ui/gui/markup/attributes.h"
#include "ui/gui/markup/paragraph.h"
#include "ui/gui/markup/table.h"

namespace {

// A tag set may name itself, and each level of cells that size themselves doubles the work of measuring.
constexpr int kMaxReplayDepth = 16;
// Counted over one whole parse, not for each tag: a set that names itself twice would double at
// every level, which the depth alone doesn't stop soon enough.
constexpr int kMaxReplayedElements = 10000;
// A row beyond this is counted but not built, and its contents go on into the cell around it.
constexpr size_t kMaxRowDepth = 8;

template <typename Value>
struct Tag {
    YString name;
    Value value;
};

// clang-format off
constexpr Tag<YStdFont> kFontTags[] = {
    {"normal", YStdFont::Normal}, {"b", YStdFont::Bold},    {"i", YStdFont::Italic},  {"s", YStdFont::Small},
    {"l1", YStdFont::Large1},     {"l2", YStdFont::Large2}, {"l3", YStdFont::Large3}, {"l4", YStdFont::Large4},
};
constexpr Tag<YStdColor> kColorTags[] = {
    {"cd", YStdColor::Text}, {"cred", YStdColor::Red}, {"cgreen", YStdColor::Green}, {"cblue", YStdColor::Blue},
};
constexpr Tag<YTextFlags> kAlignmentTags[] = {
    {"left", TextLeft}, {"center", TextCenter}, {"right", TextRight}, {"justify", TextJustify},
};
constexpr Tag<YStdFont> kHeaderTags[] = {{"header1", YStdFont::Large1}, {"header2", YStdFont::Large2}};
// clang-format on

bool IsSameName(const YString& left, const YString& right) {
    return left.Length() == right.Length() && YCompareNoCase(left, right) == 0;
}

template <typename Value, size_t N>
const Value* Find(const Tag<Value> (&tags)[N], const YString& name) {
    for (const Tag<Value>& tag : tags) {
        if (IsSameName(tag.name, name)) return &tag.value;
    }
    return nullptr;
}

template <typename Value>
std::optional<Value> Top(const std::vector<Value>& stack) {
    return stack.empty() ? std::nullopt : std::optional(stack.back());
}

YStdIcon BulletOfSize(int64_t size) {
    if (size == 1) return YStdIcon::Bullet1;
    return size == 2 ? YStdIcon::Bullet2 : YStdIcon::Bullet3;
}

template <typename Item>
std::unique_ptr<Item> Make(const YSTMLAttributes& attributes) {
    auto item = std::make_unique<Item>();
    attributes.ApplyTo(*item);
    return item;
}

class Parser final : public YMLParser {
public:
    Parser(YSTMLContainer& document, bool single_line) : document_(document), single_line_(single_line) {}

    bool OnElement(const YString& name, YList<YAttribute>& attributes, bool closing) override {
        // Comes before the test of recording_, or the closing tag would be recorded and the set
        // would never end.
        if (IsSameName(name, "tagset")) {
            recording_ = !closing;
            const YString* set_name = YSTMLAttributes(attributes).Find("name");
            if (recording_) tag_sets_.push_back({set_name ? *set_name : YString(), {}});
        } else if (recording_) {
            tag_sets_.back().elements.push_back({name, attributes, closing});
        } else {
            Handle(name, YSTMLAttributes(attributes), closing, 0);
        }
        return false;
    }

    bool OnText(const YString& text) override {
        if (YSTMLParagraph* paragraph = Paragraph()) paragraph->AppendText(text);
        return false;
    }

private:
    struct Element {
        YString name;
        YList<YAttribute> attributes;
        bool closing;
    };
    struct TagSet {
        YString name;
        std::vector<Element> elements;
    };

    void Handle(const YString& name, const YSTMLAttributes& attributes, bool closing, int depth) {
        if (HandleStyle(name, attributes, closing)) return;
        if (HandleBlock(name, attributes, closing)) return;
        if (!closing && HandleObject(name, attributes)) return;
        Replay(name, closing, depth);
    }

    // Text styles

    bool HandleStyle(const YString& name, const YSTMLAttributes& attributes, bool closing) {
        if (const YStdFont* font = Find(kFontTags, name)) {
            PushOrPop(fonts_, *font, closing);
        } else if (const YStdColor* color = Find(kColorTags, name)) {
            PushOrPop(colors_, *color, closing);
        } else if (IsSameName(name, "alpha")) {
            const YString* value = attributes.FindLatest("value");
            // The cast keeps the low eight bits, so 300 gives 44. Without a value the text is
            // opaque. A closing tag ignores the number and only pops.
            PushOrPop(alphas_, static_cast<uint8_t>(value ? value->ToInteger() : 255), closing);
        } else if (IsSameName(name, "ci")) {
            // A count, so that an inner tag doesn't end the outer one: two openings and one
            // closing leave 1, which is still inverted.
            inverse_count_ += closing ? -1 : 1;
            Restyle();
        } else {
            return false;
        }
        return true;
    }

    // A closing tag takes what is on top, whichever tag put it there.
    template <typename Value>
    void PushOrPop(std::vector<Value>& stack, Value value, bool closing) {
        if (!closing) {
            stack.push_back(value);
        } else if (!stack.empty()) {
            stack.pop_back();
        }
        Restyle();
    }

    // Computed anew from what is open, so closing a tag brings back the style around it. Font and
    // colour stay empty outside all tags, while alpha falls back to 255.
    YSTMLTextStyle Style() const { return {Top(fonts_), Top(colors_), Top(alphas_).value_or(255), inverse_count_ > 0}; }

    // Begins a paragraph if a container is open but no paragraph is, so even a lone style tag adds
    // one.
    void Restyle() {
        if (YSTMLParagraph* paragraph = Paragraph()) paragraph->SetStyle(Style());
    }

    // Paragraphs and tables

    bool HandleBlock(const YString& name, const YSTMLAttributes& attributes, bool closing) {
        if (const YTextFlags* alignment = Find(kAlignmentTags, name); alignment || IsSameName(name, "p")) {
            // Set before NewParagraph, which reads it. A closing tag doesn't take it back, so it
            // holds for later paragraphs until another alignment opens.
            if (alignment && !closing) alignment_ = *alignment;
            if (closing) {
                EndParagraph();
            } else {
                NewParagraph(attributes);
            }
        } else if (const YStdFont* font = Find(kHeaderTags, name)) {
            // Both skips happen under the outer font, here before the header's is pushed and below
            // after it is popped, so the blank line doesn't get the header's font. With no
            // paragraph open there is nothing to stand off from.
            if (!closing && paragraph_) SkipLine(attributes);
            PushOrPop(fonts_, *font, closing);
            if (closing) SkipLine(attributes);
        } else if (IsSameName(name, "tr")) {
            if (closing) {
                CloseRow();
            } else {
                OpenTableRow(attributes);
            }
        } else if (IsSameName(name, "li")) {
            if (closing) {
                CloseRow();
            } else {
                OpenListItem(attributes);
            }
        } else if (IsSameName(name, "td")) {
            // In an ignored row the cells are ignored too; otherwise they would be added to the
            // deepest row that was built.
            const bool in_row = !rows_.empty() && ignored_rows_ == 0;
            if (in_row && closing) Enter(nullptr);
            if (in_row && !closing) OpenCell(attributes);
        } else {
            return false;
        }
        return true;
    }

    // The paragraph that takes text now, begun if need be; null in a row outside its cells.
    YSTMLParagraph* Paragraph() {
        if (!paragraph_ && container_) {
            paragraph_ = &container_->Add(std::make_unique<YSTMLParagraph>(Style()));
            paragraph_->alignment = alignment_;
            paragraph_->single_line = single_line_;
        }
        return paragraph_;
    }

    void EndParagraph() { paragraph_ = nullptr; }

    void NewParagraph(const YSTMLAttributes& attributes) {
        EndParagraph();
        if (YSTMLParagraph* paragraph = Paragraph()) attributes.ApplyTo(*paragraph);
    }

    // The first paragraph stays empty and makes the blank line; the second takes the text that
    // follows.
    void SkipLine(const YSTMLAttributes& attributes) {
        NewParagraph(attributes);
        NewParagraph(attributes);
    }

    // Ending the paragraph is needed, since text would otherwise still go into the container just
    // left.
    void Enter(YSTMLContainer* container) {
        container_ = container;
        EndParagraph();
    }

    YSTMLTableRow* OpenRow() {
        if (!container_) return nullptr;
        if (rows_.size() == kMaxRowDepth) {
            // Lets CloseRow match the closing tags of such rows, which would otherwise close rows
            // that were built.
            ++ignored_rows_;
            return nullptr;
        }
        rows_.push_back(&container_->Add(std::make_unique<YSTMLTableRow>()));
        Enter(nullptr);
        return rows_.back();
    }

    void CloseRow() {
        if (ignored_rows_ > 0) {
            --ignored_rows_;
        } else if (!rows_.empty()) {
            rows_.pop_back();
            // A row inside another can open only in that one's last cell, so LastCell() isn't null
            // here and is the place to go on.
            Enter(rows_.empty() ? &document_ : rows_.back()->LastCell());
        }
    }

    void OpenTableRow(const YSTMLAttributes& attributes) {
        if (YSTMLTableRow* row = OpenRow()) attributes.ApplyTo(*row);
    }

    void OpenCell(const YSTMLAttributes& attributes) {
        YSTMLTableCell& cell = rows_.back()->AddCell();
        attributes.ApplyTo(cell);
        Enter(&cell);
    }

    // A list item is a row of two cells, one as wide as its bullet and one for the text, which has
    // no width of its own and so takes the rest. CloseRow ends it like a table row.
    void OpenListItem(const YSTMLAttributes& attributes) {
        YSTMLTableRow* row = OpenRow();
        if (!row) return;
        const YString* given = attributes.Find("size");
        const int64_t size = given ? given->ToInteger() : 2;
        YSTMLTableCell& bullet = row->AddCell();
        bullet.autosize = true;
        bullet.valign = YVerticalObjectLayout::Center;
        bullet.Add(std::make_unique<YSTMLImage>()).source = BulletOfSize(size);
        Enter(&row->AddCell());
    }

    // Objects

    bool HandleObject(const YString& name, const YSTMLAttributes& attributes) {
        if (IsSameName(name, "img")) {
            if (YSTMLParagraph* paragraph = Paragraph()) paragraph->AppendObject(Make<YSTMLImage>(attributes));
        } else if (IsSameName(name, "hline")) {
            if (container_) container_->Add(Make<YSTMLLine>(attributes));
            // Text after the line needs a new paragraph, or it would join the one above the line.
            EndParagraph();
        } else if (IsSameName(name, "rectangle")) {
            if (container_) container_->Add(Make<YSTMLRectangle>(attributes));
        } else if (IsSameName(name, "indicator")) {
            if (container_) container_->Add(Make<YSTMLIndicator>(attributes));
        } else {
            return false;
        }
        return true;
    }

    // Tag sets. Closing one closes what it opened, the last first.

    void Replay(const YString& name, bool closing, int depth) {
        if (depth == kMaxReplayDepth) return;
        // All sets of the name are replayed, in the order of their definition. Handle doesn't add
        // sets, so the references stay valid throughout the recursion.
        for (const TagSet& set : tag_sets_) {
            if (!IsSameName(set.name, name)) continue;
            const size_t count = set.elements.size();
            for (size_t i = 0; i < count && replayed_ < kMaxReplayedElements; ++i) {
                // For a set of b and cred, opening pushes the bold and then the red; closing runs
                // cred first and then b.
                const Element& element = set.elements[closing ? count - 1 - i : i];
                ++replayed_;
                if (closing && element.closing) continue;
                Handle(element.name, YSTMLAttributes(element.attributes), closing || element.closing, depth + 1);
            }
        }
    }

    // Declared before container_, whose initializer takes its address; members are initialized in
    // the order of declaration.
    YSTMLContainer& document_;
    const bool single_line_;

    std::vector<YStdFont> fonts_;
    std::vector<YStdColor> colors_;
    std::vector<uint8_t> alphas_;
    int inverse_count_ = 0;
    YTextFlags alignment_ = TextJustify;

    YSTMLContainer* container_ = &document_;  // null in a row outside its cells, where everything is dropped
    YSTMLParagraph* paragraph_ = nullptr;
    std::vector<YSTMLTableRow*> rows_;  // those that are open, the innermost last
    int ignored_rows_ = 0;              // how many more are open inside the deepest row allowed

    std::vector<TagSet> tag_sets_;
    bool recording_ = false;  // elements go into the last tag set
    int replayed_ = 0;
};

}  // namespace

// Each call has a Parser of its own, so open tags, tag sets and the count of replayed elements
// don't carry over to the next one.
void YParseSTML(const YString& text, bool single_line, YSTMLContainer& document) {
    Parser(document, single_line).Parse(text);
}
