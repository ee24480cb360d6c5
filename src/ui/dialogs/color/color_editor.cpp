/*
 * Builds a panel in which several controls edit one colour, and keeps them in agreement. The
 * sliders and the field write straight into channels_ or hsv_, and their handlers turn that into a
 * colour; swatches, the hex text and the clipboard supply one directly. All of these end in
 * TakeUsersColor, which stores the colour through SetColor, lets ShowColor refresh what disagrees,
 * and then notifies. Presets take a path of their own: they load silently, and the preset
 * manager's event brings the notification. YSelectColor runs the same panel as a modal window on a
 * local copy.
 */
#include "ui/dialogs/color/color_editor.h"

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "base/streams/clipboard.h"
#include "base/values/number.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/tracker.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/dialogs/color/color_field.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"

namespace {

constexpr int kGreySteps = 8, kPaletteHues = 10;
constexpr uint8_t kPaletteValues[] = {255, 191, 127, 63};
constexpr int kSwatchHeight = 32, kPaletteGap = 20, kMarginBelowPalette = 10, kSliderWidth = 64, kMinSide = 32;
constexpr YSize kPreviewSize{48, 24};

template <typename Record>
struct Channel {
    YString name;
    uint8_t Record::*level;
};
constinit const Channel<YColor> kColorChannels[] = {
    {"Red", &YColor::r}, {"Green", &YColor::g}, {"Blue", &YColor::b}, {"Alpha", &YColor::a}};
constinit const Channel<YHSV> kHSVChannels[] = {  // in the order of the field's modes
    {"Hue", &YHSV::hue},
    {"Saturation", &YHSV::saturation},
    {"Value", &YHSV::value}};

// For other programs, too. Many refuse an opacity or expect it in front, so an opaque colour goes without.
YString HexOfColor(YColor color) { return "#" + color.ToText().Mid(0, color.a == 255 ? 6 : 8); }

// Of what a user types or pastes: other programs write "#FF8800" or, for the same, "#F80", and a copied line may have
// blanks around it.
std::optional<YColor> ColorOfHex(YString text) {
    text.RemoveWhiteSpace();
    text.ReplaceCharacter(u'#', {});
    if (text.Length() == 3) {
        // From the back, so that the earlier digits keep their places: F80 becomes F800, F8800 and
        // then FF8800.
        for (const int32_t digit : {2, 1, 0}) text.InsertCharacter(digit, text[digit]);
    }
    int32_t digits = 0;
    text.ToInteger(16, &digits);
    // The whole text must be hexadecimal. One that breaks off at another character, or has no
    // digits at all, gives nothing.
    if (digits == 0 || digits < text.Length()) return std::nullopt;
    return YColor::FromText(text);
}

// The counterpart of the store function in AddCaptionButtons; both must use the same attribute.
YColor ColorOfPreset(const YXMLItem& preset) { return YColor::FromText(preset.GetAttribute("value")); }

void MakePresetPreview(YXMLItem& preset, YDrawer& drawer, const YRect& rect) {
    drawer.FillRectangle(rect, ColorOfPreset(preset), YColorOp::Copy);
}

}  // namespace

YColorEditor::YColorEditor(YControl* parent, const YString& id, YColor color) : YPanel(parent, id, true) {
    SetHelp(YTranslate(
        "<name>Color editor</name> lets you click a color in the palette, point at one in the field, mix one with the "
        "sliders or type its hexadecimal code. <control>Alpha</control> is its opacity. The field shows the two of "
        "<control>Hue</control>, <control>Saturation</control> and <control>Value</control> that are not checked."));
    AddCaptionButtons();
    AddPalette();
    AddLayout<YLayoutOccupyBorder>(0, kMarginBelowPalette);
    field_ = &AddLayout<YLayoutLeft>().Add(Add<YColorEditorField>("field", &hsv_));
    field_->OnNotify.AddHandler<&YColorEditor::OnHSVChanged>(*this);
    // After the field, whose mode decides which check box is on, and before SetColor, since
    // ShowColor uses hex_.
    AddSliders();
    hex_->SetText(color.ToText());
    SetColor(color);
}

YColorEditor::YColorEditor(YControl* parent, const YString& id, YColor* variable)
    : YColorEditor(parent, id, variable ? *variable : kYWhite) {
    // The first constructor has already shown the variable's value, so binding needs no further
    // refresh. With null the editor stays on its own white.
    color_.Bind(variable);
}

// Defined here because the header only declares YPresetControls, and deleting it through the
// unique_ptr needs the full type.
YColorEditor::~YColorEditor() = default;

void YColorEditor::AddCaptionButtons() {
    const auto store = [this](YXMLItem& preset) {
        preset.SetAttribute("value", GetColor().ToText());
        return true;
    };
    // SetColor doesn't notify; the OnPresetLoaded handler below does. It also uses the field and
    // the hex edit, so no preset may be loaded until the constructor has made them.
    const auto load = [this](YXMLItem& preset) {
        SetColor(ColorOfPreset(preset));
        return true;
    };
    presets_ = std::make_unique<YPresetControls>(*this, YString("ycolor"), YPresetOwner{store, load},
                                                 YPresetPreview{kPreviewSize, MakePresetPreview});
    presets_->AddAllButtons();
    presets_->Manager().OnPresetLoaded.AddHandler<&YColorEditor::PostNotify>(*this);
}

