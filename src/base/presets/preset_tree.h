#pragma once

#include <functional>
#include <vector>

#include "base/streams/xml/xml_item.h"

// A document of presets: "preset" elements in a tree of "Directory" elements. A preset is plain (its settings are the
// element itself) or packed (they are a compressed document in its text). Missing names count as empty.

using YPresetList = std::vector<YXMLItem*>;

// One preset, packed or not. Real ones have some 20,000 characters.
inline constexpr YXMLSize kYLargestPreset{
    .levels = 100, .elements = 20'000, .attributes = 50'000, .characters = 300'000};

inline constexpr char kYPresetElement[] = "preset";
inline constexpr char kYFolderElement[] = "Directory";

bool YIsPreset(const YXMLItem& element);
bool YIsPresetFolder(const YXMLItem& element);
YString YGetPresetName(const YXMLItem& preset);
YString YGetPresetFolderName(const YXMLItem& folder);
bool YIsNamedPreset(const YXMLItem& preset);  // has a name, if only an empty one; the others show a picture

YXMLItem& YRootOf(const YXMLItem& element);  // of an element inside a document
// What lies directly in a folder or the root, in the document's order.
YPresetList YPresetsIn(const YXMLItem& folder);
YPresetList YFoldersIn(const YXMLItem& folder);
YPresetList YSortedFoldersIn(const YXMLItem& folder);
YXMLItem& YGetPresetByIndex(const YXMLItem& folder, int32_t index);  // throws "Preset hasn't been found."

// The folders at the top from which random presets are bred. Null when there is none.
YXMLItem* YFindRandomizerFolder(const YXMLItem& root, bool multi);
// In the order of browsing: a folder's own presets, then its folders by name.
YPresetList YCollectPresets(const YXMLItem& root, bool exclude_randomizer = true);

// What a project remembers of a preset: its folders' names and its own, joined by "~". A nameless one has "~" and its
// position in the list.
YString YGetPresetID(const YXMLItem& preset, const YPresetList& list);
// The positions of all presets with that identifier, in any case of letters; those spelled the same come first.
std::vector<int32_t> YFindPresets(const YPresetList& list, const YString& id);

bool YIsPlainNamedPreset(const YXMLItem& preset);
void YCompressPresets(YXMLItem& folder);                                 // all named ones that are plain
void YDecompressPreset(const YXMLItem& preset, YXMLItem& settings);      // throws for a damaged or too large one
void YCopySharedAttributes(const YXMLItem& source, YXMLItem& settings);  // the source's, else its parent's
void YReadPresetSettings(const YXMLItem& preset, YXMLItem& settings);    // both: what its owner is to load

// Keeps its name, information and shared attributes. The preset counts as the user's own again, so the exchange will
// offer it. Throws for settings that would be too large to be loaded.
void YReplacePresetSettings(YXMLItem& preset, YXMLItem& settings);
YXMLItem& YAddPreset(YXMLItem& folder, const YXMLItem& preset);  // a copy, at the end
// Moves a preset to where another one of the same folder stands. All folders in there come to stand before the presets.
void YMovePreset(YXMLItem& preset, const YXMLItem& displaced);

// --- to and from other people; `check_cancelled` is called often, and may throw ---

// Loads an exported file. Throws unless it is whole and passes the check below.
void YLoadPresetDirectory(const YString& path, YXMLItem& folder, const std::function<void()>& check_cancelled);
// Throws for a document that isn't about presets, and when there are so many, or such large ones, that the user could
// hardly work with them any more. An empty folder passes, and so does a damaged preset.
void YCheckForeignPresets(const YXMLItem& folder, const std::function<void()>& check_cancelled);
// Removes the names and information that packed presets had earlier, and all mention of other presets. Presets that
// can't be read are removed themselves.
void YRemoveHistory(YXMLItem& folder, const std::function<void()>& check_cancelled);

// Adds the presets whose names the target's folder of the same name lacks, or with `replace` all, and stamps them with
// the exchange index. Returns their number.
int32_t YMergePresets(YXMLItem& target, const YXMLItem& source, int32_t exchange_index, bool replace = false);

// Finds a preset or folder again in a later reading of the same file, which others may have changed meanwhile.
class YPresetPlace {
public:
    YPresetPlace() = default;  // the root
    explicit YPresetPlace(const YXMLItem& element);

    YXMLItem* Find(YXMLItem& root) const;     // null when it is gone
    YXMLItem& Require(YXMLItem& root) const;  // throws "Preset hasn't been found."
    bool operator==(const YPresetPlace&) const = default;

private:
    struct Step {
        bool folder;
        YString key;    // the name; of a nameless preset, its contents
        int32_t which;  // of those with that key
        bool operator==(const Step&) const = default;
    };
    std::vector<Step> steps_;
};
