#include "ui/gui/documentation/help_text.h"

#include <algorithm>
#include <vector>

#include "base/streams/xml/xml_item.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/control/control.h"

namespace {

constexpr YString kTagSets = "<tagset name=\"name\"><b><cred></tagset>"
                             "<tagset name=\"shortcut\"><p><cgreen></tagset>"
                             "<tagset name=\"shortcutnop\"><cgreen></tagset>"
                             "<tagset name=\"control\"><cgreen></tagset>"
                             "<tagset name=\"value\"><cgreen></tagset>"
                             "<tagset name=\"reference\"><cred><i></tagset>"
                             "<tagset name=\"symbol\"><cgreen></tagset>"
                             "<tagset name=\"example\"><i></tagset>"
                             "<tagset name=\"range\"><cgreen></tagset>";

constexpr YString kSeparator = "<justify><s/></justify>";

YString Heading(const YString& text) {
    return "<center fillalpha=20 singleline=1><l2>" + YTranslate(text) + "</l2></center>";
}

// The texts of a control's caption buttons and children, each once: the rows of a table all have the same.
void CollectHelp(YControl& control, std::vector<YString>& texts) {
    if (!control.flags.contributes_help) return;
    const auto add = [&](const YString& text) {
        if (!text.IsEmpty() && std::ranges::find(texts, text) == texts.end()) texts.push_back(text);
    };
    for (const auto& button : control.CaptionButtons()) {
        if (button->visible) add(button->GetHelp());
    }
    for (YControl* child : control.Children()) {
        if (!child->HasVisibleFlag()) continue;
        if (child->flags.documented) {
            CollectHelp(*child, texts);
        } else {
            YXMLItem doc;
            child->GenerateDoc(doc);
            add(doc.GetAttribute("info"));
        }
    }
}

YString Meaning(YControl& control, YXMLItem& doc) {
    YString meaning = doc.HasAttribute("info") ? kSeparator + doc.GetCachedAttribute() : YString();
    std::vector<YString> inside;
    CollectHelp(control, inside);
    if (inside.empty()) return meaning;
    for (const YString& text : inside) meaning += kSeparator + text;
    return meaning + "<p/><p><i><cgreen>" +
           YTranslate(
               "Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key is captured "
               "by another application, try using Ctrl+F1 or Ctrl+H.") +
           "</cgreen></i></p>";
}

YString Usage(YXMLItem& doc) {
    if (!doc.HasAttribute("control") && !doc.FindSubItem("controlitem")) return {};
    YString usage = Heading("General control usage") + "<tr><td><justify></justify>" + doc.GetAttribute("control");
    YXMLItemIterator items(doc, "controlitem");
    while (const YXMLItem* item = items.Next()) usage += "<li>" + item->GetText() + "</li>";
    return usage + "</td></tr>";
}

}  // namespace

YControlHelp::YControlHelp(YControl& subject) : control(&subject) {
    YXMLItem doc;
    control->GenerateDoc(doc);
    while (!control->IsWindow() && control->flags.use_parent_help) {
        control = control->Parent();
        control->GenerateDoc(doc);
    }

    const YString meaning = Meaning(*control, doc), usage = Usage(doc);
    if (meaning.IsEmpty() && usage.IsEmpty()) return;
    const bool both = !meaning.IsEmpty() && !usage.IsEmpty();
    markup = kTagSets + (both ? Heading("Control meaning") + meaning + "<p/>" : meaning) + usage;
}

YControl& YFindHelpSubject(YControl& pointed_at) {
    if (pointed_at.IsWindow()) return pointed_at;
    for (YControl* sibling : pointed_at.Parent()->Children()) {
        if (sibling->linked_control == &pointed_at && pointed_at.GetHelp().IsEmpty()) return *sibling;
    }
    if (pointed_at.flags.tab_stop && !pointed_at.flags.use_parent_help) return pointed_at;
    YControl* subject = &pointed_at;
    while (!subject->IsWindow() && YControlHelp(*subject).markup.IsEmpty()) subject = subject->Parent();
    return *subject;
}