void YColorEditor::AddPalette() {
    YLayout& greys = AddLayout<YLayoutTop>();
    for (int step = 0; step <= kGreySteps; ++step) AddSwatch(greys, YColor::Grey(uint8_t(step * 255 / kGreySteps)));

    // Twenty-one columns: ten full hues, the gap, and the same hues at half saturation, with one
    // row for each of the palette's values.
    YLayout& grid = AddLayout<YLayoutGrid>(2 * kPaletteHues + 1);
    const auto add_hues = [&](uint8_t saturation, uint8_t value) {
        for (int step = 0; step < kPaletteHues; ++step) {
            // The hues go 0, 25, 51 and on to 229. The tenth stops short of 255, which would lie
            // next to the first on the colour circle.
            AddSwatch(grid, YColorFromHSV({uint8_t(step * 255 / kPaletteHues), saturation, value}));
        }
    };
    for (const uint8_t value : kPaletteValues) {
        add_hues(255, value);
        grid.Add(Add<YSpacer>("", YSize{kPaletteGap, 1})).layout_ratio = {0, 0};
        add_hues(127, value);
    }
}

void YColorEditor::AddSwatch(YLayout& layout, YColor color) {
    YColorButton& swatch = layout.Add(Add<YColorButton>("", color));
    swatch.ShowBackground(false);
    swatch.minimal_client_size.height = kSwatchHeight;
    swatch.flags.enable_save_state = false;
    swatch.flags.use_parent_help = true;
    swatch.OnButtonClick.AddHandler(*this, [this, color] { TakeUsersColor(color); });
}

void YColorEditor::AddSliders() {
    YLayout& grid = AddLayout<YLayoutGrid>(2);
    for (const auto& [name, level] : kColorChannels) {
        grid.Add(Add<YLabel>(name + "label", YLineOfText(YTranslate(name)))).layout_ratio = {0, 0};
        AddSlider(grid, name, channels_.*level, &YColorEditor::OnRGBChanged);
    }
    for (const auto& [name, level] : kHSVChannels) {
        YCheckBox& box = grid.Add(Add<YCheckBox>(name + "label", YTranslate(name)));
        box.layout_ratio = {0, 0};
        box.flags.use_parent_help = true;
        box.OnNotify.AddHandler<&YColorEditor::OnFieldModeChanged>(*this);
        mode_group_.Add(box);
        // The position here must be the field's mode as a number: OnFieldModeChanged turns it back
        // by a cast.
        mode_boxes_.push_back(&box);
        AddSlider(grid, name, hsv_.*level, &YColorEditor::OnHSVChanged);
    }
    // Box and field must agree from the start, so the field's own mode picks the box.
    YCheckBox& first_mode = *mode_boxes_[static_cast<size_t>(field_->GetMode())];
    first_mode.default_state = YCheckBoxState::On;
    mode_group_.Select(first_mode);

    hex_ = &Add<YEdit>("hex");
    hex_->flags.enable_save_state = false;
    hex_->OnNotify.AddHandler(*this, [this] {
        if (const auto color = ColorOfHex(hex_->GetText())) TakeUsersColor(*color);
    });
    AddWithLabel(*this, YTranslate("Hex"), *hex_);

    const auto add_button = [&](const YString& id, YStdIcon icon, const YString& usage) -> YButton& {
        YButton& button = hex_->AddLayout<YLayoutRight>().Add(hex_->Add<YButton>(id, icon));
        button.ShowBackground(false);
        button.usage = YTranslate(usage);
        return button;
    };
    add_button("paste", YStdIcon::ClipboardPaste,
               "<name><img icon=clipboardpaste> button</name> takes the color that was copied, also in another "
               "program.")
        .OnButtonClick.AddHandler<&YColorEditor::PasteFromClipboard>(*this);
    add_button("copy", YStdIcon::ClipboardCopy,
               "<name><img icon=clipboardcopy> button</name> copies the color, also for other programs.")
        .OnButtonClick.AddHandler<&YColorEditor::CopyToClipboard>(*this);
}

void YColorEditor::AddSlider(YLayout& grid, const YString& id, uint8_t& channel, void (YColorEditor::*on_change)()) {
    // The number works on the member of channels_ or hsv_ itself, so the new level is already
    // there when on_change runs. For the same reason ShowColor only has to repaint the sliders.
    auto level = std::make_unique<YValueNumber<int32_t>>(&channel, 0, 255);
    level->default_value = 128;
    level->fine_step = 1;
    level->coarse_step = 10;
    YTracker& slider = grid.Add(Add<YTracker>(id, std::move(level)));
    slider.minimal_client_size.width = kSliderWidth;
    slider.layout_ratio.height = 0;
    slider.flags.enable_save_state = false;
    slider.OnNotify.AddHandler(*this, [this, on_change] { (this->*on_change)(); });
    sliders_.push_back(&slider);
}

