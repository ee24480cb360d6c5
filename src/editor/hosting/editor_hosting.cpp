/*
 * Builds a plug-in's editor window, gives it a size, embeds it in the window that a host supplies
 * and takes it down again. Creating and opening are separate: CreateEditor makes the window and
 * has the recipe fill it, Open embeds it, and Close takes it out of the host but keeps its content
 * for the next opening. Sizes travel both ways, and host_size_ with host_is_sizing_ keeps a size
 * that came from the host from being sent back to it. From creation to destruction a module tick
 * drives the updates.
 */
#include "editor/hosting/editor_hosting.h"

#include <utility>

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/configuration.h"
#include "base/core/boundary.h"
#include "base/core/message_box.h"
#include "base/core/module.h"
#include "base/core/module_identity.h"
#include "editor/hosting/kept_size.h"
#include "editor/hosting/message_boxes.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/window_system.h"

namespace {

// A whole number of ticks: a period of 20 would give 5, so every fifth tick updates. The period
// must not exceed 100, or this becomes 0 and Tick divides by it.
constexpr uint32_t kTicksPerUpdate = 100 / YModule::kTickPeriod;  // a timer of its own would wake the thread apart
constexpr YSize kMinClientSize{100, 100};
constexpr int32_t kWindowFrame = 31;  // beside an editor in the user's default size
constexpr YSize kRoomForHost{0, 50};  // its title bar, when the editor is fitted to the screen

YEditorSize ToEditorSize(YSize size) { return {size.width, size.height}; }
YSize ToSize(YEditorSize size) { return {size.width, size.height}; }

YGlobalConfiguration Configuration() { return YGlobalConfiguration(YGetProductName()); }

// What fitting an editor to the screen may change.
auto StyleChoices(const YWindows& windows) {
    // The four settings are collected as values, so that two snapshots taken at different times
    // can be compared with ==.
    YXMLItem settings;
    YBuildStyleSettings(windows, settings);
    return std::array{settings.GetAttribute("EditorMode"), settings.GetAttribute("Style"),
                      settings.GetAttribute("ResizeX"), settings.GetAttribute("ResizeY")};
}

}  // namespace

// The window itself, which passes its events on to the hosting. The content is tested each time
// because it is null during a build, when layouts may already run.
class YEditorHosting::YEditor final : public YControl {
public:
    YEditor(const YString& id, YEditorHosting& hosting) : YControl(nullptr, id), hosting_(hosting) {
        flags.main_documentation = true;
        flags.focus_by_user_only = true;  // or a key that is meant for the host would turn a value
        CreateWindow();                   // it is measured as the window that it will be
    }

    void RecalculateLayout() override {
        YControl::RecalculateLayout();
        if (hosting_.content_) hosting_.content_->OnEditorLayoutRecalculated();
    }
    // Reports the size that is shown, not the argument. TellHost drops it while the editor is
    // closed or the host itself is sizing.
    void ForwardToPlugin(YSize) override { hosting_.TellHost(ToEditorSize(GetShownSize())); }
    void PrepareForDocumentation() override {
        YControl::PrepareForDocumentation();
        if (hosting_.content_) hosting_.content_->OnEditorPrepareForDocumentation();
    }
    void GenerateDocCallback(YDocumentationContext& context) override {
        if (hosting_.content_) hosting_.content_->OnEditorGenerateDocumentation(context);
    }

    // The host delivers just the kind and the key or character, so the mouse position and modifier
    // state are filled in here. False also stands for blocked input or a failure.
    bool Send(YSystemEvent key) {
        key.position = GetMousePosition();
        key.key_flags = GetKeyState();
        if (!IsInputAllowed()) return false;
        return YGuardBoundary(false, [&] { return ProcessMessage(key); });
    }

private:
    YEditorHosting& hosting_;
};

YEditorHosting::YEditorHosting(YAudioPlugin& plugin, Recipe recipe) : plugin_(plugin), recipe_(std::move(recipe)) {}

// The events stop first, so that no tick arrives during the destruction. The guard keeps a failure
// from leaving the destructor.
YEditorHosting::~YEditorHosting() {
    StopEvents();
    if (editor_) YGuardBoundary([this] { YGuiThread::CallUnwound(&plugin_, [this] { DestroyEditor(); }); });
}

YControl* YEditorHosting::Window() const { return editor_.get(); }

// --- building ---

void YEditorHosting::InitializeYWindows() {
    // Rethrown after it has been shown, so that CreateEditor ends with false. The dialogs take
    // over from the message boxes only after success, as they need the GUI manager.
    try {
        recipe_.initialize_windows();
    } catch (const YException& failure) {
        YShowExceptionMessageBox(failure.Message());
        throw;
    }
    YShowMessageBoxesAsDialogs();
}

