#pragma once

#include <functional>

class YControl;

// Does what the user has asked for. When that throws, an error box says why, unless the parent has gone by then.
// Afterwards any control may be gone.
void YRunCommand(YControl& parent, const std::function<void()>& command);
