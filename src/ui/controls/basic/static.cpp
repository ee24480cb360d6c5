/*
 * Sets the flags and layout ratios that turn a general content control into a plain text, a
 * wrapping text, a label or a link. A derived constructor runs after its base's and overrides what
 * that has set. Of these controls the link alone handles a message: a left press goes from
 * OnMessage to OpenLink.
 */
#include "ui/controls/basic/static.h"

#include "base/streams/files/programs.h"
#include "ui/gui/style.h"

YStatic::YStatic(YControl* parent, const YString& id, YContent content)
    : YControlContent(parent, id, std::move(content)) {
    flags.tab_stop = false;
    flags.passive = true;
    layout_ratio.width = 0;
    SetControlType(YControlType::Static);
    ApplyStyleDefaultSizes();
}

YStaticMultiLine::YStaticMultiLine(YControl* parent, const YString& id, YContent content)
    : YStatic(parent, id, std::move(content)) {
    // Replaces the zero width ratio that the base constructor has just set.
    layout_ratio = {100, 100};
    flags.upper_case_text = false;
}

// TextSingleLine is masked out of the caller's flags, as it would keep the text from wrapping.
YStaticMultiLine::YStaticMultiLine(YControl* parent, const YString& id, const YString& text, YTextFlags text_flags)
    : YStaticMultiLine(parent, id, YContent(text, text_flags & ~TextSingleLine)) {
    flags.draws_pressed = false;
}

YLabel::YLabel(YControl* parent, const YString& id, YContent content) : YStatic(parent, id, std::move(content)) {
    layout_placement = YAlignment::Left;
    layout_ratio = {0, 0};
}

YSize YLabel::GetMinimalSize() {
    return YStatic::GetMinimalSize() + YSize{GetStyle().GetMetric(YStdMetric::LabelSpace), 0};
}

YStaticLink::YStaticLink(YControl* parent, const YString& id, const YString& address)
    : YStatic(parent, id, YLineOfText(address)), address_(address) {
    flags.passive = flags.draws_pressed = false;
    GetContentObject().Edit().color = YStdColor::Red;
}

void YStaticLink::OpenLink() {
    // An @ at any position, 0 included, makes it a mail address.
    if (address_.Find("@") >= 0) {
        YFile::ExecuteMail(address_);
    } else {
        YFile::ExecuteWWW(address_);
    }
}

bool YStaticLink::OnMessage(const YSystemEvent& event) {
    if (event.kind != YSystemEvent::LeftButtonDown) return YStatic::OnMessage(event);
    OpenLink();
    return true;
}
