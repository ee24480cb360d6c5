#include "ui/gui/documentation/documentation_context.h"

#include <algorithm>

#include "base/core/exception.h"
#include "base/core/module_identity.h"
#include "base/core/text/format.h"
#include "base/streams/stream.h"
#include "base/streams/xml/xml_item.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/control/control.h"
#include "ui/gui/documentation/html.h"
#include "ui/gui/documentation/window_pose.h"
#include "ui/gui/markup/stml.h"
#include "ui/gui/windows.h"

namespace {

constexpr int32_t kDeepestHeading = 5;
constexpr int32_t kMinPictureSize = 8;

// Gives a variable another value while it lives.
template <typename T>
class Setting {
public:
    Setting(T& variable, std::type_identity_t<T> value)
        : variable_(variable), former_(std::exchange(variable, value)) {}
    ~Setting() { variable_ = former_; }

private:
    T& variable_;
    T former_;
};

bool IsContainer(const YControl& control) {
    using enum YControlType;
    const YControlType type = control.GetControlType();
    return type == Window || type == Menu || type == Panel || type == Control;
}

bool HasHelpInSubtree(const YControl& control) {
    return std::ranges::any_of(control.Children(), [](const YControl* child) {
        return !child->GetHelp().IsEmpty() || HasHelpInSubtree(*child);
    });
}

YString TitleOf(const YControl& control, const YString& info) {
    if (control.flags.main_documentation) return YEscapeMarkup(YGetProductName());
    if (YString title = YGetHelpTitle(info); !title.IsEmpty()) return title;
    return YEscapeMarkup(control.GetCaptionText().IsEmpty() ? control.GetID() : control.GetCaptionText());
}

// The picture stands before the title, or in place of its icon.
YString SmallHeading(YString title, const YString& picture) {
    if (!YReplaceIconReferences(title, picture)) title = picture + "\n" + title;
    return "\n\n<h6>" + title + "</h6>";
}

YString Paragraph(const YString& help) {
    if (help.IsEmpty()) return {};
    YString html = YSTMLToHTML(help);
    YRemoveIconReferences(html);
    return "\n<p>\n" + html + "\n</p>";
}

}  // namespace

// --- windows ---

void YDocumentationContext::DocumentAsSubWindow(YControl& window, const YString& name, int32_t level) {
    if (!window.IsWindow() || window.flags.main_documentation) {  // an editor is its host's to show and to close
        return GenerateSubWindowDocumentation(window, name, level);
    }
    window.flags.auto_save_state = window.flags.close_on_deactivate = false;
    window.Show();
    GenerateSubWindowDocumentation(window, name, level);
    window.Close();
}

void YDocumentationContext::GenerateSubWindowDocumentation(YControl& control, const YString& name, int32_t level) {
    if (name != "#" && !documented_names_.insert(name.IsEmpty() ? control.GetID() : name).second) return;

    const YWindowPose pose(control);
    YBitmap screenshot;
    control.GetScreenshot(screenshot);
    const Setting picture(pictures_.screenshot, &screenshot);

    if (level == 0 || (level < 0 && depth_ == 0)) return DocumentControl(control);
    if (!control.IsWindow()) return DocumentDeeper([&] { DocumentControl(control); });

    const Setting heading(heading_level_, heading_level_ + (control.GetControlType() != YControlType::Window));
    output_.WriteLine("<div class=\"subwindow\">");
    begins_sub_window_ = true;
    DocumentControl(control);
    output_.WriteLine("</div>");
}

void YDocumentationContext::DocumentDeeper(const std::function<void()>& work) {
    const Setting heading(heading_level_, heading_level_ + 1);
    work();
}

// --- sections ---

void YDocumentationContext::DocumentControl(YControl& control) {
    const YWeak<YControl> alive(&control);
    {
        const Setting depth(depth_, depth_ + 1);
        const Setting heading(heading_level_, heading_level_);

        YXMLItem doc;
        control.GenerateDoc(doc);
        const bool container_is_open = WriteSection(control, doc.GetAttribute("info"));
        begins_sub_window_ = false;
        NoteControlType(control, doc);
        if (control.flags.document_children) {
            WriteCaptionButtons(control);
            DocumentChildren(control);
        }
        if (container_is_open) output_.WriteString("</div>");
    }
    if (!YWindows::DocumentationMode) return;
    control.GenerateDocCallback(*this);
    YRequireAlive(alive);
}

