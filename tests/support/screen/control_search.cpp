#include "support/screen/control_search.h"

#include "ui/gui/caption_button.h"

namespace {

// The style numbers the buttons that it makes for a caption. They are also known by their descriptions' IDs.
YString DescribedID(const YControl& control) {
    const YControl* strip = control.Parent();
    if (!strip || strip->GetID() != "CaptionPanel") return control.GetID();
    const auto described = strip->Parent()->CaptionButtons();
    for (size_t i = 0; i < described.size(); ++i) {
        if (control.GetID() == "Button" + YString::FromUInt(i)) return described[i]->GetID();
    }
    return control.GetID();
}

// IDs may hold the separator themselves, so the path is matched from its end.
bool Matches(const YControl& control, std::u16string_view path, bool own) {
    const std::u16string described = DescribedID(control).UTF16();
    const std::u16string id = path.ends_with(described) ? described : control.GetID().UTF16();
    if (path == id) return true;
    if (!control.Parent()) return false;
    if (path.ends_with(u"_" + id) && Matches(*control.Parent(), path.substr(0, path.size() - id.size() - 1), false)) {
        return true;
    }
    return !own && Matches(*control.Parent(), path, false);
}

}  // namespace

YControl* SearchControl(YControl& control, std::u16string_view path) {
    if (!control.IsVisible()) return nullptr;
    if (Matches(control, path, true)) return &control;
    for (YControl* child : control.Children()) {
        if (YControl* found = SearchControl(*child, path)) return found;
    }
    return nullptr;
}
