#pragma once

#include <optional>

#include "ui/controls/rows/tree_item.h"

// What YFile::GetDirectoryIcon finds, no larger than the style's icons; null when there is none.
std::shared_ptr<const YBitmap> YLoadFolderIcon(const YString& folder);

// A folder in the directory tree. It is listed when it is opened and forgets its children when it is closed; whether it
// has any, and how it looks, is found out when its row is first painted.
//
// In a decorated tree a folder shows the PNG file ".directoryicon" that it or the nearest folder above it has. An XML
// file ".dirsettings" in it may name the font of its row: <settings font="bold"/>.
class YDirectoryTreeDynamic final : public YTreeControlItem {
public:
    // The name of the root is its whole path. The empty one is the computer, whose only child is "/".
    YDirectoryTreeDynamic(YString name, bool decorated);

    YString GetPath() const;
    YString GetRelativePath() const;  // from the root
    void SetName(YString name) { name_ = std::move(name); }
    void ListAfresh();

    YString GetText() const override { return name_; }
    YContent GetContent() const override;  // the root shows its `content`
    bool HasChildren() override;

private:
    struct Look {
        std::shared_ptr<const YBitmap> icon;
        YStdFont font = kYFontOfControl;
    };

    void LoadChildren() override;
    void OnClosed() override { ListAfresh(); }

    const YDirectoryTreeDynamic* Above() const { return static_cast<YDirectoryTreeDynamic*>(Parent()); }
    const Look& GetLook() const;

    YString name_;
    const bool decorated_;
    std::optional<bool> probe_found_folder_;
    mutable std::optional<Look> look_;
};
