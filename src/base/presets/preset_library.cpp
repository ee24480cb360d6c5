/*
 * Reads and rewrites a presets file. Read keeps the parsed document together with the file's stamp
 * and hands out the same object while the stamp is unchanged. Change loads a document of its own
 * under the folder lock, merges the older file, applies the caller's function, packs, saves and
 * drops the kept document. Both rely on Load, which takes no lock and chooses between the user's
 * file, an installed one and an empty document.
 */
#include "base/presets/preset_library.h"

#include <algorithm>
#include <filesystem>

#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/platform/folder_lock.h"
#include "base/presets/preset_tree.h"
#include "base/streams/files/damaged_file.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"
#include "base/streams/memory_stream.h"

namespace {

// Null unless it is there and whole.
std::unique_ptr<YXMLItem> ReadOlderFile(const YString& path) {
    auto root = std::make_unique<YXMLItem>();
    // A damaged older file gives null as well, so Change neither merges nor deletes it.
    const bool whole = YFile::IsRegularFile(path) && YGuardBoundary(false, [&] {
                           YStdFileStream file(path);
                           return root->Salvage(file);
                       });
    return whole ? std::move(root) : nullptr;
}

}  // namespace

YString YPresetLibrary::GetPresetsFileName() const {
    if (name_.Find("/") >= 0 || name_.Find("\\") >= 0) {
        throw YException(YFormat(YTranslate("\"{0}\" is no name for a presets file."), name_));
    }
    return YFile::CombinePath(YGetUserDataPath(YGetProductName()), GetPresetsFileTitle());
}

// Earlier versions kept their presets in the maker's folder.
YString YPresetLibrary::OlderFileName() const { return YFile::CombinePath(YGetUserDataPath(), GetPresetsFileTitle()); }

std::shared_ptr<YPresetLibrary::Contents> YPresetLibrary::Load(const YString& path) const {
    auto contents = std::make_shared<Contents>();
    // For the name "YADSR" the root is "YADSRpresets". It stays empty, with the condition Missing,
    // when there is no file at all.
    contents->root.Assign(YXMLItem(name_ + "presets"));
    // A link to an absent drive isn't a missing file: it can't be opened.
    std::error_code ignored;
    const bool is_link = std::filesystem::is_symlink(YToSystemPath(path), ignored);
    if (is_link || YFile::Exists(path)) {
        YStdFileStream file(path);
        YMemoryStream bytes;  // read first, so that a failing disk isn't taken for a damaged document
        file.CopyTo(bytes);
        bytes.Seek(0);
        contents->condition = contents->root.Salvage(bytes) ? Condition::Whole : Condition::Damaged;
    } else if (const auto installed = YOpenUserDataFile(GetPresetsFileTitle(), YGetProductName())) {
        contents->root.Salvage(*installed);
        contents->condition = Condition::Whole;  // nothing of the user's is at stake
    }
    return contents;
}

std::shared_ptr<YPresetLibrary::Contents> YPresetLibrary::Read() {
    try {
        const YString path = GetPresetsFileName();
        // Taken before loading: if another process writes in between, the stamp is out of date and
        // the next Read loads again. The other way round, old contents could be kept under the new
        // stamp.
        const YSystemFileStamp stamp = YGetSystemFileStamp(YToSystemPath(path));
        if (last_read_ && stamp == last_stamp_) return last_read_;
        last_read_ = Load(path);
        last_stamp_ = stamp;
        if (last_read_->condition != Condition::Damaged && ReadOlderFile(OlderFileName())) {
            // An empty change is enough to move the older presets, since Change merges them
            // itself. If it fails, reading goes on without them.
            YGuardBoundary([&] { Change([](YXMLItem&) {}); });
            last_read_ = Load(path);
        }
    } catch (const YException&) {
        // Nothing is kept after a failure, so the next call tries again.
        last_read_ = nullptr;
        auto nothing = std::make_shared<Contents>();
        nothing->condition = Condition::Unreadable;
        return nothing;
    }
    return last_read_;
}

YString YPresetLibrary::Change(const std::function<void(YXMLItem& root)>& change) {
    const YString path = GetPresetsFileName();
    // Held from loading to saving, so that no other Change can write in between and have its work
    // overwritten.
    const YSystemFolderLock lock(YToSystemPath(YFile::GetFolder(path)));
    if (lock.TimedOut()) throw YException(YTranslate("The presets are being changed elsewhere. Please try again."));

    // The kept document may be out of date, and others share it, so it can't be altered here.
    const std::shared_ptr<Contents> contents = Load(path);
    const std::unique_ptr<YXMLItem> older = ReadOlderFile(OlderFileName());
    // The index 0 makes the moved presets count as seen by the exchange.
    if (older) YMergePresets(contents->root, *older, 0);
    change(contents->root);
    YCompressPresets(contents->root);

    // Must precede the saving, which overwrites the damaged file.
    const YString damaged_copy = contents->condition == Condition::Damaged ? YKeepDamagedFile(path) : YString();
    contents->root.SaveToFile(path, false);
    last_read_ = nullptr;
    // Deleted after the merged document has been written; a failure here doesn't make the change
    // fail.
    if (older) YGuardBoundary([&] { YFile::Delete(OlderFileName()); });
    return damaged_copy;
}

void YPresetLibrary::PackPlainPresets() {
    const std::shared_ptr<Contents> contents = Read();
    // An installed file counts as Whole, too. Without the second test, packing it would create a
    // file for a user who has none.
    if (contents->condition != Condition::Whole || !YFile::Exists(GetPresetsFileName())) return;
    const auto is_plain = [](const YXMLItem* preset) { return YIsPlainNamedPreset(*preset); };
    if (std::ranges::any_of(YCollectPresets(contents->root, false), is_plain)) Change([](YXMLItem&) {});
}
