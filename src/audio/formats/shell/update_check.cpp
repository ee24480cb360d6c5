#include "audio/formats/shell/update_check.h"

#include "base/core/exception.h"
#include "base/core/text/case_folding.h"
#include "base/streams/network/http_stream.h"
#include "base/streams/network/maker_server.h"

std::optional<YString> YFindNewerVersion(const YString& edition, const YString& this_version) {
    constexpr int32_t kLongestVersion = 100;
    const YMakerServer server = YMakerServer::Get();
    if (!server.Exists()) throw YException("There is no server.");

    const YAttribute fields[] = {{"cmd", "check"}, {"product", edition}};
    YHTTPStream http;
    http.OpenGet(server.host, "/updatecheck.php", fields, server.port);
    if (!http.SendHTTPRequest(1)) throw YException("The server has refused.");
    if (YCompareNoCase(http.ReadLineRequired(), "OK") != 0) return {};
    const YString newest = http.ReadLineRequired().Mid(0, kLongestVersion);
    if (YCompareNoCase(newest, this_version) == 0) return {};
    return newest;
}
