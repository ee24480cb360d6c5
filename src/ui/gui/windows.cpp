/*
 * Creates and destroys the GUI manager, reads and writes the GPU settings, and passes style
 * changes and timer ticks on to the listed windows. CreateInstance gives the module a share that
 * forwards its timer to OnTimer and destroys the manager when it is itself destroyed. `instance_`
 * is the manager in use and `own_instance_` the one made here; they can differ after Adopt, and
 * only the latter is deleted.
 */
#include "ui/gui/windows.h"

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/module.h"
#include "base/streams/files/data_paths.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/invalidator.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/xml_attributes.h"
#include "ui/windowing/window_system.h"

namespace {

YString GPUSettingsPath() { return YGetUserDataFile("GPU.xml"); }

// Leaves the item as it is when there is no readable file.
void ReadGPUSettings(YXMLItem& settings) {
    try {
        settings.LoadFromFile(GPUSettingsPath());
    } catch (const YException&) {
    }
}

// The module's hold on the manager.
struct ModuleShare final : YModule::GuiManager {
    ~ModuleShare() override { YWindows::DestroyInstance(); }
    void OnTimer() override {
        // The share is handed over before the manager exists, and Get() dereferences the pointer
        // unchecked.
        if (YWindows::Instance()) YWindows::Get().OnTimer();
    }
};

}  // namespace

void YWindows::CreateInstance(YWindowsServices services, const YXMLItem* style_configuration) {
    if (instance_) return;
    if (const auto module = YGetModule()) module->SetGuiManager(std::make_unique<ModuleShare>());
    LoadGPUSettings();
    // Both pointers are set before the style is made, so that Get() already works while
    // `make_style` runs.
    instance_ = own_instance_ = new YWindows(std::move(services));
    try {
        instance_->services_.make_style(*instance_, style_configuration);
    } catch (...) {
        // A manager left behind without a style would make the next CreateInstance return at its
        // first line instead of trying again.
        DestroyInstance();
        throw YException(
            "Could not load required resources. The software hasn't been installed correctly. Please reinstall the "
            "software and contact our support if it won't help.");
    }
}

void YWindows::DestroyInstance() {
    // The exchange empties the pointer before the delete, so a second call deletes null, which
    // does nothing. An adopted manager is merely let go.
    delete std::exchange(own_instance_, nullptr);
    instance_ = nullptr;
    YFont::ReleaseSystemFontList();
}

YWindows::YWindows(YWindowsServices services)
    : services_(std::move(services)), window_system_(std::make_unique<YWindowSystem>()) {}

// Defined here because the unique_ptr needs the complete YWindowSystem to delete it, and the
// header only declares that class.
YWindows::~YWindows() = default;

void YWindows::LoadGPUSettings() {
    if (!GPUEnabled) return;
    YXMLItem settings;
    ReadGPUSettings(settings);
    YReadAttribute(settings, "Enable", GPUEnabled);
    // Without "Enable" both flags keep their values, by default true for GPUEnabled and false for
    // this one; "1" makes both true.
    GPUEnabledExpressly = YSwitchAttribute(settings, "Enable").value_or(GPUEnabledExpressly);
    YReadAttribute(settings, "Doc", DocumentationMode);
    if (!DocumentationMode) return;
    YReadAttribute(settings, "GenerateScreenshots", GenerateScreenshots);
    YReadAttribute(settings, "GenerateDocumentation", GenerateDocumentation);
}

void YWindows::SaveGPUSettings() {
    YXMLItem settings("GPU");
    // What the file already holds is read first, so that attributes such as "Doc" are still there
    // after saving.
    ReadGPUSettings(settings);
    settings.SetAttributeInt("Enable", GPUEnabled);
    settings.SaveToFile(GPUSettingsPath(), false);
}

void YWindows::SetStyle(std::unique_ptr<YStyle> style) {
    // This has to happen while the old style is still in place: windows are matched by its
    // address, and it is destroyed by the assignment below.
    for (size_t i = 0; i < windows_.size(); ++i) {
        if (&windows_[i]->GetStyle() == style_.get()) windows_[i]->ReleaseRenderData();
    }
    style_ = std::move(style);
}

void YWindows::RecomputeStyleWindows(const YStyle* style) {
    OnStyleChange.Raise({.sender = this});
    for (size_t i = 0; i < windows_.size(); ++i) {
        if (&windows_[i]->GetStyle() == (style ? style : style_.get())) windows_[i]->AdaptToStyle();
    }
}

void YWindows::SetOverrideCursor(std::optional<YStdCursor> cursor) {
    override_cursor_ = cursor;
    // Only the active control is updated at once. The guard matters because ~YOverrideCursor calls
    // this, and an exception leaving a destructor ends the program.
    if (YControl* active = window_system_->GetActiveControl()) YGuardBoundary([&] { active->UpdateMouseCursor(); });
}

void YWindows::OnTimer() {
    YControlInvalidator::ProcessAll();
    for (YControl* window : windows_) window->WindowData().FlushInvalidation();
}
