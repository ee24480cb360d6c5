#include "editor/shell/style_commands.h"

#include "base/core/boundary.h"
#include "base/core/random.h"
#include "base/core/threads/gui_thread.h"
#include "base/streams/files/file_system.h"
#include "ui/dialogs/styles/style_wizard.h"
#include "ui/gui/style.h"
#include "ui/gui/style_settings.h"
#include "ui/gui/windows.h"

namespace {

constexpr uint32_t kColorSchemeCount = 8;

struct DefaultSettings : YXMLItem {
    DefaultSettings() : YXMLItem("DefSettings") {
        SetAttribute("ColorScheme", "1");
        SetAttribute("SetDefaultColors", "1");
    }
};

void ReloadStyle(const YXMLItem* own_configuration) {
    YLoadStyle(YWindows::Get(), own_configuration);
    YWindows::Get().RecomputeStyleWindows();
}

}  // namespace

const YXMLItem& YDefaultStyleSettings() {
    static const DefaultSettings settings;
    return settings;
}

void YApplyStyleAtRandom() {
    YXMLItem settings("RandomStyle");
    YWindows::Get().GetStyle().StoreConfiguration(settings);  // the zoom stays
    const YStringList styles = YWindows::Get().GetStyle().ListStyles();
    if (!styles.IsEmpty()) settings.SetAttribute("Style", styles[YRandomGenerator::Next() % styles.Count()]);
    settings.SetAttributeInt("ColorScheme", YRandomGenerator::Next() % kColorSchemeCount);
    settings.SetAttribute("SetDefaultColors", "1");
    const auto next_mode = YEditorMode((static_cast<int>(YWindows::EditorMode) + 1) % kYEditorModeNames.kCount);
    settings.SetAttribute("EditorMode", kYEditorModeNames.ToIdentifier(next_mode));

    settings.SaveToFile(YGetStyleSettingsPath(YWindows::PerProductStyleSettings), false);
    ReloadStyle(&YDefaultStyleSettings());
}

void YResetStyleSettings(const YXMLItem* own_configuration) {
    YGuardBoundary([&] {
        YFile::Delete(YGetStyleSettingsPath(true));
        ReloadStyle(own_configuration);
    });
}

bool YOfferStyleWizard(YControl& editor) {
    YWindows& windows = YWindows::Get();
    if (windows.settings_scope != YStyleSettingsScope::None || !std::exchange(YWindows::OfferStyleWizard, false)) {
        return false;
    }
    YStyleWizard::Run(windows, &editor);
    if (YGuiThread::IsUnwinding()) {  // the host has closed the editor, and the user has not answered
        YWindows::OfferStyleWizard = true;
        return true;
    }
    YGuardBoundary([&] { YSaveStyleSettings(windows); });  // also when cancelled, so that it isn't offered again
    return true;
}
