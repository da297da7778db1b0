#include "ControlTest.h"
#include "gui/controls/RControlContent.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"

namespace {

using Event = RSystemEvent;

class RWindowTests : public ControlTest {
protected:
    RWindowTests() {
        editor.minimalClientSize = {300, 200};
        editor.AddLayout<RLayoutVertical>().AddControl(control);
        editor.ShowWindow();
        editor.Activate();
        control.TakeEvents();
    }

    RWindow editor{nullptr, "editor", "Editor", RWindow::Kind::Tool};
    TestControl& control = editor.Add<TestControl>("control");
};

}  // namespace

TEST_F(RWindowTests, TakesTheSizeOfItsContents) {
    RWindow dialog(&editor, "dialog", "Dialog");
    auto& child = dialog.Add<TestControl>();
    child.contentSize = {100, 50};
    child.stretch = {true, false};
    dialog.AddLayout<RLayoutVertical>().AddControl(child);
    dialog.ShowWindow();
    EXPECT_EQ(dialog.GetSize(), (RSize{104, 73}));  // frames and caption included
    EXPECT_EQ(child.GetScreenPosition(), (RPoint{(1919 - 104) / 2 + 1, (1079 - 73) / 2 + 20}));
    EXPECT_EQ(dialog.isResizable, (RStretch{true, false}));

    RWindows::GetSystem().SetWindowSize(dialog, {200, 73});
    EXPECT_EQ(child.GetSize(), (RSize{198, 52}));
    RWindows::GetSystem().SetWindowSize(dialog, {0, 0});
    EXPECT_EQ(child.GetSize(), (RSize{102, 52}));  // no control gets smaller than its minimal size
    dialog.SetSize({150, 80});
    EXPECT_EQ(RWindows::GetSystem().GetWindowRect(dialog).Size(), (RSize{150, 80}));
}

// This happens in a large style on a small screen, or in a host that gives little room.
TEST_F(RWindowTests, ContentsThatDoNotFitScroll) {
    RWindow dialog(&editor, "dialog", "Dialog");
    auto& column = dialog.AddLayout<RLayoutVertical>();
    for (int32_t number = 0; number < 60; ++number) {
        auto& row = dialog.Add<TestControl>();
        row.contentSize = {300, 40};
        column.AddControl(row);
    }
    const RControl& first = *dialog.GetChildren().front();
    const RControl& last = *dialog.GetChildren().back();
    dialog.ShowWindow();
    const RRect screen = RWindows::GetSystem().GetWorkArea({});
    const RRect place = RWindows::GetSystem().GetWindowRect(dialog);
    EXPECT_EQ(place.Intersection(screen), place);
    EXPECT_EQ(first.GetVisibleRect().Size(), first.GetSize());
    EXPECT_GE(first.GetSize().width, 300);  // with room for the scroll bar beside it
    EXPECT_TRUE(last.GetVisibleRect().IsEmpty());
    const auto getLength = [&] {
        return last.positionInParent.y + last.GetSize().height - first.positionInParent.y;
    };
    const int32_t length = getLength();

    user.Move(On(first));
    for (int32_t notch = 0; notch < 60; ++notch)
        user.Wheel(-1);
    EXPECT_EQ(last.GetVisibleRect().Size(), last.GetSize());
    EXPECT_TRUE(first.GetVisibleRect().IsEmpty());
    user.Key(RKey::Tab);
    EXPECT_EQ(dialog.focus.Get()->GetVisibleRect().Size(), first.GetSize());

    RWindows::GetSystem().SetWindowSize(dialog, {100, 100});
    user.Settle();
    EXPECT_GE(first.GetSize().width, 300);
    // The window is wide enough, except for the scroll bar that its height needs. So there must be two bars.
    RWindows::GetSystem().SetWindowSize(dialog, {dialog.GetMinimalSize().width, 100});
    EXPECT_EQ(getLength(), length);
    RWindows::GetSystem().SetWindowSize(dialog, {400, 3000});
    EXPECT_EQ(first.GetVisibleRect().Size(), first.GetSize());
    EXPECT_EQ(last.GetVisibleRect().Size(), last.GetSize());
    EXPECT_EQ(first.GetSize().width, 398);  // and no bar
}

