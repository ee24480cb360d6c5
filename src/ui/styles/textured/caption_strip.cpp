/*
 * Puts buttons into the caption of a window or panel and paints the caption's text into the space
 * that they leave. The strip is kept as the owner's style data and lays a panel over the caption
 * area. Update places that panel and builds its layouts anew, but reuses buttons that exist: first
 * the standard ones from a table, then those that the owner describes. PaintText takes its room
 * from the outcome of these layouts, so it depends on an earlier Update. Clicks go back to the
 * owner or to the button's description.
 */
#include "ui/styles/textured/caption_strip.h"

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/window_data.h"
#include "ui/styles/textured/textured_style.h"

namespace {

constexpr int kGap = 8;  // between text and buttons, and between groups of buttons

bool WindowWants(const YControl& control, YCaptionButtonFlags button) {
    return control.IsWindow() && (control.GetCaptionButtonFlags() & button);
}

bool CanMaximize(const YControl& control) {
    // The test for a window stands first, so that WindowData() is asked for only when the control
    // is one.
    return WindowWants(control, kYMaximizeButton) && !control.IsShownCollapsed() &&
           !control.WindowData().background_bitmap && control.flags.resizable_horizontally &&
           control.flags.resizable_vertically;
}

void ToggleCollapsed(YControl& control) { control.SetCollapsed(!control.IsShownCollapsed()); }

// From right to left.
constexpr struct StandardButton {
    YString id;
    YStdIcon icon;
    YString usage;
    bool (*is_wanted)(const YControl&);
    void (*click)(YControl&);
    // A row without an entry of its own answers a right click like a left one. This field must
    // stay below click, since fields are initialised in the order of their declaration.
    void (*right_click)(YControl&) = click;
} kStandardButtons[] = {
    {"Close", YStdIcon::Close, "closes the window.",
     [](const YControl& owner) { return WindowWants(owner, kYCloseButton); },
     [](YControl& owner) { owner.RequestClose(); }},
    {"Maximize", YStdIcon::FullScreen, "makes the window as large as the screen, or as it was before.", CanMaximize,
     [](YControl& owner) { owner.ToggleMaximized(); }},
    {"Minimize", YStdIcon::Minimize, "puts the window away, into the task bar.",
     [](const YControl& owner) { return WindowWants(owner, kYMinimizeButton) && owner.CanMinimize(); },
     [](YControl& owner) { owner.Minimize(); }},
    {"Collapse", YStdIcon::Collapse, "folds the panel down to its caption to save space, or unfolds it.",
     [](const YControl& owner) { return owner.flags.collapsable && !owner.flags.collapse_when_off; }, ToggleCollapsed},
    {"Help", YStdIcon::Help,
     "explains the window or panel and all that is in it. For a single control, point at it and press F1.",
     [](const YControl& owner) {
         return (owner.GetCaptionButtonFlags() & kYHelpButton) && !owner.flags.use_parent_help;
     },
     [](YControl& owner) { owner.OnHelpButtonClick(); }, [](YControl& owner) { owner.OnHelpButtonRightClick(); }},
};

// Both the measuring in GetMinimalSize and PaintText get the caption here, so the width asked for
// is that of the font that is drawn.
YContent CaptionOf(const YControl& owner, const YCaptionSkin& skin) {
    YContent caption = owner.GetCaption();
    YContentData& data = caption.Edit();
    data.font = skin.font;
    if (!owner.HasCaptionContent()) data.own_border_x = data.own_border_y = true;  // a plain text has none
    return caption;
}

class CaptionPanel final : public YPanel {
public:
    CaptionPanel(YControl* owner, const YTexturedStyle& style) : YPanel(owner, "CaptionPanel"), style_(style) {
        SetControlType(YControlType::Empty);
        flags.tab_stop = flags.auto_size = flags.enable_save_state = flags.documented = false;
        flags.use_parent_help = flags.overlay = flags.independent_of_switch = true;
        OnDoubleClick.AddHandler(*this, [owner] {
            // Folding goes first: an owner that can collapse is never maximised by a double click,
            // even if it is a window with that button.
            if (owner->flags.collapsable) return ToggleCollapsed(*owner);
            if (WindowWants(*owner, kYMaximizeButton)) owner->ToggleMaximized();
        });
    }

