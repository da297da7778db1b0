/*
 * Opens popup menus, works them by pointer and keys, and checks what they return, what stays open
 * and which window is active. Ask and ShowModal return only when the menu has closed, so the input
 * is queued with `user.Later` before the call and runs while the menu is open. After ShowModeless
 * the input simply follows in the test. Many tests use the rows from Fill, whose values tell from
 * which place in the menu a choice came.
 */
#include "gui/controls/menus/RMenu.h"

#include "gui/controls/ControlTest.h"

namespace {

class RMenuTests : public ControlTest {
protected:
    RMenuTests() {
        editor.minimalClientSize = {300, 200};
        editor.ShowWindow();
        user.Move({400, 400});
    }

    static RPoint On(const RMenu& menu, int32_t index) {
        return menu.GetScreenPosition() + menu.GetItemRect(index).Corner() + RPoint{15, 8};
    }
    // Fills a menu with ten rows. The second one opens a submenu.
    static RMenu& Fill(RMenu& menu) {
        // The values follow from the indices. In the menu, rows from index 2 on have the index
        // plus 1. In the submenu, index 0 has the value 11, and index 10 opens a third level with
        // the single value 30. The returned reference is valid only until the menu is cleared.
        menu.AddItem("First", {}, 1);
        RMenu& submenu = menu.AddSubmenu("More");
        for (int32_t value = 3; value <= 10; ++value)
            menu.AddItem("Row", {}, value);
        for (int32_t value = 11; value <= 20; ++value)
            submenu.AddItem("Inner row", {}, value);
        submenu.AddSubmenu("Deeper").AddItem("Innermost", {}, 30);
        return submenu;
    }

    RWindow editor{nullptr, "editor", "Editor"};
};

}  // namespace

TEST_F(RMenuTests, ReturnsTheChosenItem) {
    // Declared before the menu, so it is destroyed after the menu whose item refers to it.
    struct Listener : REventTarget {
        void OnChosen() { ++count; }
        int count = 0;
    } listener;
    RMenu menu(&editor);
    menu.AddItem("Copy", RStdIcon::ClipboardCopy, 5);
    menu.AddItem("Paste", RStdIcon::ClipboardPaste, 6).onChosen.Connect(&listener, &Listener::OnChosen);
    menu.AddSeparator();
    menu.AddItem("Delete", RStdIcon::Delete, 7).isEnabled = false;

    // The place of the row is computed inside the function, because the menu has a position only
    // once it is open.
    user.Later([&] { user.Click(On(menu, 1)); });
    EXPECT_EQ(menu.Ask(), 6);
    EXPECT_EQ(listener.count, 1);
    EXPECT_TRUE(editor.IsActive());
    EXPECT_FALSE(menu.IsVisible());

    // Disabled items can't be chosen, and keep the menu open.
    user.Later([&] {
        user.Advance(200);
        // A separator counts as a row with an index of its own, and a click on it does nothing
        // either.
        user.Click(On(menu, 2));
        user.Click(On(menu, 3));
        EXPECT_TRUE(menu.IsVisible());
        user.Key(RKey::Home);
        user.Key(RKey::Space);
    });
    EXPECT_EQ(menu.Ask(), 5);

    user.Later([&] { user.Key(RKey::Escape); });
    // Leaving without a choice must also clear the item chosen the time before.
    EXPECT_EQ(menu.Ask(), std::nullopt);
    EXPECT_EQ(menu.GetChosenItem(), nullptr);
}

