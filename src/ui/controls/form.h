#pragma once

#include <functional>
#include <optional>

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/gui/layout/layouts.h"

// The pieces of a window that is written as a table of texts and filled from the top.

// What a control is called and says of itself, in untranslated texts.
struct YControlText {
    YString Help() const;

    YString id, label;
    YString help = {};  // mark-up; without a tag at its beginning, the name of a topic
};

void YAddGap(YControl& parent);

// With its label as its caption. In a row of its own it has a gap above it, unless it is the first.
YPanel& YMakePanel(YControl& parent, const YControlText& text, YCaptionType caption = YCaptionType::Normal);
YPanel& YAddPanel(YControl& parent, const YControlText& text, YCaptionType caption = YCaptionType::Normal);

// Into the parent's last layout; it may have a label, an icon or both. What the command throws is shown in a box.
YButton& YAddButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon = {});
YButton& YAddCommandButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon,
                           std::function<void()> command);
