#include <gtest/gtest.h>

#include "gui/controls/PlainStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/HostWindow.h"
#include "streams/ClipboardTurn.h"
#include "streams/RClipboard.h"

namespace {

// Sends a key like the driver of the keyboard. With a key of 0, it sends a character that the layout lacks.
void Send(WORD key, DWORD flags, WORD character = 0) {
    INPUT input = {};
    input.type = INPUT_KEYBOARD;
    input.ki = {key, character, flags | (key ? 0 : KEYEVENTF_UNICODE), 0, 0};
    ASSERT_EQ(SendInput(1, &input, sizeof(input)), 1u);
    HostWindow::Run(0);
}

void Press(WORD key, std::initializer_list<WORD> modifiers = {}) {
    for (const WORD modifier : modifiers)
        Send(modifier, 0);
    Send(key, 0);
    Send(key, KEYEVENTF_KEYUP);
    for (const WORD modifier : modifiers)
        Send(modifier, KEYEVENTF_KEYUP);
    HostWindow::Run(20);
}

void TypeCharacter(WORD character) {
    Send(0, 0, character);
    Send(0, KEYEVENTF_KEYUP, character);
    HostWindow::Run(20);
}

}  // namespace

TEST(REditInAHost, TakesTextFromTheKeyboardAndTheClipboard) {
    const ClipboardTurn turn;
    const RWindows windows;
    const PlainStyle style;
    HostWindow host;
    {
        RWindow editor(nullptr, "editor", "Editor", RWindow::Kind::Tool);
        editor.SetCaptionType(RCaptionType::None);
        REdit edit(editor, "edit", RString(), false);
        edit.minimalClientSize = {200, 0};
        editor.AddLayout<RLayoutVertical>().AddControl(edit);
        editor.AttachToParentWindow(host.handle);
        editor.ShowWindow();
        SetForegroundWindow(host.handle);
        const HWND handle = static_cast<HWND>(RWindows::GetSystem().GetNativeHandle(editor));
        PostMessageW(handle, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(5, 5));
        PostMessageW(handle, WM_LBUTTONUP, 0, MAKELPARAM(5, 5));
        HostWindow::Run();
        ASSERT_EQ(GetFocus(), handle);

        Press('E', {VK_SHIFT});
        Press('Q');
        Press(VK_SPACE);
        Press('1');
        TypeCharacter(u'é');
        EXPECT_EQ(edit.GetText(), RString::FromWideText(u"Eq 1é"));
        Press(VK_BACK, {VK_CONTROL});
        Press(VK_LEFT, {VK_SHIFT});
        Press(VK_LEFT, {VK_SHIFT});
        Press('C', {VK_CONTROL});
        EXPECT_EQ(RGetClipboardText(), " 1");
        Press(VK_END);
        Press('V', {VK_CONTROL, VK_RMENU});  // AltGr types a letter, and must not paste
        EXPECT_EQ(edit.GetText(), "Eq 1");
        Press('V', {VK_CONTROL});
        EXPECT_EQ(edit.GetText(), "Eq 1 1");
        Press('A', {VK_CONTROL});
        Press(VK_DELETE);
        EXPECT_EQ(edit.GetText(), "");

        editor.CloseWindow();
        editor.AttachToParentWindow(nullptr);
    }
    HostWindow::Run(0);
}
