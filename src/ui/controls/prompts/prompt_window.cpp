#include "ui/controls/prompts/prompt_window.h"

YPromptWindow::YPromptWindow(YControl* parent, const YString& id, const YString& title) : YControl(nullptr, id) {
    InitializeWindow(parent, title);
    StoreSize({(parent ? parent : this)->GetWorkArea().Width() / 4, 1});
    flags.auto_detect_minimal_size = false;
    flags.needs_adapt_pass = true;
}
