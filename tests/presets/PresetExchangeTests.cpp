#include <gtest/gtest.h>

#include "MessageOf.h"
#include "foundation/texts/RFormatter.h"
#include "module/RConfiguration.h"
#include "platform/StillClock.h"
#include "presets/RPresetExchange.h"
#include "presets/RPresetSubmission.h"
#include "presets/TestPresets.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"
#include "streams/xml/DescribeXML.h"

namespace {

constexpr char ok[] = "HTTP/1.0 200 OK\r\n\r\n";
constexpr char noAccess[] = "Could not access the preset exchange server.";

// The server of the maker, with a clock that stands still.
class Maker {
public:
    explicit Maker(std::vector<TestServer::Reply> replies) : server(std::move(replies)) {
        RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());
    }
    ~Maker() { RWebSettings::host.Clear(); }

    const StillClock clock;
    TestServer server;
};

std::string Pack(const std::string& document) {
    RMemoryStream packed;
    Parse(document).SaveToCompressedStream(packed);
    return packed.ReadAllAsHex(true).ConvertToUTF8();
}

std::string Publish(const std::string& presets) {
    return ok + Pack("<published>" + presets + "</published>") + "\n";
}

// Returns the document that a request carries in its last field.
RXMLItem Unpack(const std::string& request) {
    return RUnpackDocument(RString::FromUTF8(request.substr(request.rfind('=') + 1)));
}

void Fill(const RPresetStore& store, const std::string& contents) {
    store.Change([&](RXMLItem& presets) { presets.Assign(Parse("<r>" + contents + "</r>")); });
}

// Describes the presets without their contents.
std::string DescribeNames(const RXMLItem& presets) {
    RXMLItem shown(presets);
    for (RXMLItem* const preset : RCollectPresets(shown)) {
        preset->SetText({});
        preset->RemoveAttribute("compressed");
    }
    return Describe(shown);
}

}  // namespace

