/*
 * Keeps a shown copy of the generator in step with the real one, and serves the shape menu, the
 * saved state and the pictures for the manual. Whoever edits writes into Shown() and then calls
 * Apply, which exchanges the copy with the generator, brings the controls up to date and posts
 * OnNotify. Code that writes to the generator itself calls Refresh instead, which does the same
 * without the notification. For the manual the copy is detached for a while, so that posed
 * settings can be shown in it.
 */
#include "ui/generators/signal_generator_editor.h"

#include "base/core/exception.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/dsp/model_presets.h"
#include "base/streams/files/documentation.h"
#include "base/streams/xml/store_limited.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/menus/command_menu.h"
#include "ui/generators/shape_pictures.h"
#include "ui/generators/value_rows.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/layouts.h"

namespace {

// A shape's menu id is its index, so kYShapeCount may not exceed 100, or the last shapes would be
// taken for commands.
enum MenuCommand { kPresets = 100, kRandomize, kNormalize };  // below them: the shapes

// Ignores case and returns the first match; an unknown name throws instead of falling back to a
// shape.
int32_t FindShape(const YString& name) {
    for (int32_t shape = 0; shape < kYShapeCount; ++shape) {
        if (YCompareNoCase(name, YGetShapeName(shape)) == 0) return shape;
    }
    throw YException(YFormat(YTranslate("Unknown signal shape {0}."), name));
}

}  // namespace

// The members are built in the order of their declaration: `generator_` may refer to what
// `own_generator_` holds, and `copy_` and `presets_` are built over `generator_`.
YSignalGeneratorEditor::YSignalGeneratorEditor(YControl* parent, const YString& id, YSignalGenerator* generator,
                                               YEditorMode kind)
    : YControl(parent, id),
      own_generator_(generator ? nullptr : std::make_unique<YSignalGenerator>()),
      generator_(generator ? *generator : *own_generator_),
      copy_(generator_),
      kind_(kind),
      presets_(*this, kYSignalGeneratorPresets, YMakePresetOwner(generator_)) {
    flags.save_sub_control_state = false;
    ApplyStyleDefaultSizes();
    presets_.AddAllButtons();
    presets_.Manager().OnPresetLoaded.AddHandler<&YSignalGeneratorEditor::Apply>(*this);
    pose_ends_.AddHandler<&YSignalGeneratorEditor::EndPose>(*this);

    // The switch layout must be the last one added when AddModePanel runs, as that takes
    // LastLayout(). ShowCopy comes at the end because it uses the convert button and both panels.
    AddModeButtons();
    AddLayout<YLayoutSwitch>();
    FillNormalPanel(AddModePanel(YSignalGeneratorMode::Normal, "ModeNormal", "F_SignalGenerator_Normal"));
    FillHarmonicsPanel(AddModePanel(YSignalGeneratorMode::Harmonics, "ModeHarmonics", "F_SignalGenerator_Harmonics"));
    ShowCopy();
}

YSignalGeneratorEditor::~YSignalGeneratorEditor() = default;

// --- the copy ---

void YSignalGeneratorEditor::Apply() {
    Refresh();
    PostNotify();
}

// Raises OnReplaced before ShowCopy raises OnShown, so a window can take up a replaced curve
// before it is told to show the new values. When nothing differs, only the preset caption is
// renewed.
void YSignalGeneratorEditor::Refresh() {
    presets_.ActualiseCaption();
    const YGeneratorCopy::Changes changes = copy_.Exchange();
    if (changes.replaced) OnReplaced.Raise({.sender = this});
    if (changes.any) ShowCopy();
}

void YSignalGeneratorEditor::ShowCopy() {
    YControl* panel = mode_panels_[static_cast<size_t>(Shown().Mode)];
    if (!panel->HasVisibleFlag()) panel->GetPlacingLayout()->ShowOnly(panel);
    convert_button_->SetEnabled(Shown().Mode == YSignalGeneratorMode::Normal);
    MarkHarmonics();
    YShowValuesAnew(*this);
    Invalidate();
    OnShown.Raise({.sender = this});
}

// Spreads the marks evenly from 0 to 1: a count of 4 puts "0" to "4" at 0, 0.25, 0.5, 0.75 and 1.
// The list is rebuilt only when the count differs from the last one marked.
void YSignalGeneratorEditor::MarkHarmonics() {
    const int32_t count = Shown().Harmonics.Count;
    if (count == marked_count_) return;
    marked_count_ = count;
    std::vector<YAxisRendererList::Entry> marks;
    for (int32_t i = 0; i <= count; ++i) marks.push_back({YString::FromInt(i), 1.0 * i / count});
    harmonic_marks_.SetEntries(std::move(marks));
}

// --- commands ---

