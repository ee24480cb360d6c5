/*
 * Finds the files of installed styles and opens them by name. YFindStylesFolder picks the folder,
 * YListStyles makes names from the files in it, and YOpenStyle turns such a name back into a path.
 * The default style is listed even without a file, because YOpenBuiltInStyle takes it from the
 * built-in files.
 */
#include "ui/styles/installed_styles.h"

#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/streams/built_in_resources.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_system.h"
#include "ui/gui/style.h"
#include "ui/styles/description.h"

namespace {

constexpr YString kFolderName = "YTexturedStyles";
// Without the dot, as the file filter takes it; FileName puts the dot in.
constexpr YString kExtension = "ystyle";

YString FileName(const YString& style) { return style + "." + kExtension; }
// A style called Blue is "YTexturedStyles/Blue.ystyle" here.
YString BuiltInName(const YString& style) { return kFolderName + "/" + FileName(style); }

// Whole paths, sorted. A folder that can't be read has none.
YStringList ListFiles(const YString& folder, const YString& extension) {
    auto filter = std::make_unique<YFileFilter>();
    filter->extensions.Append(extension);
    YFileFilters filters;
    filters.Append(std::move(filter));
    YStringList files;
    YGuardBoundary([&] { YFile::GetFileList(files, {}, folder, YFile::kFiles, false, &filters); });
    return files;
}

[[noreturn]] void ThrowNoStyles() {
    throw YException(YTranslate("No styles are available. Please reinstall the software."));
}

}  // namespace

YString YFindStylesFolder() {
    // The common folder goes before the user's. The first one that exists is taken, even if it
    // holds no styles, and the library's own folder is the last resort.
    for (const YString& folder : {YGetCommonDataPath(kFolderName), YLocateUserDataPath(kFolderName)}) {
        if (YFile::IsDirectory(folder)) return folder;
    }
    return YFile::GetFolder(YGetLibraryPath());
}

// Paths are built from these names, and a separator would lead into another folder. Both kinds are
// refused on every platform.
bool YIsStyleName(const YString& name) { return name.Find("/") < 0 && name.Find("\\") < 0; }

YStringList YListStyles(const YString& folder) {
    YStringList names;
    for (const YString& file : ListFiles(folder, kExtension)) names.Append(YFile::GetFileNameWithoutExtension(file));
    // Compared without regard to case, so a file of that name in other letters doesn't give a
    // second entry. Sorting comes afterwards, to put an appended name in its place.
    if (names.FindNoCase(kYDefaultStyleName) < 0) names.Append(kYDefaultStyleName);
    names.Sort();
    return names;
}

std::unique_ptr<YStream> YOpenStyle(const YString& folder, const YString& name) {
    // A name that can't be a style's ends in the same exception as a style that can't be opened.
    if (!YIsStyleName(name)) ThrowNoStyles();
    auto file = YOpenDataFile(YFile::CombinePath(folder, FileName(name)), BuiltInName(name));
    if (!file) ThrowNoStyles();
    return file;
}

std::unique_ptr<YStream> YOpenBuiltInStyle() {
    return std::make_unique<YMemoryStream>(YBuiltInFiles().GetResource(BuiltInName(kYDefaultStyleName)).OpenStream());
}

YStringList YListStylesForScreen(const YString& folder, YSize screen) {
    YXMLItem settings;
    // Not guarded, unlike the listing of files, so a missing settings file reaches the caller as
    // an exception.
    settings.LoadFromFile(YFile::CombinePath(folder, "settings.xml"));
    YStringList names;
    YXMLItemIterator entries(settings, "Default");
    while (const YXMLItem* entry = entries.Next()) {
        // Both limits are inclusive, and a missing one lets any size pass: a screen 1920 wide fits
        // a "MaxX" of 1920 but not one of 1600. Names are returned in the order of the entries,
        // without a check that such styles are installed.
        if (screen.width <= YReadPixels(*entry, "MaxX", INT32_MAX) &&
            screen.height <= YReadPixels(*entry, "MaxY", INT32_MAX)) {
            names.Append(entry->GetText());
        }
    }
    return names;
}

YString YFindAnyStyleFile(const YString& folder) {
    // The order matters: a "yrf" file is returned only when the folder has no "ystyle" file. Of
    // several, the first in sorted order is taken, and the result is empty when there are none.
    for (const YString& extension : {kExtension, YString("yrf")}) {
        if (const YStringList files = ListFiles(folder, extension); !files.IsEmpty()) return files[0];
    }
    return {};
}
