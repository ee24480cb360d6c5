// A tree of controls from its description.

#include <algorithm>

#include "ui/gui/layout/layout.h"
#include "ui/gui/windows.h"
#include "ui/gui/xml_attributes.h"

namespace {

struct FlagAttribute {
    const char* name;
    bool YControlFlags::*flag;
};

constexpr FlagAttribute kFlagAttributes[] = {
    {"tabstop", &YControlFlags::tab_stop},
    {"autodetectminimalsize", &YControlFlags::auto_detect_minimal_size},
    {"overlaycontrol", &YControlFlags::overlay},
    {"adaptsize", &YControlFlags::adapt_size},
    {"plastic", &YControlFlags::plastic},
    {"plasticadaptsize", &YControlFlags::plastic_adapt_size},
    {"collapsable", &YControlFlags::collapsable},
    {"layoutsaveratio", &YControlFlags::layout_save_ratio},
    {"useparenthelp", &YControlFlags::use_parent_help},
    {"closeonescape", &YControlFlags::close_on_escape},
    {"movetoscreencenter", &YControlFlags::move_to_screen_center},
    {"autosavestate", &YControlFlags::auto_save_state},
    {"savewindowpos", &YControlFlags::save_window_position},
    {"savewindowsize", &YControlFlags::save_window_size},
    {"enablesavestate", &YControlFlags::enable_save_state},
    {"savesubcontrolstate", &YControlFlags::save_sub_control_state},
};

const YXmlElement* FindElement(const YString& name) {
    for (const YXmlElement& element : YWindows::Get().Services().elements) {
        if (YCompareNoCase(YString::Widen(element.name), name) == 0) return &element;
    }
    return nullptr;
}

}  // namespace

void YControl::LoadFromXml(YXMLItem& element) {
    const auto has = [&](const YString& name) { return element.HasAttribute(name); };
    const auto text = [&] { return element.GetCachedAttribute(); };

    id_ = element.GetAttributeWithDefault("id", id_);
    if (const auto visible = YSwitchAttribute(element, "visible")) SetVisible(*visible);
    if (has("controltype")) SetControlType(kYControlTypeNames.ParseIdentifier(text()));
    if (const auto enabled = YSwitchAttribute(element, "enabled")) SetEnabled(*enabled);
    if (has("font")) font = kYStdFontNames.ParseIdentifier(text());
    for (const auto& [name, flag] : kFlagAttributes) YReadAttribute(element, YString::Widen(name), flags.*flag);

    YReadAttribute(element, "posx", position.x);
    YReadAttribute(element, "posy", position.y);
    YReadAttribute(element, "sizex", size_.width);
    YReadAttribute(element, "sizey", size_.height);
    YReadAttribute(element, "minclientsizex", minimal_client_size.width);
    YReadAttribute(element, "minclientsizey", minimal_client_size.height);
    if (const auto collapsed = YSwitchAttribute(element, "collapsed")) SetCollapsed(*collapsed);
    YReadAttribute(element, "layoutratiox", layout_ratio.width);
    YReadAttribute(element, "layoutratioy", layout_ratio.height);
    YReadAttribute(element, "layoutborderx", layout_border.width);
    YReadAttribute(element, "layoutbordery", layout_border.height);
    if (parent_ && YIntegerAttribute(element, "clientlayout").value_or(0)) parent_->SetClientControl(this);
    if (has("layoutplacement")) layout_placement = YParseAlignment(text());

    if (has("caption")) SetCaption(text(), YCaptionType::Normal);
    if (has("captiontype")) SetCaptionType(kYCaptionTypeNames.ParseIdentifier(text()));
    if (YIntegerAttribute(element, "showhelp").value_or(0)) SetCaptionButtonFlags(caption_button_flags_ | kYHelpButton);
    if (has("help")) SetHelp(text());

    LoadChildrenFromXml(element, false);
}

void YControl::LoadChildrenFromXml(YXMLItem& element, bool add_to_layout) {
    for (const auto& item : element.SubItems()) {
        const YXmlElement* known = FindElement(item->GetName());
        if (!known) continue;  // the control's own business: a value, a list's item
        if (known->make_layout) {
            known->make_layout(*this).LoadFromXml(*item);
            LoadChildrenFromXml(*item, true);
            continue;
        }
        YControl& child = known->make_control(*this);
        child.LoadFromXml(*item);
        if (!add_to_layout || client_control_ == &child || !LastLayout()) continue;
        LastLayout()->Add(child);
        LastLayout()->LoadControlAttributes(child, *item);
    }
}