void YSignalGeneratorEditor::ShowShapeMenu() {
    YMenu& menu = menu_.Open<YMenu>(this, YString("SignalTypeMenu"));
    menu.SetColumnCount(2);
    for (int32_t shape = 0; shape < kYShapeCount; ++shape) {
        // An empty size means not painted yet. The rows get the address of the picture, so it is
        // kept in the editor and not in this function.
        if (previews_[shape].Size() == YSize()) previews_[shape] = YPaintShapePreview(menu, shape);
        YContent row(YGetShapeName(shape), &previews_[shape]);
        row.Edit().space_between_text_and_image = 10;
        menu.AddItem(std::move(row), shape);
    }
    // The shape may lie between two built-in ones; the cast drops the fraction, so 2.7 selects
    // shape 2.
    menu.SetSelected(static_cast<int32_t>(Shown().Shape));
    menu.AddSeparator();
    menu.AddSeparator();
    menu.AddItem(YTranslate("Presets"), YTranslate("Shows preset manager window."), YStdIcon::Presets, kPresets);
    menu.AddItem(YTranslate("Randomize"), YTranslate("Generates random settings using presets."), YStdIcon::Randomize,
                 kRandomize);
    menu.AddItem(YTranslate("Normalize"), YTranslate("Normalize the shape?"),
                 YCommandMenu::CheckIcon(Shown().Normalize), kNormalize);
    menu.OnCloseNotify.AddHandler(*this,
                                  [this, &menu] { YRunCommand(*this, [&] { ChooseFromMenu(menu.ChosenId()); }); });
    menu.ShowModeless(this);
}

// Only the choices that change Shown() reach Apply; the others return first. In the default case
// the id is the shape's index, which makes the shape a whole number again.
void YSignalGeneratorEditor::ChooseFromMenu(int64_t id) {
    switch (id) {
        case YMenu::kNothing: return;
        case kPresets: return presets_.ShowPresetWindow();
        case kRandomize: presets_.Manager().GenerateRandomPreset(); return;
        case kNormalize: Shown().Normalize = !Shown().Normalize; break;
        default: Shown().Shape = static_cast<double>(id);
    }
    Apply();
}

// Ctrl passes 0.1 instead of 1 for a slighter change. Apply precedes GeneratorChanged, so its
// listeners find the generator already changed.
void YSignalGeneratorEditor::RandomizeHarmonicsGenerator() {
    Shown().Harmonics.Randomize(GetKeyState() & YKeyFlag::Ctrl ? 0.1 : 1);
    Shown().AnalyseSample();
    Apply();
    GeneratorChanged.Raise({.sender = this});
}

// --- XML and state ---

void YSignalGeneratorEditor::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    if (!element.HasAttribute("type")) return;
    Shown().Shape = FindShape(element.GetAttribute("type"));
    Refresh();
}

// Writes a value only if the editor owns its generator, since one passed in belongs to the caller.
// It can store `generator_` and not the copy because Apply has already handed the edits over.
bool YSignalGeneratorEditor::SaveState(YXMLItem& state) {
    const bool written = YControl::SaveState(state);
    if (!own_generator_ || !SavesValues()) return written;
    generator_.Store(YSubContext(YStoreContext::Saving(state), "value"));
    return true;
}

// Loads into the generator and then calls Refresh, not Apply, so restoring a state posts no
// OnNotify. A state without "value" leaves the generator as it is.
void YSignalGeneratorEditor::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    if (!own_generator_ || !SavesValues() || !state.HasSubItem("value")) return;
    generator_.Store(YSubContext(YStoreContext::Loading(state), "value"));
    Refresh();
}

// --- the manual, whose pictures show a posed copy ---

void YSignalGeneratorEditor::GenerateDoc(YXMLItem& doc) {
    doc.SetAttribute("info", GetHelp().IsEmpty() ? YString() : GetHelp() + YLoadDocumentation("F_SignalGenerator"));
}

// The picture is taken before the next tick.
void YSignalGeneratorEditor::PrepareForDocumentation() {
    BeginPose();
    ShowCopy();
    YControl::PrepareForDocumentation();
    pose_ends_.Post({});
}

void YSignalGeneratorEditor::GenerateDocCallback(YDocumentationContext& context) {
    BeginPose();
    Shown().ConvertToHarmonics(Shown().Table());
    ShowCopy();
    const YWeak<YSignalGeneratorEditor> alive(this);
    try {
        context.GenerateSubWindowDocumentation(*mode_panels_.back(), "#");
    } catch (...) {
        if (alive) EndPose();
        throw;
    }
    EndPose();
}

// Refresh comes first so that edits still in the copy are exchanged before the pose overwrites
// them. An end posted for an earlier picture is cancelled, or it would break off this pose.
// Detaching must precede the changes to Shown(), which are not meant for the generator.
void YSignalGeneratorEditor::BeginPose() {
    Refresh();
    pose_ends_.CancelPosted();
    copy_.SetDetached(true);
    Shown().ResetSettings();
    Shown().EnvelopeDepth = Shown().StepDepth = 0.25;
    Shown().Smoothness = 0.5;
    Shown().Actualise();
}

// Attaches the copy before Refresh, whose exchange then replaces the posed settings with those of
// the generator.
void YSignalGeneratorEditor::EndPose() {
    copy_.SetDetached(false);
    Refresh();
}
