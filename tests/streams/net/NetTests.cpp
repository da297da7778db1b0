#include <gtest/gtest.h>

#include "MessageOf.h"
#include "foundation/RException.h"
#include "foundation/texts/RFormatter.h"
#include "platform/StillClock.h"
#include "streams/net/RHTTPStream.h"
#include "streams/net/RWebForm.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"

namespace {

constexpr char ok[] = "HTTP/1.0 200 OK\r\n\r\n";

std::string PortOf(const TestServer& server) {
    return std::to_string(server.GetPort());
}

}  // namespace

TEST(RURL, IsTakenApart) {
    struct Case {
        const char* url;
        const char* host;
        int port;
        const char* path;
    };
    for (const auto& [url, host, port, path] :
         std::initializer_list<Case>{{"x://server:81/a/b?c=d", "server", 81, "/a/b?c=d"},
                                     {"://server/x", "server", 80, "/x"},
                                     {"server/x", "server", 80, "/x"},
                                     {"server", "server", 80, "/"},
                                     {"server:0/x", "server", 80, "/x"},
                                     {"server/go?to=http://other/", "server", 80, "/go?to=http://other/"},
                                     {"", "", 80, "/"}}) {
        const RURL found = RParseURL(RString::FromStaticText(url));
        EXPECT_EQ(found.host, host) << url;
        EXPECT_EQ(found.port, port) << url;
        EXPECT_EQ(found.path, path) << url;
    }
}

TEST(RURL, IsPercentEncodedAsUTF8) {
    EXPECT_EQ(RURLEncodeValue("A-z_0.9 &"), RString("A%2Dz%5F0%2E9%20%26"));
    EXPECT_EQ(RURLEncodeValue(RString::FromWideText(u"\u0141\u00e9")), RString("%C5%81%C3%A9"));
    EXPECT_EQ(RURLEncodePath("/dir/my file.php?x=1&y=%20\t"), RString("/dir/my%20file.php?x=1&y=%20%09"));
    EXPECT_EQ(RURLEncodePath(RString::FromWideText(u"/\u00e9")), RString("/%C3%A9"));
}

TEST(RURL, LinksLeadWhereABrowserWouldGo) {
    struct Case {
        const char* page;
        const char* link;
        const char* target;
    };
    for (const auto& [page, link, target] : std::initializer_list<Case>{
             {"/old.php?a=/b", "next.php", "server:81/next.php"},
             {"/dir/old.php", "next.php?to=http://x/../y#top", "server:81/dir/next.php?to=http://x/../y"},
             {"/dir/old.php", "/new/page", "server:81/new/page"},
             {"/dir/sub/old.php", "../.././../a/./b/../c", "server:81/a/c"},
             {"/dir/old.php", "..", "server:81/"},
             {"/dir/old.php?a=b", "?c=d", "server:81/dir/old.php?c=d"},
             {"/dir/old.php", "//other/x", "other:80/x"},
             {"/dir/old.php", "HTTP://other:82", "other:82/"},
             {"/dir/old.php", "https://other/", "none"},
             {"/dir/old.php", "file:///etc", "none"}}) {
        const auto found =
            RResolveLink({"server", RString::FromStaticText(page), 81}, RString::FromStaticText(link));
        const std::string text = found ? found->host.ConvertToUTF8() + ":" + std::to_string(found->port) +
                                             found->path.ConvertToUTF8()
                                       : "none";
        EXPECT_EQ(text, target) << page << " " << link;
    }
}

