#include "base/streams/files/documentation.h"

#include "base/core/boundary.h"
#include "base/core/module_identity.h"
#include "base/streams/files/data_paths.h"

YString YLoadDocumentation(const YString& topic) {
    return YGuardBoundary(YString(), [&] {
        const YString name = "Data/" + YGetDocumentationSet() + "/" + topic + ".txt";
        const auto file = YOpenDataFile(YFile::CombinePath(YGetCommonDataPath(), name), name);
        return file ? file->ReadText(true) : YString();
    });
}
