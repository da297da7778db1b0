// Tests of what hosts do to the editor against all documentation, with real windows and real messages.
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <functional>
#include <thread>

#include "Vst2Host.h"
#include "Vst3Host.h"
#include "adapter/PlayedPlugin.h"
#include "editor/FindBandPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/system/windows/RealMouse.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"
#include "streams/TestDisk.h"

namespace {

HWND FindEditor(HWND hostWindow) {
    return GetWindow(hostWindow, GW_CHILD);
}

SIZE GetClientSize(HWND window) {
    RECT rect = {};
    GetClientRect(window, &rect);
    return {rect.right, rect.bottom};
}

class UnrulyHostTests : public testing::TestWithParam<bool> {
protected:
    static std::unique_ptr<PluginHost> Open() {
        if (GetParam()) return std::make_unique<Vst3Host>(GetPluginFactory());
        return std::make_unique<Vst2Host>(&VSTPluginMain);
    }
    bool OpensIn(const HostWindow& frame) const {
        if (!host->OpenEditor(frame.handle)) return false;
        HostWindow::RunFor(50);
        return HostWindow::RunUntil([&] { return IsWindowVisible(FindEditor(frame.handle)); });
    }

    static const RControl& Find(const RString& name) {
        const RBandPanel& panel = GetBandPanel();
        const auto parameters = panel.GetPlugin()->GetDescription().parameters;
        return *panel.FindControl(**std::find_if(parameters.begin(), parameters.end(),
                                                 [&](const auto* each) { return each->name == name; }));
    }
    // Returns the position of a text. A click on it opens a dialog to type the value.
    static RPoint FindFeedbackText() {
        const RControl& knob = Find("Feedback");
        return knob.GetScreenPosition() + RPoint{knob.GetSize().width - 9, knob.GetSize().height - 9};
    }
    // Returns the position of a control. A click on it opens a list, which waits for the user.
    static RPoint FindChoices() {
        const RControl& switcher = Find("Filter mode");
        return switcher.GetScreenPosition() + RPoint{9, switcher.GetSize().height / 2};
    }

