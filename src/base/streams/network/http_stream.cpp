#include "base/streams/network/http_stream.h"

#include <algorithm>

#include "base/core/path.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/streams/codecs/encoding.h"

namespace {

constexpr int32_t kTimeLimit = 5 * 60 * 1000;  // milliseconds, from connecting to the end of the reply
constexpr int64_t kLargestHead = 65536;

[[noreturn]] void Fail(const YString& message) { throw YException(YTranslate(message), YErrorCategory::HttpReply); }

// Replaces the characters for which `plain` is false by "%" and the two digits of their low byte, which is what the
// servers expect.
template <typename Plain>
YString Escape(const YString& text, Plain plain) {
    std::u16string escaped;
    for (int32_t i = 0; i < text.Length(); ++i) {
        const char16_t character = text[i];
        if (plain(character)) {
            escaped += character;
        } else {
            escaped += u'%';
            escaped += u"0123456789ABCDEF"[character >> 4 & 15];
            escaped += u"0123456789ABCDEF"[character & 15];
        }
    }
    return YString(escaped);
}

constexpr bool IsLetterOrDigit(char16_t character) {
    const char16_t lower = YLowerCharacter(character);
    return (lower >= u'a' && lower <= u'z') || (character >= u'0' && character <= u'9');
}

YString EncodePath(const YString& text) {
    return Escape(text, [](char16_t character) { return static_cast<int8_t>(character) > ' '; });
}

// Forms carry their values as the user wrote them, but for what would change the fields.
YString EncodeBodyValue(const YString& text) {
    return Escape(text, [](char16_t character) {
        return character >= u' ' && character != u'%' && character != u'&' && character != u'+' && character != u'=';
    });
}

YString JoinFields(std::span<const YAttribute> fields, YString (*encode)(const YString&)) {
    YString joined;
    for (const YAttribute& field : fields) {
        if (!joined.IsEmpty()) joined += "&";
        joined += field.name + "=" + encode(field.value);
    }
    return joined;
}

// Where the text behind "http://" or another scheme begins; 0 when there is none. "a/b?u=http://c" has none.
int32_t SkipScheme(const YString& url) {
    const int32_t end = url.Find("://");
    for (int32_t i = 0; i < end; ++i) {
        if (!IsLetterOrDigit(url[i]) && url[i] != u'+' && url[i] != u'-' && url[i] != u'.') return 0;
    }
    return end > 0 ? end + 3 : 0;
}

}  // namespace

YString YHTTPStream::EncodeFormValue(const YString& text) { return Escape(text, IsLetterOrDigit); }

YHTTPStream::URL YHTTPStream::ParseURL(const YString& url) {
    YString host = url.Mid(SkipScheme(url));
    YString path = "/";
    if (const int32_t slash = host.Find("/"); slash >= 0) {
        path = host.Mid(slash);
        host = host.Mid(0, slash);
    }
    uint16_t port = 0;
    if (const int32_t colon = host.Find(":"); colon >= 0) {
        port = static_cast<uint16_t>(host.Mid(colon + 1).ToInteger());
        host = host.Mid(0, colon);
    }
    return {host, path, port ? port : uint16_t{80}};
}

void YHTTPStream::Prepare(const YString& host, const YString& path, uint16_t port, bool post) {
    status_ = -1;
    SetTimeLimit(kTimeLimit);
    Reconnect(port, host);
    host_ = host;
    path_ = path;
    post_ = post;
    query_.Clear();
    body_.Clear();
}

void YHTTPStream::OpenGet(const YString& host, const YString& path, std::span<const YAttribute> fields, uint16_t port) {
    Prepare(host, path, port, false);
    query_ = JoinFields(fields, EncodeFormValue);
}

void YHTTPStream::Open(const YString& host, const YString& path, std::span<const YAttribute> fields, uint16_t port) {
    Prepare(host, path, port, true);
    body_.WriteString(JoinFields(fields, EncodeBodyValue));
}

bool YHTTPStream::SendHTTPRequest(int32_t redirections) {
    for (;; --redirections) {
        SendRequest();
        ReadReplyHead();
        if (redirections < 1 || status_ / 100 != 3) return status_ / 100 == 2;
        Follow(GetHeader("Location"));
    }
}

void YHTTPStream::SendRequest() {
    const YEncoding::Codec& codec = YEncoding::GetCodec("utf-8");
    YEncoding::LineWriter writer(*this);
    const auto line = [&](const YString& text) { codec.WriteLine(writer, text); };
    if (post_) {
        line(YFormat("POST {0} HTTP/1.0", EncodePath(path_)));
        line("Content-Type: application/x-www-form-urlencoded");
        line(YFormat("Content-Length: {0}", body_.GetSize()));
    } else {
        line(YFormat("GET {0}{1}{2} HTTP/1.0", EncodePath(path_), query_.IsEmpty() ? YString() : "?", query_));
    }
    line(YFormat("Host: {0}:{1}", host_, RemotePort()));
    line("Connection: Close");
    for (const YAttribute& header : extra_headers_) line(header.name + ": " + header.value);
    line({});
    writer.Flush();

    body_.Seek(0);
    body_.CopyTo(*this);
}

void YHTTPStream::ReadReplyHead() {
    const YEncoding::Codec& codec = YEncoding::GetCodec("utf-8");
    YEncoding::LineSource source(*this, 1);  // byte by byte: the body stays in the socket
    headers_.clear();
    content_length_ = 0;
    allowance_ = kLargestHead;

    YString line;
    if (!codec.ReadLine(source, line)) Fail("Invalid HTTP reply header.");
    const int32_t space = line.Find(" ");
    if (space < 0) Fail("Invalid HTTP reply header line.");
    status_ = static_cast<int32_t>(line.Mid(space + 1, 3).ToInteger());
    status_text_ = line.Mid(space + 4);
    status_text_.Trim();

    for (;;) {
        if (!codec.ReadLine(source, line)) Fail("YHTTPStream reading HTTP reply header.");
        if (line.IsEmpty()) break;
        const int32_t colon = line.Find(":");
        if (colon < 0) Fail("YHTTPStream invalid HTTP reply header line.");
        YAttribute header{line.Mid(0, colon), line.Mid(colon + 1)};
        header.name.Trim();
        header.value.Trim();
        if (YCompareNoCase(header.name, "Content-Length") == 0) {
            content_length_ = std::max<int64_t>(header.value.ToInteger(), 0);
        }
        AddHeader(header.name, header.value);
    }
    allowance_ = largest_body_;
}

int32_t YHTTPStream::Read(void* buffer, int32_t count) {
    const int32_t received = YTCPClient::Read(buffer, count);
    allowance_ -= std::max(received, 0);
    if (allowance_ < 0) Fail("The server's answer is too long.");
    return received;
}

void YHTTPStream::Follow(const YString& location) {
    uint16_t port = RemotePort();
    if (SkipScheme(location) > 0) {
        URL url = ParseURL(location);
        host_ = url.host;
        path_ = url.path;
        port = url.port;
    } else {
        path_ = location.Find("/") == 0 ? location : YFile::ReplaceFileName(path_, location);
        if (path_.Find("/") != 0) path_ = "/" + path_;
    }
    query_.Clear();
    Reconnect(port, host_);
}

const YString& YHTTPStream::GetHeader(const YString& name) const {
    for (const YAttribute& header : headers_) {
        if (YCompareNoCase(header.name, name) == 0) return header.value;
    }
    Fail("Requested HTTP header not found.");
}
