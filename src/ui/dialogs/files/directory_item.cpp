/*
 * Models one folder of the tree, and asks the file system about it through questions whose answers
 * may come at once or much later. One question lists the children when the folder is opened,
 * another finds its look when that is first needed. The jobs own copies of all they use, and only
 * the answers touch the item. Until an answer is there, the item shows defaults.
 */
#include "ui/dialogs/files/directory_item.h"

#include "base/core/boundary.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/files/directory_icon.h"
#include "ui/gui/style.h"
#include "ui/gui/windows.h"

namespace {

constexpr int64_t kLargestSettingsFile = 64 * 1024;
constexpr int kLargestIcon = 16;  // pixels, before the zoom: it fits the rows and the menus

// Falls back to the control's font when the file is missing, larger than 65536 bytes, not readable
// as XML or without the attribute, and also when reading throws. HasAttribute must come last in
// the condition, since it leaves the value that GetCachedAttribute then returns.
YStdFont LoadFont(const YString& folder) {
    const YString path = YFile::CombinePath(folder, ".dirsettings");
    if (!YFile::IsRegularFile(path)) return kYFontOfControl;
    return YGuardBoundary(kYFontOfControl, [&] {
        YStdFileStream file(path);
        YXMLItem settings;
        const bool named =
            file.GetSize() <= kLargestSettingsFile && settings.LoadFromStream(file) && settings.HasAttribute("font");
        return named ? kYStdFontNames.ParseIdentifier(settings.GetCachedAttribute()) : kYFontOfControl;
    });
}

}  // namespace

int YLargestFolderIcon() { return YWindows::Get().GetStyle().ScaleY(kLargestIcon); }

// Shrinks step by step and keeps the proportions: for a limit of 16, 100x40 becomes 50x20, 25x10
// and then 16x6. The shorter side never drops below 1. `largest` must be at least 1, as a 1x1
// bitmap would never get below a limit of 0.
YFolderIcon YLoadFolderIcon(const YString& folder, int largest) {
    auto icon = std::make_shared<YBitmap>();
    YFile::GetDirectoryIcon(folder, *icon);
    if (icon->Size().IsEmpty()) return nullptr;
    for (YSize size = icon->Size(); std::max(size.width, size.height) > largest; size = icon->Size()) {
        const int side = std::max(size.width, size.height);
        const int next = std::max(side / 2, largest);  // in halves, since a longer step passes over pixels
        icon->Resize({std::max(size.width * next / side, 1), std::max(size.height * next / side, 1)});
    }
    return icon;
}

YDirectoryTreeDynamic::YDirectoryTreeDynamic(YString name, bool decorated)
    : YTreeControlItem(YContent()), name_(std::move(name)), decorated_(decorated) {
    features.open = false;
}

// Built anew on each call from the names up to the root, so a changed name shows at once in the
// paths of all folders below.
YString YDirectoryTreeDynamic::GetPath() const {
    return Above() ? YFile::CombinePath(Above()->GetPath(), name_) : name_;
}

YString YDirectoryTreeDynamic::GetRelativePath() const {
    return Above() ? YFile::CombinePath(Above()->GetRelativePath(), name_) : YString();
}

// --- children ---

// A folder that can't be read has none. A home's many dot folders come last, so that they don't bury the user's own.
void YDirectoryTreeDynamic::LoadChildren() {
    using Entries = std::vector<YFile::DirectoryEntry>;
    // The job takes the path by value, because it may still run when this item has changed or
    // gone.
    const auto list = [path = GetPath()] {
        return YGuardBoundary(Entries(), [&] {
            Entries entries = YFile::ListDirectory(path, YFile::kDirectories | YFile::kWithoutWaiting);
            // Stable, so both groups keep the order of the listing: ".a", "b", ".c", "d" becomes
            // "b", "d", ".a", ".c".
            std::stable_partition(entries.begin(), entries.end(),
                                  [](const auto& entry) { return entry.name[0] != u'.'; });
            return entries;
        });
    };
    children_question_.Ask(GetPath(), list, [this](const Entries& entries) {
        for (const auto& entry : entries) AddChild(std::make_unique<YDirectoryTreeDynamic>(entry.name, decorated_));
        const bool is_late = IsLoaded();  // the tree has scrolled without them
        // Only the selected folder is scrolled into view, so a late answer for another one doesn't
        // move the rows under the user.
        if (is_late && Tree() && Tree()->GetSelected() == this) Tree()->ShowWithChildren(*this);
        // The member is emptied before the call, so the work runs once and may itself register new
        // work here.
        if (const auto work = std::exchange(once_listed_, nullptr)) work();
    });
}

void YDirectoryTreeDynamic::OnceListed(std::function<void()> work) {
    if (children_question_.IsOpen()) once_listed_ = std::move(work);
}

// The children count once they are listed. Before that the look decides, and until it is known
// too, the folder has no box.
bool YDirectoryTreeDynamic::HasChildren() {
    return IsLoaded() && !children_question_.IsOpen() ? !LoadedChildren().empty() : GetLook().has_folders;
}

// The open question is withdrawn first, or its answer would add outdated children later. Work that
// waited for it is dropped as well. A known look stays on show until the new one replaces it; one
// never asked for is left to the next painting.
void YDirectoryTreeDynamic::ListAfresh() {
    children_question_.Withdraw();
    once_listed_ = nullptr;
    ClearChildren();
    if (look_) AskForLook();
}

// --- look ---

// A folder that can't be read counts as having some inside until it has been opened.
void YDirectoryTreeDynamic::AskForLook() const {
    const YString path = GetPath(), icon = YFile::CombinePath(path, ".directoryicon");
    // The parent and the style are consulted here, before the job starts. A limit of 0 marks an
    // undecorated tree, which needs neither icon nor font.
    const auto look = [=, is_root = !Above(), largest = decorated_ ? YLargestFolderIcon() : 0] {
        Look found;
        found.has_folders = YGuardBoundary(true, [&] { return YFile::HasSubDirectory(path); });
        if (largest == 0) return found;
        // Other folders load an icon only if they have the file themselves, and otherwise leave it
        // null for GetIcon to look further up. The root asks in any case, as nothing is above it.
        if (is_root || YFile::IsRegularFile(icon)) found.icon = YLoadFolderIcon(path, largest);
        found.font = LoadFont(path);
        return found;
    };
    look_question_.AskForLater(icon, look, [this](const Look& found) {
        look_ = found;
        if (Tree()) Tree()->Invalidate();  // the rows below may have the same icon
    });
}

YDirectoryTreeDynamic::Look YDirectoryTreeDynamic::GetLook() const {
    if (!look_ && !look_question_.IsOpen()) AskForLook();
    return look_.value_or(Look());
}

// Climbs to the nearest folder with an icon. On the way GetLook also asks for the looks of those
// above that aren't known yet.
YFolderIcon YDirectoryTreeDynamic::GetIcon() const {
    const YFolderIcon icon = GetLook().icon;
    return icon || !Above() ? icon : Above()->GetIcon();
}

YContent YDirectoryTreeDynamic::GetContent() const {
    if (!Above()) return content;
    YContent row = LeftAligned(name_);
    if (!decorated_) return row;
    const YFolderIcon icon = GetIcon();
    YContentData& data = row.Edit();
    data.font = GetLook().font;
    data.image = icon ? YContentData::Image(icon.get()) : YStdIcon::Directory;
    // The image is a bare pointer, so the row shares ownership of the bitmap and keeps it alive
    // when the look is replaced.
    data.attachment = icon;
    return row;
}