// Does nothing when there is an editor. The lock must be recursive: FitToScreen can call
// RecreateEditor, and a failure calls DestroyEditor, both of which take it again.
bool YEditorHosting::CreateEditor() {
    if (editor_) return true;
    const YLockGuard lock(plugin_.EditorLock());
    const bool built = YGuardBoundary(false, [this] {
        if (!YWindows::Instance()) InitializeYWindows();
        YPluginConfiguration().LoadTabletMode(YWindows::TabletMode);
        editor_ = std::make_unique<YEditor>(plugin_.Description().product_name, *this);
        Build();
        // Added once for each editor, after it has been built, so Tick can rely on editor_.
        // RecreateEditor keeps the window and therefore adds no second handler.
        YGetModule()->OnTick.AddHandler<&YEditorHosting::Tick>(*this);
        PrepareEditor();
        return true;
    });
    // editor_ may be set although its build failed; left there, it would make the next call return
    // true for an unfinished editor.
    if (!built) DestroyEditor();
    return built;
}

// Replaces the content and the controls but keeps the window, so an open editor stays embedded in
// the host.
bool YEditorHosting::RecreateEditor() {
    if (!editor_) return CreateEditor();
    const YLockGuard lock(plugin_.EditorLock());
    return YGuardBoundary(false, [this] {
        {
            const YActualiseGuard guard(*editor_);
            // Before the controls, so that whatever the content refers to still exists while it is
            // destroyed.
            content_.reset();
            editor_->DeleteAllChildren();
            editor_->ClearCaptionButtons();
            Build();
            editor_->MarkMinimalSizesComputed(false);
        }
        PrepareEditor();
        // Open told only the former content, so the new one has to hear it here.
        if (open_ && content_) content_->OnOpenChanged(true);
        return true;
    });
}

void YEditorHosting::Build() {
    const YActualiseGuard guard(*editor_);
    // Noted before the recipe runs: if a rebuild throws, Tick sees no difference in mode and
    // doesn't try again on every tick.
    built_mode_ = YWindows::EditorMode;
    content_ = recipe_.build(*editor_);
}

void YEditorHosting::PrepareEditor() {
    YControlFlags& flags = editor_->flags;
    flags.move_to_screen_center = flags.auto_save_state = flags.close_on_escape = false;
    {
        const YActualiseGuard guard(*editor_);
        editor_->SetCaptionButtonFlags(kYHelpButton);
        editor_->minimal_client_size = kMinClientSize;
    }
    ChooseSize();
    // Fitting needs a window that already has a size. If it changes the style, that size is out of
    // date and is chosen again.
    if (FitToScreen()) ChooseSize();
    editor_->ActualiseWindow();
}

// Starts from the user's default, limits its width to the screen, lets the content decide and
// finally raises the result to the minimum. On a work area 1920 wide the default may take 1889. A
// width of 0 passes the limit unchanged, and unless the content then names a size, the window
// keeps the one it has.
void YEditorHosting::ChooseSize() {
    const YActualiseGuard guard(*editor_);
    const int32_t screen_width = YWindows::Get().WindowSystem().GetWorkArea().Width();
    const YString edition = plugin_.Description().GetConfigurationName();
    YEditorSize wanted = YSizeInPresentZoom(Configuration().GetDefaultSize(edition), *editor_);
    wanted.width = std::min(wanted.width, screen_width - kWindowFrame);
    if (content_) wanted = content_->ChooseSize(wanted);
    if (wanted.width <= 0) return;
    editor_->ComputeMinimalSizes();
    editor_->MarkMinimalSizesComputed(true);
    editor_->SetSize(ToSize(wanted).Max(editor_->minimal_size));
}

// Only the first editor, and only while the user has chosen no style for this product. True when it has another now.
bool YEditorHosting::FitToScreen() {
    YWindows& windows = YWindows::Get();
    if (!YWindows::PerProductStyleSettings || windows.settings_scope != YStyleSettingsScope::Maker) return false;
    // Changed before the fitting, because its callback comes back here through RecreateEditor and
    // PrepareEditor; the test above then ends the recursion.
    windows.settings_scope = YStyleSettingsScope::Product;
    const auto before = StyleChoices(windows);
    YEnsureWindowFitsTheScreen(windows, *editor_, true, kRoomForHost, [this] { RecreateEditor(); });
    if (StyleChoices(windows) == before) return false;
    // The kept default belonged to the former style. Failing to reset it doesn't keep the editor
    // from being built.
    YGuardBoundary([this] { Configuration().ResetDefaultSize(plugin_.Description().GetConfigurationName()); });
    return true;
}

// Also works without an editor or after a failed build. Close comes before the resets because it
// still uses both the content and the window.
void YEditorHosting::DestroyEditor() {
    StopEvents();
    Close();
    const YLockGuard lock(plugin_.EditorLock());
    content_.reset();
    editor_.reset();
}

// --- in the host's window ---