    YSize GetMinimalSize() override {
        const YCaptionSkin* skin = style_.FindCaptionSkin(*Parent());
        if (!skin) return {};
        YMeasuringDrawer drawer(*Parent());
        // Insets of 6 on both sides and a text of 100 make 6 + 6 + 8 + 100 = 120. Buttons aren't
        // counted, and the height is left open.
        return {skin->content_left + skin->content_right + kGap + CaptionOf(*Parent(), *skin).ComputeSize(drawer).width,
                0};
    }

private:
    const YTexturedStyle& style_;
};

// The style data of a caption button, which takes its real button with it. It is also that button's variable, and
// stands for the caption button's state.
struct ButtonControl final : YObject {
    ButtonControl(YCaptionButton& its_description, YButton& made) : description(its_description), button(&made) {}
    // The button is a child of the panel and may have gone with it. The weak pointer then yields
    // null, which delete ignores.
    ~ButtonControl() override { delete button.Get(); }

    explicit operator bool() const { return description.state.Get(); }
    void operator=(bool on) { description.state.Set(on); }

    YCaptionButton& description;
    YWeak<YButton> button;
};

YButton* FindButton(const YCaptionButton& description) {
    // The cast is unchecked, so a description's style data must be a ButtonControl whenever it is
    // set. UpdateButton puts it there and the strip's destructor takes it away.
    return description.style_data ? static_cast<ButtonControl&>(*description.style_data).button.Get() : nullptr;
}

YButton& MakeButton(YControl& panel, const YString& id, const YContent& content) {
    YButton& button = panel.Add<YButton>(id, content);
    button.SetControlType(YControlType::CaptionButton);
    button.ApplyStyleDefaultSizes();
    button.layout_ratio = {0, 100};  // as high as the strip
    button.flags.tab_stop = button.flags.contributes_help = false;
    return button;
}

}  // namespace

YCaptionStrip* YCaptionStrip::Of(const YControl& control) {
    // Gives null both for a control without style data and for one whose data is of another type.
    return dynamic_cast<YCaptionStrip*>(control.style_data.get());
}

YControl* YCaptionStrip::FindButtonControl(const YCaptionButton& button) { return FindButton(button); }

YCaptionStrip::YCaptionStrip(YControl& owner, const YTexturedStyle& style)
    : owner_(owner), style_(style), panel_(&owner.Add<CaptionPanel>(style)) {}

YCaptionStrip::~YCaptionStrip() {
    // The descriptions are the owner's and can outlast the strip. Dropping their style data
    // deletes the buttons made for them, whose looks depend on this style.
    for (const auto& description : owner_.CaptionButtons()) description->style_data.reset();
    delete panel_.Get();
}

void YCaptionStrip::Hide() {
    if (panel_) panel_->SetVisible(false);
}

void YCaptionStrip::Update(const YCaptionSkin& skin) {
    const YActualiseGuard in_a_layout_pass(owner_);
    if (!panel_) panel_ = &owner_.Add<CaptionPanel>(style_);
    const YRect place = skin.ContentRect(owner_.GetShownSize().width);
    panel_->position = place.TopLeft();
    panel_->StoreSize(place.Size().Max({}));
    // Otherwise each call would add its layouts to those of the last one. The buttons remain, and
    // from here on the order in which they are added decides their places.
    panel_->DeleteLayouts();
    const YControlSizes& button = style_.Tables().sizes[YControlType::CaptionButton];
    // The spare height is shared out above and below: a strip of 24 with buttons of 17 leaves 7,
    // split into 3 and 4. Buttons higher than the strip leave no margin.
    const int margins = std::max(place.Height() - button.standard.Max(button.minimal).height, 0);
    const YLayout& centering = panel_->AddLayout<YLayoutOccupyBorder>(0, margins / 2, 0, margins - margins / 2);

    UpdateStandardButtons();
    const auto descriptions = owner_.CaptionButtons();
    // Each button is put to the left of the earlier ones. The standard buttons therefore stand at
    // the right edge, and going backwards here makes the owner's buttons read from left to right
    // in their own order.
    for (int index = static_cast<int>(descriptions.size()) - 1; index >= 0; --index) {
        YCaptionButton& description = *descriptions[index];
        // While the centring is still the last layout, no button stands to the right, so there is
        // nothing to keep a distance from.
        if (description.gap_after && panel_->LastLayout() != &centering) {
            panel_->AddLayout<YLayoutOccupyBorder>(0, 0, kGap, 0);
        }
        UpdateButton(description, index);
    }
    panel_->SetVisible(true);
}

