#include "gui/presets/RFeedbackForms.h"

#include "foundation/texts/RFormatter.h"
#include "gui/controls/edits/REdit.h"
#include "gui/forms/FormTest.h"
#include "platform/RSystemThread.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"
#include "streams/xml/RXMLItem.h"

namespace {

class RNoteFormsTests : public FormTest {
protected:
    RNoteFormsTests() { window.ShowWindow(); }
    ~RNoteFormsTests() override { RWebSettings::host.Clear(); }

    void Serve(std::vector<TestServer::Reply> replies) {
        server = std::make_unique<TestServer>(std::move(replies));
        RWebSettings::host = RFormat("127.0.0.1:{0}", server->GetPort());
    }
    static RWindow& GetTop() { return *RWindow::GetAll().back(); }
    static REdit& GetEdit(const RString& name) { return static_cast<REdit&>(*Find(GetTop(), name)); }
    // Clicks OK, and closes the message that opens when the server has answered.
    RString Send() {
        ReadNextMessage();
        Click(*Find(GetTop(), "okbutton"));
        return std::exchange(message, {});
    }
    void ReadNextMessage() {
        user.Later([this] {
            const RControl* const text = Find(GetTop(), "Info");
            if (!text) {
                RSleep(1);
                return ReadNextMessage();
            }
            message = *static_cast<const RControlContent*>(text)->GetContent()->text;
            user.Key(RKey::Escape);
        });
    }
    bool HasRequest(const char* text) { return server->GetRequests().back().find(text) != std::string::npos; }

    std::unique_ptr<TestServer> server;
    RString message;
};

constexpr char ok[] = "HTTP/1.0 200 OK\r\n\r\n";

TEST_F(RNoteFormsTests, ANoteStaysOpenUntilTheServerHasAcceptedIt) {
    Serve({{ok + std::string("We are on holiday.")}, {"nonsense", TestServer::Resets}, {ok}});
    user.Later([&] {
        EXPECT_EQ(Send(), RString("You did not specify any note."));
        GetEdit("email").SetText("a@b.c");
        GetEdit("text").SetText("More echoes");
        EXPECT_EQ(Send(), RString("We are on holiday."));
        EXPECT_FALSE(Send().IsEmpty());
        EXPECT_EQ(GetEdit("text").GetText(), RString("More echoes"));
        Send();
    });
    RShowFeedbackForm(window, "Varnelle");
    EXPECT_EQ(message, RString("Your note has successfully been posted."));
    EXPECT_TRUE(HasRequest("email=a%40b%2Ec&text=More%20echoes&subject=VARNELLE%20%28PROG%29&"));
}

TEST_F(RNoteFormsTests, APresetIsSubmittedWithItsAuthor) {
    Serve({{ok}});
    user.Later([&] {
        GetEdit("name").SetText("Ann");
        Send();
    });
    RXMLItem settings("settings");
    RShowPresetSubmissionForm(window, "Varnelle", settings);
    EXPECT_EQ(message, RString("Your preset has successfully been submitted."));
    EXPECT_TRUE(HasRequest("Name%3A%20Ann"));
}

// Without the address of a server, nothing is sent.
TEST_F(RNoteFormsTests, TheOwnerMayBeDeletedWhileAServerHangs) {
    EXPECT_TRUE(RWebSettings::host.IsEmpty());
    Serve({{"HTTP", TestServer::Hangs}});
    auto owner = std::make_unique<RWindow>(nullptr, RString("owner"), RString("Owner"));
    owner->ShowWindow();
    user.Later([&] {
        GetEdit("text").SetText("More echoes");
        user.Later([&] { owner.reset(); });
        Click(*Find(GetTop(), "okbutton"));
    });
    RShowFeedbackForm(*owner, "Varnelle");
    EXPECT_FALSE(owner);
}

}  // namespace
