/*
 * Connects the caption buttons, the menu and the window of an editor's presets to one preset
 * manager, which does the loading and saving. Clicks go to the manager directly or open the menu
 * or window; the manager's events come back to ActualiseCaption, which keeps the shown name
 * current. Dialogs may delete the editor and this object with it, so methods that open one test
 * weak references before they go on.
 */
#include "ui/dialogs/presets/preset_controls.h"

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "base/presets/preset_exchange.h"
#include "base/streams/network/maker_server.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/dialogs/presets/preset_prompts.h"
#include "ui/dialogs/presets/preset_window.h"
#include "ui/gui/caption_button.h"

namespace {

constexpr size_t kMaxMenuEntries = 100;
// Menu ids of presets are their positions, at most 99, so the commands' ids cannot meet them.
enum MenuCommand { kAdd = 100000, kShowWindow, kEdit };  // the presets count from 0

YContent PresetsButtonContent(const YString& preset_name) {
    return preset_name.IsEmpty() ? YContent(YTranslate("Presets"), YStdIcon::Presets) : YLineOfText(preset_name);
}

void AddMenuCommands(YMenu& menu, bool offer_edit) {
    const YString description = YTranslate("Shows a preset editor providing additional features.");
    menu.AddItem("Add", description, YStdIcon::Add, kAdd);
    menu.AddItem("Presets", description, YStdIcon::Presets, kShowWindow);
    if (offer_edit) menu.AddItem("Edit", description, YStdIcon::Pencil, kEdit);
    menu.AddItem("Close", YTranslate("Closes this menu."), YStdIcon::Close, YMenu::kNothing);
}

}  // namespace

// The manager reference is bound to the object that own_manager_ holds, so own_manager_ must stay
// declared before manager_: members are initialised in the order of their declaration.
YPresetControls::YPresetControls(YControl& editor, YString name, YPresetOwner owner, YPresetPreview preview)
    : editor_(&editor),
      own_manager_(std::make_unique<YPresetManager>(std::move(name), std::move(owner))),
      manager_(*own_manager_),
      preview_(std::move(preview)) {}

YPresetControls::YPresetControls(YControl& editor, YPresetManager& manager, YPresetPreview preview)
    : editor_(&editor), manager_(manager), preview_(std::move(preview)) {}

// Defined here because the header only declares YPresetWindow, and deleting the window needs the
// complete type.
YPresetControls::~YPresetControls() = default;

// --- the buttons ---

YCaptionButton& YPresetControls::AddButton(const YString& id, YContent content, std::function<void()> on_click,
                                           const YString& help) {
    YCaptionButton& button = editor_->AddCaptionButton(std::make_unique<YCaptionButton>(id, std::move(content)));
    button.OnClick.AddHandler(*this, std::move(on_click));
    button.SetHelp(YTranslate(help));
    return button;
}

YCaptionButton& YPresetControls::AddRandomButton() {
    YCaptionButton& button = AddButton(
        "Random", {YTranslate("Random"), YStdIcon::Randomize}, [this] { manager_.GenerateRandomPreset(); },
        "<name><img icon=randomize> Random button</name> generates random settings using existing presets.");
    button.gap_after = true;
    return button;
}

YCaptionButton& YPresetControls::AddPresetButtons(int32_t width) {
    return AddStrip(width, [this] {
        if (editor_->GetKeyState() & YKeyFlag::Ctrl) {
            manager_.LoadRandomPreset();
        } else {
            ShowPresetWindow();
        }
    });
}

YCaptionButton& YPresetControls::AddPresetMenuButtons() {
    return AddStrip(kNameWidth, [this] { ShowPresetsMenu(); });
}

YCaptionButton& YPresetControls::AddStrip(int32_t width, std::function<void()> on_click) {
    shown_name_ = manager_.CurrentPreset().name;
    // With width 0 the button starts as "Presets" although shown_name_ already holds the current
    // name, so the caption stays until the name changes. With -1 it starts with the name and fits
    // its width to it; with 160 it is at least 160 wide.
    YCaptionButton& presets = AddButton(
        "PresetsButton", PresetsButtonContent(width != 0 ? shown_name_ : YString()), std::move(on_click),
        "<name><img icon=presets /> Presets button</name> displays a window where you can load and manage available "
        "presets. Hold <control>Ctrl</control> to load a random preset instead.");
    presets.upper_case_text = false;
    presets.auto_size = width <= 0;
    presets.minimal_client_size.width = std::max(width, 0);
    presets_button_ = &presets;
    manager_.OnCurrentPresetChanged.AddHandler<&YPresetControls::ActualiseCaption>(*this);
    manager_.OnPresetLoaded.AddHandler<&YPresetControls::ActualiseCaption>(*this);  // pasted settings may name theirs

    AddButton(
        "PresetPrevious", YStdIcon::LeftTriangle, [this] { manager_.LoadNextPreset(-1); },
        "<name><img icon=lefttriangle> Left arrow button</name> loads previous preset.");
    AddButton(
        "PresetNext", YStdIcon::RightTriangle, [this] { manager_.LoadNextPreset(1); },
        "<name><img icon=righttriangle> Right arrow button</name> loads next preset.");
    YCaptionButton& random = AddButton(
        "PresetRandom", YStdIcon::Randomize, [this] { manager_.LoadRandomPreset(); },
        "<name><img icon=randomize> Randomize button</name> loads a random preset.");
    random.gap_after = true;
    return presets;
}

