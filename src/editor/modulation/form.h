#pragma once

#include "controls/basic/button.h"
#include "controls/basic/panel.h"
#include "editor/modulation/model_controls.h"
#include "gui/layout/layouts.h"

// The pieces of a window that is filled from the top.

// It shows a project's settings, so its state file keeps only its place and size.
class YModelWindow : public YWindow {
protected:
    YModelWindow(YControl& owner, const YString& id, const YString& caption, const YString& help);
};

bool YUsesKnobs();
void YAddGap(YControl& parent);
// With its label as its caption. In a row of its own it has a gap above it, unless it is the first.
YPanel& YMakePanel(YControl& parent, const YControlText& text, YCaptionType caption);
YPanel& YAddPanel(YControl& parent, const YControlText& text, YCaptionType caption);
// Into the parent's last layout; it may have a label, an icon or both. What the command throws is shown in a box.
YButton& YAddCommandButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon,
                           std::function<void()> command);

// Does nothing while it is the same, so every refresh may call it.
void YShowName(YButton& button, const YString& name);
