#include "audio/formats/shell/platform_report.h"

#include "base/core/boundary.h"
#include "base/core/date_time.h"
#include "base/core/module_identity.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/char_filter.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/network/http_stream.h"
#include "base/streams/network/maker_server.h"

namespace {

constexpr int64_t kSecondsPerWeek = 7 * 24 * 60 * 60;

YString LettersAndDigits(YString text) {
    text.Filter(YCharFilter::AlphaStrictFilter);
    return text;
}

bool IsRecent(const YString& date) {
    return YGuardBoundary(
        false, [&] { return YDateTime::Now().ToSeconds() - YDateTime::Parse(date).ToSeconds() < kSecondsPerWeek; });
}

class YPlatformReportThread final : public YThread {
public:
    explicit YPlatformReportThread(YPlatformReport report) : report_(std::move(report)) {}

private:
    int32_t Run() override {
        report_.Submit();
        return 0;
    }

    const YPlatformReport report_;
};

}  // namespace

void YPlatformReport::Submit() const {
    const YMakerServer server = YMakerServer::Get();
    if (!server.Exists()) return;

    const YString path = YGetUserDataFile("PlatformReport.xml", YGetProductName());
    YXMLItem history("PlatformReport");
    YGuardBoundary([&] { history.LoadFromFile(path); });
    const YString plain_host = LettersAndDigits(host);
    const YString key = YFormat("{0}_{1}_1_{2}_{3}", plain_host, format, editor_mode, LettersAndDigits(style));
    if (IsRecent(history.GetAttribute(key))) return;

    const YAttribute fields[] = {{"hw", "0"},
                                 {"os", "0"},
                                 {"host", plain_host},
                                 {"sw", product},
                                 {"bit", "1"},
                                 {"interface", YString::FromInt(format)},
                                 {"editormode", YString::FromInt(editor_mode)},
                                 {"style", style}};
    YHTTPStream http;
    http.Open(server.host, "/submitplatformreport.php", fields, server.port);
    if (!http.SendHTTPRequest(0) || YCompareNoCase(http.ReadLineRequired(), "OK") != 0) return;
    history.SetAttribute(key, YDateTime::Now().ToString());
    history.SaveToFile(path, false);
}

void YPlatformReport::SubmitInBackground() const {
    auto thread = std::make_unique<YPlatformReportThread>(*this);
    thread->Start();
    YThread::LetGo(std::move(thread));
}
