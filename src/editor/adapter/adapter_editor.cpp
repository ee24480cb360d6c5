/*
 * Builds an effect's editor in a window and keeps it in step with the adapter, which holds what
 * outlives the editor: bypass, folding, sizes, active presets and the wanted screen. CreateEditor
 * comes first, since later refreshes use the parameter list it makes. ProcessUpdate then polls,
 * comparing the load count, the wanted screen and the bypass state with the copies kept here, and
 * refreshes or switches on a difference. Sizes also go the other way, from the window into the
 * layout of the screen shown, but only while the editor is open.
 */
#include "editor/adapter/adapter_editor.h"

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"
#include "base/streams/files/documentation.h"
#include "editor/adapter/adapter_meters.h"
#include "editor/adapter/easy_screen.h"
#include "editor/hosting/kept_size.h"
#include "editor/panels/builders.h"
#include "editor/panels/plugin_parameters.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/containers/splitter.h"
#include "ui/dialogs/presets/preset_window.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/system_window.h"

namespace {

constexpr YSize kDefaultSize{960, 640};  // before the zoom
// Up to eight share the modulation panel; nine or more get a folding column of their own.
// CreateStandardLayout and CreateModulationPanel have to test the same bound, or the
// multiparameters would appear twice or nowhere.
constexpr size_t kMaxMultiParametersInStrip = 8;

// The host hears as automation what the user and the effect change.
class PluginParametersExt final : public YPluginParameters {
public:
    PluginParametersExt(YControl* parent, YAudioEffectPluginToAudioPluginAdapter& adapter)
        : YPluginParameters(parent, "MainPluginParameters"), adapter_(adapter) {}

private:
    void OnParameterChanged(int32_t index) override {
        // A negative index stands for no single parameter and must not reach Description.
        if (index < 0) return adapter_.ReportValuesChanged();
        if (YAutomationAdapter* parameter = adapter_.Effect().Info().Description(index).parameter) {
            parameter->SendAllAutomation();
        } else {
            adapter_.ReportValuesChanged();  // what isn't the host's is in the project all the same
        }
        adapter_.UpdateLatency();
    }

    YAudioEffectPluginToAudioPluginAdapter& adapter_;
};

YCollapsableContainer& AddFoldingColumn(YControl& parent, const YString& id) {
    auto& column = parent.Add<YCollapsableContainer>(id, YSide::Bottom, YDirection::Horizontal);
    column.GetButton().ShowBackground(false);
    column.GetButton().idle_highlight = true;
    column.usual_window_size = kDefaultSize;
    return column;
}

YControl& AddStrip(YControl& parent, YLayout& layout, const YString& id) {
    YContainer& strip = layout.Add(parent.Add<YContainer>(id));
    strip.layout_ratio.height = 0;
    return strip;
}

}  // namespace

// bypass_button_ can be initialised from bypassed_ because the class declares bypassed_ first.
// Starting known_loads_ at the present count keeps the first ProcessUpdate from refreshing
// controls that were just built from the same state.
YAdapterEditor::YAdapterEditor(YAudioEffectPluginToAudioPluginAdapter& adapter, YControl& window,
                               YEditorOptions options)
    : window_(window),
      modulation_editors_(adapter, window),
      adapter_(adapter),
      options_(std::move(options)),
      bypassed_(adapter.IsBypassed()),
      bypass_button_(bypassed_),
      known_loads_(adapter.LoadCount()) {
    // A built editor isn't an open one yet; OnOpenChanged sets this to true.
    adapter.Effect().Info().editor_open = false;
}

YAdapterEditor::~YAdapterEditor() {
    StopEvents();
    adapter_.MeterFeed().open = false;
    // The pointer is weak because the control belongs to its container and may go before the
    // editor does. If it is still there, it has to let go of the effect host now.
    if (parameters_) parameters_->SetPanelSource(nullptr);
    // What the window grew by for the effect's own controls is given back with them, unless all sizes have been reset.
    if (SizeOfScreen().size.width > 0) RememberEditorSize();
    // With open_ false RememberEditorSize writes nothing, so a new layout after the buttons have
    // gone can't change the kept size.
    open_ = false;
    window_.ClearCaptionButtons();
}

// --- building ---

