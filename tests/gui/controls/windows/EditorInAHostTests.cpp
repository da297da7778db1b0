#include <gtest/gtest.h>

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

TEST(EditorInAHost, LooksAsOffTheScreenAndCloses) {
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
        EXPECT_EQ(editor.GetSize(), expected.Size());  // known before it is opened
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
