/*
 * Walks, packs, checks and merges the XML tree of folders and presets. Lists hold pointers into
 * the tree, with a folder's own presets before those of its sorted inner folders; an unnamed
 * preset is identified by its position in such a list. A packed preset has its whole document as
 * binary data and repeats outside what must be readable without unpacking. YCheckForeignPresets
 * limits what comes from outside. YPresetPlace finds an element again in another copy of the
 * document, where pointers are of no use.
 */
#include "base/presets/preset_tree.h"

#include <algorithm>
#include <map>

#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/memory_stream.h"

namespace {

// Numbers 0 to 99 are looked for, which bounds the loop in YCopySharedAttributes.
constexpr int32_t kMaxSharedAttributes = 100;

// Of what comes from outside at one go. More folders and presets would take minutes to merge and to list.
constexpr int64_t kMaxForeignElements = 20'000;
constexpr int32_t kLongestForeignName = 1'000;
constexpr int32_t kLongestForeignInformation = 50'000;

// Ignores case, so "Bass" and "bass" are one key in the maps of YMergePresets and rank equal when
// folders are sorted.
struct NameOrder {
    bool operator()(const YString& first, const YString& second) const { return YCompareNoCase(first, second) < 0; }
};

// Also true for an attribute that is there but empty.
bool Has(const YXMLItem& element, const YString& attribute) { return element.FindAttributeIndex(attribute) >= 0; }

YPresetList ChildrenNamed(const YXMLItem& parent, const YString& name) {
    YPresetList children;
    for (YXMLItemIterator each(parent, name); YXMLItem* child = each.Next();) children.push_back(child);
    return children;
}

void Collect(const YXMLItem& folder, YPresetList& list, const YPresetList& passed_over = {}) {
    for (YXMLItem* preset : YPresetsIn(folder)) list.push_back(preset);
    for (const YXMLItem* inner : YSortedFoldersIn(folder)) {
        // Compared by address, and just for folders directly in the first one, as the inner call
        // passes no exceptions on. A folder named "Randomizer" deeper down is collected.
        if (std::ranges::count(passed_over, inner) == 0) Collect(*inner, list);
    }
}

// The folders' names and its own, joined by "~".
YString PathOf(const YXMLItem& preset) {
    YString path = YGetPresetName(preset);
    // Stops below the element without a parent, so the root's name isn't part of the path: "Warm"
    // in Soft in Pads gives "Pads~Soft~Warm", and directly in the root just "Warm".
    for (const YXMLItem* folder = preset.Parent(); folder && folder->Parent(); folder = folder->Parent()) {
        path = YGetPresetFolderName(*folder) + "~" + path;
    }
    return path;
}

// What tells an element from the others of its kind in the same folder.
YString KeyOf(const YXMLItem& element) {
    if (YIsPresetFolder(element)) return YGetPresetFolderName(element);
    if (YIsNamedPreset(element)) return YGetPresetName(element);
    // An unnamed preset has nothing but its contents to go by, so two with the same contents have
    // the same key.
    YMemoryStream contents;
    element.SaveToStream(contents, true);
    return contents.ReadHex();
}

int32_t IndexInParent(const YXMLItem& element) {
    int32_t index = 0;
    for (const YXMLItem* earlier = element.Previous(); earlier; earlier = earlier->Previous()) ++index;
    return index;
}

[[noreturn]] void ThrowTooLarge() { throw YException(YTranslate("The preset is too large.")); }

bool HasLoadableSize(const YXMLItem& preset) { return preset.Measure().FitsInto(kYLargestPreset); }

// How many elements a folder would bring into the file, where a plain preset becomes one.
int64_t CountKept(const YXMLItem& element) {
    // YCompressPresets turns such a preset into one element, whatever it holds. A folder with two
    // of them counts as 3. The parent test keeps a root from being taken for a preset.
    if (element.Parent() && YIsPreset(element) && YIsPlainNamedPreset(element)) return 1;
    int64_t count = 1;
    for (const auto& inner : element.SubItems()) count += CountKept(*inner);
    return count;
}

void RequireLength(const YString& text, int32_t longest) {
    // The limit itself is allowed: a name of 1,000 passes, one of 1,001 throws.
    if (text.Length() > longest) ThrowTooLarge();
}

void CheckForeignPreset(const YXMLItem& preset) {
    if (!HasLoadableSize(preset)) ThrowTooLarge();
    RequireLength(YGetPresetName(preset), kLongestForeignName);
    RequireLength(preset.GetAttribute("info"), kLongestForeignInformation);
    if (!Has(preset, "compressed")) return;
    YMemoryStream packed, unpacked;
    YGuardBoundary([&] {  // one that is merely damaged does no harm
        preset.GetBinaryValue(packed, false);
        YUnpack(packed, unpacked, kYLargestPreset.MaxBytes());
    });
    // Compared outside the guard, which would swallow the exception. The size was limited while
    // unpacking, so a small packed preset can't fill the memory first.
    if (unpacked.GetSize() > kYLargestPreset.MaxBytes()) ThrowTooLarge();
}

// What the folder itself brings, without all that lies in it.
int64_t CountOwnCharacters(const YXMLItem& folder) {
    int64_t count = folder.GetText().Length();
    // The attribute Name with the value "Pads" adds 4 + 4 = 8.
    for (const auto& [name, value] : folder.Attributes()) count += name.Length() + value.Length();
    return count;
}

void CheckForeignFolder(const YXMLItem& folder, const std::function<void()>& check_cancelled) {
    RequireLength(YGetPresetFolderName(folder), kLongestForeignName);
    if (CountOwnCharacters(folder) > kYLargestPreset.characters) ThrowTooLarge();
    for (const auto& element : folder.SubItems()) {
        // Called without a test, so callers must pass a function that isn't empty.
        check_cancelled();
        if (YIsPresetFolder(*element)) {
            CheckForeignFolder(*element, check_cancelled);
        } else {
            // Whatever isn't a folder is measured as a preset, so that an element of another name
            // doesn't escape the limits.
            CheckForeignPreset(*element);
        }
    }
}

// A server's "Not found" may be well-formed, too, and would empty the folder that it is imported into. A folder that is
// meant to be empty is known by its name.
void RequirePresets(const YXMLItem& root) {
    const bool has_any = !YPresetsIn(root).empty() || !YFoldersIn(root).empty();
    const bool is_blank = root.SubItems().IsEmpty() && root.GetText().IsEmpty();
    const bool is_named_for_it = YIsPresetFolder(root) || root.GetName().FindNoCase("presets") >= 0;
    // An empty root called "YADSRpresets" passes. One called "error" throws, and so does one with
    // text but neither presets nor folders.
    if (!has_any && !(is_blank && is_named_for_it)) throw YException(YTranslate("The file holds no presets."));
}

// True when it named any.
bool ForgetOtherPresets(YXMLItem& settings) {
    // The answer lets YRemoveHistory pack again just those presets that have changed.
    bool found = false;
    for (const YString& record : {YString("CurrentPresetID"), YString("CurrentPresetName")}) {
        if (!Has(settings, record)) continue;
        settings.RemoveAttribute(record);
        found = true;
    }
    for (const auto& inner : settings.SubItems()) {
        // Called first and noted afterwards, so the inner elements are still visited once found is
        // true.
        if (ForgetOtherPresets(*inner)) found = true;
    }
    return found;
}

// A packed preset is renamed from outside. True when its settings still had an earlier name or information.
bool TakeOverNames(const YXMLItem& preset, YXMLItem& settings) {
    bool differed = false;
    for (const YString& attribute : {YString("name"), YString("info")}) {
        const YString current = preset.GetAttribute(attribute);
        // The attribute outside wins: with "Lead" outside and "Lead 1" within, the settings get
        // "Lead", and the earlier name isn't passed on.
        if (settings.GetAttribute(attribute) == current) continue;
        settings.SetAttribute(attribute, current);
        differed = true;
    }
    return differed;
}

[[noreturn]] void ThrowNotFound() { throw YException(YTranslate("Preset hasn't been found.")); }

}  // namespace

