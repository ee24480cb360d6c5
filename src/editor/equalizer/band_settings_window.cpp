#include "editor/equalizer/band_settings_window.h"

#include "base/core/text/format.h"
#include "base/values/choice.h"
#include "editor/equalizer/equalizer_view.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_grid.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/switcher.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

using YAudioFilters::FilterType;

namespace {

constexpr int32_t kGap = 4;

bool HasKnobs() { return YWindows::EditorMode == YEditorMode::Knobs; }

}  // namespace

YBandSettingsWindow::YBandSettingsWindow(YControl* owner, YEqualizerView& view, int32_t index)
    : YWindow(owner, "EqBandSettings", YFormat(YTranslate("Band {0} settings"), index + 1)),
      view_(view),
      index_(index),
      band_(view.Bands()[index]) {
    flags.save_sub_control_state = flags.save_values = false;
    SetHelp(YTranslate("<name>Band settings window</name> contains settings for the particular band and can be "
                       "displayed by right-clicking on a band or from a band list (if provided). On the left side you "
                       "can see list of available filters, click on one to select it. On the right side, additional "
                       "options and features are available."));
    AddClipboardButtons();
    AddTypeColumn();
    AddGeneralPanel();
    AddHarmonicsPanel();
    const YOkCancelButtonBar bar(*this, false);
    view.OnChanged.AddHandler<&YBandSettingsWindow::Refresh>(*this);
    Refresh();
}

void YBandSettingsWindow::AddClipboardButtons() {
    YAddCaptionButton(
        *this, "copy", YStdIcon::ClipboardCopy,
        YTranslate("<name><img icon=clipboardcopy> button</name> copies the band into the system clipboard."),
        [this] { view_.CopyBand(index_); });
    YAddCaptionButton(
        *this, "paste", YStdIcon::ClipboardPaste,
        YTranslate("<name><img icon=clipboardpaste> button</name> pastes a band from the system clipboard."),
        [this] { view_.PasteBand(index_); });
}

// The peak has a row of its own; the others stand in pairs.
void YBandSettingsWindow::AddTypeColumn() {
    YContainer& column = AddLayout<YLayoutLeft>().Add(Add<YContainer>("bandtype"));
    column.minimal_client_size.width = 100;
    column.AddLayout<YLayoutOccupyBorder>(kGap);
    auto& rows = column.AddLayout<YLayoutVertical>();
    YContainer* row = nullptr;
    for (int32_t type = 0; type < YAudioFilters::kBandFilterTypes; ++type) {
        if (type == 0 || type % 2 == 1) {
            row = &rows.Add(column.Add<YContainer>(YString::FromInt(type)));
            row->AddLayout<YLayoutHorizontal>();
        }
        YButton& button = row->LastLayout()->Add(row->Add<YButton>(GetFilterTypeName(static_cast<FilterType>(type))));
        button.minimal_client_size.height = 35;
        button.flags.use_parent_help = true;
        button.flags.upper_case_text = false;  // it may hold a unit
        button.OnButtonClick.AddHandler(*this, [this, type] {
            band_.type = static_cast<FilterType>(type);
            view_.Sync();
        });
        button.OnDoubleClick.AddHandler(*this, [this] { EndModal(YModalValue::Ok); });
        type_buttons_.push_back(&button);
    }
}

void YBandSettingsWindow::AddGeneralPanel() {
    YControl& panel = AddPanel("settings", "General",
                               "<name>General panel</name> contains standard filter settings such as frequency or Q. "
                               "Most of these values are available directly from the band graph, but it may be "
                               "necessary to use these controls for more accurate or textual access.");
    YAddCaptionButton(panel, "InvertGain", YLineOfText("Invert gain"),
                      YTranslate("<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB."),
                      [this] {
                          band_.Y = 0 - band_.Y;  // a flat band stays at +0
                          view_.Sync();
                      });
    AddField(panel, YBandField::Frequency, "freq", YTranslate("Frequency"));
    AddField(panel, YBandField::Q, "Q", "Q");
    AddField(panel, YBandField::Gain, "Gain", YTranslate("Gain"));

    for (int32_t order = 0; order <= BandPoint::kMaxOrder; ++order) {
        order_labels_.push_back(YFormat("{0} dB/oct", 12 * view_.Kind().slope_factor * (order + 1)));
    }
    auto orders = std::make_unique<YValueList>(&band_.Order, order_labels_);
    orders->default_index = 0;
    order_ = &panel.Add<YSwitcher>("Order", std::move(orders));
    order_->SetHelp(YTranslate("<name>Order</name> can potentially duplicate some of the filters creating steeper "
                               "ones. By default, the order is 12 dB/oct using 2-pole filters. By specifying 24 dB/oct "
                               "the plugin uses 4-pole filters instead etc."));
    AddBelowFields(panel, YTranslate("Order"), *order_);
}

