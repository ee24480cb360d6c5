/*
 * Builds tree rows that mirror the folders of a presets document, each row holding a reference to
 * its folder. FillTree makes them anew; Follow also carries the user's view over to a later
 * reading, by noting places in the old document and looking them up in the new one. Since the rows
 * refer to the document, it has to outlive them.
 */
#include "ui/dialogs/presets/preset_folder_tree.h"

#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/presets/preset_tree.h"

namespace {

// A hidden folder gets no row, and so neither do the folders in it.
bool IsHidden(const YXMLItem& folder) {
    const YString name = YGetPresetFolderName(folder);
    return YCompareNoCase(name, "Randomizer") == 0 || YCompareNoCase(name, "Randomizer Multi") == 0;
}

// A folder's row, with those of all folders in it.
class PresetTree : public YTreeControlItem {
public:
    explicit PresetTree(const YXMLItem& its_folder) : folder(its_folder) {
        for (const YXMLItem* inner : YSortedFoldersIn(folder)) {
            if (!IsHidden(*inner)) AddChild(std::make_unique<PresetTree>(*inner));
        }
    }

    YString GetText() const override { return folder.Parent() ? YGetPresetFolderName(folder) : YString(); }
    YContent GetContent() const override {
        YContent row = LeftAligned(folder.Parent() ? GetText() : YTranslate("Default"));
        if (!folder.Parent()) row.Edit().font = YStdFont::Italic;
        return row;
    }

    const YXMLItem& folder;
};

const YXMLItem& FolderOf(const YTreeControlItem& item) { return static_cast<const PresetTree&>(item).folder; }

YTreeControlItem* FindByDirectory(YTreeControlItem& item, const YXMLItem* folder) {
    // Folders are matched by address, so one from another reading is not found; null matches no
    // row.
    if (&FolderOf(item) == folder) return &item;
    for (const auto& child : item.LoadedChildren()) {
        if (YTreeControlItem* found = FindByDirectory(*child, folder)) return found;
    }
    return nullptr;
}

void CollectClosed(const YTreeControlItem& item, std::vector<YPresetPlace>& closed) {
    if (!item.features.open && !item.LoadedChildren().empty()) closed.emplace_back(FolderOf(item));
    for (const auto& child : item.LoadedChildren()) CollectClosed(*child, closed);
}

}  // namespace

void YPresetFolderTree::FillTree(YXMLItem& root) {
    SetRoot(std::make_unique<PresetTree>(root));
    SetSelected(GetRoot());
}

void YPresetFolderTree::Follow(YXMLItem& root) {
    // All of this is read before FillTree replaces the rows, which still refer to the earlier
    // document.
    std::vector<YPresetPlace> closed;
    CollectClosed(*GetRoot(), closed);
    const YPresetPlace selected(SelectedFolder());
    const int32_t top_row = GetRowIndex(GetFirstVisibleItem());

    FillTree(root);
    for (const YPresetPlace& place : closed) {
        if (Item* item = FindByDirectory(*GetRoot(), place.Find(root))) item->features.open = false;
    }
    Invalidate();
    SetFirstVisibleItem(GetRowItem(top_row));
    // Comes last because it opens closed ancestors and may scroll. If the folder is gone, the root
    // stays selected, as FillTree left it.
    if (const YXMLItem* folder = selected.Find(root)) SelectFolder(*folder);
}

const YXMLItem& YPresetFolderTree::SelectedFolder() { return FolderOf(GetSelected() ? *GetSelected() : *GetRoot()); }

bool YPresetFolderTree::SelectFolder(const YXMLItem& folder) {
    Item* item = FindByDirectory(*GetRoot(), &folder);
    if (!item) return false;
    OpenAncestors(*item);
    SetSelected(item);
    EnsureVisible(item);
    return true;
}
