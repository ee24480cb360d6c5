#pragma once

#include <functional>
#include <memory>

#include "base/platform/file.h"
#include "base/streams/xml/xml_item.h"

// The presets file of one name, in the product's data folder. Other instances and processes work on it at the same
// time, so nobody keeps a document to write it back: whatever changes the file is one Change, which reads it afresh
// under a lock. While the user has no file, the one for all users or the library's own stands in.
//
// Each thread has a library object of its own. Making one touches no file.
class YPresetLibrary {
public:
    explicit YPresetLibrary(YString name) : name_(std::move(name)) {}

    const YString& Name() const { return name_; }
    YString GetPresetsFileTitle() const { return name_ + "presets.xml"; }
    YString GetPresetsFileName() const;  // the whole path; throws for a name that would lead out of the folder

    enum class Condition {
        Missing,
        Whole,
        Damaged,     // the document has what could be read
        Unreadable,  // it can't be opened, and so isn't changed either
    };
    struct Contents {
        YXMLItem root;  // shared with later readers: not to be altered
        Condition condition = Condition::Missing;
    };
    // Throws nothing. Parses only when the file is another than last time.
    std::shared_ptr<Contents> Read();

    // Packs and writes what `change` has made of the document. When anything throws, the file stays as it is. `change`
    // runs under the lock: no dialog, no network and no lock of the owner's in there.
    // A damaged file is first copied aside; the answer is then that copy's path, which the user should be told.
    YString Change(const std::function<void(YXMLItem& root)>& change);
    void PackPlainPresets();  // of the user's own file, if that is whole and has any

private:
    YString OlderFileName() const;
    std::shared_ptr<Contents> Load(const YString& path) const;

    YString name_;
    std::shared_ptr<Contents> last_read_;
    YSystemFileStamp last_stamp_;
};
