#include "ui/dialogs/styles/style_wizard.h"

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/streams/memory_stream.h"
#include "base/values/frequency.h"
#include "base/values/unit_values.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/basic/time_line.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/dialogs/styles/color_presets.h"
#include "ui/dialogs/styles/wizard_texts.h"
#include "ui/dialogs/styles/zoom_steps.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/windows.h"
#include "ui/styles/color_schemes.h"

namespace {

enum Pages { kIntroduction, kStyle, kSize, kEditorMode, kTips };
constexpr YString kPageTitles[] = {"Introduction", "Style", "Size", "Editor mode", "Tips"};

constexpr int32_t kMaxChoices = 8;  // of styles, and of colour schemes
constexpr YEditorMode kEditorModes[] = {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons};

void ShowText(YControl& page, const YString& id, const YString& markup) {
    auto& text = page.Add<YStaticInfoPanel>(id, YContent::FromSTML(markup));
    text.flags.auto_detect_minimal_size = false;
    text.layout_border = {32, 32};
    page.SetClientControl(&text);
}

void ShowDemonstration(YControl& page) {
    YMemoryStream source(kYDemonstrationWindow);
    YXMLItem description;
    description.LoadFromStream(source);

    auto& window = page.Add<YContainer>("Show");
    page.SetClientControl(&window);
    window.LoadFromXml(description);
    window.SetControlType(YControlType::Window);
    window.ApplyStyleDefaultSizes();
    window.layout_border = {30, 30};
}

}  // namespace

bool YStyleWizard::Run(YWindows& windows, YControl* parent) {
    const YWeak<YControl> owner(parent);
    try {
        if (YStyleWizard(windows).ShowModal(parent) != YModalValue::Ok) return false;
        YSaveAllStyleSettings(windows);
        return true;
    } catch (const YException& failure) {
        YMessageDialogWindow::ShowError(failure.Message(), owner);
        return false;
    }
}

// --- the pages ---

YStyleWizard::YStyleWizard(YWindows& windows) : YWizardWindow("StyleWizard", {}), windows_(windows) {
    SetCaption(YTranslate("User interface configuration wizard"), YCaptionType::None);
    SetHelp(YTranslate("<name>Style wizard</name> goes through the look, the size and the kind of controls, page by "
                       "page. You can run it again from the Settings menu."));
    flags.auto_save_state = flags.move_by_caption = false;
    flags.close_on_deactivate = false;  // hosts move the focus about while they open an editor
    for (const YString& title : kPageTitles) AddPage(YLineOfText(YTranslate(title)));
    CreateControls();
    TimeLine().current_step_font = YStdFont::Large1;

    ShowText(Page(kIntroduction), "Info", YWizardIntroduction());
    FillStylePage(Page(kStyle));
    FillSizePage(Page(kSize));
    FillEditorModePage(Page(kEditorMode));
    ShowText(Page(kTips), "Tips", YWizardTips());

    YBuildStyleSettings(windows_, settings_);
    ShowSettings();
    windows_.OnStyleChange.AddHandler<&YStyleWizard::FillColorSchemes>(*this);
}

YSelector& YStyleWizard::AddSelector(YControl& page, const YString& id, YStdFont item_font, int32_t height,
                                     void (YStyleWizard::*chosen)()) {
    YSelector& selector = page.AddLayout<YLayoutTop>().Add(page.Add<YSelector>(id));
    selector.font = item_font;
    selector.flags.use_parent_help = true;
    selector.minimal_client_size.height = height;
    selector.OnNotify.AddHandler(*this, [this, chosen] { (this->*chosen)(); });
    return selector;
}

void YStyleWizard::FillStylePage(YControl& page) {
    styles_ = &AddSelector(page, "StyleSelector", YStdFont::Large2, 80, &YStyleWizard::OnStyleSelected);
    for (const YString& name : GetStyle().ListStyles()) {
        if (style_names_.Count() == kMaxChoices) break;
        style_names_.Append(name);
        styles_->AddItem(YLineOfText(name));
    }
    color_schemes_ = &AddSelector(page, "ColorSchemeSelector", YStdFont::Large1, 40, &YStyleWizard::OnStyleSelected);
    // Also on the one that is chosen already: the user may have changed its colours.
    color_schemes_->OnClick.AddHandler<&YStyleWizard::OnStyleSelected>(*this);
    ShowDemonstration(page);
}

