#include "streams/net/RHTTPStream.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"

namespace {

constexpr int32_t maximalHeaderSize = 1 << 16;
constexpr int64_t maximalBodySize = 1 << 26;

// Returns false if nothing is left to read.
bool ReadHeaderLine(RStream& stream, int32_t& bytesLeft, RString& line) {
    std::string bytes;
    bool ended = false;
    for (char byte; !ended && bytesLeft > 0 && stream.Read(&byte, 1) == 1; --bytesLeft) {
        ended = byte == '\n' || byte == 0;
        if (!ended && byte != '\r') bytes += byte;
    }
    line = RString::FromUTF8(bytes);
    return ended || !bytes.empty();
}

RString EncodeFields(const std::vector<RAttribute>& fields) {
    RString text;
    for (const RAttribute& field : fields) {
        if (!text.IsEmpty()) text += "&";
        text += RURLEncodeValue(field.name) + "=" + RURLEncodeValue(field.value);
    }
    return text;
}

}  // namespace

void RHTTPReplyHeader::Read(RStream& stream) {
    *this = {};
    int32_t bytesLeft = maximalHeaderSize;
    RString line;
    if (!ReadHeaderLine(stream, bytesLeft, line)) RThrow(RException::HTTP, "Invalid HTTP reply header.");
    const int32_t blank = line.FindChar(u' ');
    if (blank < 0) RThrow(RException::HTTP, "Invalid HTTP reply header line.");
    status = static_cast<int32_t>(line.SubString(blank + 1, 3).ToInteger());
    reason = line.SubString(blank + 4).Trimmed();

    for (;;) {
        if (!ReadHeaderLine(stream, bytesLeft, line))
            RThrow(RException::HTTP, "RHTTPStream reading HTTP reply header.");
        if (line.IsEmpty()) return;
        const int32_t colon = line.FindChar(u':');
        if (colon < 0) RThrow(RException::HTTP, "RHTTPStream invalid HTTP reply header line.");
        RAttribute field{line.SubString(0, colon).Trimmed(), line.SubString(colon + 1).Trimmed()};
        if (field.name.EqualsNoCase("Content-length")) {
            int32_t digits = 0;
            const int64_t number = field.value.ToInteger(10, &digits);
            contentLength = digits > 0 ? number : -1;
        }
        fields.push_back(std::move(field));
    }
}

void RHTTPStream::OpenGet(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                          uint16_t port) {
    isPost = false;
    form.clear();
    Open({host, fields.empty() ? path : path + "?" + EncodeFields(fields), port});
}

void RHTTPStream::OpenPost(const RString& host, const RString& path, const std::vector<RAttribute>& fields,
                           uint16_t port) {
    isPost = true;
    form = EncodeFields(fields).ConvertToUTF8();
    Open({host, path, port});
}

void RHTTPStream::Open(const RURL& url) {
    reply = {};
    page = url;
    connection.Connect(page.host, page.port);
}

bool RHTTPStream::Request(int32_t redirections) {
    RString header = RFormat("{0} {1} HTTP/1.0\r\n", isPost ? "POST" : "GET", RURLEncodePath(page.path));
    if (isPost)
        header += RFormat("Content-Type: application/x-www-form-urlencoded\r\nContent-Length: {0}\r\n",
                          form.size());
    header += RFormat("Host: {0}:{1}\r\nConnection: Close\r\n\r\n", page.host, page.port);
    connection.WriteText(header);
    connection.Write(form.data(), static_cast<int32_t>(form.size()));

    reply.Read(connection);
    position = 0;
    if (redirections <= 0 || reply.status / 100 != 3) return reply.status / 100 == 2;
    const std::optional<RURL> target = RResolveLink(page, GetReplyField("Location"));
    if (!target) RThrow(RException::HTTP, "The server leads to a page that needs another protocol.");
    // Don't send the user's data to a host that the user doesn't know.
    if (isPost && !target->host.EqualsNoCase(page.host))
        RThrow(RException::HTTP, "The server leads to another one, which must not get what was sent.");
    reply = {};
    page = *target;
    connection.Reconnect(page.host, page.port);
    return Request(redirections - 1);
}

RString RHTTPStream::GetReplyField(const RString& name) const {
    const auto field = std::ranges::find_if(
        reply.fields, [&](const RAttribute& candidate) { return candidate.name.EqualsNoCase(name); });
    if (field == reply.fields.end()) RThrow(RException::HTTP, "Requested HTTP header not found.");
    return field->value;
}

int32_t RHTTPStream::Read(void* buffer, int32_t count) {
    const bool isLengthKnown = reply.contentLength >= 0;
    if (isLengthKnown) count = static_cast<int32_t>(std::min<int64_t>(count, reply.contentLength - position));
    const int32_t read = connection.Read(buffer, count);
    position += read;
    if (isLengthKnown && read < count) RThrow(RException::Network, "The connection ended within the reply.");
    if (position > maximalBodySize) RThrow(RException::Network, "The reply of the server is too long.");
    return read;
}
