#pragma once

#include <string>
#include <vector>

#include "streams/net/RTCPClient.h"
#include "streams/net/RURL.h"
#include "streams/xml/RAttribute.h"

// What a web server says before the body of its reply.
struct RHTTPReplyHead {
    void Read(RStream& stream);  // up to the body and no byte further

    int32_t status = -1;  // 200 and its like mean success
    RString reason;       // in the server's words
    std::vector<RAttribute> fields;
    int64_t contentLength = -1;  // of the body; below 0, it ends with the connection
};

// One request to a web server, and its reply:
//   RHTTPStream page;
//   page.OpenGet(RWebSettings::host, "/updatecheck.php", {{"cmd", "check"}}, 80);
//   page.Request(1);
//   const RString answer = page.ReadLine();
// Any reply can be read, whatever its status. One that was cut throws, and so does one without end.
class RHTTPStream final : public RStream {
public:
    // These connect. The fields go into the query of a GET and into the body of a POST.
    void OpenGet(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                 uint16_t port);
    void OpenPost(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                  uint16_t port);

    // Sends the request and follows so many redirections, those of a POST within its host. True when the
    // server reports success.
    bool Request(int32_t redirections);

    int32_t GetStatus() const noexcept { return reply.status; }
    const RString& GetReason() const noexcept { return reply.reason; }
    RString GetReplyField(const RString& name) const;  // throws when there is none

    int32_t Read(void* buffer, int32_t count) override;
    int64_t GetSize() override { return reply.contentLength < 0 ? 0 : reply.contentLength; }
    bool IsOpen() override { return connection.IsOpen(); }

private:
    void Open(const RURL& url);

    RTCPClient connection;
    RURL page;
    bool isPost = false;
    std::string form;  // the body of a POST
    RHTTPReplyHead reply;
    int64_t position = 0;  // in the body of the reply
};