TEST_F(RWindowTests, AModalDialogGivesItsAnswer) {
    RWindow dialog(&control, "dialog", "Dialog");
    EXPECT_EQ(dialog.GetOwner(), &editor);
    user.Later([&] {
        EXPECT_TRUE(dialog.IsActive());
        Click(control);  // the dialog keeps the editor from hearing of it
        EXPECT_TRUE(control.TakeEvents().empty());
        dialog.CloseWithResult(RModalValue::Yes);
        dialog.CloseWithResult(RModalValue::No);
    });
    EXPECT_EQ(dialog.ShowModal(), RModalValue::Yes);
    EXPECT_FALSE(dialog.IsVisible());
    EXPECT_TRUE(editor.IsActive());

    user.Later([&] { user.Key(RKey::Escape); });
    EXPECT_EQ(dialog.ShowModal(), RModalValue::Cancel);
    user.Advance(200);
    Click(control);
    EXPECT_FALSE(control.TakeEvents().empty());
}

TEST_F(RWindowTests, ClosingTheMainWindowNeedsAConfirmation) {
    editor.confirmsClose = true;
    for (const RModalValue answer : {RModalValue::No, RModalValue::Yes}) {
        user.Later([&] { RWindow::GetAll().back()->CloseWithResult(answer); });
        editor.OnCloseButton();
        EXPECT_EQ(editor.IsOpen(), answer == RModalValue::No);
    }
}

TEST_F(RWindowTests, AHandlerThatShowsAMessageKeepsItsDialogOpen) {
    RWindow dialog(&editor, "dialog", "Name");
    struct Check : REventTarget {
        explicit Check(RWindow& checked) : dialog(checked) {}
        void OnOk() {
            if (++attempts > 1) return;
            RWindow message(&dialog, "message", "Please enter a name.");
            message.onPainted.Connect(&message, &RWindow::CloseWithOk);
            message.ShowModal();
        }
        RWindow& dialog;
        int attempts = 0;
    } check(dialog);
    control.onChange.Connect(&check, &Check::OnOk);
    const auto pressOk = [&] {
        dialog.CloseWithOk();
        control.PostChangeEvent();
        user.Settle();
    };
    user.Later(pressOk);
    user.Later(pressOk);
    EXPECT_EQ(dialog.ShowModal(), RModalValue::Ok);
    EXPECT_EQ(check.attempts, 2);
}

// A host may close or delete the editor, whatever is open above it.
TEST_F(RWindowTests, DialogsCloseWithTheWindowsThatOwnThem) {
    enum Way { Hide, Close, Dismiss, Delete };
    for (const Way way : {Hide, Close, Dismiss, Delete}) {
        auto host = std::unique_ptr<RWindow>(new RWindow(nullptr, "host", "Host"));
        host->ShowWindow();
        RWindow first(host.get(), "first", "First");
        RWindow second(&first, "second", "Second");
        std::vector<RString> closed;
        user.Later([&] {
            EXPECT_EQ(second.ShowModal(), RModalValue::Cancel);
            closed.push_back("second");
        });
        user.Later([&] {
            if (way == Hide) host->HideWindow();
            if (way == Close) host->CloseWindow();
            if (way == Dismiss) host->DismissWindow();
            if (way == Delete) host.reset();
            EXPECT_TRUE(way == Dismiss || !(first.IsVisible() || second.IsVisible()));
        });
        EXPECT_EQ(first.ShowModal(), RModalValue::Cancel);
        closed.push_back("first");
        EXPECT_EQ(closed, (std::vector<RString>{"second", "first"}));
        if (host) host->ShowWindow();
        EXPECT_FALSE(first.IsVisible() || second.IsVisible());
    }
}

TEST_F(RWindowTests, ModelessDialogsAreShownAndHiddenWithTheirOwner) {
    struct Listener : REventTarget {
        void OnClose() { ++closed; }
        int closed = 0;
    } listener;
    RWindow tool(&editor, "tool", "Tool");
    tool.onClose.Connect(&listener, &Listener::OnClose);
    tool.ShowModeless();
    EXPECT_EQ(editor.FindActiveWindow(), &tool);
    editor.HideWindow();
    EXPECT_FALSE(tool.IsVisible());
    editor.ShowWindow();
    EXPECT_TRUE(tool.IsVisible());
    EXPECT_EQ(listener.closed, 0);

    tool.CloseWithResult(RModalValue::Yes);
    EXPECT_EQ(tool.GetModalResult(), RModalValue::Yes);
    EXPECT_EQ(listener.closed, 1);
    editor.HideWindow();
    editor.ShowWindow();
    EXPECT_FALSE(tool.IsVisible());

    tool.blocksOwner = false;
    tool.ShowModeless();
    EXPECT_EQ(editor.FindActiveWindow(), nullptr);
}

