#pragma once

#include <string>
#include <vector>

#include "streams/net/RTCPClient.h"
#include "streams/net/RURL.h"
#include "streams/xml/RAttribute.h"

// The header of a web server's reply.
struct RHTTPReplyHeader {
    void Read(RStream& stream);  // reads up to the start of the body, and no further

    int32_t status = -1;  // 200 to 299 mean success
    RString reason;       // the server's text for the status
    std::vector<RAttribute> fields;
    int64_t contentLength = -1;  // below 0: unknown, the body ends with the connection
};

// One request to a web server, and its reply:
//   RHTTPStream page;
//   const RURL address = RParseURL(RWebSettings::host + "/updatecheck.php");
//   page.OpenGet(address.host, address.path, {{"cmd", "check"}}, address.port);
//   page.Request(1);
//   const RString answer = page.ReadLine();
// The reply can be read whatever its status. Read throws if the reply is incomplete or too long.
class RHTTPStream final : public RStream {
public:
    // Both connect to the server. GET sends the fields in the query, POST sends them in the body.
    void OpenGet(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                 uint16_t port);
    void OpenPost(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                  uint16_t port);

    // Sends the request and follows up to `redirections` redirections; those of a POST request only within
    // the same host. Returns true if the server reports success.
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
    RHTTPReplyHeader reply;
    int64_t position = 0;  // in the body of the reply
};
