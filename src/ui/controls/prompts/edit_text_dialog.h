#pragma once

#include <functional>
#include <memory>

#include "base/core/text/char_filter.h"
#include "ui/controls/prompts/prompt_window.h"
#include "ui/gui/content.h"

class YEdit;

// Asks for a text. Without a title the window has no caption.
class YEditTextDialog : public YPromptWindow {
public:
    enum class Kind { SingleLine, MultiLine, NameAndInformation };
    using Handler = std::function<void(const YString& text)>;

    // Modal. True for OK, and only then are the texts replaced. Afterwards any control may be gone, the parent too.
    static bool EditText(const YContent& prompt, YString& text, YControl* parent, const YString& title = {});
    static bool EditNameAndInfo(const YContent& prompt, YString& name, const YString& information_label,
                                YString& information, YControl* parent, const YString& title = {});

    // Modeless, and shown already: keep the window in a YPopup. OK calls the handler, unless its target has gone.
    [[nodiscard]] static std::unique_ptr<YEditTextDialog> EditTextModeless(
        const YContent& prompt, const YString& text, YEventTarget& target, Handler handler, YControl* parent,
        const YString& title = {}, const YCharFilter& filter = YCharFilter::AllFilter);
    [[nodiscard]] static std::unique_ptr<YEditTextDialog> EditMultiLineTextModeless(
        const YContent& prompt, const YString& text, YEventTarget& target, Handler handler, const YString& title = {});

    YEditTextDialog(YControl* parent, const YContent& prompt, const YString& text, const YString& title = {},
                    const YCharFilter& filter = YCharFilter::AllFilter, Kind kind = Kind::SingleLine);

    YEvent<YOnStringParams> OnTextEntered;  // raised when a modeless dialog has been closed with OK

    YEdit& GetEditor() const { return *editor_; }

    void ShowModeless(YControl* owner) override;
    using YPromptWindow::ShowModeless;
    void OnClosed() override;

private:
    void AddSingleLineEditor(YControl* info, const YString& text, const YCharFilter& filter);
    void AddStackedEditors(YControl* info, const YString& text, const YCharFilter& filter, Kind kind);
    void ShowFor(YEventTarget& target, Handler handler);
    bool Ask(YString& text);

    YEdit* editor_ = nullptr;
    YEdit* information_editor_ = nullptr;
};
