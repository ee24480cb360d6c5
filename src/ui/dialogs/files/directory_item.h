#pragma once

#include <optional>

#include "base/streams/files/file_question.h"
#include "ui/controls/rows/tree_item.h"

using YFolderIcon = std::shared_ptr<const YBitmap>;

// What YFile::GetDirectoryIcon finds, no larger than that many pixels; null when there is none. On any thread.
YFolderIcon YLoadFolderIcon(const YString& folder, int largest);
int YLargestFolderIcon();  // that fits the rows and the menus

// A folder in the directory tree. It is listed when it is opened and forgets its children when it is closed; whether it
// has any, and how it looks, is asked when its row is first painted. The tree waits for none of these: rows below a
// folder, its box and its icon appear when the file system has answered.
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
    void OnceListed(std::function<void()> work);  // for a folder that hasn't told its children yet; else dropped

    YString GetText() const override { return name_; }
    YContent GetContent() const override;  // the root shows its `content`
    bool HasChildren() override;

private:
    struct Look {
        bool has_folders = false;
        YFolderIcon icon;  // null: that of the folder above
        YStdFont font = kYFontOfControl;
    };

    void LoadChildren() override;
    void OnClosed() override { ListAfresh(); }

    const YDirectoryTreeDynamic* Above() const { return static_cast<YDirectoryTreeDynamic*>(Parent()); }
    void AskForLook() const;
    Look GetLook() const;
    YFolderIcon GetIcon() const;

    YString name_;
    const bool decorated_;
    mutable std::optional<Look> look_;
    mutable YFileQuestion look_question_;
    YFileQuestion children_question_;
    std::function<void()> once_listed_;
};