TEST_F(RWindowTests, PopupsCloseWhenTheyLoseTheActivation) {
    RWindow popup(&editor, "popup", "Popup");
    popup.closesWhenDeactivated = true;
    popup.ShowModeless();
    RWindow dialog(&popup, "dialog", "Dialog");
    user.Later([&] {
        EXPECT_TRUE(popup.IsVisible());
        dialog.CloseWithOk();
    });
    dialog.ShowModal();
    EXPECT_TRUE(popup.IsActive());
    user.Advance(1000);
    RWindows::GetSystem().ActivateWindow(editor);
    EXPECT_FALSE(popup.IsOpen());
    EXPECT_EQ(popup.GetModalResult(), RModalValue::Cancel);
}

TEST_F(RWindowTests, WindowsAreMovedAndResizedByMouse) {
    RWindow dialog(&editor, "dialog", "Dialog");
    auto& child = dialog.Add<TestControl>();
    child.contentSize = {300, 200};
    dialog.AddLayout<RLayoutVertical>().AddControl(child);
    dialog.AddLayout<RLayoutOccupyBorder>(8, 8, 8, 8);
    dialog.MoveLastLayoutTo(0);
    dialog.ShowModeless();
    const RWindowSystem& system = RWindows::GetSystem();
    const RRect start = system.GetWindowRect(dialog);
    const auto drag = [&](RPoint from, RPoint way) {
        user.Move(system.GetWindowRect(dialog).Corner() + from);
        user.Press();
        user.Move(system.GetWindowRect(dialog).Corner() + from + way);
        user.Release();
        user.Move({0, 0});
        user.Advance(1000);
        return system.GetWindowRect(dialog);
    };
    EXPECT_EQ(drag({100, 10}, {-50, 30}), start.Moved({-50, 30}));
    dialog.SetWindowRect(start);
    EXPECT_EQ(drag({start.Width() - 2, 100}, {40, 9}),
              (RRect{start.left, start.top, start.right + 40, start.bottom}));
    EXPECT_EQ(drag({2, 2}, {1000, -20}),
              (RRect{start.left + 40, start.top - 20, start.right + 40, start.bottom}));
    EXPECT_EQ(drag({100, 100}, {30, 30}), system.GetWindowRect(dialog));  // controls don't move the window

    user.Move(system.GetWindowRect(dialog).Corner() + RPoint{2, 100});
    EXPECT_EQ(user.GetCursor(), &style.GetCursor(RStdCursor::ArrowLeftRight));
}

// A double click maximizes the window, and its second press also grabs the caption.
TEST_F(RWindowTests, MaximizesOnTheScreenUnderTheMouse) {
    const RWindowSystem& system = RWindows::GetSystem();
    const RRect start = system.GetWindowRect(editor);
    const RPoint caption = start.Corner() + RPoint{100, 10};
    user.Move(caption);
    user.Press();
    editor.OnMaximizeButton();
    user.Move(caption + RPoint{1, 0});
    user.Release();
    EXPECT_EQ(system.GetWindowRect(editor), system.GetWorkArea());
    editor.OnMaximizeButton();
    EXPECT_EQ(system.GetWindowRect(editor), start);

    editor.SetWindowRect(start.Moved({5000, 0}));  // the monitor no longer exists
    editor.Maximize();
    editor.Restore();
    EXPECT_EQ(system.GetWindowRect(editor), RRect::FromCorner({0, 0}, start.Size()));
}

TEST_F(RWindowTests, KeepsItsCaptionOnTheScreen) {
    RWindow dialog(&editor, "dialog", "Dialog");
    dialog.minimalClientSize = {300, 2000};
    dialog.ShowWindow();
    EXPECT_EQ(RWindows::GetSystem().GetWindowRect(dialog).top, 0);
}

using WindowShapeTests = ControlTest;

TEST_F(WindowShapeTests, FollowTheSize) {
    struct WithoutCorner : PlainStyle {
        void GetWindowShape(const RWindow& shaped, RAlphaMask& shape) const override {
            if (isPlain) return;
            shape.SetSize(shaped.GetSize());
            std::fill_n(shape.At(0, 0), shape.Width() * shape.Height() - 50, uint8_t{255});
        }
        bool isPlain = false;
    } cut;
    RWindow window(nullptr, "window", "Test");
    TestControl& content = window.Add<TestControl>();
    window.SetClientControl(&content);
    const auto isHitAt = [&](RPoint place) {
        user.Move(window.GetScreenPosition() + place);
        return content.IsHovered();
    };
    window.hasWindowBorder = true;  // this style has a border of 0
    window.SetCaptionType(RCaptionType::None);
    window.ShowWindow();
    for (const RSize size : {RSize{300, 200}, RSize{500, 400}, RSize{200, 100}}) {
        window.SetSize(size);
        EXPECT_TRUE(isHitAt({size.width - 60, size.height - 1}));
        EXPECT_FALSE(isHitAt({size.width - 5, size.height - 1}));
    }
    cut.isPlain = true;
    window.ApplyStyle();
    EXPECT_TRUE(isHitAt({window.GetSize().width - 5, window.GetSize().height - 1}));
}

