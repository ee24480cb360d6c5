/*
 * Binds a panel of controls to an effect and keeps both in step. SetPanelSource clears the old
 * binding, has YPanelBuilder make the controls and then opens the effect's editor. What the user
 * changes goes through OnUserChange to the effect and back into the controls; what the effect
 * changes is posted by OnRequest and ends in the same refresh functions. An advanced panel is a
 * second object of this class on the same host, and leaves opening the editor and listening to
 * requests to its main panel.
 */
#include "editor/panels/plugin_parameters.h"

#include "audio/plugin/effect/effect_protocol.h"
#include "base/core/module_identity.h"
#include "base/core/text/string.h"
#include "editor/panels/builders.h"
#include "editor/panels/effect_containers.h"
#include "editor/panels/panel_builder.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/directory_dialog.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

namespace {

YEdit& EditOf(const YParameterInfo& text, YControl& control) {
    // Unchecked casts, which rely on the control having been made from this same description, as
    // CreateForText does.
    return text.look.folder ? static_cast<YDirectoryEdit&>(control).edit : static_cast<YEdit&>(control);
}

}  // namespace

YPluginParameters::YPluginParameters(YControl* parent, const YString& id, bool background, bool scrollable)
    : YPanel(parent, id, background),
      fill_container_(Add<YContainer>("fillcontainer")),
      containers_(AddLayout<YLayoutSwitch>()) {
    // With a scroller there are two containers, and SetPanelSource shows one of them.
    if (scrollable) scroller_ = &containers_.Add(Add<YScroller>("container"));
    containers_.Add(fill_container_);

    // The controls are refreshed first, so an override of OnParameterChanged finds them up to
    // date.
    loaded_by_effect_.AddHandler(*this, [this] {
        RefreshAll();
        OnParameterChanged(-1);
    });
    changed_by_effect_.AddHandler(*this, [this](const YOnItemParams<int32_t>& changed) {
        // A negative index stands for all parameters and doesn't reach OnParameterChanged.
        if (changed.item < 0) return RefreshAll();
        RefreshParameter(changed.item);
        OnParameterChanged(changed.item);
    });
}

YPluginParameters::~YPluginParameters() {
    StopEvents();
    // The effect must hear that the editor closes, and lose its callback into this panel, while
    // the members still exist.
    ClearControls();
}

YParameterInfo& YPluginParameters::Description(int32_t index) const {
    // Needs a bound host. Loops over the maps meet this, because ClearControls empties them before
    // it drops host_.
    return host_->Effect().Info().Description(index);
}

YControl* YPluginParameters::GetControl(int32_t index) const {
    const auto found = controls_.find(index);
    return found == controls_.end() ? nullptr : found->second;
}

// --- binding ---

bool YPluginParameters::Scrolls() const {
    // Unbound, a panel with a scroller scrolls; bound, the effect's description decides, and an
    // advanced panel doesn't scroll even though it is created scrollable.
    return scroller_ && (!host_ || (!main_panel_ && host_->Effect().Info().panel.scrolls));
}

void YPluginParameters::SetPanelSource(YAudioEffectPluginHost* host) {
    // The same host again changes nothing; to rebuild the controls, pass null first.
    if (host == host_) return;
    {
        const YActualiseGuard guard(*this);
        // Asked before ClearControls, which deletes the children that may hold the focus.
        const bool had_focus = ContainsFocus();
        ClearControls();
        // Must be set before the builder runs, since Description and Scrolls read it.
        host_ = host;
        if (host) {
            YPanelBuilder builder(*this, YWindows::EditorMode);
            builder.Build(Scrolls() ? scroller_->GetContainer() : fill_container_);
            if (!main_panel_) ConnectEffect(builder.User(), builder.Right());
            // Comes after ConnectEffect, because the effect may add its own controls while its
            // editor opens. A container that is still empty then is hidden.
            for (YControl* container : {&builder.User(), builder.Right()}) {
                if (container) container->SetVisible(!container->Children().empty());
            }
        }
        if (had_focus) FocusNext();
        containers_.ShowOnly(Scrolls() ? scroller_ : &fill_container_, false);
        if (Scrolls()) {
            scroller_->Invalidate();
        } else {
            fill_container_.ComputeMinimalSizes();
        }
    }
    if (IsActualised()) Actualise();
}

void YPluginParameters::ConnectEffect(YControl& user, YControl* right) {
    host_->OnRequest.AddHandler<&YPluginParameters::OnRequest>(*this);
    host_->Effect().Info().update_editor = [this](int32_t index) { RefreshParameter(index); };
    // This lives on the stack, so the effect may use the pointer during the call but must copy
    // what it wants to keep. The handlers are connected above, so that requests made while opening
    // already arrive.
    YEffectContainers containers{user, [this](int32_t index) { return GetControl(index); }, right};
    host_->Send(YOperation::OpenEditor, &containers);
}

void YPluginParameters::ClearControls() {
    if (!host_) return;
    // The order matters. The advanced panel goes while the host is still bound, and the effect is
    // told before its controls are deleted. Posted events are cancelled once the handlers are
    // gone, so that no old index reaches the next effect. The maps hold bare pointers and are
    // emptied before the controls they point to.
    advanced_panel_.reset();
    if (!main_panel_) {
        host_->Send(YOperation::EditorClosed);
        host_->OnRequest.RemoveHandlersOf(*this);
        host_->Effect().Info().update_editor = nullptr;
    }
    changed_by_effect_.CancelPosted();
    loaded_by_effect_.CancelPosted();
    group_presets_.clear();
    controls_.clear();
    caption_switches_.clear();
    fill_container_.DeleteAllChildren();
    if (scroller_) scroller_->GetContainer().DeleteAllChildren();
    host_ = nullptr;
}