bool YIsPreset(const YXMLItem& element) { return YCompareNoCase(element.GetName(), kYPresetElement) == 0; }

bool YIsPresetFolder(const YXMLItem& element) { return YCompareNoCase(element.GetName(), kYFolderElement) == 0; }

YString YGetPresetName(const YXMLItem& preset) { return preset.GetAttribute("name"); }

// A capital "Name" for folders and a small "name" for presets; both spellings are part of the file
// format.
YString YGetPresetFolderName(const YXMLItem& folder) { return folder.GetAttribute("Name"); }

bool YIsNamedPreset(const YXMLItem& preset) { return Has(preset, "name"); }

// --- walking ---

YXMLItem& YRootOf(const YXMLItem& element) {
    // The element must have a parent, which is used without a test, so the root itself is no valid
    // argument.
    YXMLItem& parent = *element.Parent();
    return parent.Parent() ? YRootOf(parent) : parent;
}

YPresetList YPresetsIn(const YXMLItem& folder) { return ChildrenNamed(folder, kYPresetElement); }

YPresetList YFoldersIn(const YXMLItem& folder) { return ChildrenNamed(folder, kYFolderElement); }

YPresetList YSortedFoldersIn(const YXMLItem& folder) {
    YPresetList folders = YFoldersIn(folder);
    // Stable, so folders whose names differ just in case keep the order of the file, and with it
    // the positions in YCollectPresets stay the same.
    std::ranges::stable_sort(folders, NameOrder(), [](const YXMLItem* inner) { return YGetPresetFolderName(*inner); });
    return folders;
}

