// The meters panel's controls and windows.

#include <cmath>

#include "ui/controls/basic/button.h"
#include "ui/graphs/graph_editor.h"
#include "ui/graphs/meters/meter_axis.h"
#include "ui/graphs/meters/meters_panel.h"
#include "ui/graphs/meters/time_graph_settings.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/layouts.h"

namespace YMeters {
namespace {

// Serves twice: as the least width and height of the pop-up's client area, and as the least height
// of the container inside it.
constexpr int kPopupSize = 300;

// clang-format off
constexpr struct { YGraphRange range; YString (*format)(double); } kLevelAxes[] = {  // in the order of their types
    {{0, 1},    nullptr},
    {{0, 1},    YGraphFormatPowerDecibel},
    {{-80, 0},  YGraphFormatSignedDecibel},
    {{-40, 0},  YGraphFormatSignedDecibel},
    {{-18, 9},  YGraphFormatLoudnessUnits},
    {{-36, 18}, YGraphFormatLoudnessUnits},
    {{-54, 27}, YGraphFormatLoudnessUnits},
};
// clang-format on

void ShowLevelAxis(YGraphAxis& axis, YAxisRendererLevelGeneralized& marks, YAxisRendererLevelGeneralizedType type) {
    // None only takes the labels away: the axis keeps the renderer, range and formatter that it
    // had before.
    axis.show_labels = type != YAxisRendererLevelGeneralizedType::None;
    if (!axis.show_labels) return;
    marks.type = type;
    // The axis keeps a pointer, so the marks must outlive it. ApplyAxes passes members of the
    // panel, one for each side, since the two sides can show different types.
    axis.renderer = &marks;
    // The type's number is the row of the table, so a new type needs its row at the same place.
    axis.range = kLevelAxes[static_cast<size_t>(type)].range;
    axis.SetFormatter(kLevelAxes[static_cast<size_t>(type)].format);
}

YButton& MakeSwitch(YButton& button, bool& variable) {
    button.switchable = true;
    // The button works on the variable itself, so that must outlive the button. Callers pass
    // members of the panel, and the click handlers read the new state from there.
    button.SetSwitchedVariable(&variable);
    return button;
}

}  // namespace

// --- building ---

YButton& Panel::AddButton(YControl& strip, const YString& id, YStdIcon icon, const YString& help,
                          std::function<void()> on_click) {
    // The button goes into the strip's latest layout, so the strip must have one before the first
    // call.
    YButton& button = strip.LastLayout()->Add(strip.Add<YButton>(id, icon));
    // Callers pass the help untranslated.
    button.SetHelp(YTranslate(help));
    button.layout_ratio.height = 0;
    button.OnButtonClick.AddHandler(*this, std::move(on_click));
    return button;
}

void Panel::CreateButtons() {
    YContainer& strip = host_->AddLayout<YLayoutLeft>().Add(host_->Add<YContainer>("Controls"));
    strip.flags.enable_save_state = false;  // its switches are the project's
    strip.AddLayout<YLayoutVertical>();
    const auto changed = [this] { OnUserChange(); };

    mode_button_ = &AddButton(
        strip, "TimeGraphSwitch", YStdIcon::Analyse,
        "<name><img icon=analyse> button</name> switches between metering view and time graphs. Metering view provides "
        "immediate view of current values including text representation. Time graphs provide the same information in "
        "time. Since different time graphs often need different units, only the most important units are provided.",
        changed);
    MakeSwitch(*mode_button_, settings.time_graph_mode).SetSwitchedContent(YStdIcon::Signal);
    // AddButton gives a ratio of 0, so the 100 lets this button take the strip's spare height,
    // shared with the settings button if there is one.
    mode_button_->layout_ratio.height = 100;
    if (options_.show_time_graph_settings) {
        settings_button_ =
            &AddButton(strip, "TimeGraphSettings", YStdIcon::Menu,
                       "<name><img icon=menu> button</name> displays time graph settings. In this window you can "
                       "control which graphs are displayed, speed and other relevant parameters.",
                       [this] { OpenTimeGraphSettings(); });
        settings_button_->layout_ratio.height = 100;
        // The documentation is made from a temporary window that goes away with this handler. It
        // is not put into settings_window_, so a window that the user has open stays as it is.
        settings_button_->OnGenerateDoc.AddHandler(*this, [this](const YOnItemParams<YDocumentationContext*>& run) {
            YMetersTimeGraphSettings window(meters_page_, *this);
            run.item->DocumentAsSubWindow(window);
        });
    }
    if (options_.show_freeze_button) {
        // Freezing is not among the settings, so the click does not go through OnUserChange and
        // the owner is not told. The display is updated at once instead of at the next tick.
        freeze_button_ =
            &AddButton(strip, "Freeze", YStdIcon::Pause, "<name><img icon=pause> button</name> pauses the processing.",
                       [this] { UpdateDisplay(); });
        MakeSwitch(*freeze_button_, freeze);
    }
    if (options_.show_popup_button) {
        AddButton(strip, "MetersPopup", YStdIcon::Maximize,
                  "<name><img icon=maximize> button</name> shows a popup window and moves the whole metering system "
                  "into it. This is especially useful in cases where you cannot enlarge the meters or such task is too "
                  "complicated. The popup window can be arbitrarily resized. In metering mode it is useful for easier "
                  "reading from distance for example. In time graph mode it is useful for getting higher accuracy and "
                  "longer time perspective.",
                  [this] { TogglePopup(); });
    }
    if (options_.show_enable_button) {
        // No pointer to this button is kept, because ShowPage must not disable it: while the
        // meters are off, it is the way to switch them on again.
        MakeSwitch(AddButton(strip, "Enable", YStdIcon::Enable,
                             "<name><img icon=enable> button</name> enables or disables the metering system. You can "
                             "disable it to save system resources.",
                             changed),
                   settings.enabled);
    }
    AddButton(strip, "Help", YStdIcon::Help, {}, [this] {
        // The host is looked up at the click, as MoveTo may have changed it since the button was
        // made.
        if (host_) host_->ShowHelp(YHelpReason::Button, host_);
    }).flags.use_parent_help = true;
}

void Panel::CreatePages() {
    pages_ = &host_->AddLayout<YLayoutSwitch>();
    meters_page_ = &pages_->Add(host_->Add<YContainer>("Meters"));
    // Lying bars are stacked from top to bottom, hence the direction opposite to the option's
    // name.
    meters_page_->AddLayout<YLayoutClient>(options_.horizontal ? YDirection::Vertical : YDirection::Horizontal);

    graph_editor_ = &pages_->Add(host_->Add<YGraphEditor>("TimeGraphEditor"));
    graph_editor_->SetHelp(YTranslate("<name>Time graph view</name> shows the measurements in time."));
    graph_editor_->SetControlType(YControlType::NoBackground);
    graph_editor_->show_zoomer_x = graph_editor_->x_axis.show_labels = false;
    graph_editor_->OnRightClick.AddHandler<&Panel::OpenTimeGraphSettings>(*this);

    disabled_page_ = &pages_->Add(host_->Add<YContainer>("Disabled"));
}

YControl& Panel::AddAxis(const YString& id, std::unique_ptr<YAxisRenderer> marks) {
    return meters_page_->LastLayout()->Add(meters_page_->Add<YAxis>(id, std::move(marks), options_));
}

YControl& Panel::AddAxisdB(double minimum, double maximum, int step) {
    // Adding 0.5 before the cut rounds to the nearest whole step: a range of 30 gives 7.5, then 8.
    if (step < 1) step = YPointF::Truncate((maximum - minimum) / 4 + 0.5);
    return AddAxis("dB", std::make_unique<YAxisRendererVolumedBValues>(minimum, maximum, step, YString()));
}

YControl& Panel::AddAxisStereo() {
    auto marks = std::make_unique<YAxisRendererList>();
    // The marks stand at equal quarters of a range from 0 to 1, so full width is at 0.75 and the
    // last quarter leads on to the inverted end.
    marks->SetEntries({{"mono", 0}, {"33%", 0.25}, {"66%", 0.5}, {"100%", 0.75}, {"inv", 1}});
    return AddAxis("WAxis", std::move(marks));
}

// --- following the settings ---

void Panel::ShowPage() {
    YControl* page = settings.time_graph_mode ? graph_editor_.Get() : meters_page_.Get();
    // While the meters are on, hidden pages count for the size too, so changing between bars and
    // graphs needs no other room. When they are off, just the empty page counts and the panel can
    // shrink.
    pages_->include_hidden = settings.enabled;
    pages_->ShowOnly(settings.enabled ? page : disabled_page_.Get());
    YSetControlsEnabled({mode_button_, freeze_button_}, settings.enabled);
    YSetControlsEnabled({settings_button_}, settings.enabled && settings.time_graph_mode);
    Remeasure();
}

// The panel may need less room than before, but its window keeps the size that the user gave it.
void Panel::Remeasure() {
    // The parent is asked for instead of host_, because the pages sit in popup_client_ while the
    // pop-up is open.
    YControl& holder = *meters_page_->Parent();
    if (!holder.IsActualised()) return;
    if (!holder.IsWindow()) holder.RecomputeAllSizes();
    holder.MarkMinimalSizesComputed(false);
    holder.Window().Actualise();
}

void Panel::ApplyAxes() {
    ShowLevelAxis(graph_editor_->y_axis, left_axis_, settings.left_axis);
    ShowLevelAxis(graph_editor_->right_axis, right_axis_, settings.right_axis);
    graph_editor_->Invalidate();
}

// --- windows ---

void Panel::OpenTimeGraphSettings() {
    // Assigning alone would destroy the old window only after the new one had been built.
    settings_window_.reset();  // it leaves its place in the state file for the next
    settings_window_ = std::make_unique<YMetersTimeGraphSettings>(meters_page_, *this);
    settings_window_->ShowModeless();
}

void Panel::MoveTo(YControl& host) {
    // While the pop-up is open, the controls are in it and not in the old host. Then only host_
    // changes, and ClosePopup later brings the controls to the new host.
    if (host_ && host_ != &host && !popup_client_) host_->TransferChildrenTo(host);
    host_ = &host;
}

void Panel::TogglePopup() {
    // popup_client_ tells whether the pop-up is open. popup_ cannot, as it still holds the window
    // after closing.
    if (popup_client_) {
        ClosePopup();
    } else {
        OpenPopup();
    }
}

void Panel::OpenPopup() {
    if (!host_) return;
    popup_ = std::make_unique<YWindow>(host_, YString("MetersPopup"), YTranslate("Meters"));
    popup_->flags.save_values = popup_->flags.close_on_deactivate = false;
    popup_->minimal_client_size = {kPopupSize, kPopupSize};
    popup_client_ = &popup_->Add<YControlContainer>("GraphView");
    popup_client_->minimal_client_size.height = kPopupSize;
    // Controls that use their parent's help, such as the Help button, find the host's text here
    // after the move.
    popup_client_->SetHelp(host_->GetHelp());
    popup_->SetClientControl(popup_client_);
    host_->TransferChildrenTo(*popup_client_);
    // Closing the window by its own means also ends in ClosePopup, so the controls return to the
    // host.
    popup_->OnCloseNotify.AddHandler<&Panel::ClosePopup>(*this);
    popup_->Show();
    popup_->ActivateWindow();
}

// The window stays until the next one is made: this may be its own handler.
void Panel::ClosePopup() {
    // The pointer is cleared before CloseNow, so if closing raises OnCloseNotify, the nested call
    // finds null and returns at once.
    YControl* client = std::exchange(popup_client_, nullptr);
    if (!client) return;
    popup_->CloseNow();
    if (host_) client->TransferChildrenTo(*host_);
}

}  // namespace YMeters