bool YDocumentationContext::WriteSection(const YControl& control, const YString& info) {
    if (info.IsEmpty() && !(IsContainer(control) && HasHelpInSubtree(control))) return false;
    YString title = TitleOf(control, info);

    const YSize size = control.GetShownSize();
    if (!(IsContainer(control) || control.flags.documented) || std::max(size.width, size.height) < kMinPictureSize) {
        output_.WriteString(SmallHeading(title, pictures_.SaveControlImage(control)) + Paragraph(info));
        return false;
    }

    const int32_t level = std::min(heading_level_++, kDeepestHeading);
    if (YHasIconReference(title)) YReplaceIconReferences(title, pictures_.SaveControlImage(control));
    if (!begins_sub_window_) output_.WriteString(YFormat("\n\n\n<div class=\"container{0}\">", level));
    output_.WriteString(YFormat("\n<h{0}>{1}</h{2}>\n<div align=\"center\">{3}</div>\n", level, title, level,
                                pictures_.SaveControlImage(control, {}, " class=\"mainscreenshot\"")) +
                        Paragraph(info));
    return !begins_sub_window_;
}

void YDocumentationContext::WriteCaptionButtons(YControl& control) {
    if (control.GetCaptionType() == YCaptionType::None) return;
    const YWeak<YControl> alive(&control);
    for (size_t i = 0; i < control.CaptionButtons().size(); ++i) {
        YCaptionButton& button = *control.CaptionButtons()[i];
        if (!button.visible || !button.documented || button.GetHelp().IsEmpty()) continue;

        const YString title = YGetHelpTitle(button.GetHelp());
        output_.WriteString(SmallHeading(title.IsEmpty() ? YEscapeMarkup(button.GetID()) : title,
                                         pictures_.SaveCaptionButtonImage(control, button)) +
                            Paragraph(button.GetHelp()));
        if (YWindows::DocumentationMode) button.OnDocumentation.Raise({.sender = &button, .item = this});
        YRequireAlive(alive);
    }
}

void YDocumentationContext::DocumentChildren(YControl& control) {
    const YWeak<YControl> alive(&control);
    for (size_t i = 0; i < control.Children().size(); ++i) {
        YControl& child = *control.Children()[i];
        if (child.flags.independent_of_switch || !child.IsVisible()) continue;
        if (child.flags.documented_inline) {
            DocumentControl(child);
        } else if (YWindows::DocumentationMode) {
            child.GenerateDocCallback(*this);
        }
        YRequireAlive(alive);
    }
}

// --- kinds of controls ---

void YDocumentationContext::NoteControlType(const YControl& control, const YXMLItem& doc) {
    const YString name = doc.GetAttribute("controlname");
    if (control.GetOwnerWindow() || name.IsEmpty() || control_types_.contains(name)) return;

    YString text =
        YFormat("<h3>{0}</h3>\n\n<div align=\"center\">{1}</div>\n\n<div class=\"controltypeinfo\">{2}</div>\n\n<ul>",
                name, pictures_.SaveControlImage(control, "CONTROLS_"), doc.GetAttribute("control"));
    YXMLItemIterator items(doc, "controlitem");
    while (const YXMLItem* item = items.Next()) text += "<li>" + item->GetText() + "</li>\n";
    YRemoveIconReferences(text);
    control_types_.emplace(name, YSTMLToHTML(text + "</ul>"));
}

void YDocumentationContext::WriteControlTypes() {
    output_.WriteLine("\n\n\n\n<div class=\"container1\"><h2>Used controls</h2>\n");
    output_.WriteLine(YTranslate(
        "<p>Here we will discuss the general properties of all application controls. As a most important rule you "
        "should note, that you can always use any question mark button or F1 (or ctrl+F1 or ctrl+H) key with mouse "
        "cursor at a specified control to get detailed information about what it does and how to use it.</p>"));
    for (const auto& [name, html] : control_types_) output_.WriteLine(html + "\n\n");
    output_.WriteLine("</div>");
}