YXMLItem& YGetPresetByIndex(const YXMLItem& folder, int32_t index) {
    const YPresetList presets = YPresetsIn(folder);
    if (index < 0 || index >= std::ssize(presets)) ThrowNotFound();
    return *presets[index];
}

YXMLItem* YFindRandomizerFolder(const YXMLItem& root, bool multi) {
    return root.FindSubItemWithAttribute(kYFolderElement, "Name", multi ? YString("Randomizer Multi") : "Randomizer");
}

YPresetList YCollectPresets(const YXMLItem& root, bool exclude_randomizer) {
    YPresetList list, passed_over;
    // A randomizer folder that isn't there gives a null, which equals no folder's address.
    if (exclude_randomizer) passed_over = {YFindRandomizerFolder(root, false), YFindRandomizerFolder(root, true)};
    Collect(root, list, passed_over);
    return list;
}

// --- identifiers ---

YString YGetPresetID(const YXMLItem& preset, const YPresetList& list) {
    if (YIsNamedPreset(preset)) return PathOf(preset);
    const auto found = std::ranges::find(list, &preset);
    // "~3" is the fourth preset of this list, so it has to be looked up in a list collected the
    // same way. A preset outside the list gets "~-1", which is no position.
    return "~" + YString::FromInt(found == list.end() ? -1 : found - list.begin());
}

// Compared whole, since a name may hold the separator.
std::vector<int32_t> YFindPresets(const YPresetList& list, const YString& id) {
    std::vector<int32_t> positions, others;
    if (id.IsEmpty()) return positions;
    for (int32_t i = 0; i < std::ssize(list); ++i) {
        const YString its_id = YIsNamedPreset(*list[i]) ? PathOf(*list[i]) : "~" + YString::FromInt(i);
        if (its_id == id) {
            positions.push_back(i);
        } else if (YCompareNoCase(its_id, id) == 0) {
            others.push_back(i);
        }
    }
    // Exact matches come first: "Pads~Warm" sought among "pads~warm" and "Pads~Warm" gives the
    // positions 1, 0. Callers that take the first result get the better one.
    positions.insert(positions.end(), others.begin(), others.end());
    return positions;
}

// --- packing ---

bool YIsPlainNamedPreset(const YXMLItem& preset) { return YIsNamedPreset(preset) && !Has(preset, "compressed"); }

void YCompressPresets(YXMLItem& folder) {
    for (YXMLItem* preset : YCollectPresets(folder, false)) {
        // what nobody can load must not keep the user from saving the others
        if (!YIsPlainNamedPreset(*preset) || !HasLoadableSize(*preset)) continue;
        YXMLItem packed(kYPresetElement);
        // The whole preset goes in, with its name; the attributes set below are copies that can be
        // read without unpacking.
        packed.SetBinaryDocument(*preset);
        packed.SetAttribute("compressed", "1");
        packed.SetAttribute("name", YGetPresetName(*preset));
        for (const YString& kept : {YString("info"), YString("ExchangeIndex")}) {
            // An empty value isn't written, because an ExchangeIndex that is merely present would
            // make the exchange take the preset for seen.
            if (const YString value = preset->GetAttribute(kept); !value.IsEmpty()) packed.SetAttribute(kept, value);
        }
        // The element stays where it is and gets other contents, which keeps the order in the
        // folder.
        preset->Take(packed);
    }
}

