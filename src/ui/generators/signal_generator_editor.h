#pragma once

#include "ui/controls/popup.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/generators/generator_copy.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphs/axis/axis_renderer.h"
#include "ui/graphs/steps/bar_graph.h"

class YButton;

// Edits the shape of a signal generator: as layers over a built-in shape, or as harmonics. Its buttons open four more
// windows, which go with it. All of them show one copy of the generator, which may be playing. GUI thread.
//
//     auto& editor = page.Add<YSignalGeneratorEditor>("Shape", &lfo.Generator, YWindows::EditorMode);
//     lfo.OnEditorUpdate.AddHandler<&YSignalGeneratorEditor::Refresh>(editor);
//
// OnNotify is posted after every edit. By the time of that, and of the events below, the generator has the change.
class YSignalGeneratorEditor : public YControl {
public:
    using ItemEvent = YEvent<YOnItemParams<int>>;

    // The generator outlives the editor. Without one it edits its own, which the window's state file keeps.
    explicit YSignalGeneratorEditor(YControl* parent, const YString& id = {}, YSignalGenerator* generator = nullptr,
                                    YEditorMode kind = YEditorMode::Buttons);
    ~YSignalGeneratorEditor() override;

    // What the user has changed
    YEvent<YOnNotifyParams> ValuesChanged;    // the shape, one of the two depths or the smoothness
    YEvent<YOnNotifyParams> PhaseChanged;     // in the viewer
    YEvent<YOnNotifyParams> AdvancedChanged;  // phase, a skew or the midpoint
    YEvent<YOnNotifyParams> CustomShapeChanged;
    YEvent<YOnNotifyParams> GeneratorChanged;  // a setting of the harmonics generator
    ItemEvent StepsChanged, StepTypeChanged;
    ItemEvent HarmonicLevelChanged, HarmonicPhaseChanged;  // of an added harmonic; the second is item 0
    ItemEvent MagnitudeChanged, PhaseBarChanged;

    YSignalGenerator& Generator() const { return generator_; }
    void Refresh();  // after the generator was changed from elsewhere; it ends no drag

    // --- for its windows ---
    YSignalGenerator& Shown() { return copy_.shown; }
    YEditorMode Kind() const { return kind_; }
    void Apply();                        // after changing Shown()
    YEvent<YOnNotifyParams> OnShown;     // Shown() has changed in any way
    YEvent<YOnNotifyParams> OnReplaced;  // raised before it when a curve or a switch has come from elsewhere

    void OpenAdvancedEditor();
    void OpenCustomShapeEditor();
    void OpenStepSequencer();
    void OpenHarmonicsGenerator();

    void LoadFromXml(YXMLItem& element) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    void GenerateDoc(YXMLItem& doc) override;
    void PrepareForDocumentation() override;
    void GenerateDocCallback(YDocumentationContext& context) override;

private:
    void AddModeButtons();
    void AddModeButton(YSignalGeneratorMode mode, const YString& id, const YString& help);
    YControl& AddModePanel(YSignalGeneratorMode mode, const YString& id, const YString& topic);
    void FillNormalPanel(YControl& panel);
    void FillTrackers(YControl& trackers);
    void FillHarmonicsPanel(YControl& panel);
    void AddBars(YControl& panel, YBarGraph& bars, const YString& id, const YString& name, const YString& help);
    template <typename SubWindow>
    void Opens(YButton& button, void (YSignalGeneratorEditor::*open)());

    void ShowCopy();
    void MarkHarmonics();
    void ShowShapeMenu();
    void ChooseFromMenu(int64_t id);
    void RandomizeHarmonicsGenerator();
    void BeginPose();
    void EndPose();

    const std::unique_ptr<YSignalGenerator> own_generator_;
    YSignalGenerator& generator_;
    YGeneratorCopy copy_;
    const YEditorMode kind_;

    std::array<YControl*, 2> mode_panels_ = {};  // by YSignalGeneratorMode
    YButton* convert_button_ = nullptr;
    YBarGraph magnitudes_, phases_;
    YAxisRendererList harmonic_marks_;
    int32_t marked_count_ = 0;
    std::array<YBitmap, kYShapeCount> previews_;  // painted when the menu first opens
    YEvent<YOnNotifyParams> pose_ends_;

    YPresetControls presets_;
    YPopup menu_, advanced_, custom_shape_, steps_, harmonics_generator_;
};
