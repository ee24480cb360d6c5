#include "base/streams/files/safe_file.h"

#include <filesystem>
#include <random>

#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/platform/file.h"
#include "base/streams/files/file_stream.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kUnfinished = ".tmp~";

// What a crash has left. Younger ones may be another writer's.
void SweepUnfinished(const fs::path& target) {
    const std::string prefix = target.filename().native() + std::string(kUnfinished);
    const auto stale = fs::file_time_type::clock::now() - std::chrono::hours(1);
    std::error_code error, ignored;
    for (fs::directory_iterator entry(target.parent_path(), error), end; !error && entry != end;
         entry.increment(error)) {
        if (entry->path().filename().native().starts_with(prefix) && entry->last_write_time(ignored) < stale) {
            fs::remove(entry->path(), ignored);
        }
    }
}

[[noreturn]] void ThrowNotReplaced(const YString& name) {
    throw YException(YFormat(YTranslate("Could not replace file \"{0}\"."), name), YErrorCategory::StreamOpen);
}

}  // namespace

void YSaveFile(const YString& name, const std::function<void(YStream&)>& write,
               const std::function<void()>& before_replacing) {
    std::error_code failure;
    fs::path target = fs::canonical(YToSystemPath(name), failure);  // a link stays; what it leads to is replaced
    if (failure) {
        target = YToSystemPath(name);
        if (fs::is_symlink(target, failure)) ThrowNotReplaced(name);  // its file may be on a drive that is absent
    }
    SweepUnfinished(target);
    const std::string suffix = std::string(kUnfinished) + std::to_string(std::random_device()());
    const fs::path finished = target.native() + suffix;

    YStdFileStream stream;
    stream.Open(YFromSystemPath(target.native()), YStdFileStream::kCreateNew, YString::Widen(suffix));
    try {
        stream.TakeOverAccess(target);
        write(stream);
        stream.Sync();
        stream.Close();
        before_replacing();
        fs::rename(finished, target, failure);
        if (failure) ThrowNotReplaced(name);
    } catch (...) {
        fs::remove(finished, failure);
        throw;
    }
    YSyncSystemFolder(target.has_parent_path() ? target.parent_path() : ".");
}
