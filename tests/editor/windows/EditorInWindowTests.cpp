// Tests of the editor in real windows of hosts, with real messages.
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "Vst2Host.h"
#include "Vst3Host.h"
#include "editor/RInitializeWindows.h"
#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/HostWindow.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"
#include "module/RModuleReference.h"

namespace {

void OpenAndClose(PluginHost& host) {
    HostWindow frame(700, 500);
    int32_t keys = 0;
    frame.onMessage = [&](UINT message, WPARAM key) { keys += message == WM_KEYDOWN && key == VK_SPACE; };
    for (int32_t opening = 0; opening < 3; ++opening) {
        ASSERT_TRUE(host.OpenEditor(frame.handle));
        HostWindow::RunFor(50);
        const HWND editor = GetWindow(frame.handle, GW_CHILD);
        ASSERT_NE(editor, nullptr);
        RECT rect = {};
        GetClientRect(editor, &rect);
        EXPECT_EQ(host.GetEditorSize(), (PluginHost::Size{rect.right, rect.bottom}));
        EXPECT_TRUE(IsWindowVisible(editor));

        PostMessageW(editor, WM_KEYDOWN, VK_SPACE, 0);
        EXPECT_TRUE(HostWindow::RunUntil([&] { return keys > opening; })) << "the space bar is for the host";
        EXPECT_EQ(keys, opening + 1);
        host.CloseEditor();
        EXPECT_EQ(GetWindow(frame.handle, GW_CHILD), nullptr);
    }
    // Some hosts destroy their window first.
    ASSERT_TRUE(host.OpenEditor(frame.handle));
    frame.Destroy();
    host.CloseEditor();
    HostWindow::RunFor(100);
    EXPECT_EQ(host.faults, std::vector<std::string>());
}

TEST(EditorInWindowTests, OpensInHostsOfBothFormats) {
    Vst2Host vst2(&VSTPluginMain);
    OpenAndClose(vst2);
    Vst3Host vst3(GetPluginFactory());
    OpenAndClose(vst3);
}

// Hosts look for their shortcuts before they pass on a message. Some open each editor on a separate thread.
TEST(EditorInWindowTests, TypingDoesNotTriggerShortcutsOfTheHost) {
    struct TextControl : RControl {
        using RControl::RControl;
        bool OnEvent(const RSystemEvent& event) override {
            if (event.type == RSystemEvent::Character) text += event.character;
            return event.IsKeyboard();
        }
        std::u16string text;
    };
    const RModuleReference module;
    RInitializeWindows();
    std::atomic<bool> isOpen = false, isOver = false;
    std::thread other([&] {
        const HostWindow otherFrame;
        Vst2Host host(&VSTPluginMain);
        EXPECT_TRUE(host.OpenEditor(otherFrame.handle));
        isOpen = true;
        EXPECT_TRUE(HostWindow::RunUntil([&] { return isOver.load(); }));
    });
    while (!isOpen)
        Sleep(1);

    HostWindow frame;
    RWindow window(nullptr, "editor", {}, RWindow::Kind::Tool);
    auto& control = window.Add<TextControl>();
    window.AttachToParentWindow(frame.handle);
    window.ShowWindow();
    control.SetFocus();
    int32_t shortcuts = 0;
    for (const bool isTyping : {true, false}) {
        control.takesText = isTyping;
        PostMessageW(static_cast<HWND>(RWindows::GetSystem().GetNativeHandle(window)), WM_KEYDOWN, 'A', 1);
        const auto hasCome = [&] { return isTyping ? control.text.size() == 1 : shortcuts == 1; };
        for (int32_t round = 0; round < 30'000 && !hasCome(); ++round) {
            MSG message;
            while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
                if (message.message == WM_KEYDOWN)
                    ++shortcuts;
                else
                    DispatchMessageW(&message);
            }
            Sleep(1);
        }
        EXPECT_EQ(shortcuts, isTyping ? 0 : 1);
        EXPECT_EQ(control.text.size(), 1u);
    }
    isOver = true;
    other.join();
}

}  // namespace
