/*
 * Keeps presets as files in a folder, with bit masks that tell which values of the categories they
 * have. Save puts the masks and the info into the settings, writes these to a file, enciphered
 * when there is a key, then updates the sorted entries_ and the catalogue. Load finds the file by
 * the preset's name and reads it back. Filter marks the entries that fit the wanted masks. Save
 * and Load both get their paths from GetFilePath, which refuses names that could lead out of the
 * folder.
 */
#include "base/streams/files/category_cache.h"

#include "base/core/boundary.h"
#include "base/streams/codecs/blowfish.h"
#include "base/streams/codecs/zlib_stream.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/safe_file.h"

namespace {

constexpr YString kCatalogue = "cache.dat";

struct InfoField {
    YString name;
    YString YCategorizerItemInfo::*text;
};
// The names are stored in files, and their order is the order in which Compare ranks the fields.
constexpr InfoField kInfoFields[] = {
    {"Author", &YCategorizerItemInfo::author},
    {"WWW", &YCategorizerItemInfo::www},
    {"EMail", &YCategorizerItemInfo::email},
    {"Info", &YCategorizerItemInfo::info},
};

// Tags become names of elements and attributes, which can't hold white space and the marks around them.
YString ToXMLName(const YString& tag) {
    // "Hi-Hat / Open" becomes "Hi-HatOpen". A tag with nothing left becomes "_", since a name
    // can't be empty.
    std::u16string name = tag.UTF16();
    std::erase_if(name, [](char16_t character) {
        return character <= u' ' || std::u16string_view(u"<>\"/!=").find(character) != std::u16string_view::npos;
    });
    return name.empty() ? YString("_") : YString(name);
}

// Saving and loading share this, as both must set up the cipher alike. The key comes before the
// first byte passes.
void Prepare(YBlowfishStream& cipher, const YString& key) {
    cipher.SetBlockModification(std::make_unique<YBufferingStream::CBCBlockModification>());
    cipher.Initialize(8, 8);
    cipher.SetKey(key);
}

// Undoes the steps of saving in reverse, first deciphering, then inflating. False lets Load try
// the file without the key.
bool LoadEnciphered(YStream& file, const YString& key, YXMLItem& settings) {
    return YGuardBoundary(false, [&] {
        YBlowfishStream cipher(&file);
        Prepare(cipher, key);
        YZLibStream plain(&cipher, false);
        return settings.LoadFromStream(plain);
    });
}

bool Matches(YCategoryCache::Category::Match match, uint64_t mask, uint64_t wanted) {
    using enum YCategoryCache::Category::Match;
    // Nothing wanted lets all entries pass, but with Exactly it asks for those without a value.
    if (wanted == 0 && match != Exactly) return true;
    // A mask of 7 with 5 wanted passes AllOf, since bits 0 and 2 are set; otherwise the two must
    // be equal.
    return match == AllOf ? (mask & wanted) == wanted : mask == wanted;
}

}  // namespace

void YCategorizerItemInfo::SaveItemInfo(YXMLItem& settings) const {
    YXMLItem* const item = settings.GetOrAddSubItem("CategoryItemInfo");
    for (const auto& [name, text] : kInfoFields) item->SetAttribute(name, this->*text);
}

void YCategorizerItemInfo::LoadItemInfo(YXMLItem& settings) {
    const YXMLItem* const item = settings.GetOrAddSubItem("CategoryItemInfo");
    // A missing attribute leaves the field as it was.
    for (const auto& [name, text] : kInfoFields) this->*text = item->GetAttributeWithDefault(name, this->*text);
}

int YCategorizerItemInfo::Compare(const YCategorizerItemInfo& a, const YCategorizerItemInfo& b) {
    for (const auto& [name, text] : kInfoFields) {
        if (const int order = YCompareNoCase(a.*text, b.*text)) return order;
    }
    return 0;
}

void YCategoryCache::Filter(const Masks& wanted) {
    for (const auto& entry : entries_) {
        entry->matches = true;
        // One category that does not match rules the entry out.
        for (int32_t i = 0; i < categories.Count(); ++i) {
            entry->matches &= Matches(categories[i].match, entry->masks[i], wanted[i]);
        }
    }
}

