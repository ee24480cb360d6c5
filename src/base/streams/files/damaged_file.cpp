#include "base/streams/files/damaged_file.h"

#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"

YString YKeepDamagedFile(const YString& path) {
    for (int32_t number = 1;; ++number) {
        const YString copy = YFormat("{0}.damaged-{1}", path, number);
        if (YFile::IsRegularFile(copy)) continue;  // while a disk fails, everything seems to exist
        YFile::CopyFile(path, copy);
        return copy;
    }
}