TEST(RTCPClient, SendsAndReceivesUntilTheServerCloses) {
    TestServer server({{"0123456789"}});
    RTCPClient client;
    EXPECT_EQ(MessageOf([&] { client.Write("x", 1); }, RException::Network),
              "Could not write to socket stream.");
    client.Connect("127.0.0.1", server.GetPort());
    client.Write("hello\r\n\r\n", 9);
    char buffer[256];
    EXPECT_EQ(client.Read(buffer, 3), 3);
    EXPECT_EQ(client.Read(buffer, sizeof(buffer)), 7);
    EXPECT_EQ(std::string(buffer, 7), "3456789");
    EXPECT_EQ(client.Read(buffer, sizeof(buffer)), 0);
    client.Close();
    EXPECT_EQ(MessageOf([&] { client.Read(buffer, 1); }, RException::Network),
              "The network socket stream has not been initialized.");
    EXPECT_EQ(server.GetRequests(), std::vector<std::string>{"hello\r\n\r\n"});
}

TEST(RTCPClient, TellsWhyThereIsNoConnection) {
    constexpr uint16_t port = 1;  // where nobody listens
    const auto connect = [&](const RString& host) {
        return MessageOf([&] { RTCPClient().Connect(host, port); }, RException::Network);
    };
    EXPECT_EQ(connect("127.0.0.1"), "Could not connect to a TCP server (host 127.0.0.1, port " +
                                        std::to_string(port) + ", code -1).");
    EXPECT_EQ(connect("no host"), "Could not resolve network name \"no host\".");
    EXPECT_EQ(connect(""), "Could not resolve network name \"\".");

    const int64_t start = RClock::GetMilliseconds();
    EXPECT_EQ(connect("255.255.255.255").find("Could not connect"), 0u);  // no server can have this address
    EXPECT_LT(RClock::GetMilliseconds() - start, RWebSettings::answerMilliseconds / 2);
}

TEST(RHTTPStream, GetsAPage) {
    TestServer server(
        {{"HTTP/1.1 200 All right\r\nX-Name:  a: b \r\ncontent-length: 12\r\n\r\nOK\n7.11\nlast\nmore"}});
    RHTTPStream page;
    page.OpenGet("localhost", "/a b", {{"x", "1 2"}, {"y", "z"}}, server.GetPort());
    EXPECT_TRUE(page.Request(1));
    EXPECT_EQ(page.GetStatus(), 200);
    EXPECT_EQ(page.GetReason(), RString("All right"));
    EXPECT_EQ(page.GetReplyField("x-name"), RString("a: b"));
    EXPECT_EQ(MessageOf([&] { page.GetReplyField("y"); }, RException::HTTP),
              "Requested HTTP header not found.");
    EXPECT_EQ(page.GetSize(), 12);
    EXPECT_EQ(page.ReadLine(), RString("OK"));
    EXPECT_EQ(page.ReadAllAsText(false), RString("7.11\nlast"));
    EXPECT_EQ(server.GetRequests()[0], "GET /a%20b?x=1%202&y=z HTTP/1.0\r\nHost: localhost:" +
                                           PortOf(server) + "\r\nConnection: Close\r\n\r\n");
}

TEST(RHTTPStream, PostsAForm) {
    TestServer server({{std::string("HTTP/1.0 404 Not Found\n\nno such form")}, {ok}});
    RHTTPStream service;
    service.OpenPost("127.0.0.1", "/form", {{"a", "1&2=+%"}, {"b", RString::FromWideText(u"\u0141")}},
                     server.GetPort());
    EXPECT_FALSE(service.Request(1));
    EXPECT_EQ(service.GetSize(), 0);
    EXPECT_EQ(service.ReadAllAsText(false), RString("no such form"));
    service.OpenPost("127.0.0.1", "/form", {}, server.GetPort());
    EXPECT_TRUE(service.Request(1));

    const std::string head =
        "POST /form HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\nContent-Length: ";
    const std::string rest = "\r\nHost: 127.0.0.1:" + PortOf(server) + "\r\nConnection: Close\r\n\r\n";
    EXPECT_EQ(
        server.GetRequests(),
        (std::vector<std::string>{head + "25" + rest + "a=1%262%3D%2B%25&b=%C5%81", head + "0" + rest}));
}

