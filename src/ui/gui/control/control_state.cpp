// How the user left a window, kept in a file of its own.

#include <algorithm>

#include "base/core/exception.h"
#include "base/core/module_identity.h"
#include "base/core/text/format.h"
#include "base/streams/files/data_paths.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/gui/xml_attributes.h"
#include "ui/windowing/window_system.h"

namespace {

// Whether a window lies farther outside a work area than that is long, as when its own monitor is gone.
bool IsFarOutside(int64_t start, int64_t length, int64_t area_start, int64_t area_length) {
    return start - area_start < -area_length || start + length - 1 - area_start >= 2 * area_length;
}

// One ID like "High protection" as an element's name would make the whole file unreadable.
YString NameInState(YString id) {
    for (const char16_t sign : std::u16string_view(u" /<>=&\"'")) id.ReplaceCharacter(sign, "_");
    return id;
}

}  // namespace

bool YControl::SaveState(YXMLItem& state) {
    bool written = flags.collapsable;
    const bool maximized = IsMaximized();
    const YRect rect = maximized ? WindowData().system_window->GetRestoredRect() : YRect::At(position, size_);
    if (flags.collapsable) state.SetAttributeInt("collapsed", IsShownCollapsed());
    for (const auto& button : caption_buttons_) {
        if (button->stateful && SavesValues()) state.SetAttributeInt(NameInState(button->GetID()), button->state.Get());
    }
    if (IsWindow() && flags.save_window_position) {
        state.SetAttributeInt("windowposx", rect.left);
        state.SetAttributeInt("windowposy", rect.top);
        written = true;
    }
    if (IsWindow() && flags.save_window_size) {
        const YSize zoom = GetZoomedThousand();
        state.SetAttributeInt("windowsizex", rect.Width());
        state.SetAttributeInt("windowsizey", rect.Height());
        state.SetAttributeInt("windowzoomx", zoom.width);
        state.SetAttributeInt("windowzoomy", zoom.height);
        if (maximized) {
            state.SetAttribute("maximized", "1");
        } else {
            state.RemoveAttribute("maximized");
        }
    }
    for (YControl* child : children_) {
        if (!flags.save_sub_control_state || !child->flags.enable_save_state) continue;
        const YString name = NameInState(child->id_);
        const bool is_new = !state.FindSubItem(name);  // siblings may share an identifier
        YXMLItem* its_state = state.GetOrAddSubItem(name);
        if (child->SaveState(*its_state)) {
            written = true;
        } else if (is_new) {
            its_state->Delete();
        }
    }
    return written;
}

void YControl::LoadState(YXMLItem& state) {
    const YWeak alive(this);
    if (flags.collapsable) SetCollapsed(YIntegerAttribute(state, "collapsed").value_or(0) != 0);
    if (alive && flags.save_sub_control_state && SavesValues()) LoadCaptionButtons(state);
    if (alive && IsWindow() && (flags.save_window_position || flags.save_window_size)) LoadWindowPlace(state);
    if (!alive || !flags.save_sub_control_state) return;

    const std::vector<YWeak<YControl>> children(children_.begin(), children_.end());
    for (YControl* child : children) {
        if (!child || !child->flags.enable_save_state) continue;
        YXMLItem* its_state = state.FindSubItem(NameInState(child->id_));
        if (its_state) {
            child->LoadState(*its_state);
        } else {
            child->ResetState();
        }
    }
}

void YControl::LoadCaptionButtons(const YXMLItem& state) {
    for (const auto& button : caption_buttons_) {
        const auto on = YIntegerAttribute(state, NameInState(button->GetID()));
        if (!button->stateful || !on) continue;
        button->state.Set(*on != 0);
        button->StateChanged();
    }
}

void YControl::LoadWindowPlace(const YXMLItem& state) {
    YWindowData& window = WindowData();
    if (window.position_restored_) return;  // some load their state in two steps
    const bool maximized = YIntegerAttribute(state, "maximized").value_or(0) != 0;
    if (!maximized && !YIntegerAttribute(state, "windowposx")) return;
    if (!window.minimal_sizes_computed_) ComputeMinimalSizes();

    YPoint place = position;
    YReadAttribute(state, "windowposx", place.x);
    YReadAttribute(state, "windowposy", place.y);
    YZoomedSize stored{size_, GetZoomedThousand()};
    YReadAttribute(state, "windowsizex", stored.size.width);
    YReadAttribute(state, "windowsizey", stored.size.height);
    YReadAttribute(state, "windowzoomx", stored.zoom.width);
    YReadAttribute(state, "windowzoomy", stored.zoom.height);
    stored.zoom = stored.zoom.Max({1, 1});
    const YSize size = stored.In(GetZoomedThousand()).Max(minimal_size);
    const YPointF centre{place.x + size.width / 2.0, place.y + size.height / 2.0};  // a file may hold any numbers
    const YRect area = YWindows::Get().WindowSystem().GetWorkArea(centre.Truncated());
    if (IsFarOutside(place.x, size.width, area.left, area.Width()) ||
        IsFarOutside(place.y, size.height, area.top, area.Height())) {
        return;
    }
    size_ = size.Min(area.Size());
    RefreshCollapsedSize();
    SetWindowRect(YRect::At(YRect::At(place, size_).MovedInto(area).TopLeft(), GetShownSize()));
    if (maximized) Maximize();  // from where Restore returns to
    window.position_restored_ = true;
}

void YControl::MarkStateModified() { state_modified_ = window_->state_modified_ = true; }

bool YControl::PropagateStateModified() {
    const bool modified = state_modified_ || std::ranges::any_of(children_, &YControl::PropagateStateModified);
    if (modified) MarkStateModified();
    return modified;
}

// --- the file ---

YString YControl::GetStateFilePath() const {
    YString name = id_;
    for (const char16_t separator : {u'/', u'\\'}) name.ReplaceCharacter(separator, "_");
    return YGetUserDataFile(YFormat("Window_{0}.winstate", name), YGetProductName());
}

void YControl::SaveStateFile() {
    try {
        YXMLItem state("ControlState");
        SaveState(state);
        state.SaveToFile(GetStateFilePath(), true);
    } catch (const YException&) {  // the window opens in its default place next time
    }
}

void YControl::LoadStateFile() {
    try {
        if (YXMLItem state; state.LoadFromFile(GetStateFilePath())) LoadState(state);
    } catch (const YException&) {  // no file, or a damaged one
    }
}
