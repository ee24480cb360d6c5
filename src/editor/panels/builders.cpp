#include "editor/panels/builders.h"

#include "controls/prompts/message_dialog.h"
#include "core/exception.h"
#include "gui/markup/stml.h"

YContent YMarkupWithImages(const YString& markup, std::initializer_list<const YBitmap*> images) {
    auto document = std::make_shared<YSTML>();
    document->Parse(markup);
    uint32_t number = 0;
    for (const YBitmap* image : images) document->SetBitmap(number++, image);
    return YContent(std::move(document));
}

void YRunCommand(YControl& control, const std::function<void()>& command) {
    const YWeak parent(&control);
    try {
        command();
    } catch (const YException& error) {
        if (parent) YMessageDialogWindow::ShowError(error.Message(), parent);
    }
}

YCaptionButton& YAddCaptionButton(YControl& control, const YString& id, YContent content, const YString& help,
                                  std::function<void()> command) {
    YCaptionButton& button = control.AddCaptionButton(std::make_unique<YCaptionButton>(id, std::move(content)));
    button.SetHelp(help);
    button.OnClick.AddHandler(control, [&control, command = std::move(command)] { YRunCommand(control, command); });
    return button;
}
