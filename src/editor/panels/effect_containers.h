#pragma once

#include <cstdint>
#include <functional>

class YControl;

// Where an effect's editor may put its controls: the argument of the operation that opens it.
struct YEffectContainers {
    YControl& user;  // empty, and the effect's alone until the editor is closed
    // What the generated panel shows for a parameter, the panel of a group for instance; null when there is nothing.
    std::function<YControl*(int32_t index)> control_of{};
    YControl* right = nullptr;  // as `user`, for an effect that asks for side containers
};
