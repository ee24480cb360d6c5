#include "editor/adapter/adapter_editor.h"

#include "adapter/effect_adapter.h"
#include "core/text/string.h"
#include "editor/panels/builders.h"
#include "editor/panels/plugin_parameters.h"
#include "gui/style.h"
#include "streams/files/documentation.h"

namespace {

constexpr YSize kDefaultSize{960, 640};  // before the zoom

// The host hears as automation what the user and the effect change.
class PluginParametersExt final : public YPluginParameters {
public:
    PluginParametersExt(YControl* parent, YAudioEffectPluginToAudioPluginAdapter& adapter)
        : YPluginParameters(parent, "MainPluginParameters"), adapter_(adapter) {}

private:
    void OnParameterChanged(int32_t index) override {
        if (index < 0) return adapter_.ReportValuesChanged();
        if (YAutomationAdapter* parameter = adapter_.Effect().Info().Description(index).parameter) {
            parameter->SendAllAutomation();
        }
        adapter_.UpdateLatency();
    }

    YAudioEffectPluginToAudioPluginAdapter& adapter_;
};

}  // namespace

YAdapterEditor::YAdapterEditor(YAudioEffectPluginToAudioPluginAdapter& adapter, YControl& window)
    : adapter_(adapter), window_(window), bypassed_(adapter.IsBypassed()) {
    adapter.Effect().Info().editor_open = false;
    CreateMainPluginParameters(CreateEditorFrame());
}

YAdapterEditor::~YAdapterEditor() {
    StopEvents();
    if (parameters_) parameters_->SetPanelSource(nullptr);
    window_.ClearCaptionButtons();
}

YControl& YAdapterEditor::CreateEditorFrame() {
    window_.SetCaption(adapter_.Description().product_name, YCaptionType::Large);

    YCaptionButton& bypass = YAddCaptionButton(
        window_, "Bypass", {YTranslate("Bypass"), YStdIcon::Bypass},
        YTranslate("<name><img icon=bypass> Bypass button</name> (un)bypasses the plugin. If enabled, the plugin "
                   "doesn't actually process any signal, so it also saves CPU power. You can use it instead of your "
                   "host's bypass button. In most cases the outcome will be the same."),
        [this] { adapter_.SwitchBypass(bypassed_); });
    bypass.stateful = true;
    bypass.state = &bypassed_;

    YAddCaptionButton(window_, "Panic", YStdIcon::Panic, YLoadDocumentation("F_Panic"),
                      [this] { adapter_.InitProcessing(); });
    return window_;
}

void YAdapterEditor::CreateMainPluginParameters(YControl& container) {
    parameters_ = &container.Add<PluginParametersExt>(adapter_);
    container.SetClientControl(parameters_);
    parameters_->SetPanelSource(&adapter_.EffectHost());
}

// --- keeping in step ---

void YAdapterEditor::ProcessUpdate() {
    if (const bool bypassed = adapter_.IsBypassed(); std::exchange(bypassed_, bypassed) != bypassed)
        window_.Actualise();
    adapter_.EffectHost().Send(YOperation::ProcessUpdate);
}

void YAdapterEditor::OnOpenChanged(bool open) {
    adapter_.Effect().Info().editor_open = open_ = open;
    if (!open) return;
    RememberEditorSize();
    ProcessUpdate();
}

void YAdapterEditor::OnStateLoaded() {
    parameters_->RefreshAll();
    const YEditorSize size = ChooseSize({window_.GetSize().width, window_.GetSize().height});
    window_.SetWindowSize({size.width, size.height});
}

// --- the size ---

// A project may come from a larger screen.
YEditorSize YAdapterEditor::ChooseSize(YEditorSize users_default) {
    const YStyle& style = window_.GetStyle();
    YEditorSize size = adapter_.EditorLayout().size;
    if (size.width <= 0) size = users_default;
    if (size.width <= 0) size = {style.ScaleX(kDefaultSize.width), style.ScaleY(kDefaultSize.height)};
    const YRect screen = window_.GetWorkArea();
    return {std::min(size.width, screen.Width()), std::min(size.height, screen.Height())};
}

void YAdapterEditor::RememberEditorSize() {
    const YEditorSize size{window_.GetSize().width, window_.GetSize().height};
    if (open_ && std::exchange(remembered_size_, size) != size) adapter_.EditorLayout().size = size;
}