bool YCategoryCache::Save(const YString& name, const Masks& masks, double value, const YCategorizerItemInfo& info,
                          YXMLItem& settings) {
    // A new entry stays outside entries_ until its file is written, so a failed save does not list
    // a preset without a file.
    std::unique_ptr<Entry> added;
    const int32_t index = entries_.FindSorted(name, &Entry::name);
    if (index < 0) {
        added = std::make_unique<Entry>();
        added->name = name;
    }
    Entry& entry = added ? *added : *entries_[index];
    entry.masks = masks;
    entry.value = value;
    SaveState(masks, settings);
    info.SaveItemInfo(settings);

    return YGuardBoundary(false, [&] {
        YSaveFile(GetFilePath(entry.name), [&](YStream& file) {
            if (key.IsEmpty()) return settings.SaveToStream(file, false);
            YBlowfishStream cipher(&file);
            Prepare(cipher, key);
            settings.SaveToStreamCompressed(cipher);
            cipher.Terminate();
        });
        if (added) entries_.InsertSorted(std::move(added), &Entry::name);
        SaveCache();
        return true;
    });
}

bool YCategoryCache::Load(const YString& name, YXMLItem& settings) const {
    const int32_t index = entries_.FindSorted(name, &Entry::name);
    YStdFileStream file(GetFilePath(index < 0 ? name : entries_[index]->name));
    if (!key.IsEmpty()) {
        if (LoadEnciphered(file, key, settings)) return true;
        // The preset may have been saved without a key. The attempt above has moved the position,
        // so reading starts over.
        file.Seek(0);
    }
    return settings.LoadFromStreamCompressed(file);
}

void YCategoryCache::SaveState(const Masks& masks, YXMLItem& settings) const {
    YXMLItem* const state = settings.GetOrAddSubItem("CategoryState");
    // Otherwise values that are no longer chosen would keep their attributes from an earlier save.
    state->Clear();
    for (int32_t i = 0; i < categories.Count(); ++i) {
        YXMLItem* const chosen = state->GetOrAddSubItem(ToXMLName(categories[i].name));
        for (int32_t j = 0; j < categories[i].values.Count(); ++j) {
            // Bit j stands for value j: a mask of 5 marks the values 0 and 2.
            if (masks[i] >> j & 1) chosen->SetAttribute(ToXMLName(categories[i].values[j]), "1");
        }
    }
}

// Files name the chosen values instead of holding the mask, so a changed order of values in a
// category still loads correctly.
YCategoryCache::Masks YCategoryCache::LoadState(YXMLItem& settings) const {
    Masks masks{};
    YXMLItem* const state = settings.GetOrAddSubItem("CategoryState");
    for (int32_t i = 0; i < categories.Count(); ++i) {
        YXMLItem* const chosen = state->GetOrAddSubItem(ToXMLName(categories[i].name));
        for (int32_t j = 0; j < categories[i].values.Count(); ++j) {
            // The presence of the attribute counts, not its text. The 1 is 64 bits wide for values
            // beyond the 31st; a category can have 64 at most.
            if (chosen->HasAttribute(ToXMLName(categories[i].values[j]))) masks[i] |= uint64_t{1} << j;
        }
    }
    return masks;
}

YString YCategoryCache::GetFilePath(const YString& name) const {
    // The added slashes let one search cover the start, middle and end: an empty name and "/x"
    // both show "//", "../x" shows "/../". A name such as "a/b" passes and leads to a subfolder.
    const YString fenced = "/" + name + "/";
    const auto has = [&](const YString& piece) { return fenced.Find(piece) >= 0; };
    // A preset with the catalogue's name would be overwritten by SaveCache.
    if (has("//") || has("/./") || has("/../") || has("\\") || YCompareNoCase(name, kCatalogue) == 0) {
        throw YException(YTranslate("This name cannot be used for a preset."), YErrorCategory::InvalidArgument);
    }
    return YFile::CombinePath(folder, name);
}

YString YCategoryCache::GetCacheFileName() const { return YFile::CombinePath(folder, kCatalogue); }

// Nothing here reads the catalogue back, so presets are saved whether it can be written or not.
void YCategoryCache::SaveCache() const {
    YGuardBoundary([this] {
        YXMLItem catalogue("Cache");
        catalogue.SetAttribute("Version", version);
        for (const auto& entry : entries_) {
            YXMLItem* const item = catalogue.AddSubItem("Item");
            item->SetAttribute("Name", entry->name);
            item->SetAttribute("Time", entry->time.ToString());
            for (int32_t i = 0; i < categories.Count(); ++i) {
                // The cast keeps all 64 bits; a mask with the highest one set is stored as a
                // negative number.
                item->SetAttributeInt64("C" + YString::FromInt(i), static_cast<int64_t>(entry->masks[i]));
            }
        }
        catalogue.SaveToFileCompressed(GetCacheFileName());
    });
}
