#include "ui/graphics/files/directory_icon.h"

#include "base/core/exception.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_stream.h"
#include "ui/graphics/bitmap.h"

namespace {

constexpr uint64_t kMostPixels = 1 << 20;

// A small file may unpack to a hundred megabytes. Its first chunk, which stands behind a signature, tells the size.
bool IsSmallPicture(YStream& png) {
    uint8_t start[24];
    png.ReadRequired(start, sizeof start);
    png.Seek(0);
    const auto number_at = [&start](size_t place) {
        uint64_t number = 0;
        for (size_t i = place; i < place + 4; ++i) number = number << 8 | start[i];
        return number;
    };
    return number_at(16) * number_at(20) <= kMostPixels;
}

}  // namespace

void YFile::GetDirectoryIcon(const YString& path, YBitmap& icon) {
    for (YString file = FindDirectoryIcon(path); !file.IsEmpty();
         file = FindDirectoryIcon(GetFolder(GetFolder(file)))) {
        try {
            YStdFileStream png(file);
            if (!IsSmallPicture(png)) continue;
            YBitmap loaded;
            loaded.LoadPNG(png);
            icon = std::move(loaded);
            return;
        } catch (const YException&) {
            // a folder above may have a better one
        }
    }
}
