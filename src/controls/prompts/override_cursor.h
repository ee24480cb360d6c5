#pragma once

#include <optional>

#include "gui/names.h"

// While it lives, that cursor overrides those of all controls. With none it suspends the busy cursor of an operation
// that asks the user something.
class YOverrideCursor {
public:
    explicit YOverrideCursor(std::optional<YStdCursor> cursor);
    ~YOverrideCursor();
    YOverrideCursor(const YOverrideCursor&) = delete;
    YOverrideCursor& operator=(const YOverrideCursor&) = delete;

private:
    std::optional<YStdCursor> previous_;
};
