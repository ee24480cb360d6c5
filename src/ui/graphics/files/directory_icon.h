#pragma once

class YBitmap;
class YString;

namespace YFile {

// Loads the PNG file ".directoryicon" of the folder, or of the nearest one above that has a sound one. Without any the
// bitmap stays as it was. More than a million pixels are no icon, and aren't unpacked.
void GetDirectoryIcon(const YString& path, YBitmap& icon);

}  // namespace YFile
