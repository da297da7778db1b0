#pragma once

#include "gui/controls/ControlTest.h"
#include "gui/controls/RControlContent.h"
#include "gui/dialogs/RDiskTask.h"
#include "module/RModuleReference.h"
#include "streams/TestDisk.h"

// Tests windows that show a temporary folder. The disk answers at once or later, depending on the parameter.
class DiskTest : public ControlTest, public testing::WithParamInterface<bool> {
protected:
    DiskTest() {
        if (GetParam()) RDiskTask::UseForTests(0);
    }
    ~DiskTest() override { RDiskTask::UseForTests({}); }

    // Returns the text of the message that the action opens, and answers the message.
    template <class Action>
    RString Read(const Action& action, RModalValue answer = RModalValue::No) {
        const auto text = std::make_shared<RString>();
        user.Later([this, text, answer] {
            RWindow& asking = *RWindow::GetAll().back();
            const RControl* const info = Find(asking, "Info");
            if (!info) return;
            *text = *static_cast<const RControlContent*>(info)->GetContent()->text;
            asking.CloseWithResult(answer);
        });
        action();
        WaitFor([&] { return !text->IsEmpty(); });
        return *text;
    }

    // Waits until the disk has answered and the condition is true.
    void WaitFor(const std::function<bool()>& condition) {
        constexpr int32_t timeoutMilliseconds = 20000;
        for (int32_t waited = 0; !condition() && waited < timeoutMilliseconds; ++waited) {
            user.Settle();
            RSleep(1);
        }
        user.Settle();
        EXPECT_TRUE(condition());
    }
    // Waits before the click, so that two in a row are no double click.
    void ClickOnce(const RControl& control) {
        user.Advance(1000);
        Click(control);
    }
    static std::string GetTexts(const RListBox& list) {
        std::string texts;
        for (const RListBox::Item& item : list.GetItems())
            texts += item->GetText().ConvertToUTF8() + "|";
        return texts;
    }
    void WaitForTexts(const RListBox& list, const std::string& texts) {
        WaitFor([&] { return GetTexts(list) == texts; });
        EXPECT_EQ(GetTexts(list), texts);
    }
    RControl& FindButton(const RControl& list, const RString& name) {
        RControl* const button = Find(list, name);
        if (!button) throw std::logic_error("There is no such button.");
        return *button;
    }

    const TestDisk disk;
    const RModuleReference module;
    RWindow window{nullptr, "window", "Window"};
};

inline std::string NameOfDisk(const testing::TestParamInfo<bool>& isSlow) {
    return isSlow.param ? "Slow" : "Quick";
}