TEST_F(RMenuTests, SubmenusFollowThePointer) {
    RMenu menu(&editor);
    RMenu& submenu = Fill(menu);
    menu.ShowModeless();
    user.Move(On(menu, 1));
    ASSERT_TRUE(submenu.IsVisible());
    EXPECT_EQ(submenu.GetScreenPosition().x, menu.GetScreenPosition().x + menu.GetSize().width);

    user.Move(On(menu, 2));
    EXPECT_FALSE(submenu.IsVisible());
    EXPECT_EQ(menu.GetCurrent(), 2);

    // The button goes down on one row of the submenu and up on index 4, which has the value 11 + 4
    // = 15. The choice closes both menus, and it is the outer one that knows the chosen item.
    user.Move(On(menu, 1));
    user.Move(On(submenu, 0));
    user.Press();
    user.Move(On(submenu, 4));  // the button may be released on another row
    user.Release();
    EXPECT_FALSE(menu.IsOpen() || submenu.IsOpen());
    ASSERT_TRUE(menu.GetChosenItem());
    EXPECT_EQ(menu.GetChosenItem()->value, 15);
    EXPECT_TRUE(editor.IsActive());
}

TEST_F(RMenuTests, KeysSkipDisabledItems) {
    RMenu menu(&editor);
    // A separator follows each row, so the row number n has the index 2n. The enabled ones are 1,
    // 4 and 5, at 2, 8 and 10. The keys jump between these and stop at both ends instead of going
    // round.
    for (const bool isEnabled : {false, true, false, false, true, true, false}) {
        menu.AddItem("Row").isEnabled = isEnabled;
        menu.AddSeparator();
    }
    const std::pair<int32_t, int32_t> steps[] = {{RKey::Down, 8},   {RKey::Down, 10}, {RKey::Down, 10},
                                                 {RKey::Up, 8},     {RKey::Up, 2},    {RKey::Up, 2},
                                                 {RKey::End, 10},   {RKey::Home, 2},  {RKey::PageDown, 10},
                                                 {RKey::PageUp, 2}, {RKey::Down, 8}};
    user.Later([&] {
        // The menu opens with its first enabled row as the current one, not with row 0.
        EXPECT_EQ(menu.GetCurrent(), 2);
        for (const auto& [key, row] : steps) {
            user.Key(key);
            EXPECT_EQ(menu.GetCurrent(), row) << key;
        }
        user.Key(RKey::Escape);
    });
    menu.ShowModal();
}

TEST_F(RMenuTests, KeysGoThroughSubmenus) {
    RMenu menu(&editor);
    RMenu& submenu = Fill(menu);
    user.Later([&] {
        // Reaching the row More shows its submenu but doesn't enter it. Right does that, End goes
        // to Deeper and Right enters the third level. Each Left leaves one level.
        user.Key(RKey::Down);
        EXPECT_TRUE(submenu.IsVisible());
        user.Key(RKey::Down);  // the focus is still in the first menu
        EXPECT_FALSE(submenu.IsVisible());
        user.Key(RKey::Up);
        user.Key(RKey::Right);
        user.Key(RKey::End);
        user.Key(RKey::Right);
        user.Key(RKey::Left);
        user.Key(RKey::Left);
        EXPECT_FALSE(submenu.IsVisible());
        EXPECT_TRUE(menu.IsVisible());
        // The submenu still has Deeper as its current row from before. The first Right enters the
        // submenu, the second the third level, and Enter takes 30. With the first row current, the
        // result would be 11.
        for (const int32_t key : {RKey::Right, RKey::Right, RKey::Enter})
            user.Key(key);
    });
    EXPECT_EQ(menu.Ask(), 30);
    user.Later([&] {
        user.Key(RKey::Right);
        // A single Escape ends the whole menu, so Ask returns without a value.
        user.Key(RKey::Escape);
    });
    EXPECT_EQ(menu.Ask(), std::nullopt);
}

TEST_F(RMenuTests, OpensAnewHoweverItWasClosed) {
    RMenu menu(&editor);
    RMenu& submenu = Fill(menu);
    menu.SetCurrent(1);
    // Each way ends with the submenu showing, and the next opening must start without it, although
    // row 1 is still current. The last way does nothing and leaves the closing to the line after
    // the loop.
    const std::function<void()> ways[] = {[&] { menu.CloseWindow(); }, [&] { menu.HideWindow(); },
                                          [&] { submenu.OnCloseButton(); },  // Alt and F4
                                          [&] { user.Key(RKey::Escape); }, [] {}};
    for (const auto& close : ways) {
        menu.ShowModeless();
        EXPECT_FALSE(submenu.IsVisible());
        user.Key(RKey::Right);
        EXPECT_TRUE(submenu.IsVisible());
        close();
    }
    menu.CloseWindow();
    menu.ShowModeless();
    // The pointer enters a row that is current already. The submenu must open even though the
    // current row doesn't change.
    user.Move(On(menu, 1));  // this row is still the current one
    EXPECT_TRUE(submenu.IsVisible());
}

