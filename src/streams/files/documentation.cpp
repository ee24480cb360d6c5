#include "streams/files/documentation.h"

#include "core/boundary.h"
#include "streams/files/data_paths.h"
#include "streams/files/file_stream.h"
#include "streams/files/file_system.h"

YString YLoadDocumentation(const YString& topic) {
    return YGuardBoundary(YString(), [&] {
        const YString path = YFile::CombinePath(YGetCommonDataPath("Data"), "DocEffects/" + topic + ".txt");
        return YFile::Exists(path) ? YStdFileStream(path).ReadText(true) : YString();
    });
}
