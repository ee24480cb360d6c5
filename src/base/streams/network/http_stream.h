#pragma once

#include <span>
#include <vector>

#include "base/streams/memory_stream.h"
#include "base/streams/network/socket_stream.h"
#include "base/streams/xml/xml_item.h"

// One HTTP/1.0 request and its reply, over plain TCP:
//
//   YHTTPStream http;
//   http.OpenGet(host, "/updatecheck.php", fields);
//   if (http.SendHTTPRequest(1)) text = http.ReadText();
//
// The body is read from the stream itself, up to the end of the connection. Blocks its thread, but for no longer than
// five minutes. A reply that is longer than expected fails.
class YHTTPStream : public YTCPClient {
public:
    struct URL {
        YString host;
        YString path;  // begins with "/"
        uint16_t port;
    };
    static URL ParseURL(const YString& url);              // the scheme doesn't matter, 80 is the usual port
    static YString EncodeFormValue(const YString& text);  // for a query: all but letters and digits as "%20"

    // Connect and prepare the request; the fields go into the path's query, or into the body as a form.
    void OpenGet(const YString& host, const YString& path, std::span<const YAttribute> fields = {}, uint16_t port = 80);
    void Open(const YString& host, const YString& path, std::span<const YAttribute> fields = {}, uint16_t port = 80);

    // Beside those that every request has.
    void AddRequestHeader(const YString& name, const YString& value) { extra_headers_.push_back({name, value}); }

    void SetLargestBody(int64_t bytes) { largest_body_ = bytes; }  // of the reply; 64 kB unless it is set

    // Sends the request and reads the reply up to its body. True for a status of 200 to 299.
    bool SendHTTPRequest(int32_t redirections);

    // Called for each header of a reply, which it keeps for GetHeader.
    virtual void AddHeader(const YString& name, const YString& value) { headers_.push_back({name, value}); }

    int32_t GetStatus() const { return status_; }  // -1: no reply yet
    const YString& GetStatusText() const { return status_text_; }
    const YString& GetHeader(const YString& name) const;    // of the reply; throws when it has none of that name
    int64_t GetSize() override { return content_length_; }  // of the body, 0 when the server did not tell
    int32_t Read(void* buffer, int32_t count) override;

private:
    void Prepare(const YString& host, const YString& path, uint16_t port, bool post);
    void SendRequest();
    void ReadReplyHead();
    void Follow(const YString& location);

    YString host_;
    YString path_;
    YString query_;
    bool post_ = false;
    std::vector<YAttribute> extra_headers_;
    YMemoryStream body_;  // of the request

    int64_t largest_body_ = 65536;
    int64_t allowance_ = 0;  // bytes of the reply's head, or else of its body, that may still come
    int32_t status_ = -1;
    YString status_text_;
    std::vector<YAttribute> headers_;
    int64_t content_length_ = 0;
};
