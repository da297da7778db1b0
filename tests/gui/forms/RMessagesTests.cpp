#include "gui/forms/RMessages.h"

#include <new>

#include "FormTest.h"
#include "gui/forms/RRows.h"
#include "module/RConfiguration.h"

namespace {

class RMessagesTests : public FormTest {};

TEST_F(RMessagesTests, AQuestionIsAnsweredByNoWhenItsWindowIsDeleted) {
    const std::function<bool(RWindow&)> questions[] = {
        [](RWindow& asking) { return RAsk(asking, "Go on?"); },
        [](RWindow& asking) { return RConfirm(asking, "Delete all?"); },
        [](RWindow& asking) { return RAskText(asking, "Name", "Preset").has_value(); },
        [](RWindow& asking) {
            const RControlPointer living(&asking);
            RShowInformation(asking, "Done.");
            return bool(living);
        }};
    for (const auto& ask : questions) {
        auto asking = std::make_unique<RWindow>(nullptr, RString("asking"), RString("Asking"));
        bool answer = true;
        const RRow button = RAddButton(*asking, "ask", "Ask", {}, [&] { answer = ask(*asking); });
        asking->ShowWindow();
        user.Later([&] { asking.reset(); });
        Click(button.control);
        EXPECT_FALSE(asking || answer);
    }
}

TEST_F(RMessagesTests, ConfirmationsCanBeSwitchedOff) {
    window.ShowWindow();
    bool isConfirmed = true;
    const auto confirm = [&] { isConfirmed = RConfirm(window, "Delete all?"); };
    user.Later([&] { user.Key(RKey::Enter); });
    confirm();
    EXPECT_FALSE(isConfirmed);

    user.Later([&] {
        RWindow& question = *RWindow::GetAll().back();
        Click(*Find(question, "NeverAgain"));
        question.CloseWithResult(RModalValue::Yes);
    });
    confirm();
    EXPECT_TRUE(isConfirmed);
    EXPECT_FALSE(RConfiguration::GetConfirmationEnabled());
    isConfirmed = false;
    confirm();
    EXPECT_TRUE(isConfirmed);
}

TEST_F(RMessagesTests, RAskTextReturnsTheTypedText) {
    window.ShowWindow();
    user.Later([&] {
        user.Type("Echoes");
        user.Key(RKey::Enter);
    });
    EXPECT_EQ(RAskText(window, "Enter name of the new preset", "Preset 1"), RString("Echoes"));
    user.Later([&] { user.Key(RKey::Escape); });
    EXPECT_FALSE(RAskText(window, "Enter name of the new preset", "Preset 1"));
}

TEST_F(RMessagesTests, TheUserReadsWhenThereIsNoMemory) {
    window.ShowWindow();
    EXPECT_EQ(ReadMessageOf([&] { RTry(window, [] { throw std::bad_alloc(); }); }), "Out of memory.");
}

}  // namespace