bool YEditorHosting::Open(uintptr_t parent) {
    Close();
    if (!CreateEditor() || !YWindows::Get().WindowSystem().HasDisplay()) return false;
    editor_->CreateWindow();
    YSystemWindow& window = *editor_->WindowData().system_window;
    window.SetEditor(&plugin_, [this] { YGuiThread::CallUnwound(&plugin_, [this] { Close(); }); });
    window.on_host_resized = [this](YSize size) { on_resized_by_host(ToEditorSize(size)); };
    window.follows_parent = follows_parent;
    // open_ is still false, so after a refusal the content has heard nothing and Close has nothing
    // to undo.
    if (!window.EmbedInHostWindow(parent)) return false;
    editor_->flags.size_only_resizing = parent != 0;
    // The size the host starts from; from here on TellHost reports only differences from it.
    host_size_ = *Size();
    open_ = true;
    if (content_) content_->OnOpenChanged(true);
    editor_->Show();
    if (recipe_.opened) {
        // By the time this runs the editor may be gone or closed, hence the weak pointer and the
        // test for visibility. The function is copied, so it doesn't depend on the hosting.
        YGuiThread::Post([editor = YWeak<YControl>(editor_.get()), opened = recipe_.opened] {
            if (editor && editor->IsOSWindowVisible()) opened(*editor);
        });
    }
    return true;
}

void YEditorHosting::Close() {
    // Cleared first, so that a nested Close returns at once and hiding the window sends no size to
    // the host.
    if (!std::exchange(open_, false)) return;
    // Guarded apart from the rest, so that the system window is destroyed even if the content
    // fails.
    YGuardBoundary([this] {
        if (content_) content_->OnOpenChanged(false);
        editor_->Hide();
    });
    editor_->flags.size_only_resizing = false;
    editor_->DestroyOSWindow();
    editor_->CreateWindow();  // or the changes of style until the next opening would pass it by
}

void YEditorHosting::Tick() {
    // Another editor has changed the mode of all. A dialog may still hold on to this one's controls.
    if (built_mode_ != YWindows::EditorMode && !editor_->FindModalOwned()) RecreateEditor();
    // Runs while the editor is closed too, unlike the content's update below.
    if (++ticks_ % kTicksPerUpdate == 0) plugin_.UpdateEditor();
    if (open_ && content_) content_->ProcessUpdate();
}

void YEditorHosting::ActualiseGUIAfterStore() {
    // The weak pointer stands for the hosting as well: its destructor destroys the editor, so an
    // empty pointer means that `this` must not be used.
    YGuiThread::Post([this, editor = YWeak<YControl>(editor_.get())] {
        if (!editor) return;
        if (content_) content_->OnStateLoaded();
        if (open_) editor->Actualise();
    });
}

// --- sizes ---

std::optional<YEditorSize> YEditorHosting::Size() {
    return editor_ ? std::optional(ToEditorSize(editor_->GetShownSize())) : std::nullopt;
}

std::optional<YEditorSize> YEditorHosting::MinimalSize() {
    return editor_ ? std::optional(ToEditorSize(editor_->minimal_size)) : std::nullopt;
}

// Some hosts don't ask for the minimum; the editor then keeps it, and is cropped.
void YEditorHosting::SetSize(YEditorSize size) {
    if (!editor_) return;
    // Silences TellHost, or the host would be asked for a new size in the middle of its own
    // resizing. Afterwards the size is read back, as the editor may not have taken the one
    // requested.
    host_is_sizing_ = true;
    YGuardBoundary([&] { editor_->SetSizeFromHost(ToSize(size)); });
    host_is_sizing_ = false;
    host_size_ = *Size();
}

// The host is asked first, and its refusal leaves the editor as it is. host_size_ is set before
// the window changes, so TellHost finds nothing new and doesn't ask again.
bool YEditorHosting::ResizeEditor(YEditorSize size) {
    if (!editor_ || !plugin_.ChangeEditorSize(size)) return false;
    host_size_ = size;
    editor_->SetSize(ToSize(size));
    return true;
}

void YEditorHosting::TellHost(YEditorSize size) {
    // With 800 x 600 known, a report of 800 x 600 is dropped, while 900 x 600 is remembered and
    // sent once.
    if (open_ && !host_is_sizing_ && std::exchange(host_size_, size) != size) plugin_.ChangeEditorSize(size);
}

bool YEditorHosting::HoldsMouse() {
    if (!editor_) return false;
    // Follows the owners upwards, so that a menu or dialog of this editor counts, but a window of
    // another editor doesn't.
    const auto is_its = [this](const YControl* window) {
        while (window && window != editor_.get()) window = window->GetOwnerWindow();
        return window != nullptr;
    };
    return std::ranges::any_of(YWindows::Get().Windows(), [&](const YControl* window) {
        return window->WindowHasMouseCapture() && is_its(window);
    });
}

// --- keys from the host ---

YKeyFlags YEditorHosting::KeyState() { return editor_ ? editor_->GetKeyState() : 0; }

bool YEditorHosting::SendCharacter(char16_t character) {
    // open_ implies that editor_ exists, so testing it first also guards the pointer.
    return open_ && editor_->Send({.kind = YSystemEvent::Character, .character = character});
}

bool YEditorHosting::SendKey(int32_t key_code, bool down) {
    return open_ && editor_->Send({.kind = down ? YSystemEvent::KeyDown : YSystemEvent::KeyUp, .key_code = key_code});
}
