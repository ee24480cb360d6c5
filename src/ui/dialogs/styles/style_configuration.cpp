#include "ui/dialogs/styles/style_configuration.h"

#include <optional>

#include "base/core/text/format.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/dialogs/styles/color_presets.h"
#include "ui/dialogs/styles/zoom_steps.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/windows.h"
#include "ui/styles/color_schemes.h"
#include "ui/styles/main_colors.h"

namespace {

constexpr YString kColorLabels[YMainColors::kCount] = {"Background", "Title & border", "Text & shapes", "Highlights"};

class YTexturedStyleConfiguration final : public YWindow {
public:
    explicit YTexturedStyleConfiguration(YControl* owner)
        : YWindow(owner, "YBaseStyleConfiguration", YTranslate("Style configuration")) {
        flags.save_values = false;
        GetStyle().StoreConfiguration(saved_);
        colors_.Load(saved_);

        YLayout& buttons = AddLayout<YLayoutBottom>();
        YLayout& column = AddLayout<YLayoutVertical>();
        column.Add(AddStyleList());
        column.Add(AddSizePanel());
        column.Add(AddColorPanel());
        AddButtons(buttons);
        ShowPresetsOf(saved_.GetAttribute("Style"));
    }

    bool HasChanged() const { return changed_; }

private:
    // At a large zoom the list gives way, so that the buttons stay on the screen.
    void PrepareLayout() override {
        constexpr int32_t kHeightWithAllRows = 500;
        const bool has_room = GetStyle().ScaleY(kHeightWithAllRows) <= GetWorkArea().Height();
        if (styles_) styles_->min_visible_rows = has_room ? 8 : 3;
    }

    bool OnCloseRequest() override {
        Apply(saved_);
        return true;
    }

    YControl& AddStyleList() {
        auto& list = Add<YListBox>("styles");
        list.SetCaption(YTranslate("Available styles"));
        styles_ = &list;
        list.minimal_client_size.width = 300;
        for (const YString& name : GetStyle().ListStyles()) list.AddItem(std::make_unique<YStringListBoxItem>(name));
        list.SetSelected(list.FindItemByText(saved_.GetAttribute("Style")));
        list.OnSelectionChange.AddHandler(*this, [this, &list] {
            if (const YListBoxItem* item = list.GetSelectedItem()) OnStyleSelected(item->GetText());
        });
        return list;
    }

    YPanel& AddPanel(const YString& id, const YString& caption) {
        auto& panel = Add<YPanel>(id, true);
        panel.SetCaption(YTranslate(caption));
        panel.layout_ratio.height = 0;
        return panel;
    }

    YControl& AddSizePanel() {
        YPanel& panel = AddPanel("size", "Size");
        YButton& link = panel.AddLayout<YLayoutRight>().Add(panel.Add<YButton>("Link", YStdIcon::Link));
        link.switchable = true;
        link.SetSwitchedVariable(&linked_);
        link.flags.use_parent_help = true;
        panel.SetHelp(YTranslate(
            "<name>Size panel</name> zooms the whole editor, texts and controls together. <control>X</control> is the "
            "width and <control>Y</control> the height; while the link is on, they follow each other."));

        panel.AddLayout<YLayoutGrid>(2);
        width_ = &AddZoomSelector(panel, "resizex", "X", "ResizeX");
        height_ = &AddZoomSelector(panel, "resizey", "Y", "ResizeY");
        width_->flags.use_parent_help = height_->flags.use_parent_help = true;
        return panel;
    }

    YSelector& AddZoomSelector(YControl& panel, const YString& id, const YString& label, const YString& attribute) {
        auto& selector = panel.Add<YSelector>(id);
        YAddZoomSteps(selector);
        selector.SetSelectionVariable(YReadSizeIndex(saved_, attribute));
        selector.OnNotify.AddHandler(*this, [this, &selector] { OnSizeChanged(selector.GetSelection()); });
        AddWithLabel(panel, YLineOfText(label), selector);
        return selector;
    }