void YAdapterEditor::CreateEditor() {
    YControl& frame = CreateEditorFrame();
    if (options_.standard_layout) {
        CreateStandardLayout(frame);
    } else {
        CreateMainPluginParameters(frame);
    }
    // This comes after the layout because ShowScreen also moves the meters, which have to exist by
    // then.
    if (easy_screen_) ShowScreen(adapter_.ActivePresets().edit_screen);
}

YControl& YAdapterEditor::CreateEditorFrame() {
    window_.flags.upper_case_text = false;  // its caption is a name
    window_.SetCaption(adapter_.Description().product_name, YCaptionType::Large);
    if (options_.presets) {
        presets_.emplace(window_, adapter_.Presets());
        presets_->AddPresetButtons().SetHelp(YLoadDocumentation("F_Presets"));
    }
    // Whether there are two screens is decided here, once. Without active presets the edit screen
    // is built in the window itself and easy_screen_ stays null, which the other methods take to
    // mean that there is nothing to switch.
    YControl& frame = options_.presets && adapter_.ActivePresets().Exist() ? CreateActivePresetsPanel() : window_;

    YCaptionButton& bypass = YAddCaptionButton(
        window_, "Bypass", {YTranslate("Bypass"), YStdIcon::Bypass},
        YTranslate(
            "<name><img icon=bypass> Bypass button</name> (un)bypasses the plugin. If enabled, the signal passes "
            "through unchanged. You can use it instead of your host's bypass button. In most cases the outcome "
            "will be the same."),
        [this] {
            // The click has already changed bypass_button_. Copying it before telling the adapter
            // keeps ProcessUpdate from taking the user's own click for a change from outside.
            bypassed_ = bypass_button_;
            adapter_.SwitchBypass(bypassed_);
        });
    bypass.stateful = bypass.gap_after = true;
    bypass.state = &bypass_button_;

    YAddCaptionButton(window_, "Panic", YStdIcon::Panic, YLoadDocumentation("F_Panic"),
                      [this] { adapter_.InitProcessing(); });
    return frame;
}

YControl& YAdapterEditor::CreateActivePresetsPanel() {
    auto& screens = window_.AddLayout<YLayoutSwitch>();
    screens.include_hidden = false;
    easy_screen_ = &screens.Add(window_.Add<YEasyScreen>(adapter_));
    edit_screen_ = &screens.Add(window_.Add<YContainer>("ActivePresetsEditor"));

    YCaptionButton& edit = YAddCaptionButton(window_, "EditButton", {YTranslate("Edit"), YStdIcon::Pencil},
                                             YLoadDocumentation("F_ActivePresets"), [] { /* the tick follows */ });
    edit.stateful = edit.gap_after = true;
    // The button works directly on the adapter's flag. The next ProcessUpdate finds that it no
    // longer fits the screen shown, and ApplyEditorMode switches.
    edit.state = &adapter_.ActivePresets().edit_screen;
    return *edit_screen_;
}

void YAdapterEditor::CreateStandardLayout(YControl& frame) {
    YModulation& modulation = adapter_.Modulation();
    if (modulation.MultiParameters().size() > kMaxMultiParametersInStrip) {
        YCollapsableContainer& column = frame.AddLayout<YLayoutRight>().Add(AddFoldingColumn(frame, "MultiParameters"));
        column.BindCollapsed(true);
        column.GetContainer().AddLayout<YLayoutGrid>(2).vertical_fill = true;
        modulation_editors_.FillMultiParameters(column.GetContainer());
    }

    // CreatePanels also sets right_panel_, which the next line dereferences.
    YControl& left = CreatePanels(frame);
    YControl& right = right_panel_->GetContainer();
    YLayout& right_column = right.AddLayout<YLayoutVertical>();

    YControl& user_controls = options_.user_controls_in_left_panel
                                  ? AddStrip(left, left.AddLayout<YLayoutTop>(), "UserControls")
                                  : AddStrip(right, right_column, "UserControls");
    if (options_.add_user_controls) options_.add_user_controls(user_controls);
    user_controls.SetVisible(!user_controls.Children().empty());

    if (options_.show_meters) {
        meters_place_ = &right_column.Add(right.Add<YContainer>("Meters"));
        meters_ = std::make_unique<YAdapterMeters>(adapter_, *meters_place_, options_.meters);
        user_controls.layout_border = meters_place_->layout_border;
    }
    CreateMainPluginParameters(left);

    // modulation_panel_ then stays null, and the refresh after a load passes it over.
    if (modulation.MultiParameters().empty() && !modulation.Modulators()) return;
    if (options_.modulation_in_left_panel) {
        CreateModulationPanel(left, left.AddLayout<YLayoutBottom>());
    } else {
        CreateModulationPanel(right, right_column);
    }
}

