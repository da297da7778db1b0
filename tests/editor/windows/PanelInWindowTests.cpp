// Tests of the parameters in a real window, with a real mouse, and of how soon automation is visible.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <thread>

#include "Promptness.h"
#include "Vst2Host.h"
#include "editor/FindBandPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/system/windows/RealMouse.h"
#include "hosts/vst2/VSTPluginMain.h"

namespace {

class PanelInWindowTests : public testing::Test {
protected:
    PanelInWindowTests() {
        host.OpenEditor(frame.handle);
        Run([] { return false; }, 200);
    }
    ~PanelInWindowTests() override { host.CloseEditor(); }

    // Runs the host's message loop until the condition is true after a message.
    template <class Condition>
    static void Run(const Condition& isReached, double maximalMilliseconds = 10'000) {
        const Clock::time_point start = Clock::now();
        while (CountMilliseconds(start) < maximalMilliseconds) {
            MsgWaitForMultipleObjects(0, nullptr, false, 1, QS_ALLINPUT);
            MSG message;
            while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
                DispatchMessageW(&message);
                if (isReached()) return;
            }
        }
    }

    static RControl& FindKnob(const RString& identifier) {
        const RBandPanel& panel = GetBandPanel();
        return *panel.FindControl(*panel.GetPlugin()->GetDescription().Find(identifier));
    }
    // Returns the index of a parameter of the first band.
    int32_t FindIndex(const RString& name) {
        int32_t index = 0;
        while (index < host.GetParameterCount() && host.GetParameterName(index).FindNoCase(name) < 0)
            ++index;
        return index;
    }

    HostWindow frame{700, 500};
    Vst2Host host{&VSTPluginMain};
};

TEST_F(PanelInWindowTests, AutomationIsVisibleWithin50Milliseconds) {
    RControl& knob = FindKnob("feedback");
    const int32_t index = FindIndex("Tap 1 - Feed");
    struct : REventTarget {
        bool hasSeen = false;
    } user;
    knob.onPainted.Connect(&user, [](auto& self) { self.hasSeen = true; });
    double value = 0;
    ExpectWithin50Milliseconds([&] {
        Run([] { return false; }, 40);
        user.hasSeen = false;
        const Clock::time_point start = Clock::now();
        std::thread([&] { host.SetParameter(index, value = std::fmod(value + 0.005, 1)); }).join();
        Run([&] { return user.hasSeen; });
        return CountMilliseconds(start);
    });
}

TEST_F(PanelInWindowTests, ReleasingTheMouseEndsTheEditForTheHost) {
    const RControl& knob = FindKnob("feedback");
    const RPoint dial =
        knob.GetScreenPosition() + RPoint{knob.GetSize().height / 2, knob.GetSize().height / 2};
    const double before = host.GetParameter(FindIndex("Tap 1 - Feed"));
    RealMouse::Press(dial);
    Run([&] { return knob.HasCapture(); });
    for (int32_t step = 1; step <= 5; ++step) {
        const size_t edits = host.edits.size();
        POINT pointer = {};
        GetCursorPos(&pointer);
        RealMouse::Move({pointer.x, pointer.y - 4});
        Run([&] { return host.edits.size() > edits; });
        EXPECT_EQ(host.held.size(), 1u);
    }
    RealMouse::Release();
    Run([&] { return !knob.HasCapture(); });
    EXPECT_TRUE(host.held.empty());
    EXPECT_EQ(host.finishedEdits, 1);
    EXPECT_GT(host.edits.back().value, before);
}

}  // namespace
