#include "editor/analyzer/analyzer_panel.h"

#include "base/streams/files/documentation.h"
#include "editor/analyzer/analyzer_settings_window.h"
#include "editor/analyzer/analyzer_view.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/button.h"
#include "ui/gui/layout/layout.h"

YButton& YAddStripButton(YControl& editor, const YString& id, YContent content, const YString& help) {
    const bool is_icon = !content.Data().HasText();
    YButton& button = editor.LastLayout()->Add(editor.Add<YButton>(id, std::move(content)));
    button.SetControlType(YControlType::NoBackground);
    button.ApplyStyleDefaultSizes();
    if (is_icon) button.minimal_client_size.width = 24;
    button.flags.minimal_size_to_layout_ratio = true;
    button.SetHelp(help);
    return button;
}

void YAddAnalyzerPanel(YControl& editor, YAnalyzerView& view) {
    struct Row {
        YString id;
        YContent content;
        bool* setting;  // of a switch
        std::function<void()> action;
        YString help;
    };
    YAnalyzerSettings& settings = view.Settings();
    bool& fill = settings.Processors[0].style.ShowColorValuesFill;
    const Row rows[] = {
        {"Analyzer", YLineOfText("Analyzer"), &settings.Enabled, {}, YLoadDocumentation("F_Analyzer")},
        {"Fill", YLineOfText(YTranslate("Fill")), &fill, [&] { settings.Enabled |= fill; },
         YLoadDocumentation("F_AnalyzerFill")},
        {"Sonogram",
         YLineOfText(YTranslate("Sonogram")),
         &settings.Sonogram.Enabled,
         {},
         YLoadDocumentation("F_Sonogram")},
        {"Settings", YLineOfText("Settings"), nullptr, [&] { view.ShowSettingsWindow(); },
         YTranslate("<name><img icon=settings> Settings button</name> shows the settings of the spectrum analyzer and "
                    "the spectrum sonogram.")},
        {"Pause",
         YStdIcon::Pause,
         &settings.Freeze,
         {},
         YTranslate("<name><img icon=pause> button</name> stops the analyzer temporarily.")},
        {"Normalize", YStdIcon::Normalize, &settings.Normalize, {}, YLoadDocumentation("F_AnalyzerNormalize")},
        {"Reset", YStdIcon::Reset, nullptr, [&] { view.Analyzer().ResetAll(); },
         YTranslate("<name><img icon=reset> Reset button</name> resets analyzer graphs. This is particularly useful "
                    "when analyzing infinite average and maximum.")},
        {"Copy", YStdIcon::ClipboardCopy, nullptr, [&] { YRunCommand(editor, [&] { view.CopySpectrum(); }); },
         YTranslate("<name><img icon=ClipboardCopy> button</name> copies current analysis to clipboard. Then you can "
                    "use the paste button to show the analysis in any of analyzer instanced.")},
        {"Paste", YStdIcon::ClipboardPaste, nullptr, [&] { YRunCommand(editor, [&] { view.PasteComparison(); }); },
         YTranslate("<name><img icon=ClipboardPaste> button</name> pastes analysis from the system clipboard and "
                    "displays it in the graph. To hide it, switch <control>Comparison</control> off in "
                    "<control>Settings</control>, <control>Graphs</control>.")},
    };
    for (const Row& row : rows) {
        YButton& button = YAddStripButton(editor, row.id, row.content, row.help);
        if (row.action) button.OnButtonClick.AddHandler(view, row.action);
        if (row.id == "Settings") {
            button.OnGenerateDoc.AddHandler(view, [&view](const YOnItemParams<YDocumentationContext*>& manual) {
                YDocumentWindow(YAnalyzerSettingsWindow(nullptr, view), *manual.item);
            });
        }
        if (!row.setting) continue;
        button.switchable = true;
        button.SetSwitchedVariable(row.setting);
        button.OnButtonClick.AddHandler(view, [&view] { view.OnChanged.Raise({}); });
    }
}
