#include "ui/gui/style_settings.h"

#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/streams/built_in_resources.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_system.h"
#include "ui/gui/style.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr YString kZoomAttributes[] = {"ResizeX", "ResizeY"};
constexpr YString kModeAttributes[] = {"EditorMode"};
constexpr YString kLookAttributes[] = {"Style",      "ColorScheme", "SetDefaultColors", "InvertColors",
                                       "MainColor0", "MainColor1",  "MainColor2",       "MainColor3"};
// What the user chooses at once: colours go with their style and with each other, not with those of another choice.
constexpr std::span<const YString> kChoices[] = {kZoomAttributes, kModeAttributes, kLookAttributes};

double SmallerZoom(const YXMLItem& configuration) {
    const auto read = [&](const YString& name) { return configuration.GetAttributeWithDefault(name, "1").ToDouble(); };
    return std::min(read(kZoomAttributes[0]), read(kZoomAttributes[1]));
}

bool StepDownUntilItFits(YWindows& windows, YControl& window, const std::function<bool()>& fits) {
    YXMLItem configuration;
    windows.GetStyle().StoreConfiguration(configuration);
    const auto fits_with_it = [&] {
        YApplyStyleConfiguration(windows, configuration);
        window.RecomputeMinimalSize();
        return fits();
    };

    constexpr struct {
        double from_zoom;
        YString to_zoom;
    } kSteps[] = {{1.9, "1.8"}, {1.5, "1.4"}, {1.5, "1"}};
    const double zoom = SmallerZoom(configuration);
    for (const auto& step : kSteps) {
        if (zoom < step.from_zoom) continue;
        for (const YString& name : kZoomAttributes) configuration.SetAttribute(name, step.to_zoom);
        if (fits_with_it()) return true;
    }
    configuration.SetAttribute("Style", kYDefaultStyleName);
    configuration.SetAttribute("SetDefaultColors", "1");
    return fits_with_it();
}

}  // namespace

bool YLoadCompiledStyle(YStyle& style, const YResources& resources) {
    if (!resources.HasResource("ystyle")) return false;
    return YGuardBoundary(false, [&] {
        YMemoryStream package = resources.GetResource("ystyle").OpenStream();
        style.LoadResources(package);
        return true;
    });
}

void YLoadStyle(YWindows& windows, const YXMLItem* own_configuration) {
    YStyle& style = windows.GetStyle();
    if (!YLoadCompiledStyle(style, YBuiltInResources())) {
        YXMLItem settings;
        try {
            if (YLoadStyleSettings(windows, settings) && own_configuration) {
                settings.MergeAttributes(*own_configuration);
            }
            YWindows::EditorMode = YReadEditorMode(settings);
            style.Load(settings);
            YWindows::OfferStyleWizard = false;
        } catch (const YException&) {
            windows.settings_scope = YStyleSettingsScope::None;
            if (own_configuration) YWindows::EditorMode = YReadEditorMode(*own_configuration);
            style.Load(own_configuration ? *own_configuration : settings);
        }
    }
    style.Initialize(&windows);
    YBuildStyleSettings(windows, windows.last_settings);
}

YString YGetStyleSettingsPath(bool per_product) {
    return YFile::CombinePath(YGetUserDataPath(per_product ? YGetProductName() : YString()), "StyleSettings.cfg");
}

bool YLoadStyleSettings(YWindows& windows, YXMLItem& settings) {
    const bool per_product = YWindows::PerProductStyleSettings && YFile::Exists(YGetStyleSettingsPath(true));
    settings.LoadFromFile(YGetStyleSettingsPath(per_product));
    windows.settings_scope = per_product ? YStyleSettingsScope::Product : YStyleSettingsScope::Maker;
    return YWindows::PerProductStyleSettings && !per_product;
}

void YBuildStyleSettings(const YWindows& windows, YXMLItem& settings) {
    settings.Assign(YXMLItem("StyleConfiguration"));
    windows.GetStyle().StoreConfiguration(settings);
    settings.SetAttribute("EditorMode", kYEditorModeNames.ToIdentifier(YWindows::EditorMode));
}

void YSaveStyleSettings(YWindows& windows) {
    YXMLItem settings;
    YBuildStyleSettings(windows, settings);
    std::vector<YString> changed;
    for (const auto& choice : kChoices) {
        const auto differs = [&](const YString& name) {
            return settings.GetAttribute(name) != windows.last_settings.GetAttribute(name);
        };
        if (std::ranges::any_of(choice, differs)) changed.insert(changed.end(), choice.begin(), choice.end());
    }
    // Who had no file gets one in any case, or the wizard would be offered again.
    if (changed.empty() && windows.settings_scope != YStyleSettingsScope::None) return;

    const YString path = YGetStyleSettingsPath(YWindows::PerProductStyleSettings);
    YXMLItem file;
    if (!YGuardBoundary(false, [&] { return file.LoadFromFile(path); })) file.Assign(settings);
    for (const YString& name : changed) {
        file.SetAttribute(name, settings.GetAttributeWithDefault(name, "0"));  // numbers that are 0 aren't stored
    }
    file.SaveToFile(path, false);
    windows.last_settings.Assign(settings);
}

void YSaveAllStyleSettings(YWindows& windows) {
    YXMLItem settings;
    YBuildStyleSettings(windows, settings);
    for (const bool per_product : {YWindows::PerProductStyleSettings, false}) {
        settings.SaveToFile(YGetStyleSettingsPath(per_product), false);
    }
    windows.last_settings.Assign(settings);
}

YEditorMode YReadEditorMode(const YXMLItem& settings) {
    return kYEditorModeNames.ParseIdentifier(settings.GetAttributeWithDefault("EditorMode", "Buttons"));
}

void YApplyStyleConfiguration(YWindows& windows, const YXMLItem& configuration) {
    windows.GetStyle().Load(configuration);
    windows.GetStyle().Initialize(&windows);
    windows.RecomputeStyleWindows();
}

bool YEnsureWindowFitsTheScreen(YWindows& windows, YControl& window, bool save, YSize extra,
                                const std::function<void()>& on_editor_mode_changed) {
    const auto fits = [&] {
        const YSize screen = windows.WindowSystem().GetWorkArea().Size();
        return screen.Max(window.minimal_size + extra) == screen;
    };
    const auto fits_with_buttons = [&] {
        if (!on_editor_mode_changed || YWindows::EditorMode == YEditorMode::Buttons) return false;
        YWindows::EditorMode = YEditorMode::Buttons;
        on_editor_mode_changed();
        window.RecomputeMinimalSize();
        return fits();
    };
    return YGuardBoundary(false, [&] {
        window.ComputeMinimalSizes();
        if (fits()) return true;
        if (!fits_with_buttons() && !StepDownUntilItFits(windows, window, fits)) return false;
        if (save) YSaveStyleSettings(windows);
        return true;
    });
}
