#include "editor/product/matching_window.h"

#include "audio/product/product_settings.h"
#include "base/streams/files/documentation.h"
#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/switcher.h"
#include "ui/graphs/envelope/envelope_editor.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

namespace {

constexpr int32_t kEnvelopeSize = 300;

template <typename Value, typename T>
YValueHandle MakeValue(YMatchingSettings& settings, T YMatchingSettings::*field, T from, T to) {
    auto value = std::make_unique<Value>(&(settings.*field), from, to);
    value->default_value = YMatchingSettings().*field;
    return value;
}

}  // namespace

YMatchingWindow::YMatchingWindow(YControl* owner, YEditedSettings& settings)
    : YWindow(owner, "VeltrimSettings", YTranslate("Auto-equalizer settings")), settings_(settings) {
    flags.save_sub_control_state = flags.save_values = false;
    SetHelp(YTranslate("<name>Auto-equalizer settings</name> provides additional settings for the automatic "
                       "equalization algorithm."));
    minimal_client_size.width = 460;
    AddNumbers();
    AddSwitches();

    transformation_ = &Add<YEnvelopeEditorControl>("envelope", &settings.transformation, kEnvelopeSize);
    transformation_->SetCaption(YTranslate("Transformation"), YCaptionType::Small);
    transformation_->SetHelp(YLoadDocumentation("A_Transformation"));
    SetClientControl(transformation_);
    const YOkCancelButtonBar bar(*this);
}

void YMatchingWindow::AddNumbers() {
    using S = YMatchingSettings;
    S& matching = settings_.matching;
    const auto add = [this](const YString& id, const YString& label, YValueHandle value, const YString& help) {
        AddValueControlOfEditorMode(*this, YLineOfText(YTranslate(label)), id, std::move(value)).SetHelp(help);
    };
    const bool sliders = YWindows::EditorMode == YEditorMode::Sliders;
    AddLayout<YLayoutGrid>(sliders ? 2 : 4);
    add("bottomfreq", "Bottom frequency", MakeValue<YValueFrequency>(matching, &S::AdaptionFrequencyMin, 20.0, 20000.0),
        YTranslate("<name>Bottom frequency</name> defines lowest frequency taken into account when when performing "
                   "automatic equalization. Use it to avoid unnecessary processing the bottom-end."));
    add("topfreq", "Top frequency", MakeValue<YValueFrequency>(matching, &S::AdaptionFrequencyMax, 20.0, 20000.0),
        YTranslate("<name>Top frequency</name> defines highest frequency taken into account when when performing "
                   "automatic equalization. Use it to avoid unnecessary processing the high-end."));
    add("maxbands", "Maximum bands", MakeValue<YValueNumber<int32_t>>(matching, &S::MaxAdaptionBars, 1, 10),
        YLoadDocumentation("A_MaximumBands"));
    add("SpaceInMixLimit", "Space in mix limit", MakeValue<YValueGain>(matching, &S::SpaceInMixLimit, -100.0, 0.0),
        YLoadDocumentation("A_SpaceInMixLimit"));
    if (!sliders) AddLayout<YLayoutGrid>(2);
}

void YMatchingWindow::AddSwitches() {
    YMatchingSettings& matching = settings_.matching;
    auto algorithms = std::make_unique<YValueEnum>(&matching.AdaptionAlgorithm, kYFAAlgorithmNames);
    algorithms->default_index = 0;
    auto& algorithm = Add<YSwitcher>("Algorithm", std::move(algorithms));
    algorithm.SetHelp(YLoadDocumentation("A_Algorithm"));
    AddWithLabel(*this, YLineOfText(YTranslate("Algorithm")), algorithm);

    const auto add = [this](const YString& id, const YString& label, bool& setting, const YString& help) {
        AddLayout<YLayoutTop>().Add(Add<YCheckBox>(id, YLineOfText(YTranslate(label)), &setting)).SetHelp(help);
    };
    add("neveramplify", "Never amplify", matching.NeverAmplify, YLoadDocumentation("A_NeverAmplify"));
    add("disablepassnotch", "Disable pass/notch", matching.DisablePassNotch,
        YTranslate("<name>Disable pass/notch</name> makes automatic equalization use only peak and shelf filters. This "
                   "way you can use <reference>Dry/wet</reference> parameter even in the non-linear-phase mode, "
                   "because peak and shelf filters can be affected by the ratio in this mode too."));
}

void YMatchingWindow::Refresh() {
    transformation_->SetEnvelope(&settings_.transformation);
    Actualise();
}