// --- the colour ---

void YColorEditor::SetColor(YColor color) {
    color_.Set(color);
    ShowColor();
}

void YColorEditor::SetColorVariable(YColor* variable) {
    color_.Bind(variable);
    ShowColor();
}

// Controls that already mean the colour are left alone: the way back from it is not exact, and would move the other
// sliders of a group, or rewrite what is being typed.
void YColorEditor::ShowColor() {
    channels_ = GetColor();
    // If they are equal, hsv_ already stands for this colour, as after a drag in the field. HSV
    // has no opacity, so the comparison is made at 255.
    if (YColorFromHSV(hsv_) != channels_.WithAlpha(255)) {
        const YHSV exact = channels_.GetHSV();
        // A grey has no hue to give, so {40, 200, 180} followed by the grey 127 becomes {40, 0,
        // 127}, and the hue is still there when saturation returns. At value 0 the saturation is
        // kept in the same way.
        hsv_ = {exact.saturation > 0 ? exact.hue : hsv_.hue, exact.value > 0 ? exact.saturation : hsv_.saturation,
                exact.value};
    }
    // Compared by meaning, not by spelling: F80 stays as typed when the colour is an opaque
    // FF8800.
    if (ColorOfHex(hex_->GetText()) != channels_) hex_->SetText(channels_.ToText());
    for (YControl* slider : sliders_) slider->Invalidate();
    field_->Invalidate();
    InvalidateRect(GetContentRect());
}

void YColorEditor::TakeUsersColor(YColor color) {
    SetColor(color);
    PostNotify();
}

// The opacity comes from channels_, as HSV has none.
void YColorEditor::OnHSVChanged() { TakeUsersColor(YColorFromHSV(hsv_).WithAlpha(channels_.a)); }

void YColorEditor::OnFieldModeChanged() {
    const auto chosen = std::ranges::find(mode_boxes_, mode_group_.Current());
    // With no box checked, the field keeps its mode.
    if (chosen != mode_boxes_.end()) {
        field_->SetMode(static_cast<YColorEditorField::Mode>(chosen - mode_boxes_.begin()));
    }
}

void YColorEditor::CopyToClipboard() const {
    YGuardBoundary([&] { YClipboard::PutText(HexOfColor(GetColor())); });
}

void YColorEditor::PasteFromClipboard() {
    YRunCommand(*this, [this] {
        const auto color = ColorOfHex(YGuardBoundary(YString(), YClipboard::GetText));
        if (!color) YClipboard::RefusePaste();
        TakeUsersColor(*color);
    });
}

// --- as a control ---

YSize YColorEditor::GetMinimalSize() { return {GetStyle().ScaleX(kMinSide), GetStyle().ScaleY(kMinSide)}; }

// What the controls leave free is the sample.
void YColorEditor::Paint(YDrawer& drawer) { drawer.FillRectangle(GetContentRect(), GetColor(), YColorOp::Alphablend); }

void YColorEditor::LoadFromXml(YXMLItem& element) {
    YPanel::LoadFromXml(element);
    if (element.HasAttribute("color")) SetColor(YColor::FromText(element.GetCachedAttribute()));
}

bool YColorEditor::SaveState(YXMLItem& state) {
    const bool written = YPanel::SaveState(state);
    if (!KeepsColorInState()) return written;
    state.SetAttribute("color", GetColor().ToText());
    return true;
}

void YColorEditor::LoadState(YXMLItem& state) {
    YPanel::LoadState(state);
    if (!flags.save_sub_control_state) return;
    if (KeepsColorInState() && state.HasAttribute("color")) SetColor(YColor::FromText(state.GetCachedAttribute()));
    // Brings the field's mode in line with the check boxes after the panel has loaded its state.
    OnFieldModeChanged();
}

// --- as a window ---

std::optional<YColor> YSelectColor(YControl& owner, const YString& window_id, YColor color,
                                   const std::function<void(YColor)>& on_change) {
    // The editor is bound to this function's own copy, so the caller's colour can change only
    // through the callback or the result. Being bound, the colour also stays out of the window's
    // saved state, and an earlier one can't replace it.
    YColorEditor editor(nullptr, window_id, &color);
    AddOkCancelButtons(editor);
    editor.InitializeWindow(&owner, YTranslate("Select a color"));
    editor.flags.close_on_deactivate = false;  // the user may copy a colour in another program meanwhile
    // The colour is already the new one here, since the editor writes the bound variable before it
    // notifies. What the handler captures by reference outlives the editor, a local of this
    // function.
    if (on_change) editor.OnNotify.AddHandler(editor, [&] { on_change(color); });
    return editor.ShowModal(&owner) == YModalValue::Ok ? std::optional(color) : std::nullopt;
}