TEST_F(RWindowTests, CollapsesToItsCaption) {
    const RSize size = editor.GetSize();
    editor.SetCollapsed(true);
    EXPECT_EQ(RWindows::GetSystem().GetWindowRect(editor).Size(), (RSize{size.width, 20}));
    EXPECT_EQ(editor.focus.Get(), nullptr);
    editor.SetCollapsed(false);
    EXPECT_EQ(RWindows::GetSystem().GetWindowRect(editor).Size(), size);
}

// Each event of a control may delete the control, its parent or its window.
TEST_F(RWindowTests, AnyHandlerMayDeleteAnything) {
    enum Victim { Itself, Parent, Window };
    for (int type = Event::LeftDown; type <= Event::WindowHidden; ++type)
        for (const Victim victim : {Itself, Parent, Window}) {
            auto* const window = new RWindow(nullptr, "window", "Window");
            RWindow owned(window, "owned", "Owned");
            RControl& panel = window->Add<RControl>("panel");
            auto& target = panel.Add<TestControl>("target");
            auto& other = panel.Add<TestControl>("other");
            window->AddLayout<RLayoutVertical>().AddControl(panel);
            auto& row = panel.AddLayout<RLayoutHorizontal>();
            row.AddControl(target);
            row.AddControl(other);
            window->ShowWindow();
            const RControlPointer<RWindow> living(window);
            const RControlPointer<TestControl> alive(&target);
            const RPoint targetPlace = On(target);
            const RPoint otherPlace = On(other);
            target.onEvent = [&](const Event& event) {
                if (event.type != type) return false;
                if (victim == Itself) delete &target;
                if (victim == Parent) delete &panel;
                if (victim == Window) delete window;
                return false;
            };

            if (alive) alive->SetFocus();
            user.Advance(1000);
            for (const uint8_t button : {Event::LeftButton, Event::RightButton, Event::MiddleButton}) {
                user.Click(targetPlace, button);
                user.Click(targetPlace, button);
            }
            user.Wheel(1);
            user.Type("a");
            user.Move(otherPlace);
            if (alive) alive->SetFocus();
            if (alive) alive->SetCollapsed(true);
            if (living) living->focus.MoveFrom(*living, true);
            if (alive) alive->SetVisible(false);
            user.Settle();
            EXPECT_EQ(!alive, type != Event::WindowActivation) << type;
            if (living) delete window;
        }
}

TEST_F(RWindowTests, APointerHoldsOneWindowAtATime) {
    RWindowPointer<> held;
    bool wasHeld = true;
    held.Show(&editor, RString("one"), RString("One"));
    RWindow* const one = held.Get();
    held.Show(&editor, RString("two"), RString("Two"));  // changes nothing, because there is a window already
    EXPECT_EQ(held.Get(), one);
    held->onClose.Connect(&editor, [&](RWindow&) { wasHeld = bool(held); });
    held.Make(&editor, RString("two"), RString("Two")).ShowWindow();
    EXPECT_FALSE(wasHeld);
    EXPECT_EQ(held->GetName(), "two");
    EXPECT_EQ(editor.GetOwnedWindows().size(), 1u);
    delete held.Get();
    EXPECT_FALSE(held);
}

TEST_F(RWindowTests, HandlersMayDeleteAClosingWindow) {
    struct Owner : REventTarget {
        void OnClose() { window.Close(); }
        RWindowPointer<> window;
    } owner;
    for (const bool isModal : {true, false}) {
        owner.window.Make(&editor, RString("window"), RString("Window"));
        owner.window->onClose.Connect(&owner, &Owner::OnClose);
        user.Later([&] { owner.window->CloseWindow(); });
        if (isModal)
            EXPECT_EQ(owner.window->ShowModal(), RModalValue::Cancel);
        else
            owner.window->ShowModeless();
        user.Later([] {});
        user.Settle();
        if (owner.window) owner.window->CloseWindow();
        EXPECT_FALSE(owner.window);
    }
}
