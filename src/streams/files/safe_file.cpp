/*
 * Writes a document to a temporary file beside the target and renames it over the target once it
 * is closed.
 */
#include "streams/files/safe_file.h"

#include <filesystem>

#include "core/system_path.h"
#include "core/text/format.h"
#include "streams/files/file_stream.h"

namespace fs = std::filesystem;

void YSaveFile(const YString& name, const std::function<void(YStream&)>& write) {
    std::error_code failure;
    fs::path target = fs::canonical(YToSystemPath(name), failure);  // a link stays; what it leads to is replaced
    // A file that doesn't exist yet has no canonical path.
    if (failure) target = YToSystemPath(name);
    static constexpr char kSuffix[] = ".tmp~";
    const fs::path finished = target.native() + kSuffix;

    YStdFileStream stream;
    stream.Open(YFromSystemPath(target.native()), YStdFileStream::kCreate, kSuffix);
    try {
        if (const fs::file_status old = fs::status(target, failure); fs::exists(old)) {
            fs::permissions(finished, old.permissions(), failure);
        }
        write(stream);
        // Must come before the rename, which may only happen once all bytes are stored.
        stream.Close();
        // A rename that succeeds clears `failure`, so errors ignored above don't count.
        fs::rename(finished, target, failure);
        if (failure) {
            throw YException(YFormat(YTranslate("Could not replace file \"{0}\"."), name), YErrorCategory::StreamOpen);
        }
    } catch (...) {
        fs::remove(finished, failure);
        throw;
    }
}
