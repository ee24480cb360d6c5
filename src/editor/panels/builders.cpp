#include "editor/panels/builders.h"

#include "base/core/exception.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/markup/stml.h"

YContent YMarkupWithImages(const YString& markup, std::initializer_list<const YBitmap*> images) {
    auto document = std::make_shared<YSTML>();
    document->Parse(markup);
    uint32_t number = 0;
    for (const YBitmap* image : images) document->SetBitmap(number++, image);
    return YContent(std::move(document));
}

YCaptionButton& YAddCaptionButton(YControl& control, const YString& id, YContent content, const YString& help,
                                  std::function<void()> command) {
    YCaptionButton& button = control.AddCaptionButton(std::make_unique<YCaptionButton>(id, std::move(content)));
    button.SetHelp(help);
    button.OnClick.AddHandler(control, [&control, command = std::move(command)] { YRunCommand(control, command); });
    return button;
}

void YDocumentWindow(YControl& window, YDocumentationContext& context, const YString& title) {
    context.DocumentAsSubWindow(window, title, -1);
}