void YRemoveHistory(YXMLItem& folder, const std::function<void()>& check_cancelled) {
    for (YXMLItem* preset : YCollectPresets(folder, false)) {
        check_cancelled();
        if (!Has(*preset, "compressed")) {
            ForgetOtherPresets(*preset);
            continue;
        }
        YXMLItem settings;
        const bool is_readable = YGuardBoundary(false, [&] {
            YDecompressPreset(*preset, settings);
            return true;
        });
        if (!is_readable) {
            // What can't be unpacked can't be searched for earlier names either, so it is dropped
            // rather than passed on.
            preset->Delete();
            continue;
        }
        // Two separate calls, since joining them with || would skip the second whenever the first
        // has found something.
        const bool had_others = ForgetOtherPresets(settings);
        const bool had_names = TakeOverNames(*preset, settings);
        // Packed again just when something was removed or corrected; otherwise the binary data
        // stays as it is.
        if (had_others || had_names) preset->SetBinaryDocument(settings);
    }
}

void YDecompressPreset(const YXMLItem& preset, YXMLItem& settings) {
    // The element is measured before it is decoded, and the limit is given again for the unpacked
    // document, which may be much larger.
    if (!HasLoadableSize(preset)) ThrowTooLarge();
    if (!Has(preset, "compressed")) return settings.Assign(preset);
    YMemoryStream bytes;
    preset.GetBinaryValue(bytes, false);
    if (!YLoadWholeDocument(bytes, settings, kYLargestPreset)) throw YException(YTranslate("The preset is damaged."));
}

void YCopySharedAttributes(const YXMLItem& source, YXMLItem& settings) {
    for (int32_t number = 0; number < kMaxSharedAttributes; ++number) {
        const YString name = YFormat("SharedAttribute{0}", number);
        // Chosen anew for each number: the preset's own value goes before that of its direct
        // parent, and folders further up aren't asked. If 0 and 1 exist and 2 is in neither place,
        // the loop ends at 2, and a 3 isn't looked for.
        const YXMLItem* holder = Has(source, name) ? &source : source.Parent();
        if (!holder || !Has(*holder, name)) return;
        settings.SetAttribute(name, holder->GetAttribute(name));
    }
}

void YReadPresetSettings(const YXMLItem& preset, YXMLItem& settings) {
    YDecompressPreset(preset, settings);
    // After the unpacking, which fills the settings and would overwrite them. In a plain preset
    // its own shared attributes have been copied with the rest.
    if (Has(preset, "compressed")) YCopySharedAttributes(preset, settings);
}

// --- editing ---

void YReplacePresetSettings(YXMLItem& preset, YXMLItem& settings) {
    for (const YString& kept : {YString("name"), YString("info")}) {
        // The preset keeps its name and information, even if the settings bring others.
        if (Has(preset, kept)) settings.SetAttribute(kept, preset.GetAttribute(kept));
    }
    for (const YAttribute& attribute : preset.Attributes()) {
        // The other way round here: a shared attribute in the new settings wins, and the old one
        // is carried over just where they have none.
        if (attribute.name.FindNoCase("SharedAttribute") == 0 && !Has(settings, attribute.name)) {
            settings.SetAttribute(attribute.name, attribute.value);
        }
    }
    // Measured before the exchange, so that the preset still has its former settings when this
    // throws.
    if (!HasLoadableSize(settings)) ThrowTooLarge();
    // The mark "compressed" isn't carried over from the former preset, so a plain one results,
    // which YCompressPresets packs before the library saves. Callers shouldn't use the settings
    // afterwards.
    preset.Take(settings);
}

YXMLItem& YAddPreset(YXMLItem& folder, const YXMLItem& preset) {
    YXMLItem& copy = *folder.AddSubItem(kYPresetElement);
    copy.Assign(preset);
    return copy;
}

void YMovePreset(YXMLItem& preset, const YXMLItem& displaced) {
    YXMLItem& folder = *preset.Parent();
    int32_t front = 0;
    // Folders go to the front in their own order, so that they don't stand between the presets.
    // From A, F, B with the folder F comes F, A, B; moving B to the place of A is then a move from
    // 2 to 1. Both presets must be in this folder, and the indexes count children of either kind.
    for (const YXMLItem* inner : YFoldersIn(folder)) folder.MoveSubItem(IndexInParent(*inner), front++);
    folder.MoveSubItem(IndexInParent(preset), IndexInParent(displaced));
}

