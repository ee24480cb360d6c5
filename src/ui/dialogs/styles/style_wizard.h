#pragma once

#include <memory>
#include <vector>

#include "base/streams/xml/xml_item.h"
#include "ui/dialogs/wizard_window.h"

class YSelector;
class YWindows;

// Five pages on which the user sets up the look of all the maker's products: style and colours, zoom, editor mode.
// Each choice shows at once in every window, and stays in effect however the wizard ends; only Finish saves.
class YStyleWizard final : public YWizardWindow {
public:
    // Modal. True when the settings were saved; a failure is shown. Editors are to be rebuilt in any case.
    static bool Run(YWindows& windows, YControl* parent);

private:
    explicit YStyleWizard(YWindows& windows);

    YSelector& AddSelector(YControl& page, const YString& id, YStdFont item_font, int32_t height,
                           void (YStyleWizard::*chosen)());
    void FillStylePage(YControl& page);
    void FillSizePage(YControl& page);
    void FillEditorModePage(YControl& page);
    void AddDemoPanel(YControl& page, YLayout& row, YEditorMode mode);
    void ShowSettings();
    void FillColorSchemes();

    void OnStyleSelected();
    void OnSizeSelected();
    void OnEditorModeSelected();
    void ApplySettings();

    YWindows& windows_;
    YXMLItem settings_;
    YStringList style_names_;
    YSelector* styles_ = nullptr;
    YSelector* color_schemes_ = nullptr;
    YSelector* sizes_ = nullptr;
    YSelector* editor_modes_ = nullptr;

    struct DemoValues {  // shared by the panels of the three editor modes
        double percents = 0, volume = 1, panorama = 0, frequency = 1000;
    } demo_;
    std::vector<YControl*> demo_controls_;
};