// Both panels are children of the splitter if there is one, else of the frame. The splitter has
// two columns and one row, hence the cell {1, 0} for the right panel, which also has to know
// splitter and cell.
YControl& YAdapterEditor::CreatePanels(YControl& frame) {
    YSplitter* splitter = options_.splitter ? &frame.Add<YSplitter>("LeftRightSplitter") : nullptr;
    YControl& parent = splitter ? *splitter : frame;
    YContainer& left = parent.Add<YContainer>("LeftPanel");
    right_panel_ = &AddFoldingColumn(parent, "RightPanel");
    right_panel_->layout_ratio.width = splitter ? 1 : 0;
    if (splitter) {
        constexpr YPoint kRightCell{1, 0};
        splitter->SetDimensions({2, 1});
        splitter->SetControl({0, 0}, &left);
        splitter->SetControl(kRightCell, right_panel_);
        right_panel_->linked_splitter = splitter;
        right_panel_->splitter_cell = kRightCell;
        frame.SetClientControl(splitter);
    } else {
        auto& row = frame.AddLayout<YLayoutHorizontal>();
        row.Add(left);
        row.Add(*right_panel_);
    }
    // The flag is bound by its address in the adapter's layout. When a load has changed it,
    // ActualiseGUIAfterStore calls ApplyCollapsed to make the panel follow.
    right_panel_->BindCollapsed(&adapter_.EditorLayout().right_panel_collapsed);
    return left;
}

void YAdapterEditor::CreateModulationPanel(YControl& parent, YLayout& layout) {
    const size_t multi_parameters = adapter_.Modulation().MultiParameters().size();
    const bool modulators = adapter_.Modulation().Modulators();
    YPanel& panel = layout.Add(parent.Add<YPanel>("MultiLFOContainer", true));
    modulation_panel_ = &panel;
    YString caption = modulators ? YTranslate("Multiparameters & Modulators") : YTranslate("Multiparameters");
    if (multi_parameters == 0) caption = YTranslate("Modulators");
    panel.SetCaption(caption, YCaptionType::Small);
    panel.layout_ratio.height = 0;
    panel.flags.collapsable = true;
    bool& collapsed = adapter_.EditorLayout().modulation_panel_collapsed;
    panel.SetCollapsed(collapsed);
    // The handler runs long after this method has returned. That works because both captured names
    // are references to objects living elsewhere: the panel in its parent and the flag in the
    // adapter's layout.
    panel.OnNotify.AddHandler(*this, [&] { collapsed = panel.IsShownCollapsed(); });

    auto& strips = panel.AddLayout<YLayoutClient>(options_.modulation_side_by_side ? YDirection::Horizontal
                                                                                   : YDirection::Vertical);
    if (multi_parameters > 0 && multi_parameters <= kMaxMultiParametersInStrip) {
        modulation_editors_.FillMultiParameters(AddStrip(panel, strips, "MultiParameters"));
    }
    if (modulators) modulation_editors_.FillModulators(AddStrip(panel, strips, "LFOs"));
}

void YAdapterEditor::CreateMainPluginParameters(YControl& container) {
    parameters_ = &container.Add<PluginParametersExt>(adapter_);
    container.SetClientControl(parameters_);
    parameters_->SetPanelSource(&adapter_.EffectHost());
}

// --- keeping in step ---

void YAdapterEditor::ProcessUpdate() {
    // Loads come first, so that the steps below already work with refreshed controls.
    if (known_loads_ != adapter_.LoadCount()) ActualiseGUIAfterStore();
    ApplyEditorMode();
    // The exchange stores the new state and yields the old one, so the button and the window are
    // updated once for a change and not on every call.
    if (const bool on = adapter_.IsBypassed(); std::exchange(bypassed_, on) != on) {
        bypass_button_ = on;
        window_.Actualise();
    }
    if (presets_) presets_->ActualiseCaption();
    adapter_.EffectHost().Send(YOperation::ProcessUpdate);
    modulation_editors_.Update();
    YModulation& modulation = adapter_.Modulation();
    // Learning normally ends in OnOpenChanged, which isn't called when the host merely hides the
    // window; without this it would go on unseen.
    if (modulation.IsLearning() && IsClosedByHost()) modulation.FinishLearn();
    if (meters_) meters_->Update();
}

