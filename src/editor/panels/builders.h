#pragma once

#include <functional>

#include "gui/caption_button.h"

// Short forms of what the editor's panels and windows say again and again.

inline YContent YLineOfText(YString text) { return {std::move(text), TextVCenter | TextSingleLine}; }

// The images are <img number=0> and so on, and outlive the content.
YContent YMarkupWithImages(const YString& markup, std::initializer_list<const YBitmap*> images);

// Runs a command of the user's, and shows a YException that it throws in a box over the control.
void YRunCommand(YControl& control, const std::function<void()>& command);

// A click runs the command in that way.
YCaptionButton& YAddCaptionButton(YControl& control, const YString& id, YContent content, const YString& help,
                                  std::function<void()> command);
