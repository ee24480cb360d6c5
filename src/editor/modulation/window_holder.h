#pragma once

#include <memory>

#include "ui/gui/control/control.h"

// A window of which there is at most one: it is made when it is asked for, raised when it is open already, and deleted
// when the user has closed it.
template <typename Window>
class YWindowHolder : public YEventTarget {
public:
    template <typename... Arguments>
    Window& Open(Arguments&&... arguments) {
        if (!window_ || !window_->IsOSWindowVisible()) {
            window_ = std::make_unique<Window>(std::forward<Arguments>(arguments)...);
            window_->OnCloseNotify.AddHandler(*this, [this] { Close(); });
        }
        window_->Show();
        window_->ActivateWindow();
        return *window_;
    }
    void Close() { window_.reset(); }

private:
    std::unique_ptr<Window> window_;
};