TEST_F(RMenuTests, AHandlerMayFillItAnew) {
    RMenu menu(&editor);
    // The handler deletes all items, including the one just chosen and the submenu it is in. Ask
    // must still return 11 without reading the old item.
    Fill(menu).GetItems()[0]->onChosen.Connect(&menu, [](RMenu& changed) {
        changed.Clear();
        Fill(changed);
    });
    user.Later([&] {
        for (const int32_t key : {RKey::Down, RKey::Right, RKey::Enter})
            user.Key(key);
    });
    EXPECT_EQ(menu.Ask(), 11);
}

// The menu closes when the user turns to something else, which keeps the focus. Nothing around the menu may
// keep it open.
TEST_F(RMenuTests, ClosesWithWhateverHappensAroundIt) {
    RWindow other(nullptr, "other", "Other");
    other.ShowWindow();
    RWindow owner(&editor, "owner", "Owner");
    RMenu menu(&owner);
    RMenu& submenu = Fill(menu);
    // The activation goes to another window, or the owner of the menu is hidden or closed. Each is
    // tried while Ask waits and again with a modeless menu.
    const std::function<void()> ways[] = {[&] { RWindows::GetSystem().ActivateWindow(other); },
                                          [&] { owner.HideWindow(); }, [&] { owner.CloseWindow(); }};
    for (const auto& go : ways)
        for (const bool isAsked : {true, false}) {
            // Two of the ways have hidden or closed the owner in the round before, so it has to be
            // shown anew.
            owner.ShowWindow();
            const auto open = [&] {
                user.Key(RKey::Down);
                user.Key(RKey::Right);
                EXPECT_TRUE(submenu.IsVisible());
                go();
            };
            // The menu keeps its current row from the last round. Starting at 0 makes Down lead to
            // the row with the submenu.
            menu.SetCurrent(0);
            if (isAsked) {
                user.Later(open);
                EXPECT_EQ(menu.Ask(), std::nullopt);
            } else {
                menu.ShowModeless();
                open();
            }
            EXPECT_FALSE(menu.IsOpen() || menu.IsVisible() || submenu.IsOpen() || submenu.IsVisible());
            // Only the first way activates the other window, so its activation is required there
            // alone. The comparison of addresses works because `go` is a reference to the element.
            EXPECT_TRUE(other.IsActive() || &go != &ways[0]);
            // The menu belongs to the owner, but showing the owner again must not bring the menu
            // back.
            owner.ShowWindow();
            EXPECT_FALSE(menu.IsVisible() || submenu.IsVisible());
        }
}

TEST_F(RMenuTests, AClickElsewhereOnlyClosesIt) {
    auto& button = editor.Add<RButton>("button");
    editor.SetClientControl(&button);
    editor.Update();
    int32_t clicks = 0;
    // The count must stay 0: the click that closes a menu is used up by that and doesn't reach the
    // button, with Ask as well as with a modeless menu.
    button.onClick.Connect(&editor, [&](RWindow&) { ++clicks; });
    RMenu menu(&editor);
    Fill(menu);
    user.Later([&] { Click(button); });
    EXPECT_EQ(menu.Ask(), std::nullopt);
    EXPECT_TRUE(editor.IsActive());
    user.Move({400, 400});
    menu.ShowModeless();
    Click(button);
    EXPECT_FALSE(menu.IsOpen());
    EXPECT_TRUE(editor.IsActive());
    EXPECT_EQ(clicks, 0);
}