    YControl& AddColorPanel() {
        color_panel_ = &AddPanel("colors", "Color settings");
        color_panel_->AddLayout<YLayoutGrid>(4);
        for (int role = 0; role < YMainColors::kCount; ++role) {
            auto& button =
                color_panel_->Add<YColorSelectButton>(YFormat("maincoloreditor{0}", role), &colors_.colors[role]);
            button.SetCaption(YFormat(YTranslate("Main color {0}"), role), YCaptionType::None);
            button.SetHelp(YTranslate("<name>Color button</name> shows a color editor to configure particular color."));
            button.OnNotify.AddHandler<&YTexturedStyleConfiguration::ApplyMainColors>(*this);
            AddWithLabel(*color_panel_, YLineOfText(YTranslate(kColorLabels[role])), button);
        }
        return *color_panel_;
    }

    void AddButtons(YLayout& row) {
        YButton& ok = AddDialogButton(*this, row, "ok", YStdIcon::Ok, YModalValue::Ok);
        ok.SetHelp(YTranslate("<name><img icon=ok> button</name> accepts the settings and closes the window."));
        ok.SetDefault();
        YButton& cancel = AddDialogButton(*this, row, "cancel", YStdIcon::Cancel, YModalValue::None);
        cancel.SetHelp(YTranslate("<name><img icon=cancel> button</name> cancels any changes."));
        cancel.OnButtonClick.AddHandler(*this, [this] { RequestClose(); });
    }

    // Each style has presets of its own.
    void ShowPresetsOf(const YString& style) {
        color_panel_->ClearCaptionButtons();
        presets_.emplace(*color_panel_, YColorSchemeSetName(style), YMakePresetOwner(colors_), YMainColorsPreview());
        presets_->AddPresetButtons(0);
        presets_->Manager().OnPresetLoaded.AddHandler<&YTexturedStyleConfiguration::ApplyMainColors>(*this);

        YCaptionButton& invert = color_panel_->AddCaptionButton(
            std::make_unique<YCaptionButton>(YString("InvertColors"), YContent("Invert"), true, &colors_.invert));
        invert.SetHelp(
            YTranslate("<name>Invert button</name> toggles between the normal and inverted state, where bright colors "
                       "become dark and vice versa."));
        invert.OnClick.AddHandler<&YTexturedStyleConfiguration::ApplyMainColors>(*this);
    }

    void OnStyleSelected(const YString& style) {
        ShowPresetsOf(style);
        Change([&](YXMLItem& configuration) {
            configuration.SetAttribute("Style", style);
            configuration.SetAttribute("SetDefaultColors", "1");
        });
        YXMLItem applied;
        GetStyle().StoreConfiguration(applied);
        colors_.Load(applied);
    }

    void OnSizeChanged(int32_t index) {
        if (linked_) {
            width_->SetSelectionVariable(index);
            height_->SetSelectionVariable(index);
        }
        Change([this](YXMLItem& configuration) {
            YWriteSizeIndex(configuration, "ResizeX", width_->GetSelection());
            YWriteSizeIndex(configuration, "ResizeY", height_->GetSelection());
        });
    }

    void ApplyMainColors() {
        Change([this](YXMLItem& configuration) { colors_.Store(configuration); });
    }

    void Change(const std::function<void(YXMLItem&)>& edit) {
        YXMLItem configuration;
        GetStyle().StoreConfiguration(configuration);
        edit(configuration);
        Apply(configuration);
    }

    void Apply(const YXMLItem& configuration) {
        YApplyStyleConfiguration(YWindows::Get(), configuration);
        changed_ = true;
    }

    YXMLItem saved_;  // as the window found it
    YMainColors colors_;
    bool linked_ = true;
    bool changed_ = false;
    YListBox* styles_ = nullptr;
    YSelector* width_ = nullptr;
    YSelector* height_ = nullptr;
    YControl* color_panel_ = nullptr;
    std::optional<YPresetControls> presets_;
};

}  // namespace

bool YShowStyleConfiguration(YControl* owner) {
    YTexturedStyleConfiguration window(owner);
    window.ShowModal();
    return window.HasChanged();
}
