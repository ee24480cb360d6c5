#include "ui/dialogs/files/directory_item.h"

#include "base/core/boundary.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"
#include "base/streams/xml/xml_item.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/files/directory_icon.h"
#include "ui/gui/style.h"
#include "ui/gui/windows.h"

namespace {

constexpr int64_t kLargestSettingsFile = 64 * 1024;
constexpr int kLargestIcon = 16;  // pixels, before the zoom: it fits the rows and the menus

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

std::shared_ptr<const YBitmap> YLoadFolderIcon(const YString& folder) {
    auto icon = std::make_shared<YBitmap>();
    YFile::GetDirectoryIcon(folder, *icon);
    if (icon->Size().IsEmpty()) return nullptr;
    const int largest = YWindows::Get().GetStyle().ScaleY(kLargestIcon);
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

YString YDirectoryTreeDynamic::GetPath() const {
    return Above() ? YFile::CombinePath(Above()->GetPath(), name_) : name_;
}

YString YDirectoryTreeDynamic::GetRelativePath() const {
    return Above() ? YFile::CombinePath(Above()->GetRelativePath(), name_) : YString();
}

// --- children ---

// A folder that can't be read has none. A home's many dot folders come last, so that they don't bury the user's own.
void YDirectoryTreeDynamic::LoadChildren() {
    YGuardBoundary([this] {
        auto entries = YFile::ListDirectory(GetPath(), YFile::kDirectories);
        std::stable_partition(entries.begin(), entries.end(), [](const auto& entry) { return entry.name[0] != u'.'; });
        for (auto& entry : entries) {
            AddChild(std::make_unique<YDirectoryTreeDynamic>(std::move(entry.name), decorated_));
        }
    });
}

// A folder that can't be read counts as having some until it has been opened.
bool YDirectoryTreeDynamic::HasChildren() {
    if (IsLoaded()) return !LoadedChildren().empty();
    if (!probe_found_folder_) {
        probe_found_folder_ = YGuardBoundary(true, [this] { return YFile::HasSubDirectory(GetPath()); });
    }
    return *probe_found_folder_;
}

void YDirectoryTreeDynamic::ListAfresh() {
    ClearChildren();
    probe_found_folder_.reset();
}

// --- look ---

const YDirectoryTreeDynamic::Look& YDirectoryTreeDynamic::GetLook() const {
    if (!look_) {
        const YString path = GetPath();
        const bool inherits = Above() && !YFile::IsRegularFile(YFile::CombinePath(path, ".directoryicon"));
        look_ = Look{inherits ? Above()->GetLook().icon : YLoadFolderIcon(path), LoadFont(path)};
    }
    return *look_;
}

YContent YDirectoryTreeDynamic::GetContent() const {
    if (!Above()) return content;
    YContent row = LeftAligned(name_);
    if (!decorated_) return row;
    const Look& look = GetLook();
    YContentData& data = row.Edit();
    data.font = look.font;
    data.image = look.icon ? YContentData::Image(look.icon.get()) : YStdIcon::Directory;
    data.attachment = look.icon;
    return row;
}
