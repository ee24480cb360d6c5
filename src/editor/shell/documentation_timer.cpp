#include "editor/shell/documentation_timer.h"

#include <algorithm>

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/path.h"
#include "base/core/random.h"
#include "base/core/system_path.h"
#include "base/platform/file_lock.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_system.h"
#include "editor/shell/style_commands.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/dialogs/help/pdf_manual.h"
#include "ui/gui/style.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/windows.h"

namespace {

constexpr int32_t kFirstDelay = 60000;  // ms
constexpr int32_t kLockRetryDelay = 5000;
constexpr int32_t kDelayPerScreenshot = 4000;
constexpr int32_t kEditScreen = 1;

// The styles that look better without knobs.
constexpr struct {
    YString style;
    YEditorMode mode;
} kBestEditorModes[] = {{"Levitation", YEditorMode::Sliders},
                        {"Marbler", YEditorMode::Sliders},
                        {"Minimalistic", YEditorMode::Buttons},
                        {"Woody", YEditorMode::Buttons}};

YEditorMode BestEditorMode(const YString& style) {
    for (const auto& best : kBestEditorModes) {
        if (YCompareNoCase(best.style, style) == 0) return best.mode;
    }
    return YEditorMode::Knobs;
}

void MoveToFront(YStringList& styles, const YString& style) {
    const int32_t index = styles.FindNoCase(style);
    if (index >= 0) std::rotate(styles.begin(), styles.begin() + index, styles.begin() + index + 1);
}

void ApplyStyle(const YXMLItem& configuration) {
    YWindows::EditorMode = YReadEditorMode(configuration);
    YApplyStyleConfiguration(YWindows::Get(), configuration);
}

}  // namespace

YGenerateScreenshotsDocumentationTimer::YGenerateScreenshotsDocumentationTimer(Plugin plugin)
    : plugin_(std::move(plugin)) {}

YGenerateScreenshotsDocumentationTimer::~YGenerateScreenshotsDocumentationTimer() {
    timer_.Stop();
    if (lock_) YGuardBoundary([this] { YGuiThread::Call([this] { ApplyStyle(users_settings_); }); });
}

void YGenerateScreenshotsDocumentationTimer::Prepare(YControl& editor) {
    const bool wanted = YWindows::GenerateScreenshots || YWindows::GenerateDocumentation;
    if (!YWindows::DocumentationMode || !wanted || std::exchange(prepared_, true)) return;
    editor_ = &editor;
    users_edit_mode_ = plugin_.get_edit_mode();
    if (YWindows::GenerateScreenshots) PlanScreenshots();
    timer_.Start(kFirstDelay);
}

void YGenerateScreenshotsDocumentationTimer::PlanScreenshots() {
    YStringList styles = editor_->GetStyle().ListStyles();
    if (styles.IsEmpty()) throw YException("No styles are available.");
    MoveToFront(styles, "Vintage");
    if (YRandomGenerator::Next() & 1) MoveToFront(styles, "Ironic");
    if (YRandomGenerator::Next() & 1) MoveToFront(styles, "Futuristic");

    const int screens = plugin_.has_easy_screen() ? 2 : 1;
    int32_t edit_mode = users_edit_mode_;
    for (const YString& style : styles) {
        for (int screen = 0; screen < screens; ++screen, edit_mode = !edit_mode) {
            YXMLItem& configuration = configurations_.emplace_back(YString("RandomStyle"));
            configuration.SetAttributeInt("EditMode", edit_mode);
            configuration.SetAttribute("Style", style);
            configuration.SetAttribute("EditorMode", kYEditorModeNames.ToIdentifier(BestEditorMode(style)));
            for (const char* name : {"ColorScheme", "SetDefaultColors", "ResizeX", "ResizeY"}) {
                configuration.SetAttribute(YString::Widen(name), "1");
            }
        }
    }
}

void YGenerateScreenshotsDocumentationTimer::OnTimer() {
    if (!lock_ && !TakeLock()) return timer_.Start(kLockRetryDelay);
    timer_.Stop();

    if (YWindows::GenerateScreenshots) {
        bool goes_on = false;
        Attempt([&] { goes_on = StepScreenshots(); });
        if (goes_on) return timer_.Start(kDelayPerScreenshot);
    }
    if (YWindows::GenerateDocumentation) Attempt([this] { GenerateManual(); });
    Attempt([this] { ApplyConfiguration(users_settings_, users_edit_mode_); });
    screenshots_.clear();
    lock_.reset();
}

bool YGenerateScreenshotsDocumentationTimer::TakeLock() {
    lock_ = YSystemFileLock::Try(YToSystemPath(YFile::CombinePath(YGetUserDataPath(), "!MUTEX.txt")));
    if (lock_) YBuildStyleSettings(YWindows::Get(), users_settings_);
    return lock_ != nullptr;
}

bool YGenerateScreenshotsDocumentationTimer::StepScreenshots() {
    if (applied_count_ > 0) editor_->GetScreenshot(screenshots_.emplace_back());
    if (applied_count_ == configurations_.size()) {
        YWindows::GenerateScreenshots = false;
        SaveScreenshots();
        return false;
    }
    const YXMLItem& next = configurations_[applied_count_++];
    ApplyConfiguration(next, static_cast<int32_t>(next.GetAttribute("EditMode").ToInteger()));
    return true;
}

void YGenerateScreenshotsDocumentationTimer::SaveScreenshots() {
    const bool has_folder = !ScreenshotFolder.IsEmpty() && YFile::Exists(ScreenshotFolder);
    const YString stem = YFile::CombinePath(has_folder ? ScreenshotFolder : YGetUserDataPath("SCREENSHOTS"), "Veltrim");
    YProgressWindow progress(YTranslate("Saving screenshots"), editor_, 0, screenshots_.size(), 0, true);
    progress.Show();
    for (int32_t number = 0; const YBitmap& screenshot : screenshots_) {
        progress.CheckCancelled();
        screenshot.SavePNGFile(stem + YString::FromInt(number, 10, 2, u'0') + ".png");
        progress.SetProgress(++number);
    }
}

// In the look that all products share.
void YGenerateScreenshotsDocumentationTimer::GenerateManual() {
    YWindows::GenerateDocumentation = false;
    YXMLItem settings;
    settings.Assign(YDefaultStyleSettings());
    YGuardBoundary([&] { settings.LoadFromFile(YGetStyleSettingsPath(false)); });
    ApplyConfiguration(settings, kEditScreen);
    YGenerateDocumentation(*editor_);
}

void YGenerateScreenshotsDocumentationTimer::ApplyConfiguration(const YXMLItem& configuration, int32_t edit_mode) {
    ApplyStyle(configuration);
    plugin_.set_edit_mode(edit_mode);
    plugin_.recreate_editor();
}

void YGenerateScreenshotsDocumentationTimer::Attempt(const std::function<void()>& work) {
    if (editor_) YRunCommand(*editor_, work);
}
