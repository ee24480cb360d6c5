#pragma once

#include "base/presets/preset_manager.h"
#include "base/streams/xml/storable.h"

// Presets of a record that only the GUI thread knows, such as an editor's copy. A damaged one changes nothing.
template <typename Settings>
YPresetOwner YPresetOwnerOf(Settings& settings, void (Settings::*store)(const YStoreContext&) = &Settings::Store) {
    const auto save = [&settings, store](YXMLItem& item) {
        (settings.*store)({true, &item});
        return true;
    };
    const auto load = [&settings, store](YXMLItem& item) {
        Settings loaded = settings;
        (loaded.*store)({false, &item});
        settings = loaded;
        return true;
    };
    return {.store = save, .load = load};
}