    std::unique_ptr<PluginHost> host = Open();
};

TEST_P(UnrulyHostTests, AskForTheSizeOnAThreadWithoutAMessageLoop) {
    std::atomic<bool> hasAsked = false;
    std::atomic<bool> isOpen = false;
    std::thread worker([&] {
        host->GetEditorSize();
        hasAsked = true;
        for (int32_t round = 0; round < 3000 && !isOpen; ++round)
            Sleep(10);
        EXPECT_TRUE(isOpen) << "the editor waits for this thread";
    });
    while (!hasAsked)
        Sleep(1);
    const HostWindow frame;
    EXPECT_TRUE(OpensIn(frame));
    isOpen = true;
    worker.join();
}

// Events of windows must still be handled after that thread has ended.
TEST_P(UnrulyHostTests, AskForTheSizeOnAThreadThatEnds) {
    const auto other = Open();
    std::thread([&] { other->GetEditorSize(); }).join();
    const HostWindow frame;
    EXPECT_TRUE(OpensIn(frame));
    struct : REventTarget {
        int32_t count = 0;
    } events;
    REvent<ROnNotifyParams> posted;
    posted.Connect(&events, [](auto& self) { ++self.count; });
    std::thread([&] { posted.Post({nullptr}); }).join();
    EXPECT_TRUE(HostWindow::RunUntil([&] { return events.count > 0; }));
}

// MIDI and automation must still step through the presets when no thread is left that could load them.
TEST_P(UnrulyHostTests, EndTheThreadOfTheEditor) {
    constexpr int32_t parameter = 3;
    const TestDisk disk;
    PlayedPlugin other;
    other->SetParameter(parameter, 0.25);
    other->GetPresets().AddCurrentAsPreset("Dub");
    const int32_t trigger = other.Find("Preset trigger - next");
    std::thread([&] {
        const HostWindow frame;
        EXPECT_TRUE(OpensIn(frame));
        host->CloseEditor();
    }).join();
    host->Start(48000, 64);
    host->SetParameter(trigger, 1);
    EXPECT_TRUE(HostWindow::RunUntil([&] {
        host->Process({}, {}, 64);
        return std::abs(host->GetParameter(parameter) - 0.25) < 1e-6;
    }));
}

TEST_P(UnrulyHostTests, OpenTheEditorInAnotherWindowWithoutClosingIt) {
    const HostWindow frame, other;
    EXPECT_TRUE(OpensIn(frame));
    EXPECT_TRUE(OpensIn(frame));
    EXPECT_TRUE(OpensIn(other));
    EXPECT_EQ(FindEditor(frame.handle), nullptr);
    host->CloseEditor();
    host->CloseEditor();
    EXPECT_EQ(FindEditor(other.handle), nullptr);
}

// A division by zero would end the program if the plug-in kept these settings.
TEST_P(UnrulyHostTests, RaiseEveryFloatingPointException) {
    constexpr uint32_t invalid = 0x80, zeroDivision = 0x200, overflow = 0x400;  // set bits mask exceptions
    const uint32_t usual = _mm_getcsr();
    const uint32_t strict = usual & ~(invalid | zeroDivision | overflow);
    _mm_setcsr(strict);
    const HostWindow frame;
    const bool isOpen = OpensIn(frame);
    host->SetParameter(20, 0.3);
    host->Process({}, {}, 0);
    HostWindow::RunFor(50);
    host->CloseEditor();
    const uint32_t after = _mm_getcsr();
    _mm_setcsr(usual);
    EXPECT_TRUE(isOpen);
    constexpr uint32_t settings = 0xFFC0;  // the other bits tell which exceptions have occurred
    EXPECT_EQ(after & settings, strict & settings);
}

// The user closes the host's window, or the whole song, while he types a value or has a list open.
TEST_P(UnrulyHostTests, CloseUnderAnOpenDialog) {
    const auto countDialogs = [] {
        const auto& all = RWindow::GetAll();
        return std::count_if(all.begin(), all.end(), [](const RWindow* each) { return each->IsDialog(); });
    };
    HostWindow* frame = nullptr;
    const std::function<void()> endings[] = {
        [&] { host->CloseEditor(); },
        [&] { host.reset(); },
        [&] {
            frame->Destroy();
            host.reset();
        },
        [&] { frame->Destroy(); },
        [&] { ShowWindow(frame->handle, SW_HIDE); },
    };
    for (int32_t round = 0; round < 10; ++round) {
        const auto& close = endings[round % 5];
        HostWindow opened(700, 500);
        frame = &opened;
        if (!host) host = Open();
        ASSERT_TRUE(OpensIn(opened));
        int64_t dialogCount = 0;
        opened.onMessage = [&](UINT message, WPARAM) {
            if (message != WM_TIMER || (dialogCount = countDialogs()) == 0) return;
            KillTimer(opened.handle, 1);
            opened.onMessage = {};
            close();
        };
        SetTimer(opened.handle, 1, 10, nullptr);

        RealMouse::Click(round < 5 ? FindFeedbackText() : FindChoices());
        EXPECT_TRUE(HostWindow::RunUntil([&] { return dialogCount > 0 && countDialogs() == 0; }));
        EXPECT_EQ(dialogCount, 1) << round;
        host.reset();
    }
}

// Each thread opens an editor, and has a message loop of its own.
TEST_P(UnrulyHostTests, OpenEditorsOnThreeThreads) {
    host.reset();
    for (int32_t round = 0; round < 5; ++round) {
        std::atomic<int32_t> readyCount = 0;
        std::vector<std::thread> threads;
        for (int32_t number = 0; number < 3; ++number)
            threads.emplace_back([&, number] {
                const auto own = Open();
                const HostWindow frame(700, 500);
                for (++readyCount; readyCount < 3;)
                    Sleep(0);
                EXPECT_GT(own->GetEditorSize().width, 600);
                EXPECT_TRUE(own->OpenEditor(frame.handle));
                const HWND editor = FindEditor(frame.handle);
                EXPECT_TRUE(HostWindow::RunUntil([&] { return IsWindowVisible(editor); }));
                for (int32_t x = 100; x < 200; x += 5)
                    PostMessageW(editor, WM_MOUSEMOVE, 0, MAKELPARAM(x, 100));
                HostWindow::RunFor(50 + 20 * number);
                own->CloseEditor();
            });
        for (std::thread& thread : threads)
            thread.join();
    }
}

INSTANTIATE_TEST_SUITE_P(, UnrulyHostTests, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

// --- Hosts that don't resize their windows ---------------------------------------------------------------

HWND AddWindow(const wchar_t* className, HWND parent, SIZE size) {
    CLIENTCREATESTRUCT forDocuments = {};
    return CreateWindowW(className, L"", WS_CHILD | WS_VISIBLE, 0, 0, size.cx, size.cy, parent, nullptr,
                         GetModuleHandleW(nullptr), &forDocuments);
}

TEST(ResizedHostTests, GetAllWindowsAroundTheEditorResized) {
    Vst2Host host(&VSTPluginMain);
    const PluginHost::Size first = host.GetEditorSize();
    struct Case {
        const char* name;
        const wchar_t* area;  // the class of the window between the program's window and the editor's parent
        SIZE rest;            // how much larger the program's window is
        bool growsProgram;
    };
    const Case cases[] = {{"a frame with a tool bar", L"STATIC", {0, 30}, true},
                          {"a program with much else in its window", L"STATIC", {500, 500}, false},
                          {"a document of a program", L"MDIClient", {0, 30}, false}};
    for (const auto& [name, area, rest, growsProgram] : cases) {
        SCOPED_TRACE(name);
        const SIZE inner = {first.width, first.height};
        HostWindow program(first.width + rest.cx, first.height + rest.cy);
        const HWND outerPane = AddWindow(area, program.handle, inner);
        const HWND pane = AddWindow(L"STATIC", outerPane, inner);
        ASSERT_TRUE(host.OpenEditor(pane));
        RWindow& editor = *RWindow::GetAll().front();
        for (const RSize size : {RSize{900, 650}, RSize{first.width, first.height}}) {
            const SIZE before = GetClientSize(program.handle);
            editor.SetSize(size);
            HostWindow::RunFor(20);
            EXPECT_EQ(GetClientSize(pane).cx, size.width);
            EXPECT_EQ(GetClientSize(pane).cy, size.height);
            const SIZE after = GetClientSize(program.handle);
            EXPECT_EQ(after.cx, growsProgram ? size.width + rest.cx : before.cx);
            EXPECT_EQ(after.cy, growsProgram ? size.height + rest.cy : before.cy);
        }
        host.CloseEditor();
    }
}

}  // namespace