void YStyleWizard::FillSizePage(YControl& page) {
    sizes_ = &AddSelector(page, "ResizeSelector", YStdFont::Large3, 80, &YStyleWizard::OnSizeSelected);
    YAddZoomSteps(*sizes_);
    ShowDemonstration(page);
}

void YStyleWizard::FillEditorModePage(YControl& page) {
    editor_modes_ = &AddSelector(page, "EditorModeSelector", YStdFont::Large3, 0, &YStyleWizard::OnEditorModeSelected);
    editor_modes_->flags.upper_case_text = false;
    YLayout& row = page.AddLayout<YLayoutHorizontal>();
    for (const YEditorMode mode : kEditorModes) {
        editor_modes_->AddItem(YContent::FromSTML(YDescribeEditorMode(mode)));
        AddDemoPanel(page, row, mode);
    }
}

void YStyleWizard::AddDemoPanel(YControl& page, YLayout& row, YEditorMode mode) {
    YPanel& panel = row.Add(page.Add<YPanel>(YFormat("EditorMode{0}", static_cast<int>(mode)), true));
    panel.SetCaption(kYEditorModeNames.ToIdentifier(mode));
    panel.layout_ratio.height = 0;
    panel.layout_placement = YAlignment::Center;
    panel.AddLayout<YLayoutGrid>(2);

    const auto add = [&](const YString& id, YValueHandle value) {
        YControl& control = AddValueControl(panel, mode, YLineOfText(YTranslate(id)), id, std::move(value));
        demo_controls_.push_back(&control);
        control.OnNotify.AddHandler(*this, [this] {
            for (YControl* other : demo_controls_) other->Invalidate();
        });
    };
    add("Percents", std::make_unique<YValuePercents>(&demo_.percents, 0, 1));
    add("Volume", std::make_unique<YValueVolume>(&demo_.volume, 0, 1));
    add("Panorama", std::make_unique<YValuePan>(&demo_.panorama, -1, 1));
    add("Frequency", std::make_unique<YValueFrequency>(&demo_.frequency, 20, 20000));
}

void YStyleWizard::ShowSettings() {
    styles_->SetSelectionVariable(style_names_.FindNoCase(settings_.GetAttribute("Style")));
    FillColorSchemes();
    color_schemes_->SetSelectionVariable(static_cast<int>(settings_.GetAttribute("ColorScheme").ToInteger()));
    sizes_->SetSelectionVariable(YReadSizeIndex(settings_, "ResizeX"));
    editor_modes_->SetSelectionVariable(static_cast<int>(YWindows::EditorMode));
}

void YStyleWizard::FillColorSchemes() {
    const int selection = color_schemes_->GetSelection();
    color_schemes_->ClearItems();
    if (!style_names_.IsEmpty()) {
        for (const auto& scheme : YLoadColorSchemes(style_names_[styles_->GetSelection()])) {
            if (color_schemes_->GetItemCount() == kMaxChoices) break;
            color_schemes_->AddItem(YMakePresetEntry(*scheme, YMainColorsPreview(), *color_schemes_));
        }
    }
    if (color_schemes_->GetItemCount() == 0) color_schemes_->AddItem(YLineOfText(YTranslate("Default color scheme")));
    color_schemes_->SetSelectionVariable(selection);
}

// --- the user's choices ---

void YStyleWizard::OnStyleSelected() {
    if (!style_names_.IsEmpty()) settings_.SetAttribute("Style", style_names_[styles_->GetSelection()]);
    FillColorSchemes();
    settings_.SetAttribute("SetDefaultColors", "1");
    settings_.SetAttributeInt("ColorScheme", color_schemes_->GetSelection());
    ApplySettings();
}

void YStyleWizard::OnSizeSelected() {
    YWriteSizeIndex(settings_, "ResizeX", sizes_->GetSelection());
    YWriteSizeIndex(settings_, "ResizeY", sizes_->GetSelection());
    ApplySettings();
}

void YStyleWizard::OnEditorModeSelected() {
    YWindows::EditorMode = kEditorModes[editor_modes_->GetSelection()];
    settings_.SetAttribute("EditorMode", kYEditorModeNames.ToIdentifier(YWindows::EditorMode));
}

void YStyleWizard::ApplySettings() {
    flags.move_to_screen_center = true;
    YApplyStyleConfiguration(windows_, settings_);
}
