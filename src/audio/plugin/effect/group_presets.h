#pragma once

#include "base/core/threads/lock.h"
#include "base/presets/preset_manager.h"

// The presets of one group of an effect's parameters, and which of them it has now; the project keeps that.
struct YGroupPresets {
    YGroupPresets(YString name, const YPresetOwner& group)
        : manager(std::move(name),
                  {.store = group.store, .load = group.load, .current = &current, .current_lock = &current_lock}) {}

    YLock current_lock;
    YPresetInfo current;
    YPresetManager manager;
    bool clipboard = true;  // the panel offers Copy and Paste
};