void YBandSettingsWindow::AddHarmonicsPanel() {
    YControl& panel = AddPanel("Harmonics", "Harmonics",
                               "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands created "
                               "at defined higher frequencies. This is often useful to remove natural noises, which "
                               "usually bring some harmonics with them etc.");
    panel.minimal_client_size.width = 450;
    YCaptionButton& linear = YAddCaptionButton(
        panel, "Linear", YLineOfText(YTranslate("Linear")),
        YTranslate("<name>Linear button</name> enables the linear harmonics spacing. With the band at 100 Hz the "
                   "harmonics lie at 200, 400, 800 Hz and so on in the default logarithmic mode, and at 200, 300, 400, "
                   "500 Hz in linear mode. There only a limited set of harmonics exists, and Q is modified to "
                   "approximate a reasonable behaviour."),
        [this] { view_.Sync(); });
    linear.stateful = true;
    linear.state = &band_.HarmonicsLinear;
    AddField(panel, YBandField::HarmonicsDepth, "Depth", YTranslate("Depth"));
    AddField(panel, YBandField::HarmonicsSemitones, "Semitones", YTranslate("Semitones"));
    AddField(panel, YBandField::HarmonicsMaxCount, "maxcount", YTranslate("Maximal count"));

    auto& cells = panel.Add<YCheckGrid>("Harmonics", YSize{BandPoint::kMaxHarmonics, 1});
    cells.toggle_mode = true;  // all are on at first, where a click would otherwise do nothing
    for (int32_t i = 0; i < BandPoint::kMaxHarmonics; ++i) cells.Bind({i, 0}, &band_.HarmonicsOn[i]);
    cells.SetHelp(YTranslate("<name>Harmonics grid</name> is useful to manually turn on/off particular harmonics."));
    AddBelowFields(panel, YTranslate("Harmonics"), cells);
    harmonics_ = &cells;
}

// Knobs stand three to a row; other controls each in a row with their label.
YControl& YBandSettingsWindow::AddPanel(const YString& id, const YString& caption, const YString& help) {
    YPanel& panel = AddLayout<YLayoutTop>().Add(Add<YPanel>(id, true));
    panel.SetCaption(caption);
    panel.SetHelp(YTranslate(help));
    panel.AddLayout<YLayoutGrid>(HasKnobs() ? 6 : 2);
    AddLayout<YLayoutOccupyBorder>(0, kGap);
    return panel;
}

void YBandSettingsWindow::AddField(YControl& panel, YBandField field, const YString& id, const YString& label) {
    YControl& control =
        AddValueControlOfEditorMode(panel, YLineOfText(label), id, YMakeBandValue(view_, index_, field));
    control.SetHelp(YBandFieldHelp(field));
    control.OnNotify.AddHandler<&YEqualizerView::Sync>(view_);
    fields_.emplace_back(&control, field);
}

void YBandSettingsWindow::AddBelowFields(YControl& panel, const YString& label, YControl& control) {
    if (HasKnobs()) panel.AddLayout<YLayoutGrid>(2);
    AddWithLabel(panel, YLineOfText(label), control);
    control.OnNotify.AddHandler<&YEqualizerView::Sync>(view_);
}

void YBandSettingsWindow::Refresh() {
    for (const auto& [control, field] : fields_) {
        control->SetEnabled(YBandFieldApplies(band_, field));
        control->Invalidate();
    }
    order_->SetEnabled(!YIsPeakOrShelf(band_.type));
    order_->Invalidate();
    harmonics_->Invalidate();

    const Shown now{static_cast<int32_t>(band_.type), band_.Order, band_.HarmonicsLinear};
    if (std::exchange(shown_, now) == now) return;
    LabelTypeButtons();
    if (IsActualised()) Actualise();
}

void YBandSettingsWindow::LabelTypeButtons() {
    const int32_t passes = (band_.Order + 1) * view_.Kind().slope_factor;
    for (size_t i = 0; i < type_buttons_.size(); ++i) {
        const auto type = static_cast<FilterType>(i);
        YButton& button = *type_buttons_[i];
        button.SetContent(
            YMarkupWithImages("<tr><td autosize=1><img number=0><td><b>" + GetFilterTypeText(type, passes, "<p><i>"),
                              {&view_.Images().Icon(type)}));
        button.SetSwitched(type == band_.type);
        button.SetControlType(type == band_.type ? YControlType::NoBackground : YControlType::Button);
    }
}
