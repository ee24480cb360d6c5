#include "base/streams/files/programs.h"

#include <algorithm>

#include "base/core/boundary.h"
#include "base/core/error.h"
#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/platform/program.h"
#include "base/streams/files/file_system.h"

YString YPercentEncode(const YString& text) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const char byte : text.UTF8()) {
        const bool is_plain = (byte >= 'a' && byte <= 'z') || (byte >= '@' && byte <= 'Z') ||
                              (byte >= '0' && byte <= '9') || byte == '-' || byte == '.' || byte == '_';
        if (is_plain) {
            escaped += byte;
        } else {
            escaped.append({'%', kDigits[byte >> 4 & 0xF], kDigits[byte & 0xF]});
        }
    }
    return YString::Widen(escaped);
}

int32_t YFile::Execute(const YString& path, const YStringList& arguments, const YString& folder, bool wait) {
    std::vector<std::string> texts;
    std::transform(arguments.begin(), arguments.end(), std::back_inserter(texts), YToSystemPath);
    std::optional<int> result = YRunSystemProgram(YToSystemPath(path), texts, YToSystemPath(folder), wait);
    YString program = path;
    if (!result) {
        const YString document = GetAbsolutePath(path[0] == u'/' ? path : CombinePath(folder, path));
        if (!path.IsEmpty() && Exists(document)) {
            result = YOpenWithDesktop(YToSystemPath(document), wait);
            program = YString::Widen(kYDesktopOpener);
        }
    }
    if (!result) YThrowSystemError(YFormat(YTranslate("Could not execute file \"{0}\"."), program));
    return *result;
}

// Addresses come from presets that others made. They are never run as programs, and no other scheme is opened.
void YFile::ExecuteWWW(const YString& address) {
    if (address.IsEmpty()) return;
    const bool is_complete = address.FindNoCase("http://") == 0 || address.FindNoCase("https://") == 0;
    YGuardBoundary([&] { YOpenWithDesktop((is_complete ? "" : "http://") + address.UTF8(), false); });
}

void YFile::ExecuteMail(const YString& address, const YString& subject, const std::function<void()>& on_failure) {
    YGuardBoundary([&] {
        std::string mail = "mailto:" + YPercentEncode(address).UTF8();
        if (!subject.IsEmpty()) mail += "?subject=" + YPercentEncode(subject).UTF8();
        if (!YOpenWithDesktop(mail, false, [on_failure] { YGuardBoundary(on_failure); })) on_failure();
    });
}