void YCaptionStrip::UpdateStandardButtons() {
    // The index ties a row of the table to its slot in standard_buttons_, so a new row needs a
    // higher count.
    static_assert(std::size(kStandardButtons) == kStandardButtonCount);
    for (int index = 0; index < kStandardButtonCount; ++index) {
        const StandardButton& kind = kStandardButtons[index];
        YWeak<YButton>& button = standard_buttons_[index];
        const bool wanted = kind.is_wanted(owner_);
        // A button that is no longer wanted is hidden and kept for later, but gets no layout. One
        // that was never wanted isn't made at all.
        if (button) button->SetVisible(wanted);
        if (!wanted) continue;

        if (!button) {
            button = &MakeButton(*panel_, kind.id, kind.icon);
            button->usage = YTranslate("<name>" + kind.id + " button</name> " + kind.usage);
            button->AdaptSize();
            // Holding references is sound here: kind is a row of a static table, and the button
            // lives in a panel of the owner.
            button->OnButtonClick.AddHandler(*button, [&kind, &owner = owner_] { kind.click(owner); });
            button->OnRightClick.AddHandler(*button, [&kind, &owner = owner_] { kind.right_click(owner); });
        }
        if (kind.icon == YStdIcon::FullScreen) {
            button->switchable = true;
            // Set on each call, because the window can also be maximised without this button, by a
            // double click on the caption.
            button->SetSwitched(owner_.IsMaximized());
        }
        if (kind.icon == YStdIcon::Collapse) {
            button->ReplaceContent(owner_.IsShownCollapsed() ? YStdIcon::CollapseH : YStdIcon::Collapse);
        }
        panel_->AddLayout<YLayoutRight>().Add(*button);
    }
}

void YCaptionStrip::UpdateButton(YCaptionButton& description, int index) {
    YButton* button = FindButton(description);
    if (button) {
        button->SetContent(description.content);
    } else {
        button = &MakeButton(*panel_, YFormat("Button{0}", index), description.content);
        description.style_data = std::make_unique<ButtonControl>(description, *button);
        // This and the flags below are taken over only when the button is made, whereas the
        // properties set after the layout are copied on every call.
        button->minimal_client_size = description.minimal_client_size;
        button->flags.auto_size = button->flags.auto_detect_minimal_size = description.auto_size;
        button->flags.upper_case_text = description.upper_case_text;
        button->AdaptSize();
        // The description owns the ButtonControl, which deletes the button, so the handler can't
        // outlast the description that it refers to.
        button->OnButtonClick.AddHandler(*button, [&description, button] { description.Click(button->IsSwitched()); });
    }
    if (!description.auto_size) {  // the zoom may have changed
        const YSize zoomed = style_.GetOuterSize(*button, button->GetZoomedMinimalClientSize(), true);
        button->minimal_size = zoomed;
        button->StoreSize(zoomed);
    }
    panel_->AddLayout<YLayoutRight>().Add(*button);

    button->SetHelp(description.GetHelp());
    button->SetVisible(description.visible);
    button->SetEnabled(description.enabled);
    button->flags.documented = description.documented;
    button->switchable = description.stateful;
    if (!description.stateful) return;
    button->unswitchable = description.switchable_off;
    // The other branch matters for a reused button, which would otherwise keep the switched
    // content that its description has given up.
    if (description.switched_content) {
        button->SetSwitchedContent(*description.switched_content);
    } else {
        button->ClearSwitchedContent();
    }
    // The style data is set by now in either case: FindButton found the button through it, or it
    // was made above.
    button->SetSwitchedVariable(static_cast<ButtonControl*>(description.style_data.get()));
}

void YCaptionStrip::PaintText(const YCaptionSkin& skin, YDrawer& drawer) {
    if (!panel_) return;
    const YRect left_over = panel_->GetRectangle();
    // Only left and right come from what the buttons leave. Top and bottom span the whole panel,
    // since the centring margins for buttons don't concern the text. The move turns panel
    // coordinates into the owner's.
    YRect rect = YRect{left_over.left, 0, left_over.right, panel_->GetSize().height - 1}.Moved(
        panel_->position + YPoint{0, skin.text_offset});
    const YClipScope clip(drawer, rect);
    if (!clip) return;

    const YDrawState state = owner_.GetDrawState();
    // Comes before the colour is fetched, as GetColor is asked on behalf of the panel that this
    // call adjusts.
    skin.strip.GetElement(state).ApplyInversion(*panel_);
    YColor color = style_.GetColor(YStdColor::Text, panel_, state);
    if (skin.black_or_white_text) {
        // Black and white start out opaque, so the state's alpha is applied here: a factor of 0.5
        // turns 255 into 127.
        color = (YIsLight(color) ? kYWhite : kYBlack).WithAlpha(style_.Tables().state_alphas.Apply(255, state));
    }

    YContent caption = CaptionOf(owner_, skin);
    caption.Edit().color = kYExplicitColor;
    caption.Edit().explicit_color = color;
    YGuardBoundary([&] {
        if (skin.center_text) {
            // A text of 120 in a space of 200 is moved in by 40 on both sides. One that is too
            // wide gives 0 and is cut off by the clipping set above.
            rect = rect.Deflated(std::max(rect.Width() - caption.ComputeSize(drawer).width, 0) / 2, 0);
        }
        caption.Paint(drawer, rect);
    });
}
