/*
 * Connects an owner's store and load functions with its presets file. A stored preset goes through
 * Apply, which unpacks it, hands it to the owner, records it as current if asked to, and raises
 * the event. Stepping and random choice share LoadFirstPossible, which passes over presets that
 * fail. The lists hold pointers into the library's document, so methods keep the contents in a
 * local variable for as long as they use a list.
 */
#include "base/presets/preset_manager.h"

#include <algorithm>
#include <chrono>

#include "base/core/boundary.h"
#include "base/core/random.h"
#include "base/core/text/format.h"
#include "base/presets/random_preset.h"
#include "base/streams/clipboard.h"

YPresetOwner YPresetOwner::Storing(const std::function<void(const YStoreContext&)>& both_ways) {
    // Each closure has its own copy of the function, but what that function refers to must live as
    // long as the owner record.
    const auto store = [both_ways](YXMLItem& settings) {
        both_ways(YStoreContext::Saving(settings));
        return true;
    };
    const auto load = [both_ways](YXMLItem& settings) {
        both_ways(YStoreContext::Loading(settings));
        return true;
    };
    return {.store = store, .load = load};
}

// --- the current preset ---

YPresetInfo YPresetManager::CurrentPreset() const {
    const YLockGuard lock(owner_.current_lock);
    // Copied while the lock is held, so that a record which another thread is loading isn't seen
    // half changed.
    return owner_.current ? *owner_.current : own_current_;
}

void YPresetManager::SetCurrent(const YPresetInfo& info, int32_t which) {
    {
        const YLockGuard lock(owner_.current_lock);
        YPresetInfo& current = owner_.current ? *owner_.current : own_current_;
        current = info;
    }
    chosen_id_ = info.id;
    chosen_of_equals_ = which;
    // Raised after the block has released the lock, so a handler can call CurrentPreset.
    OnCurrentPresetChanged.Raise({.sender = this});
}

void YPresetManager::SetCurrentPreset(const YXMLItem& preset) {
    const YPresetList list = YCollectPresets(YRootOf(preset));
    const YString id = YGetPresetID(preset, list);
    const std::vector<int32_t> equals = YFindPresets(list, id);
    // Compared by address: if the identifier fits positions 2 and 5 and this preset is at 5, the
    // stored number is 1. A preset that isn't in the list gets 0.
    const auto own = std::ranges::find(equals, &preset, [&](int32_t position) { return list[position]; });
    SetCurrent({YGetPresetName(preset), id}, own == equals.end() ? 0 : static_cast<int32_t>(own - equals.begin()));
}

void YPresetManager::ClearCurrentPreset() { SetCurrent({}, 0); }

int32_t YPresetManager::FindCurrentPreset(const YPresetList& list) const {
    const YString id = CurrentPreset().id;
    const std::vector<int32_t> equals = YFindPresets(list, id);
    if (equals.empty()) return -1;
    // The number holds for the identifier it was stored with. If the owner's record has since
    // received another, or fewer equals are left, the first match is taken.
    const bool is_known = id == chosen_id_ && chosen_of_equals_ < std::ssize(equals);
    return equals[is_known ? chosen_of_equals_ : 0];
}

// --- loading ---

bool YPresetManager::Apply(const YXMLItem& preset, bool make_current) {
    YXMLItem settings;
    // A damaged preset throws here, before the owner is touched. A refusal further down leaves the
    // current preset as it was.
    YReadPresetSettings(preset, settings);
    if (!YGuardBoundary(false, [&] { return owner_.load(settings); })) return false;
    if (make_current) SetCurrentPreset(preset);
    OnPresetLoaded.Raise({.sender = this});
    return true;
}

bool YPresetManager::LoadFirstPossible(const YPresetList& list, int32_t first, int32_t step) {
    const int64_t count = std::ssize(list);
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(1);  // the user waits
    // Each preset gets one try at most. The deadline is looked at between the tries and doesn't
    // interrupt a slow one.
    for (int64_t tried = 0; tried < count && std::chrono::steady_clock::now() < deadline; ++tried) {
        // The remainder has the sign of the dividend, so count is added and the remainder taken
        // again: of 5 presets, -1 leads to 4 and 5 to 0. With an empty list the loop isn't
        // entered, so count isn't 0 here.
        const YXMLItem& preset = *list[((first + tried * step) % count + count) % count];
        if (YGuardBoundary(false, [&] { return LoadPreset(preset); })) return true;
    }
    return false;
}