bool YAdapterEditor::IsClosedByHost() const { return window_.WindowData().system_window->IsClosedByHost(); }

// open_ has to be set before RememberEditorSize, which does nothing while it is false. The
// ProcessUpdate on opening catches up with whatever changed while the editor was closed.
void YAdapterEditor::OnOpenChanged(bool open) {
    open_ = open;
    adapter_.Effect().Info().editor_open = open;
    adapter_.MeterFeed().open = open;
    if (open) {
        RememberEditorSize();
        ProcessUpdate();
    } else {
        modulation_editors_.CloseWindows();
        adapter_.Modulation().FinishLearn();
        if (meters_) meters_->ClosePopup();
    }
}

// A project has sizes; a preset or a slot has only the rest.
void YAdapterEditor::OnStateLoaded() {
    modulation_editors_.Update();  // before a drag in one of their windows reaches the loaded project
    // The refresh can lay out or resize the window, and RememberEditorSize would then write that
    // size over the loaded one. So the layout is copied before and put back after. Only then is
    // the window sized, from the loaded size or, on an edit screen without one, from the size it
    // had last.
    const YEditorLayout loaded = adapter_.EditorLayout();
    ActualiseGUIAfterStore();
    adapter_.EditorLayout() = loaded;
    ApplyEditorSize(remembered_size_);
}

void YAdapterEditor::ActualiseGUIAfterStore() {
    // Taken first, so that the next ProcessUpdate doesn't refresh again for the same load.
    known_loads_ = adapter_.LoadCount();
    {
        const YActualiseGuard guard(window_);
        parameters_->RefreshAll();
        if (right_panel_) right_panel_->ApplyCollapsed();
        if (modulation_panel_) modulation_panel_->SetCollapsed(adapter_.EditorLayout().modulation_panel_collapsed);
        if (meters_) meters_->LoadSettings();
        // The loaded state can have other active presets. While the edit screen shows, this can
        // wait, since ShowScreen builds these editors on every switch to the easy screen.
        if (shows_easy_screen_) easy_screen_->BuildActivePresetEditors();
        window_.MarkMinimalSizesComputed(false);
    }
    ApplyEditorMode();
    window_.Actualise();
}

// --- the two screens ---

void YAdapterEditor::ApplyEditorMode() {
    const bool edit = adapter_.ActivePresets().edit_screen;
    // The two flags have opposite senses, so being equal means that the wrong screen is showing:
    // edit = true with shows_easy_screen_ = true goes on, edit = true with false returns.
    if (!easy_screen_ || edit != shows_easy_screen_) return;
    {
        const YActualiseGuard guard(window_);
        ShowScreen(edit);
        window_.ComputeMinimalSizes();
    }
    // ShowScreen has already changed shows_easy_screen_, so this looks up the size kept for the
    // new screen. The configured default counts only on the edit screen, and only if no size is
    // kept.
    ApplyEditorSize(adapter_.Configuration().GetDefaultSize(adapter_.Description().GetConfigurationName()));
    window_.Actualise();
    RememberEditorSize();
}

// Both callers make sure that easy_screen_ is set, and edit_screen_ is set along with it, so
// neither is checked here.
void YAdapterEditor::ShowScreen(bool edit) {
    shows_easy_screen_ = !edit;
    edit_screen_->SetVisible(edit);
    easy_screen_->SetVisible(!edit);
    if (!edit) easy_screen_->BuildActivePresetEditors();
    // The two screens share one set of meters, which moves to whichever is shown.
    if (meters_) meters_->MoveTo(edit ? *meters_place_ : easy_screen_->MetersPlace());
}

// --- the size ---

YKeptEditorSize& YAdapterEditor::SizeOfScreen() const {
    YEditorLayout& layout = adapter_.EditorLayout();
    return shows_easy_screen_ ? layout.easy_size : layout.size;
}