TEST_F(RMenuTests, HandlersMayDeleteIt) {
    // The handler destroys the menu while it is still closing. Enter comes there by way of a
    // choice and Escape without one, and neither may use the menu after its handler has run.
    struct Owner : REventTarget {
        void Delete() { menu.reset(); }
        std::unique_ptr<RMenu> menu;
    } owner;
    for (const int32_t key : {RKey::Enter, RKey::Escape}) {
        owner.menu = std::make_unique<RMenu>(&editor);
        owner.menu->AddItem("Close", {}, 1);
        owner.menu->onClose.Connect(&owner, &Owner::Delete);
        owner.menu->ShowModeless();
        user.Key(key);
        EXPECT_FALSE(owner.menu);
    }
}

TEST_F(RMenuTests, HasTheRowHeightOfItsStyle) {
    // The standard height is already in pixels. As ScaleY doubles its argument, a menu that scaled
    // the height once more would have rows of 76 pixels instead of 38.
    struct LargeStyle : PlainStyle {
        int32_t GetStdSpace(RStdSpace space) const override {
            return space == RStdSpace::DefaultListBoxItemHeight ? 38 : PlainStyle::GetStdSpace(space);
        }
        int32_t ScaleY(int32_t pixels) const override { return 2 * pixels; }
    };
    auto large = std::make_unique<LargeStyle>();
    RMenu menu(&editor);
    Fill(menu);
    menu.ShowModeless();
    EXPECT_EQ(menu.GetItemRect(0).Height(), 38);
    large.reset();
    // The fixture's style becomes the default again while the menu still exists, so the menu isn't
    // left to close under the deleted one.
    RStyle::SetDefault(&style);
}

TEST_F(RMenuTests, StaysOnTheScreen) {
    // The pointer is close to a corner of the screen, so both the menu and the submenu beside it
    // need to be moved to fit into the work area.
    user.Move({1900, 1070});
    RMenu menu(&editor);
    RMenu& submenu = Fill(menu);
    menu.ShowModeless();
    user.Key(RKey::Down);
    for (const RMenu* const shown : {&menu, &submenu}) {
        const RRect rect = RWindows::GetSystem().GetWindowRect(*shown);
        EXPECT_TRUE(RWindows::GetSystem().GetWorkArea({}).Covers(rect));
    }
    user.Key(RKey::Escape);

    // If there are too many rows for one column, there are several, and if even these don't fit, they scroll.
    RMenu many(&editor);
    for (int32_t value = 0; value < 100; ++value)
        many.AddItem("Row", {}, value);
    many.ShowModeless();
    // In a menu with several columns the rows run across, so row 1 stands beside row 0. All
    // hundred rows are visible without scrolling.
    EXPECT_EQ(many.GetItemRect(1).top, many.GetItemRect(0).top);
    EXPECT_FALSE(many.GetItemRect(99).IsEmpty());
    many.CloseWindow();

    RMenu large(&editor);
    for (int32_t value = 0; value < 200; ++value)
        large.AddItem(
            "A row that is so wide that only one column of them has room on the screen, because it "
            "goes on and on for more than half of the width, and so it has to stand alone there, "
            "however many there are of its kind",
            {}, value);
    large.ShowModeless();
    EXPECT_LE(large.GetSize().height, 1080);
    EXPECT_TRUE(large.GetItemRect(199).IsEmpty());
    user.Move(large.GetScreenPosition() + RPoint{50, large.GetSize().height - 8});  // on the arrow
    // The pointer rests on the arrow, and the passing time alone scrolls down to the last row.
    user.Advance(20000);
    EXPECT_FALSE(large.GetItemRect(199).IsEmpty());
    // The wheel scrolls back up a little, so End has to bring the last row into view again before
    // Enter chooses it.
    user.Wheel(1);
    user.Key(RKey::End);
    user.Key(RKey::Enter);
    EXPECT_EQ(large.GetChosenItem()->value, 199);
}