bool YPresetManager::LoadNextPreset(int32_t step) {
    const auto contents = library_.Read();
    const YPresetList list = YCollectPresets(contents->root);
    // A step of -3 begins three back and then searches backwards one by one. Without a current
    // preset, -1 + 1 begins at the first.
    return LoadFirstPossible(list, FindCurrentPreset(list) + step, step < 0 ? -1 : 1);
}

bool YPresetManager::LoadRandomPreset() {
    const auto contents = library_.Read();
    // Whatever the number is, even negative, LoadFirstPossible wraps it into the list.
    if (!LoadFirstPossible(YCollectPresets(contents->root), static_cast<int32_t>(YRandomGenerator::Next()), 1)) {
        return false;
    }
    OnRandomPresetLoaded.Raise({.sender = this});
    return true;
}

int32_t YPresetManager::GetPresetCount() { return static_cast<int32_t>(YCollectPresets(library_.Read()->root).size()); }

bool YPresetManager::LoadPresetByIndex(int32_t index) {
    const auto contents = library_.Read();
    const YPresetList list = YCollectPresets(contents->root);
    // A list of this one preset keeps the search from going on to its neighbours.
    return index >= 0 && index < std::ssize(list) && LoadFirstPossible({list[index]}, 0, 1);
}

int32_t YPresetManager::GenerateRandomPreset() {
    const auto contents = library_.Read();
    using enum YPresetLibrary::Condition;
    // Few owners come with presets, so those that can vary themselves do that without any.
    if (contents->condition == Unreadable || (contents->condition == Missing && !owner_.post_process)) return 0;

    YXMLItem settings;
    const YRandomPreset bred = YBreedRandomPreset(contents->root, "Probability" + probability_key_suffix, settings);
    // An owner that fails halfway has changed, and must be shown anew.
    const bool accepted = !bred.has_settings || YGuardBoundary(true, [&] { return owner_.load(settings); });
    ClearCurrentPreset();
    // After the load, which would otherwise overwrite what this varies.
    if (bred.allows_post_processing && owner_.post_process) owner_.post_process();
    OnRandomized.Raise({.sender = this});
    if (!accepted) return 0;
    OnPresetLoaded.Raise({.sender = this});
    return bred.variety;
}

// --- storing ---

bool YPresetManager::FillPreset(YXMLItem& preset) const {
    // Stored into an element of its own, so that the preset stays untouched when there is nothing
    // to store.
    YXMLItem settings(kYPresetElement);
    if (!StorePreset(settings)) return false;
    YReplacePresetSettings(preset, settings);
    return true;
}

YString YPresetManager::ReplaceCurrentPreset(const YString& only) {
    const auto contents = library_.Read();
    YPresetList list = YCollectPresets(contents->root);
    // A preset in a randomizer folder isn't in the first list, so all are searched then.
    if (FindCurrentPreset(list) < 0) list = YCollectPresets(contents->root, false);
    const int32_t current = FindCurrentPreset(list);
    if (current < 0) throw YException(YTranslate("No preset is selected."));

    YXMLItem settings(kYPresetElement);
    if (!StorePreset(settings)) return {};
    if (!only.IsEmpty()) {
        // Put aside because unpacking overwrites the settings with the stored ones. Written back,
        // it is the one attribute that changes.
        const YString value = settings.GetAttribute(only);
        YDecompressPreset(*list[current], settings);
        settings.SetAttribute(only, value);
    }
    // The pointer belongs to the document read above, while Change works on a fresh one. If the
    // preset has gone from there, Require throws before anything is saved.
    const YPresetPlace place(*list[current]);
    return library_.Change([&](YXMLItem& root) { YReplacePresetSettings(place.Require(root), settings); });
}

// --- the clipboard ---

uint32_t YPresetManager::GetClipboardFormat() { return YClipboard::RegisterFormat("YPresetManager"); }

bool YPresetManager::ClipboardCopy() const {
    return YGuardBoundary(false, [&] {
        YXMLItem settings(clipboard_name);
        if (!StorePreset(settings)) return false;
        YClipboard::PutXML(GetClipboardFormat(), settings);
        return true;
    });
}

bool YPresetManager::ClipboardPaste() {
    YXMLItem settings;
    YClipboard::GetSettings(GetClipboardFormat(), settings, clipboard_name);
    // Not LoadPreset: the pasted root has no parent, and SetCurrentPreset needs one to find the
    // document.
    return ApplyPreset(settings);
}
