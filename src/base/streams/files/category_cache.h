#pragma once

#include <array>

#include "base/core/date_time.h"
#include "base/streams/files/file_list.h"
#include "base/streams/xml/xml_item.h"

// What the user writes about a preset.
struct YCategorizerItemInfo {
    YString author;
    YString www;
    YString email;
    YString info;

    void SaveItemInfo(YXMLItem& settings) const;
    void LoadItemInfo(YXMLItem& settings);  // keeps what the settings don't mention

    static int Compare(const YCategorizerItemInfo& a, const YCategorizerItemInfo& b);  // ignores letter case
};

// The active presets of a folder, each tagged with values of up to 16 categories ("Genre": "Rock", "Jazz"): writes and
// reads their files, and finds those that carry wanted tags. It knows the presets that it has saved itself.
class YCategoryCache {
public:
    static constexpr int32_t kMaxCategories = 16;
    using Masks = std::array<uint64_t, kMaxCategories>;  // for each category, a bit for each of its values

    struct Category {
        enum class Match {
            Exactly,       // wants just these values, and none when none is asked for
            ExactlyIfAny,  // does not care when no value is asked for
            AllOf,         // wants these values, others may be there
        };

        YString name;
        YStringList values;  // 64 at most
        Match match = Match::Exactly;
        bool multiple_choice = false;  // the user may choose several values at once
    };

    struct Entry {
        YString name;  // of the preset and its file
        Masks masks{};
        double value = 0.5;  // whatever the caller keeps beside the tags
        YDateTime time;
        bool matches = false;  // what the last Filter found
    };

    YList<Category> categories;  // kMaxCategories at most
    YString folder;
    YFileFilters filters;  // for the dialog that asks for a name in this folder
    YString key;           // enciphers the files when it is set
    YString version;       // of the catalogue

    const YList<Entry, 2>& Entries() const { return entries_; }
    void Filter(const Masks& wanted);

    // Adds tags and info to the settings and writes them all to the preset's file. False when that failed; the file
    // that was there is then untouched.
    bool Save(const YString& name, const Masks& masks, double value, const YCategorizerItemInfo& info,
              YXMLItem& settings);
    bool Load(const YString& name, YXMLItem& settings) const;  // false: no document in the file; throws without a file

    void SaveState(const Masks& masks, YXMLItem& settings) const;
    Masks LoadState(YXMLItem& settings) const;

    YString GetFilePath(const YString& name) const;  // in the folder or below it; throws for any other name
    YString GetCacheFileName() const;

private:
    void SaveCache() const;

    YList<Entry, 2> entries_;  // sorted by name
};
