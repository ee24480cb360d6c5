#include "controls/prompts/override_cursor.h"

#include "gui/windows.h"

YOverrideCursor::YOverrideCursor(std::optional<YStdCursor> cursor) : previous_(YWindows::Get().GetOverrideCursor()) {
    YWindows::Get().SetOverrideCursor(cursor);
}

YOverrideCursor::~YOverrideCursor() { YWindows::Get().SetOverrideCursor(previous_); }
