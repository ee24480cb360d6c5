/*
 * Writes a control's manual as one HTML page beside an "images" folder, and saves numbered
 * screenshots. The name is checked first, because every path is built from it; then the folders
 * are prepared, and WritePage runs inside YSaveFile. The page's body comes from
 * YDocumentationContext, between topics that are loaded by name.
 */
#include "ui/gui/documentation/manual.h"

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/module_identity.h"
#include "base/core/path.h"
#include "base/core/text/format.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/documentation.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/mounts.h"
#include "base/streams/files/safe_file.h"
#include "base/streams/stream.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/control/control.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/markup/stml.h"
#include "ui/gui/windows.h"

namespace {

// Numbers run from 0 to 99. When all are taken, the path with 99 is used again.
constexpr int32_t kMaxScreenshots = 100;

YString WithoutMaker(YString name) {
    name.Replace("Korvane ", {});
    return name;
}

// A link in the folder's place would lead the emptying of "images" elsewhere, and is removed.
void PrepareFolders(const YString& folder, const YString& images) {
    if (YFile::IsLink(folder)) YFile::DeleteTree(folder);
    // Pictures from an earlier run would otherwise stay among the new ones. Whatever else lies in
    // the folder is kept.
    YGuardBoundary([&] { YFile::DeleteTree(images); });
    YFile::CreatePath(images);
}

// The title goes into the HTML as it is, so the caller has to escape it.
void WritePage(YStream& page, YControl& control, const YString& title, const YString& images) {
    const bool is_main = control.flags.main_documentation, is_owned = control.GetOwnerWindow();
    const auto write_topic = [&](const YString& topic) { page.WriteLine(YLoadDocumentation(topic)); };

    page.WriteLine("<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">");
    page.WriteLine("<?xml version=\"1.0\" encoding=\"iso-8859-1\"?><html xmlns=\"http://www.w3.org/1999/xhtml\">");
    page.WriteLine("<head>\n<title>" + title + "</title>");
    write_topic("DTAGS");
    page.WriteLine("</head>\n<body>");
    if (YWindows::DocumentationMode) {
        page.WriteLine("<div class=\"nopagebreak\"><h1>" + title + " documentation</h1></div>");
        write_topic("DBEGIN");
        // A main window's introduction is written once: here in documentation mode, otherwise
        // behind the controls.
        if (is_main) write_topic("DBEGINMAIN");
    }

    YDocumentationContext context(page, images);
    context.GenerateSubWindowDocumentation(control, {}, -1);
    // The section on kinds of control is left to windows without an owner.
    if (!is_owned) context.WriteControlTypes();

    if (is_main && !YWindows::DocumentationMode) write_topic("DBEGINMAIN");
    if (is_main) write_topic("DEND");
    page.WriteLine("</body>");
}

}  // namespace

YString YGetManualName(const YControl& control) {
    YString name = WithoutMaker(control.GetID());
    // A slash would add a level to the path: "A/B" becomes "A_B".
    name.ReplaceCharacter(u'/', "_");
    // With one of these names the path would mean "Documentations" itself or the folder above it,
    // and PrepareFolders would delete there. An identifier that holds nothing but the removed
    // prefix ends up empty here, too.
    if (name.IsEmpty() || name == "." || name == "..") {
        throw YException(YFormat(YTranslate("\"{0}\" cannot be used as a name."), name));
    }
    return name;
}

YString YWriteDocumentationPages(YControl& control) {
    // This throws for an unusable name before anything on the disk has been touched.
    const YString name = YGetManualName(control);
    const YString folder = YGetUserDataPath("Documentations") + "/" + name;
    const YString images = folder + "/images", index = folder + "/index.htm";
    PrepareFolders(folder, images);
    // Only the title is escaped; the paths need the name as it is.
    YSaveFile(index, [&](YStream& page) { WritePage(page, control, YEscapeMarkup(name), images); });
    return index;
}

void YSaveScreenshot(YControl& control) {
    const YBusyCursor busy;
    YBitmap picture;
    control.GetScreenshot(picture);

    const YString product = WithoutMaker(YGetProductName());
    // The product's name serves twice, for the folder and for the files in it, as in
    // "Name/Name0.png".
    const YString folder = YFile::CombinePath(YGetUserDataPath("SCREENSHOTS"), product);
    YFile::CreatePath(folder);
    picture.SavePNGFile(YNumberedPicturePath(YFile::CombinePath(folder, product), kMaxScreenshots));
}
