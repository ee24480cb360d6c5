/*
 * Loads the text of a topic from the documentation set in use; a missing file or a failure on the
 * way gives an empty string.
 */
#include "streams/files/documentation.h"

#include "core/boundary.h"
#include "core/module_identity.h"
#include "streams/files/data_paths.h"

YString YLoadDocumentation(const YString& topic) {
    return YGuardBoundary(YString(), [&] {
        const YString name = "Data/" + YGetDocumentationSet() + "/" + topic + ".txt";
        const auto file = YOpenDataFile(YFile::CombinePath(YGetCommonDataPath(), name), name);
        return file ? file->ReadText(true) : YString();
    });
}
