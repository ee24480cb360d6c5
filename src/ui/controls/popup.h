#pragma once

#include <memory>

#include "ui/gui/control/control.h"

// The menu or dialog that a control has opened last. The next one replaces it, and it goes with the control.
//
//     YMenu& menu = popup_.Open<YMenu>(this);
//     menu.OnCloseNotify.AddHandler(*this, [this, &menu] { Choose(menu.ChosenId()); });
//     menu.ShowModeless(this);
//
// A cancelled window answers nothing, not even what it has already posted. So its control cancels it whenever it begins
// to stand for something else, and lets it observe its messages.
class YPopup {
public:
    template <typename Window, typename... Arguments>
    Window& Open(Arguments&&... arguments) {
        Cancel();
        return Hold(std::make_unique<Window>(std::forward<Arguments>(arguments)...));
    }
    template <typename Window>
    Window& Hold(std::unique_ptr<Window> window) {
        Window& held = *window;
        window_ = std::move(window);
        return held;
    }
    YControl* Get() const { return window_.get(); }

    void Cancel() { window_.reset(); }
    void Observe(const YSystemEvent& event) {
        if (event.IsWithdrawal()) Cancel();
    }

private:
    std::unique_ptr<YControl> window_;
};
