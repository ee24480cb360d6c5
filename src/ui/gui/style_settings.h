#pragma once

#include <functional>

#include "ui/gui/windows.h"

class YResources;

// The user's choice of style, zoom, colours and editor mode, which "StyleSettings.cfg" keeps for one product or for all
// of the maker's. Its root is a configuration as YStyle::Load takes it, with "EditorMode" added. GUI thread only.

// Loads the manager's style and initializes it, and sets the editor mode and the scope. The plug-in's own configuration,
// which may be null, stands in for a missing file and overrides the maker's one.
void YLoadStyle(YWindows& windows, const YXMLItem* own_configuration);
// A library may have one fixed style among its resources; settings then don't apply. False when it has none.
bool YLoadCompiledStyle(YStyle& style, const YResources& resources);

YString YGetStyleSettingsPath(bool per_product);
bool YLoadStyleSettings(YWindows& windows, YXMLItem& settings);  // true when the maker's stand in for the product's
void YBuildStyleSettings(const YWindows& windows, YXMLItem& settings);
// Writes what was chosen in this process since they were last loaded or saved. The rest of the file stays: other
// editions and hosts save there, too.
void YSaveStyleSettings(YWindows& windows);
// Writes them all, for this product and for the maker's others that have none of their own.
void YSaveAllStyleSettings(YWindows& windows);
YEditorMode YReadEditorMode(const YXMLItem& settings);

// Loads and initializes the manager's style, and lays its windows out anew. When that throws, the style is as before.
void YApplyStyleConfiguration(YWindows& windows, const YXMLItem& configuration);

// Steps down until the window, with `extra` around it, fits the primary monitor: to the editor mode Buttons (if there
// is a function to rebuild the window for it), to smaller zooms, to the default style. False when nothing helped.
bool YEnsureWindowFitsTheScreen(YWindows& windows, YControl& window, bool save, YSize extra,
                                const std::function<void()>& on_editor_mode_changed = {});
