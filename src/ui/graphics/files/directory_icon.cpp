#include "ui/graphics/files/directory_icon.h"

#include "base/core/exception.h"
#include "base/streams/files/file_list.h"
#include "ui/graphics/bitmap.h"

void YFile::GetDirectoryIcon(const YString& path, YBitmap& icon) {
    for (YString file = FindDirectoryIcon(path); !file.IsEmpty();
         file = FindDirectoryIcon(GetFolder(GetFolder(file)))) {
        try {
            YBitmap loaded;
            loaded.LoadPNGFile(file);
            icon = std::move(loaded);
            return;
        } catch (const YException&) {
            // a folder above may have a better one
        }
    }
}