void YPluginParameters::CreateAdvancedPanel() {
    advanced_panel_ = std::make_unique<YPluginParameters>(nullptr, YGetProductName() + "Advanced", true, true);
    YPluginParameters& window = *advanced_panel_;
    window.SetControlType(YControlType::Window);
    window.InitializeWindow(&Window(), YTranslate("Advanced settings"));
    window.flags.save_sub_control_state = window.flags.save_values = false;
    window.SetHelp(YTranslate("<name>Advanced settings window</name> contains more advanced settings, which are "
                              "intentionally hidden from the main plugin editor."));
    // Has to precede SetPanelSource, which would otherwise treat this window as a main panel and
    // open the effect's editor a second time.
    window.main_panel_ = this;
    window.SetPanelSource(host_);
    window.OnPluginParameterChange.AddForwardTo(OnPluginParameterChange);
}

// --- what the user changes ---

void YPluginParameters::OnUserChange(int32_t index, YControl* control) {
    if (!host_) return;
    // Other types are written in place by their controls, but a text is a copy and must be stored
    // before the effect is told. It is read from the control before locking, so the lock covers
    // just the assignment.
    if (YParameterInfo& info = Description(index); control && info.type == YParameterType::Text) {
        const YString text = EditOf(info, *control).GetText();
        const YLockGuard guard(host_->Effect().Lock());
        info.text = text;
    }
    // The refresh then starts at the main panel, because RefreshParameter passes an index down to
    // the advanced panel but not up.
    host_->Send(YOperation::ParameterChanged, index);
    (main_panel_ ? main_panel_ : this)->RefreshParameter(index);
    OnPluginParameterChange.Post({.sender = this, .control = control, .index = index});
    OnParameterChanged(index);
}

void YPluginParameters::ReportParameterChange(int32_t index) { OnUserChange(index, nullptr); }

void YPluginParameters::OnParameterChanged(int32_t index) {
    if (main_panel_) main_panel_->OnParameterChanged(index);
}

// Also switches the group on: who asks for random settings wants to hear them.
void YPluginParameters::OnGroupRandomized(int32_t index) {
    std::atomic<bool>* on = Description(index).group_switch;
    // The exchange returns the old state: a group that was off is switched on and reported, one
    // that was on is not reported again.
    if (on && !on->exchange(true)) ReportParameterChange(index);
    RefreshAll();
}

// --- what others change ---

void YPluginParameters::OnRequest(const YOnRequestParams& request) {
    // One refresh covers several loads, whereas changes carry different indices and are posted one
    // by one.
    if (request.request == YRequest::ParametersLoaded) loaded_by_effect_.PostOnce({});
    if (request.request == YRequest::ParameterChanged) changed_by_effect_.Post({.item = request.index});
}

void YPluginParameters::RefreshParameter(int32_t index) {
    if (YControl* control = GetControl(index)) {
        const YParameterInfo& info = Description(index);
        // After the user's own edit both texts are equal, so the edit field is left alone while
        // someone types in it.
        if (info.type == YParameterType::Text && EditOf(info, *control).GetText() != info.text) {
            EditOf(info, *control).SetText(info.text);
        }
        if (info.group_switch) {
            control->flags.switched_on = *info.group_switch;
            control->Actualise();
        }
        // Numbers are read from the description in place, so drawing again is enough to show a new
        // one.
        control->Invalidate();
    } else if (caption_switches_.contains(index)) {
        // A switch in a caption is no control of its own, so its owner is brought up to date
        // instead.
        caption_switches_[index]->Owner()->Actualise();
    }
    if (advanced_panel_) advanced_panel_->RefreshParameter(index);
}

void YPluginParameters::RefreshAll() {
    for (const auto& [index, control] : controls_) {
        const YParameterInfo& info = Description(index);
        // Enabled and collapsed states are set here because RefreshParameter doesn't touch them.
        control->SetEnabled(info.Has(kYParameterEnabled));
        if (info.Has(kYParameterCollapsible)) control->SetCollapsed(info.collapsed);
        RefreshParameter(index);
    }
    for (const auto& [index, button] : caption_switches_) {
        button->enabled = Description(index).Has(kYParameterEnabled);
        RefreshParameter(index);
    }
    for (const auto& presets : group_presets_) presets->ActualiseCaption();
    if (Scrolls()) scroller_->Invalidate();
    if (advanced_panel_) advanced_panel_->RefreshAll();
}

void YPluginParameters::ShowGroupSwitches() {
    for (const auto& [index, control] : controls_) {
        if (const std::atomic<bool>* on = Description(index).group_switch) control->flags.switched_on = *on;
    }
}

void YPluginParameters::RecalculateLayout() {
    YPanel::RecalculateLayout();
    if (advanced_panel_ && advanced_panel_->IsOSWindowVisible()) advanced_panel_->Actualise();
    ShowGroupSwitches();
}

// --- the manual ---

void YPluginParameters::PrepareForDocumentation() {
    YPanel::PrepareForDocumentation();
    for (const auto& [index, control] : controls_) {
        // Sets the switch that the description points to, not a copy, and nothing here turns it
        // off again.
        if (std::atomic<bool>* on = Description(index).group_switch) *on = true;
    }
    ShowGroupSwitches();
}

void YPluginParameters::GenerateDocCallback(YDocumentationContext& context) {
    // The advanced window is created without a parent, so it is documented separately.
    if (advanced_panel_) YDocumentWindow(*advanced_panel_, context);
}