void YCheckForeignPresets(const YXMLItem& folder, const std::function<void()>& check_cancelled) {
    RequirePresets(folder);
    // Counting is cheap and comes before the check below, which unpacks each packed preset.
    // Exactly 20,000 elements still pass.
    if (CountKept(folder) > kMaxForeignElements) throw YException(YTranslate("There are too many presets."));
    CheckForeignFolder(folder, check_cancelled);
}

void YLoadPresetDirectory(const YString& path, YXMLItem& folder, const std::function<void()>& check_cancelled) {
    YStdFileStream file(path);
    if (folder.Salvage(file)) return YCheckForeignPresets(folder, check_cancelled);
    if (folder.GetName().IsEmpty()) throw YException(YTranslate("The XML does not contain any elements."));
    // What was salvaged from a broken file isn't accepted; from here on it just decides which
    // exception is thrown. This test comes first, so that a file of another kind is named as such
    // and not as a damaged one.
    RequirePresets(folder);
    folder.LoadFromFile(path);  // throws what is wrong with it, unless it just ends too early
    throw YException(YTranslate("The file is incomplete."));
}

// --- merging ---

int32_t YMergePresets(YXMLItem& target, const YXMLItem& source, int32_t exchange_index, bool replace) {
    int32_t count = 0;
    std::map<YString, YXMLItem*, NameOrder> presets, folders;
    // Of several equal keys, emplace keeps the first. Presets added below don't enter the map, so
    // two namesakes within the source are both added if the target has none.
    for (YXMLItem* preset : YPresetsIn(target)) presets.emplace(KeyOf(*preset), preset);
    for (YXMLItem* folder : YFoldersIn(target)) folders.emplace(KeyOf(*folder), folder);

    for (const YXMLItem* preset : YPresetsIn(source)) {
        const auto namesake = presets.find(KeyOf(*preset));
        if (namesake != presets.end() && !replace) continue;
        // A replaced preset is overwritten in its own element and so keeps its position.
        YXMLItem& copy = *(namesake == presets.end() ? target.AddSubItem(kYPresetElement) : namesake->second);
        copy.Assign(*preset);
        // Set after Assign, which brings the source's own index along.
        copy.SetAttributeInt("ExchangeIndex", exchange_index);
        ++count;
    }
    for (const YXMLItem* folder : YFoldersIn(source)) {
        const auto namesake = folders.find(KeyOf(*folder));
        YXMLItem& own = *(namesake == folders.end() ? target.AddSubItem(kYFolderElement) : namesake->second);
        if (namesake == folders.end()) {
            // A folder that the target already has keeps its own attributes and just receives
            // contents.
            for (const YAttribute& attribute : folder->Attributes()) own.SetAttribute(attribute.name, attribute.value);
        }
        count += YMergePresets(own, *folder, exchange_index, replace);
    }
    return count;
}

// --- finding again ---

YPresetPlace::YPresetPlace(const YXMLItem& element) {
    // Goes from the element up to the one without a parent and puts each step in front, so the
    // steps read downwards. For the root there are no steps, and Find then answers with the root
    // it is given.
    for (const YXMLItem* item = &element; item->Parent(); item = item->Parent()) {
        Step step{YIsPresetFolder(*item), KeyOf(*item), 0};
        for (const YXMLItem* earlier = item->Previous(); earlier; earlier = earlier->Previous()) {
            const bool is_same_kind = YCompareNoCase(earlier->GetName(), item->GetName()) == 0;
            // Counts equal siblings before the element, so the third of three equal presets gets
            // 2.
            if (is_same_kind && KeyOf(*earlier) == step.key) ++step.which;
        }
        steps_.insert(steps_.begin(), std::move(step));
    }
}

YXMLItem* YPresetPlace::Find(YXMLItem& root) const {
    YXMLItem* item = &root;
    for (const Step& step : steps_) {
        YPresetList equals = step.folder ? YFoldersIn(*item) : YPresetsIn(*item);
        std::erase_if(equals, [&](const YXMLItem* other) { return KeyOf(*other) != step.key; });
        // If one of three equal presets has been deleted meanwhile, a which of 2 is beyond the two
        // that are left, and the answer is null.
        if (step.which >= std::ssize(equals)) return nullptr;
        item = equals[step.which];
    }
    return item;
}

YXMLItem& YPresetPlace::Require(YXMLItem& root) const {
    YXMLItem* item = Find(root);
    if (!item) ThrowNotFound();
    return *item;
}
