#pragma once

#include <functional>

#include "ui/controls/prompts/run_command.h"
#include "ui/gui/caption_button.h"

// Short forms of what the editor's panels and windows say again and again.

// The images are <img number=0> and so on, and outlive the content.
YContent YMarkupWithImages(const YString& markup, std::initializer_list<const YBitmap*> images);

// A click runs the command with YRunCommand.
YCaptionButton& YAddCaptionButton(YControl& control, const YString& id, YContent content, const YString& help,
                                  std::function<void()> command);

// For GenerateDocCallback and its events: the window gets a section in the manual.
void YDocumentWindow(YControl& window, YDocumentationContext& context, const YString& title = {});
inline void YDocumentWindow(YControl&& window, YDocumentationContext& context) { YDocumentWindow(window, context); }
