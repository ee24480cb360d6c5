#pragma once

#include "base/core/events/event.h"
#include "base/presets/preset_info.h"
#include "base/presets/preset_library.h"
#include "base/presets/preset_tree.h"

// What has presets: the plug-in, an analyzer's settings, a colour. It takes its own locks inside these functions.
struct YPresetOwner {
    // For an owner that has one function for both ways, and refuses nothing.
    static YPresetOwner Storing(const std::function<void(const YStoreContext&)>& both_ways);

    // For an object with StorePreset(item) and LoadPreset(item), which refuses nothing either.
    template <typename Object>
    static YPresetOwner Of(Object& object) {
        return Storing([&object](const YStoreContext& preset) {
            if (preset.store) {
                object.StorePreset(*preset.item);
            } else {
                object.LoadPreset(*preset.item);
            }
        });
    }

    std::function<bool(YXMLItem& settings)> store;  // false: there is nothing to store
    std::function<bool(YXMLItem& settings)> load;   // false, or an exception: refused
    std::function<void()> post_process{};           // varies the settings, after a random preset or without any
    YPresetInfo* current = nullptr;                 // null: the manager keeps the record
    YSynchronizer* current_lock = nullptr;          // where other threads store or load that record
};

// One owner's presets, without any window: stepping through them, breeding random ones, the clipboard. It touches no
// file until it is asked to. One thread, as a rule the GUI thread; call it with none of the owner's locks held.
//
//     YPresetManager presets("YADSR",
//                            YPresetOwner::Storing([&](const YStoreContext& context) { adsr.Store(context); }));
class YPresetManager : public YEventTarget {
public:
    YPresetManager(YString name, YPresetOwner owner)
        : clipboard_name(name), library_(std::move(name)), owner_(std::move(owner)) {}

    // All are raised at once.
    YEvent<YOnNotifyParams> OnPresetLoaded;  // the owner has other settings: a preset's, pasted or random ones
    YEvent<YOnNotifyParams> OnRandomized;
    YEvent<YOnNotifyParams> OnRandomPresetLoaded;
    YEvent<YOnNotifyParams> OnCurrentPresetChanged;
    YEvent<YOnNotifyParams> OnCurrentPresetEdited;  // the user has saved, renamed or replaced it, which is no load

    const YString& Name() const { return library_.Name(); }
    YPresetLibrary& Library() { return library_; }
    YString probability_key_suffix;  // random presets are weighted by "Probability" and this
    YString clipboard_name;          // of copied settings; only those whose name ends in it are pasted
    bool online_exchange = false;    // the window runs the exchange when it is due
    int32_t exchange_interval_days = 7;

    // Which preset the owner's settings came from.
    YPresetInfo CurrentPreset() const;
    int32_t FindCurrentPreset(const YPresetList& list) const;  // of YCollectPresets; -1: none
    void SetCurrentPreset(const YXMLItem& preset);             // of a whole document
    void ClearCurrentPreset();

    bool StorePreset(YXMLItem& settings) const { return owner_.store(settings); }
    bool FillPreset(YXMLItem& preset) const;  // the same for one that may have its name and information already
    // Leaves the current preset alone. False when the owner refuses; throws for a damaged preset.
    bool ApplyPreset(const YXMLItem& preset) { return Apply(preset, false); }
    bool LoadPreset(const YXMLItem& preset) { return Apply(preset, true); }  // and makes it the current one

    // These leave out the randomizer's folders. The first two pass over presets that can't be loaded.
    bool LoadNextPreset(int32_t step);
    bool LoadRandomPreset();
    int32_t GetPresetCount();
    bool LoadPresetByIndex(int32_t index);
    // Gives it the owner's present settings, or of them only this attribute. Throws "No preset is selected.". Answers as
    // YPresetLibrary::Change does.
    YString ReplaceCurrentPreset(const YString& only = {});

    // The number of presets that it was bred from, squared for the multi randomizer; 0 when it failed.
    int32_t GenerateRandomPreset();

    bool ClipboardCopy() const;
    bool ClipboardPaste();  // throws as YClipboard::GetSettings
    static uint32_t GetClipboardFormat();

private:
    bool Apply(const YXMLItem& preset, bool make_current);
    bool LoadFirstPossible(const YPresetList& list, int32_t first, int32_t step);
    void SetCurrent(const YPresetInfo& info, int32_t which);

    YPresetLibrary library_;
    YPresetOwner owner_;
    YPresetInfo own_current_;
    // Several presets may have the same identifier. Which of them is the current one is known until the identifier
    // changes.
    YString chosen_id_;
    int32_t chosen_of_equals_ = 0;
};
