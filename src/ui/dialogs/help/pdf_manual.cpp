/*
 * Turns a control's manual into a PDF: the page is written first, an external converter makes a
 * draft from it, and the finished draft is copied over the target and opened. A failed conversion
 * becomes an exception that also names the page, which can still be read.
 */
#include "ui/dialogs/help/pdf_manual.h"

#include "base/core/exception.h"
#include "base/core/path.h"
#include "base/core/text/format.h"
#include "base/streams/files/file_system.h"
#include "base/streams/files/programs.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/gui/documentation/manual.h"
#include "ui/gui/documentation/window_pose.h"

namespace {

void DeleteIfThere(const YString& path) {
    if (YFile::Exists(path)) YFile::Delete(path);
}

// Returns the converter's exit code. Newer systems have no wkhtmltopdf any more.
int32_t RunConverter(const YString& page, const YString& pdf) {
    const YStringList may_read_its_folder{
        "--quiet", "--allow", YFile::GetFolder(page), "--disable-javascript", "--encoding", "utf-8", page, pdf};
    try {
        // Only an exception leads to the second converter; a non-zero exit code of the first is
        // returned and makes the conversion fail.
        return YFile::Execute("wkhtmltopdf", may_read_its_folder, {}, true);
    } catch (const YException&) {  // it isn't installed
        return YFile::Execute("weasyprint", {"--quiet", "--presentational-hints", page, pdf}, {}, true);
    }
}

// An earlier PDF stands until the new one is complete.
void ConvertToPDF(const YString& page, const YString& pdf) {
    const YString draft = YFile::ChangeExtension(pdf, "new.pdf");
    try {
        // A draft left by an earlier run would otherwise pass the file test below, even if this
        // run wrote none.
        DeleteIfThere(draft);
        if (RunConverter(page, draft) != 0 || !YFile::IsRegularFile(draft)) {
            throw YException(YTranslate("The conversion to PDF has failed."));
        }
        YFile::CopyFile(draft, pdf);
    } catch (const YException& failure) {
        DeleteIfThere(draft);
        throw YException(YFormat(YTranslate("{0} The manual can be read in \"{1}\"."), failure.Message(), page));
    }
    YFile::Delete(draft);
}

}  // namespace

void YGenerateDocumentation(YControl& control) {
    const YString name = YGetManualName(control);
    const YWeak<YControl> alive(&control);
    YProgressWindow progress(YTranslate("Generating documentation"), &control, 0, 2, 0, true);
    progress.Show();
    // The control may have been deleted while the window was being shown, and the next step reads
    // it.
    YRequireAlive(alive);
    const YString page = YWriteDocumentationPages(control);

    const bool has_folder = !YDocumentationOutputFolder.IsEmpty() && YFile::Exists(YDocumentationOutputFolder);
    const YString folder = has_folder ? YFile::GetAbsolutePath(YDocumentationOutputFolder) : YFile::GetFolder(page);
    // For a manual named "Filter" the file is "Filter_documentation.pdf".
    const YString pdf = folder + "/" + name + "_documentation.pdf";
    progress.SetProgressAndText(YTranslate("Converting output to ") + pdf, 0, 2, 1);
    ConvertToPDF(page, pdf);
    progress.SetProgress(2);
    YFile::Execute(pdf);
}