TEST(RPresetExchange, BringsNewPresetsAndOffersTheUsersOwn) {
    const TestDisk disk;
    const RPresetStore store("Test");
    Fill(store,
         "<preset name='Bass'/><preset name='Preset 3'/><preset name='old' ExchangeIndex='2'/>"
         "<Directory Name='Pads'><preset name='mine'/></Directory>");
    Maker maker(
        {{Publish("<preset name='bass' ExchangeIndex='5'/><preset name='Lead' ExchangeIndex='6'/>"
                  "<preset ExchangeIndex='6'/><preset name='unnumbered'/>"
                  "<Directory Name='pads'><preset name='Warm' ExchangeIndex='0'/></Directory>")},
         {ok + std::string("ok\r\n")},
         {Publish("<preset name='Late' ExchangeIndex='6'/><preset name='Next' ExchangeIndex='7'/>")}});
    std::vector<int32_t> stages;
    const auto onProgress = [&](const RString&, int32_t stage) {
        stages.push_back(stage);
        // Meanwhile, the user goes on working.
        if (stage == 3) store.Change([](RXMLItem& presets) { FindPreset(presets, "old")->Delete(); });
        if (stage == 4)
            store.Change(
                [](RXMLItem& presets) { presets.AppendSubItem("preset")->SetAttribute("name", "fresh"); });
    };
    EXPECT_EQ(RPresetExchange::ExchangeOnline(store, onProgress), 2);
    EXPECT_EQ(stages, (std::vector<int32_t>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(DescribeNames(*store.Read()),
              "Testpresets ExchangeIndex=7 LastOnlineExchange=2013-06-17 09:05:00 "
              "(preset ExchangeIndex=0 name=Bass, preset ExchangeIndex=0 name=Preset 3, "
              "Directory Name=Pads (preset ExchangeIndex=0 name=mine, preset ExchangeIndex=7 name=Warm), "
              "preset name=fresh, preset ExchangeIndex=7 name=Lead)");

    store.Change([](RXMLItem& presets) { FindPreset(presets, "fresh")->Delete(); });
    EXPECT_EQ(RPresetExchange::ExchangeOnline(store), 1);
    EXPECT_EQ(store.Read()->GetAttribute("ExchangeIndex"), "8");

    const auto& requests = maker.server.GetRequests();
    ASSERT_EQ(requests.size(), 3);
    EXPECT_TRUE(requests[0].starts_with("POST /ronlinepresetexchange.php HTTP/1.0\r\n"));
    EXPECT_TRUE(requests[0].ends_with("\r\n\r\nid=Test&cmd=receive"));
    EXPECT_NE(requests[1].find("\r\n\r\nid=Test&cmd=send&data=78DA"), std::string::npos);
    EXPECT_EQ(DescribeNames(Unpack(requests[1])),
              "Testpresets (preset name=Bass, Directory Name=Pads (preset name=mine))");
}

TEST(RPresetExchange, BringsThousandsOfPresets) {
    const TestDisk disk;
    const std::string settings(17'000, '0');
    std::string published;
    for (int32_t number = 0; number < 1'000; ++number)
        published += "<preset compressed='1' ExchangeIndex='1' name='" + std::to_string(number) + "'>" +
                     settings + "</preset>";
    const Maker maker({{Publish(published)}});
    EXPECT_EQ(RPresetExchange::ExchangeOnline(RPresetStore("Test")), 1'000);
}

// The maker publishes all presets that there have ever been.
TEST(RPresetExchange, DeletedFoldersDoNotComeBack) {
    const TestDisk disk;
    const RPresetStore store("Test");
    const std::string folders =
        "<Directory Name='Pads'><preset name='Warm' ExchangeIndex='1'/><Directory Name='Old'>"
        "<preset name='Cold' ExchangeIndex='1'/></Directory></Directory>";
    const Maker maker(
        {{Publish(folders)},
         {Publish(folders)},
         {Publish(folders + "<Directory Name='pads'><Directory Name='New'>"
                            "<preset name='Soft' ExchangeIndex='2'/></Directory></Directory>")}});
    EXPECT_EQ(RPresetExchange::ExchangeOnline(store), 2);
    store.Change([](RXMLItem& presets) { presets.DeleteSubItems(); });
    EXPECT_EQ(RPresetExchange::ExchangeOnline(store), 0);
    EXPECT_TRUE(store.Read()->GetSubItems().empty());
    EXPECT_EQ(RPresetExchange::ExchangeOnline(store), 1);
    EXPECT_EQ(store.Read()->GetSubItems().size(), 1);
}

TEST(RPresetExchange, LosesNothingWhateverTheServerDoes) {
    const TestDisk disk;
    const RPresetStore store("Test");
    const std::string published = Publish("<preset name='new' ExchangeIndex='1'/>");
    const std::string bomb =
        Pack("<r><preset name='new' ExchangeIndex='1'/>" + std::string(65 << 20, 'x') + "</r>");
    std::string many;
    for (int32_t number = 0; number < 60'000; ++number)
        many += "<preset name='" + std::to_string(number) + "'/>";
    const std::string dated = " LastOnlineExchange=2013-06-17 09:05:00";
    using Reply = TestServer::Reply;
    const struct {
        const char* what;
        std::vector<Reply> replies;
        std::string date;
    } cases[] = {
        {"nothing", {Reply{""}}, dated},
        {"hangs", {Reply{published.substr(0, 60), TestServer::Hangs}}, dated},
        {"cut", {Reply{published.substr(0, published.size() - 20)}}, dated},
        {"a page for people", {Reply{ok + std::string("<html><body>Sorry</body></html>")}}, dated},
        {"an empty document", {Reply{ok + Pack("<a/>")}}, dated},
        {"noise", {Reply{ok + std::string("78DA0102030405")}}, dated},
        {"too much", {Reply{ok + bomb}}, dated},
        {"too many presets", {Reply{Publish(many)}}, dated},
        {"refuses", {Reply{published}, Reply{ok + std::string("ERROR\n")}}, ""},
        {"ends before it answers", {Reply{published}, Reply{ok}}, ""},
        {"hangs at the end", {Reply{published}, Reply{"", TestServer::Hangs}}, ""},
    };
    const int32_t patience = RWebSettings::answerMilliseconds;
    for (const auto& [what, replies, date] : cases) {
        Fill(store, "<preset name='Bass'/>");
        const Maker maker(replies);
        const int32_t lastStage = replies.size() == 1 ? 0 : 3;  // before the last reply
        const auto onProgress = [&, end = replies.back().end](const RString&, int32_t stage) {
            if (end == TestServer::Hangs && stage == lastStage) RWebSettings::answerMilliseconds = 200;
        };
        EXPECT_EQ(MessageOf([&] { RPresetExchange::ExchangeOnline(store, onProgress); }, RException::Network),
                  noAccess)
            << what;
        RWebSettings::answerMilliseconds = patience;
        EXPECT_EQ(DescribeNames(*store.Read()), "Testpresets" + date + " (preset name=Bass)") << what;
    }
}

TEST(RPresetExchange, CallsNobodyWithoutAnAddressOrWithADamagedFile) {
    const TestDisk disk;
    const RPresetStore store("Test");
    EXPECT_EQ(MessageOf([&] { RPresetExchange::ExchangeOnline(store); }, RException::Network), noAccess);
    EXPECT_FALSE(RFile::Exists(store.GetPresetFilePath()));

    MakeFile(store.GetPresetFilePath(), "<r><preset name=");
    Maker maker({{Publish("<preset name='new' ExchangeIndex='1'/>")}});
    EXPECT_THROW(RPresetExchange::ExchangeOnline(store), RException);
    EXPECT_EQ(Contents(store.GetPresetFilePath()), "<r><preset name=");
    EXPECT_TRUE(maker.server.GetRequests().empty());
}

TEST(RPresetExchange, IsDueOnceAWeekForThoseWhoWantIt) {
    const TestDisk disk;
    const RDateTime now = RDateTime::Parse("2013-06-17 09:05:00");
    const auto isDue = [&](const char* attributes) {
        return RPresetExchange::IsDue(Parse("<r " + std::string(attributes) + "/>"), now);
    };
    RConfiguration::SetOnlinePresetExchange(true);
    EXPECT_FALSE(isDue("")) << "no server";
    const Maker maker({});
    EXPECT_TRUE(isDue(""));
    EXPECT_TRUE(isDue("LastOnlineExchange='yesterday'"));
    EXPECT_FALSE(isDue("LastOnlineExchange='2013-06-10 09:05:00'"));
    EXPECT_TRUE(isDue("LastOnlineExchange='2013-06-10 09:04:59'"));
    RConfiguration::SetOnlinePresetExchange(false);
    EXPECT_FALSE(isDue(""));
}

TEST(RPresetSubmission, SendsTheSettingsAndWhatTheAuthorTells) {
    Maker maker({{ok}, {ok}, {ok + std::string("Not this one.")}});
    const RXMLItem settings = Parse("<settings Gain='2'><band0 a='1'/></settings>");
    RSubmitPreset("Varnelle", settings, {});
    RSubmitPreset("Varnelle", settings,
                  {.name = "Ann", .email = "a@b.c", .website = "b.c", .notes = "For pads & more"});
    EXPECT_EQ(MessageOf([&] { RSubmitPreset("Varnelle", settings, {}); }), "Not this one.");

    const auto& requests = maker.server.GetRequests();
    ASSERT_EQ(requests.size(), 3);
    EXPECT_TRUE(requests[0].starts_with("POST /submitnoteprog.php HTTP/1.0\r\n"));
    const auto has = [](const std::string& request, const char* text) {
        return request.find(text) != std::string::npos;
    };
    EXPECT_TRUE(has(requests[0], "\r\n\r\nemail=&text=TESTING%20PRESET%0A&subject=VARNELLE%20%28PRESET%29&"));
    EXPECT_TRUE(has(requests[0],
                    "&attachementname=Varnellepresets2013%2D06%2D17%2009%3A05%3A00%2Exml&"
                    "attachementhex=3C3F"));
    EXPECT_EQ(Describe(Unpack(requests[0])), "TESTINGPRESET (preset Gain=2 name=TEST  (band0 a=1), AUTHOR)");
    EXPECT_TRUE(has(requests[1],
                    "email=a%40b%2Ec&text=TESTING%20PRESET%0AName%3A%20Ann%0AE%2Dmail%3A%20a%40b"
                    "%2Ec%0AWWW%3A%20b%2Ec%0ANotes%3A%20For%20pads%20%26%20more%0A&"));
    EXPECT_EQ(Describe(Unpack(requests[1])),
              "TESTINGPRESET (preset Gain=2 name=TEST Ann (band0 a=1), "
              "AUTHOR Email=a@b.c Name=Ann WWW=b.c 'For pads & more')");
}