TEST(RHTTPStream, FollowsRedirections) {
    TestServer other({{std::string(ok) + "arrived"}});
    TestServer server({{"HTTP/1.0 302 Found\nlocation: next.php\nOld: 1\n\n"},
                       {"HTTP/1.0 301 Moved\nLocation: http://127.0.0.1:" + PortOf(other) + "/there?x=1\n\n"},
                       {"HTTP/1.0 301 Moved\nLocation: https://127.0.0.1/\n\n"},
                       {"HTTP/1.0 302 Found\n\n"},
                       {"HTTP/1.0 302 Found\nLocation: http://localhost:" + PortOf(other) + "/\n\n"}});
    RHTTPStream page;
    page.OpenPost("127.0.0.1", "/old.php", {{"a", "b"}}, server.GetPort());
    EXPECT_TRUE(page.Request(2));
    EXPECT_EQ(page.ReadAllAsText(false), RString("arrived"));
    EXPECT_THROW(page.GetReplyField("Old"), RException);

    page.OpenGet("127.0.0.1", "/", {}, server.GetPort());
    EXPECT_EQ(MessageOf([&] { page.Request(1); }, RException::HTTP),
              "The server leads to a page that needs another protocol.");
    page.OpenGet("127.0.0.1", "/", {}, server.GetPort());
    EXPECT_FALSE(page.Request(0));

    // The other host could be anybody's, so it must not get the form.
    page.OpenPost("127.0.0.1", "/", {{"note", "for the maker"}}, server.GetPort());
    EXPECT_EQ(MessageOf([&] { page.Request(1); }, RException::HTTP),
              "The server leads to another one, which must not get what was sent.");

    const auto& requests = server.GetRequests();
    EXPECT_TRUE(requests[1].starts_with("POST /next.php HTTP/1.0\r\n"));
    EXPECT_TRUE(requests[1].ends_with("\r\n\r\na=b"));
    EXPECT_TRUE(other.GetRequests()[0].starts_with("POST /there?x=1 HTTP/1.0\r\n"));
}

TEST(RHTTPStream, RedirectionsTakeNoMoreTimeThanAPage) {
    const StillClock clock;
    const int64_t half = RWebSettings::exchangeMilliseconds / 2;
    const TestServer::Reply redirection{"HTTP/1.0 302 Found\r\nLocation: /\r\n\r\n", TestServer::Closes,
                                        half};
    TestServer server({redirection, redirection, redirection});
    RHTTPStream page;
    page.OpenGet("127.0.0.1", "/", {}, server.GetPort());
    EXPECT_EQ(MessageOf([&] { page.Request(2); }, RException::Network), "The server does not answer.");
}

