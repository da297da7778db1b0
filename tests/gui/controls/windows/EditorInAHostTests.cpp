#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/RException.h"
#include "gui/controls/PlainStyle.h"
#include "gui/controls/RControlContent.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/HostWindow.h"

namespace {

struct Editor : RWindow {
    Editor() : RWindow(nullptr, "editor", "Editor", Kind::Tool) {
        SetCaptionType(RCaptionType::None);
        auto& grid = AddLayout<RLayoutGrid>(2);
        for (int index = 0; index < 6; ++index)
            grid.AddControl(Add<RControlContent>({}, RContentDataRef::FromText("Feedback")));
        GetChildren().back()->onClick.Connect(this, &Editor::Ask);
        Realise();
    }
    HWND Handle() const { return static_cast<HWND>(RWindows::GetSystem().GetNativeHandle(*this)); }
    void PostClick(const RControl& control) {
        const RPoint place = control.GetWindowPosition();
        const LPARAM point = MAKELPARAM(place.x + 5, place.y + 5);
        PostMessageW(Handle(), WM_LBUTTONDOWN, MK_LBUTTON, point);
        PostMessageW(Handle(), WM_LBUTTONUP, 0, point);
    }
    void Ask() {
        RWindow question(this, "question", "Really?");
        answers.push_back(question.ShowModal());
    }

    std::vector<RModalValue> answers;
};

RBitmap TakePicture(RWindow& window) {
    RBitmap picture;
    RWindows::GetSystem().CopyWindowImage(window, picture);
    return picture;
}

}  // namespace

TEST(EditorInAHost, LooksLikeOffTheScreenAndCloses) {
    RBitmap expected;
    {
        const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
        const PlainStyle style;
        Editor editor;
        editor.ShowWindow();
        expected = TakePicture(editor);
    }
    const RWindows windows;
    const PlainStyle style;
    HostWindow host;
    {
        Editor editor;
        EXPECT_EQ(editor.GetSize(), expected.Size());  // the size is known before the window opens
        for (int opening = 0; opening < 2; ++opening) {
            editor.AttachToParentWindow(host.handle);
            editor.ShowWindow();
            HostWindow::Run();
            const RBitmap picture = TakePicture(editor);
            ASSERT_EQ(picture.Size(), expected.Size());
            EXPECT_TRUE(std::equal(picture.At(0, 0), picture.At(0, 0) + picture.Width() * picture.Height(),
                                   expected.At(0, 0)));
            editor.CloseWindow();
            editor.AttachToParentWindow(nullptr);
            HostWindow::Run();
        }

        // The host closes the editor while a dialog is open, and has control back at once.
        editor.AttachToParentWindow(host.handle);
        editor.ShowWindow();
        HostWindow::Run();
        host.onMessage = [&](UINT message, WPARAM) {
            if (message == WM_APP) editor.CloseWindow();
        };
        editor.PostClick(*editor.GetChildren().back());
        PostMessageW(host.handle, WM_APP, 0, 0);
        HostWindow::Run();
        EXPECT_EQ(editor.answers, std::vector{RModalValue::Cancel});
        EXPECT_FALSE(editor.IsVisible());
    }
    HostWindow::Run(0);
}

// Timers and painting fail silently.
TEST(EditorInAHost, TheUserReadsWhyAClickFails) {
    const RWindows windows;
    const PlainStyle style;
    HostWindow host;
    {
        struct Failing : RControl {
            using RControl::RControl;
            void PaintContent(RDrawer&) override { throw RException("It can't be painted."); }
            void OnTimer() override { throw RException("The timer fails."); }
        };
        Editor editor;
        auto& failing = editor.Add<Failing>("failing");
        failing.minimalClientSize = {20, 20};
        editor.GetLayouts().front()->AddControl(failing);
        editor.UpdateMinimalSize();
        RControl& button = *editor.GetChildren().front();
        button.onClick.Connect(&editor, [](Editor&) { throw RException("The disk is full."); });

        std::vector<RString> read;
        host.onMessage = [&](UINT message, WPARAM) {
            if (message != WM_TIMER || RWindow::GetAll().size() == 1) return;
            RWindow& box = *RWindow::GetAll().back();
            for (const RControl* const child : box.GetChildren())
                if (child->GetName() == "Info")
                    read.push_back(*static_cast<const RControlContent*>(child)->GetContent()->text);
            box.CloseWithResult(RModalValue::Ok);
        };
        SetTimer(host.handle, 1, 10, nullptr);
        editor.AttachToParentWindow(host.handle);
        editor.ShowWindow();
        failing.StartTimer(10);
        const auto hasRead = [&](const RString& text, ptrdiff_t times) {
            return HostWindow::RunUntil([&] { return std::count(read.begin(), read.end(), text) == times; });
        };
        for (const ptrdiff_t time : {1, 2}) {
            HostWindow::RunFor(200);  // a click that closes a message must not hit what is below
            editor.PostClick(button);
            EXPECT_TRUE(hasRead("The disk is full.", time));
        }
        EXPECT_EQ(read.size(), 2u);
        host.onMessage = {};
        editor.CloseWindow();
        editor.AttachToParentWindow(nullptr);
    }
    HostWindow::Run(0);
}
