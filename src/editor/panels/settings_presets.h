#pragma once

#include "base/presets/preset_manager.h"
#include "base/streams/xml/storable.h"

// Presets of a record that only the GUI thread knows, such as an editor's copy. A damaged one changes nothing.
template <typename Settings>
YPresetOwner YPresetOwnerOf(Settings& settings, void (Settings::*store)(const YStoreContext&) = &Settings::Store) {
    const auto save = [&settings, store](YXMLItem& item) {
        (settings.*store)(YStoreContext::Saving(item));
        return true;
    };
    const auto load = [&settings, store](YXMLItem& item) {
        Settings loaded = settings;
        (loaded.*store)(YStoreContext::Loading(item));
        settings = loaded;
        return true;
    };
    return {.store = save, .load = load};
}
