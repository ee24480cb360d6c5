/*
 * Turns help mark-up into HTML by plain text replacement, with no parser: the mark-up tags are
 * listed in two tables, and a tag matches only in its exact form without attributes. The icon
 * functions share RemoveIcon, which cuts one tag and answers its place, so that a caller can put
 * text there and go on searching from it.
 */
#include "ui/gui/documentation/html.h"

namespace {

constexpr YString kIconTag = "<img icon";

// Each becomes a span of that class.
constexpr YString kSpanTags[] = {"name",      "shortcut", "shortcutnop", "control", "value", "range",
                                 "reference", "symbol",   "example",     "cred",    "cblue", "cgreen"};

constexpr struct {
    YString tag, heading;
} kHeadingTags[] = {{"l1", "h3"}, {"l2", "h2"}, {"l3", "h2"}, {"header1", "h3"}, {"header2", "h2"}};

// Removes the first icon at or after `from`, and answers where it stood; -1: there was none.
int32_t RemoveIcon(YString& text, int32_t from) {
    const int32_t start = text.FindNoCase(kIconTag, from);
    if (start < 0) return -1;
    const int32_t end = text.FindNoCase(">", start);
    // An icon tag that is never closed takes the rest of the text with it.
    text.Delete(start, (end < 0 ? text.Length() : end + 1) - start);
    return start;
}

// Only an ASCII capital or a digit counts, after blanks and control characters; the end of the
// text doesn't.
bool BeginsSentence(const YString& text, int32_t at) {
    while (at < text.Length() && text[at] <= u' ') ++at;
    return at < text.Length() && ((text[at] >= u'A' && text[at] <= u'Z') || (text[at] >= u'0' && text[at] <= u'9'));
}

}  // namespace

YString YSTMLToHTML(YString text) {
    for (const YString& tag : kSpanTags) {
        text.Replace("<" + tag + ">", "<span class=\"" + tag + "\">");
        text.Replace("</" + tag + ">", "</span>");
    }
    text.Replace("<p>", "<br />");
    // A line break has no closing tag, so the end of a paragraph simply goes.
    text.Replace("</p>", {});
    for (const auto& [tag, heading] : kHeadingTags) {
        text.Replace("<" + tag + ">", "<" + heading + ">");
        text.Replace("</" + tag + ">", "</" + heading + ">");
    }
    return text;
}

bool YHasIconReference(const YString& text) { return text.FindNoCase(kIconTag) >= 0; }

void YRemoveIconReferences(YString& text) {
    for (int32_t at = RemoveIcon(text, 0); at >= 0; at = RemoveIcon(text, at)) {
        // "<img icon=x> opens it" is left as " opens it", whose first letter is small, and becomes
        // "This opens it"; " Opens it" stays without the word.
        if (!BeginsSentence(text, at)) text.Insert(at, "This");
    }
}

bool YReplaceIconReferences(YString& text, const YString& replacement) {
    bool replaced = false;
    // The search goes on behind the inserted text. A replacement that is itself an icon tag would
    // otherwise be found again, without end.
    for (int32_t at = RemoveIcon(text, 0); at >= 0; at = RemoveIcon(text, at + replacement.Length())) {
        text.Insert(at, replacement);
        replaced = true;
    }
    return replaced;
}

YString YGetHelpTitle(const YString& help) {
    const YString opening = "<name>";
    const int32_t tag = help.FindNoCase(opening);
    if (tag < 0) return {};
    const int32_t start = tag + opening.Length(), end = help.FindNoCase("</name>", start);
    // For "<name>Gain</name>" the start is 6 and the end 10, which gives "Gain". Without a closing
    // tag the title is empty.
    return end < 0 ? YString() : help.Mid(start, end - start);
}