TEST(RHTTPStream, NeverTakesHalfAReplyForAWholeOne) {
    struct Case {
        std::string reply;
        TestServer::End end;
        int32_t code;
        const char* message;
    };
    const int32_t patience = RWebSettings::answerMilliseconds;
    const std::string success = ok, line = "HTTP/1.0 200 OK\n", endless(70'000, 'x');
    constexpr auto closes = TestServer::Closes, hangs = TestServer::Hangs;
    [[maybe_unused]] constexpr auto resets = TestServer::Resets;
    constexpr auto http = RException::HTTP, network = RException::Network;
    for (const auto& [reply, end, code, message] : std::initializer_list<Case>{
             {"", closes, http, "Invalid HTTP reply header."},
             {"\n", closes, http, "Invalid HTTP reply header line."},
             {"rubbish\n", closes, http, "Invalid HTTP reply header line."},
             {line + "A: b\n", closes, http, "RHTTPStream reading HTTP reply header."},
             {line + "rubbish\n\n", closes, http, "RHTTPStream invalid HTTP reply header line."},
             {line + "A:" + endless, closes, http, "RHTTPStream reading HTTP reply header."},
             {"HTTP/1.0 302 Found\n\n", closes, http, "Requested HTTP header not found."},
             {line + "Content-Length: 9\n\n12345678", closes, network,
              "The connection ended within the reply."},
#ifndef _WIN32  // Wine reports a reset as an ordinary end
             {success + "123", resets, network, "The server does not answer."},
#endif
             {success + "123", hangs, network, "The server does not answer."},
             {"", hangs, network, "The server does not answer."}}) {
        TestServer server({{reply, end}});
        RWebSettings::answerMilliseconds = end == hangs ? 200 : patience;
        const int64_t start = RClock::GetMilliseconds();
        const auto load = [&] {
            RHTTPStream page;
            page.OpenGet("127.0.0.1", "/", {}, server.GetPort());
            page.Request(1);
            page.ReadAllAsText(false);
        };
        EXPECT_EQ(MessageOf(load, code), message);
        EXPECT_LT(RClock::GetMilliseconds() - start, patience);
    }
    RWebSettings::answerMilliseconds = patience;
}

TEST(RWebForm, SendsItsFieldsAndBelievesOnlySuccess) {
    TestServer server({{ok},
                       {std::string(ok) + "Your note is too long."},
                       {std::string(ok) + " "},
                       {"HTTP/1.0 500 Internal Server Error\n\n"},
                       {std::string(ok) + "\n<html><body>Room number, please</body></html>"},
                       {std::string(ok) + std::string(5000, 'x')},
                       {"HTTP/1.0 200 OK\nContent-Length: 5\n\n"}});
    const RString url = RFormat("127.0.0.1:{0}/submitnoteprog.php", server.GetPort());
    RWebForm form{.subject = "VARNELLE (PROG)", .token = "2013", .text = "a&b=c", .email = "x@y.z"};
    RSubmitWebForm(url, form);
    form.attachmentName = "p.xml";
    form.attachment = "3C2F3E";
    form.attachmentIsHex = true;
    const auto submit = [&](int32_t code) { return MessageOf([&] { RSubmitWebForm(url, form); }, code); };
    EXPECT_EQ(submit(RException::General), "Your note is too long.");
    form.attachmentIsHex = false;
    EXPECT_EQ(submit(RException::General), " ");
    EXPECT_EQ(submit(RException::HTTP), "500 Internal Server Error");
    EXPECT_EQ(submit(RException::HTTP), "The server does not answer as expected.") << "a page for people";
    EXPECT_EQ(submit(RException::HTTP), "The server does not answer as expected.") << "too long to be read";
    EXPECT_EQ(submit(RException::Network), "The connection ended within the reply.");

    // md5sum of "2013VARNELLE (PROG)x@y.z"
    const std::string fields =
        "\r\n\r\nemail=x%40y%2Ez&text=a%26b%3Dc&subject=VARNELLE%20%28PROG%29&hash="
        "84241EED43819245AA441676A3947A96";
    const auto& requests = server.GetRequests();
    EXPECT_TRUE(requests[0].starts_with("POST /submitnoteprog.php HTTP/1.0\r\n"));
    EXPECT_TRUE(requests[0].ends_with(fields)) << requests[0];
    EXPECT_TRUE(requests[1].ends_with(fields + "&attachementname=p%2Exml&attachementhex=3C2F3E"));
    EXPECT_TRUE(requests[2].ends_with(fields + "&attachementname=p%2Exml&attachement=3C2F3E"));
}

TEST(RWebForm, TheTokenIsTheYearTimesTheMultiplier) {
    const StillClock clock;
    RWebSettings::formMultiplier = 2'000'001;
    EXPECT_EQ(RMakeFormRequestToken(), RString("-268965283"));
    RWebSettings::formMultiplier = 1;
    EXPECT_EQ(RMakeFormRequestToken(), RString("2013"));
}

// Without the address of a server, nothing is sent.
TEST(RWebSettings, CallNobodyUntilTheyAreSet) {
    EXPECT_EQ(MessageOf([] { RSubmitWebForm(RWebSettings::host + "/submitnoteprog.php", {}); },
                        RException::Network),
              "Could not resolve network name \"\".");
}
