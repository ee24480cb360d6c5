/*
 * Saves by filling a temporary file next to the target, giving it the old file's permissions and
 * then renaming it over the old one.
 */
#include "streams/safe_file.h"

#include <filesystem>

#include "core/format.h"
#include "core/system_path.h"
#include "streams/file_stream.h"

namespace fs = std::filesystem;

void YSaveFile(const YString& name, const std::function<void(YStream&)>& write) {
    std::error_code ignored;
    // A link stays one: what it leads to is replaced.
    fs::path target = fs::canonical(YToSystemPath(name), ignored);
    // canonical returns an empty path when it fails, as it does for a new file.
    if (target.empty()) target = YToSystemPath(name);
    const fs::path finished = target.native() + ".tmp~";

    try {
        YStdFileStream stream(YFromSystemPath(finished.native()), YStdFileStream::kCreate);
        write(stream);
        // Throws when bytes could not be stored; the destructor would hide that.
        stream.Close();
        if (const fs::file_status old = fs::status(target, ignored); fs::exists(old)) {
            fs::permissions(finished, old.permissions(), ignored);
        }
        std::error_code failure;
        fs::rename(finished, target, failure);
        if (failure) {
            throw YException(YFormat(YTranslate("Could not replace file \"{0}\"."), name), YErrorCategory::StreamOpen);
        }
    } catch (...) {
        // The stream is already destroyed here, so the file is closed before it is removed.
        fs::remove(finished, ignored);
        throw;
    }
}