void YPresetControls::AddClipboardButtons() {
    AddButton(
        "Copy", YStdIcon::ClipboardCopy, [this] { manager_.ClipboardCopy(); },
        "<name><img icon=clipboardcopy> button</name> copies the settings into the system clipboard.");
    YCaptionButton& paste = AddButton(
        "Paste", YStdIcon::ClipboardPaste, [this] { YRunCommand(*editor_, [this] { manager_.ClipboardPaste(); }); },
        "<name><img icon=clipboardpaste> button</name> loads the settings from the system clipboard.");
    paste.gap_after = true;
}

void YPresetControls::AddAllButtons() {
    AddRandomButton();
    AddPresetButtons();
    AddClipboardButtons();
}

void YPresetControls::ActualiseCaption() {
    const YString name = manager_.CurrentPreset().name;
    // The pointer is null until a strip has been added, and it is weak, so a deleted button is
    // passed over too.
    if (!presets_button_ || name == shown_name_) return;
    shown_name_ = name;
    presets_button_->content = PresetsButtonContent(name);
    editor_->Actualise();
}

// --- the window ---

void YPresetControls::ShowPresetWindow() {
    const YWeak alive(this);
    // Packing and exchange each have a guard of their own, so a failure in one does not keep the
    // window from opening.
    YGuardBoundary([this] { manager_.Library().PackPlainPresets(); });
    if (manager_.online_exchange && YMakerServer::Get().Exists() &&
        YIsPresetExchangeDue(manager_.Library().Read()->root, manager_.exchange_interval_days)) {
        YGuardBoundary([this] { YRunPresetExchange(manager_.Name(), editor_); });
    }
    if (!alive || !editor_) return;
    // The new window is complete before the assignment deletes an earlier one.
    window_ = std::make_unique<YPresetWindow>(*editor_, manager_, preview_);
    window_->ShowModeless(editor_);
}

// --- the menu ---

bool YPresetControls::ShowPresetsMenu(bool offer_edit) {
    const YWeak alive(this);
    // The presets are pointers into this reading, so it must be held until the chosen one has been
    // applied.
    const auto contents = manager_.Library().Read();
    YPresetList presets = YPresetsIn(contents->root);
    presets.resize(std::min(presets.size(), kMaxMenuEntries));

    YMenu menu(editor_);
    // Count() is taken before the item is added, so the first preset gets id 0, and each id is the
    // preset's index in the list.
    for (const YXMLItem* preset : presets) menu.AddItem(YMakePresetEntry(*preset, preview_, *editor_), menu.Count());
    AddMenuCommands(menu, offer_edit);
    // The weak reference must be tested before editor_, which is a member and may be gone with
    // this object.
    if (menu.ShowModal(editor_) != YModalValue::Ok || !alive || !editor_) return false;

    const int64_t chosen = menu.ChosenId();
    YRunCommand(*editor_, [&] {
        if (chosen == kAdd) return AddPreset();
        if (chosen == kShowWindow) return ShowPresetWindow();
        // kEdit passes all three tests without effect, as it is far above the number of presets,
        // and is left to the caller.
        if (chosen >= 0 && chosen < std::ssize(presets) && !manager_.ApplyPreset(*presets[chosen])) {
            YThrowPresetRefused();
        }
    });
    // The command may have deleted this object, so only a local value is used here.
    return chosen == kEdit;
}

void YPresetControls::AddPreset() {
    const YWeak alive(this);
    YXMLItem preset(kYPresetElement);
    // Presets with a picture are listed without a name, so none is asked for. Otherwise the first
    // proposal is "Preset 1", unless that is taken.
    if (!preview_.paint && !YAskNewPresetName(preset, manager_.Library().Read()->root, 0, editor_)) return;
    if (!alive || !manager_.FillPreset(preset)) return;
    YReportDamagedPresets(manager_.Library().Change([&](YXMLItem& root) { YAddPreset(root, preset); }), editor_);
}