// The easy screen starts as small as it can be. A project may come from a larger monitor.
YEditorSize YAdapterEditor::ChooseSize(YEditorSize users_default) {
    const YStyle& style = window_.GetStyle();
    // The first candidate with a positive width wins: the size kept for this screen, then 1 by 1
    // or the user's default, then the built-in size scaled by the zoom. The work area caps each
    // side by itself: 2500 by 900 on a work area of 1920 by 1040 becomes 1920 by 900.
    YEditorSize size = YSizeInPresentZoom(SizeOfScreen(), window_);
    if (size.width <= 0) size = shows_easy_screen_ ? YEditorSize{1, 1} : users_default;
    if (size.width <= 0) size = {style.ScaleX(kDefaultSize.width), style.ScaleY(kDefaultSize.height)};
    const YRect monitor = window_.GetWorkArea();
    return {std::min(size.width, monitor.Width()), std::min(size.height, monitor.Height())};
}

void YAdapterEditor::ApplyEditorSize(const YKeptEditorSize& unless_known) {
    // OnStateLoaded passes remembered_size_ itself, which a layout during SetWindowSize may
    // change. The size is therefore worked out completely before the window is touched.
    const YEditorSize size = ChooseSize(YSizeInPresentZoom(unless_known, window_));
    window_.SetWindowSize({size.width, size.height});
}

void YAdapterEditor::RememberEditorSize() {
    const YKeptEditorSize size = YKeepSize(window_, window_.GetSize());
    // While the editor is closed, the condition stops before the exchange and remembered_size_
    // keeps its value. While it is open, a second layout at the same size writes nothing.
    if (open_ && std::exchange(remembered_size_, size) != size) SizeOfScreen() = size;
}

// --- the manual, which begins with the easy screen ---

void YAdapterEditor::OnEditorPrepareForDocumentation() {
    // The last condition stops calls that come while the edit screen is being documented; they
    // would switch back to the easy screen.
    if (!YWindows::DocumentationMode || !easy_screen_ || documenting_edit_screen_) return;
    // A filled plain_help_ shows that the text has been added already, so preparing twice doesn't
    // add it twice.
    if (!plain_help_) {
        plain_help_ = window_.GetHelp();
        window_.SetHelp(*plain_help_ + "<p><p>" + YLoadDocumentation("F_ActivePresets"));
    }
    adapter_.ActivePresets().edit_screen = false;
    ApplyEditorMode();
}

void YAdapterEditor::OnEditorGenerateDocumentation(YDocumentationContext& context) {
    if (!YWindows::DocumentationMode || documenting_edit_screen_) return;
    if (easy_screen_) {
        adapter_.ActivePresets().edit_screen = true;
        ApplyEditorMode();
        // Takes the help without the addition and empties plain_help_ for the next run. If nothing
        // was prepared, the window's present help is kept instead.
        const YString help = std::exchange(plain_help_, {}).value_or(window_.GetHelp());
        window_.SetHelp(YLoadDocumentation("F_EditMode"));
        // Set around the nested run on the same window, so that this method returns at once if it
        // is called again from there.
        documenting_edit_screen_ = true;
        context.GenerateSubWindowDocumentation(window_, "Edit mode");
        documenting_edit_screen_ = false;
        window_.SetHelp(help);
    }
    YPresetWindow selector(window_, adapter_.Presets(), {});
    context.DocumentAsSubWindow(selector, "Preset selector");
    DocumentEditorWindows(context);
}

void YAdapterEditor::DocumentEditorWindows(YDocumentationContext& context) {
    // An editor is opened while the argument is evaluated, then documented and closed before the
    // next one opens. A null result leaves out that section and nothing else.
    const auto document = [&](YControl* editor, const YString& title) {
        if (editor) context.DocumentAsSubWindow(*editor, title);
        modulation_editors_.CloseWindows();
    };
    document(modulation_editors_.OpenModulatorEditor(0), "Plugin LFO editor");
    document(modulation_editors_.OpenArpEditor(), "Plugin arpeggiator editor");
    document(modulation_editors_.OpenMultiParameterEditor(0), "Plugin MultiParameter editor");
    document(modulation_editors_.OpenControllerEditor(), "Plugin MIDI editor");
}
