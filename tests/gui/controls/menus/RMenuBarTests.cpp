/*
 * Opens the menus of a menu bar by clicks, keys and hovering, and checks which title is current,
 * which menu is visible and what the bar reports. The fixture builds a bar with two menus and one
 * plain title, and its handler stores each report in `told`. A report comes with a choice or a
 * plain title, not with mere opening and closing. Other tests open a menu without its bar, delete
 * the window from a handler, or use a combo edit, whose list is worked with the same keys.
 */
#include "gui/controls/menus/RMenuBar.h"

#include "foundation/texts/RStringList.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/menus/RComboEdit.h"

namespace {

// The members are initialized in the order of their declaration: the window, the bar in it, then
// both menus. File and Edit therefore have the indices 0 and 1, and Help, added in the body of the
// constructor, has 2.
class RMenuBarTests : public ControlTest {
protected:
    RMenuBarTests() {
        file.AddItem("Save", {}, 1);
        file.AddSubmenu("More").AddItem("Export", {}, 2);
        edit.AddItem("Copy", {}, 3);
        bar.AddItem(RContentDataRef::FromText("Help"));
        bar.onMenu.Connect(&window,
                           [this](RWindow&, const ROnMenuParams& params) { told.push_back(params); });
        window.AddLayout<RLayoutTop>().AddControl(bar);
        window.minimalClientSize = {300, 100};
        window.ShowWindow();
    }
    RPoint OnTitle(int32_t index) const {
        return bar.GetScreenPosition() + bar.GetItemRect(index).Corner() + RPoint{5, 5};
    }

    RWindow window{nullptr, "window", "Window"};
    RMenuBar& bar = window.Add<RMenuBar>("bar");
    RMenu& file = bar.AddMenu("File");
    RMenu& edit = bar.AddMenu("Edit");
    std::vector<ROnMenuParams> told;
};

}  // namespace

TEST_F(RMenuBarTests, MenusOpenBelowTheirTitles) {
    user.Click(OnTitle(0));
    ASSERT_TRUE(file.IsVisible());
    EXPECT_EQ(file.GetScreenPosition(),
              bar.GetScreenPosition() + RPoint(bar.GetItemRect(0).left, bar.GetSize().height));
    user.Advance(200);
    // A click on the title of an open menu closes it and must not open it again at once. The title
    // stays current, and a third click opens the menu anew.
    user.Click(OnTitle(0));
    EXPECT_FALSE(file.IsVisible());
    EXPECT_EQ(bar.GetCurrent(), 0);
    user.Advance(200);
    user.Click(OnTitle(0));
    EXPECT_TRUE(file.IsVisible());

    // The pointer and the arrow keys then open the neighboring menus.
    user.Move(OnTitle(1));
    EXPECT_TRUE(edit.IsVisible() && !file.IsVisible());
    // Escape closes the menu but not the use of the bar: File stays current, so Enter can open it
    // again below.
    user.Key(RKey::Left);
    EXPECT_TRUE(file.IsVisible() && !edit.IsVisible());
    user.Key(RKey::Escape);
    EXPECT_FALSE(file.IsVisible());
    EXPECT_EQ(bar.GetCurrent(), 0);
    EXPECT_TRUE(window.IsActive());
    EXPECT_TRUE(told.empty());

    user.Key(RKey::Enter);
    // Down goes from Save to More, Right enters the submenu and Enter chooses Export. The report
    // names File, the menu of the bar, although the item is in its submenu. After a choice no
    // title is current.
    for (const int32_t key : {RKey::Down, RKey::Right, RKey::Enter})
        user.Key(key);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].menu, &file);
    EXPECT_EQ(static_cast<RMenuItem*>(told[0].item)->value, 2);
    EXPECT_EQ(bar.GetCurrent(), -1);
}

TEST_F(RMenuBarTests, ATitleWithoutAMenuIsAButton) {
    user.Click(OnTitle(2));
    // Such a title reports at once, with a null menu, and doesn't stay current.
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].menu, nullptr);
    EXPECT_EQ(bar.GetCurrent(), -1);
}

// Keys open menus, too. A pointer that comes later doesn't.
TEST_F(RMenuBarTests, HoveringOpensNoMenu) {
    user.Key(RKey::End);
    for (int32_t title = 0; title < 2; ++title)
        user.Key(RKey::Right);
    EXPECT_EQ(bar.GetCurrent(), 2);
    user.Key(RKey::Enter);
    EXPECT_EQ(told.size(), 1u);
    // This click hits the bar but no title, so it must not prepare the bar for opening menus on
    // hover. The pointer then only makes File current.
    user.Click(bar.GetScreenPosition() + RPoint{bar.GetSize().width - 5, 5});  // to the right of the titles
    user.Move(On(window));
    user.Move(OnTitle(0));
    EXPECT_FALSE(file.IsVisible());
    EXPECT_EQ(bar.GetCurrent(), 0);
}

TEST_F(RMenuBarTests, AMenuCanAlsoOpenAlone) {
    // The bar has opened this menu before. When it later runs by itself, Right must no longer lead
    // to the neighbor, and Enter chooses Save in the first row.
    user.Click(OnTitle(0));
    user.Key(RKey::Escape);
    user.Later([&] {
        user.Key(RKey::Right);
        EXPECT_FALSE(edit.IsVisible());
        user.Key(RKey::Enter);
    });
    EXPECT_EQ(file.Ask(), 1);
}

TEST_F(RMenuBarTests, AHandlerMayCloseAndDeleteTheWindow) {
    // Each way closes the open menu through another path: hovering over the neighbor, a second
    // click, an arrow key, Escape and a choice. Each path runs the handler below while the bar or
    // the menu is still at work.
    const std::function<void(const RMenuBar&, RPoint)> ways[] = {
        [&](const RMenuBar& used, RPoint) {
            user.Move(used.GetScreenPosition() + used.GetItemRect(1).Corner() + RPoint{5, 5});
        },
        [&](const RMenuBar&, RPoint title) { user.Click(title); },
        [&](const RMenuBar&, RPoint) { user.Key(RKey::Right); },
        [&](const RMenuBar&, RPoint) { user.Key(RKey::Escape); },
        [&](const RMenuBar&, RPoint) { user.Key(RKey::Enter); }};
    for (const auto& closeMenu : ways) {
        auto* const deleted = new RWindow(nullptr, "deleted", "Deleted");
        // Becomes null when the window is deleted. After closeMenu, `used` and `menu` refer to
        // deleted objects, so only this pointer may be read. A second run of the handler would
        // delete null, which does nothing.
        const RControlPointer<RWindow> living(deleted);
        auto& used = deleted->Add<RMenuBar>("bar");
        RMenu& menu = used.AddMenu("File");
        menu.AddItem("Save", {}, 1);
        menu.onClose.Connect(&window, [&](RWindow&) { delete living.Get(); });
        used.AddMenu("Edit").AddItem("Copy", {}, 1);
        deleted->AddLayout<RLayoutTop>().AddControl(used);
        deleted->minimalClientSize = {300, 100};
        deleted->ShowWindow();
        const RPoint title = used.GetScreenPosition() + used.GetItemRect(0).Corner() + RPoint{5, 5};
        user.Advance(1000);
        user.Click(title);
        ASSERT_TRUE(menu.IsVisible());
        user.Advance(1000);
        closeMenu(used, title);
        EXPECT_FALSE(living);
    }
}

TEST_F(RMenuBarTests, AMenuClosesWhenItsWindowLosesTheActivation) {
    RWindow other(nullptr, "other", "Other");
    other.ShowWindow();
    // Gives the activation back to the window with the bar, so that it is lost while the menu is
    // open. Afterwards hovering must not open menus either.
    window.Activate();
    user.Click(OnTitle(1));
    ASSERT_TRUE(edit.IsVisible());
    RWindows::GetSystem().ActivateWindow(other);
    EXPECT_FALSE(edit.IsVisible());
    EXPECT_TRUE(other.IsActive());
    user.Move(OnTitle(0));
    EXPECT_FALSE(file.IsVisible());
}

TEST_F(RMenuBarTests, AComboEditTakesAChosenText) {
    auto& combo = window.Add<RComboEdit>("combo", RString("tape"));
    RStringList texts;
    texts.Append("Tape");
    texts.Append("<b> is no mark-up");
    combo.SetItems(texts);
    window.AddLayout<RLayoutTop>().AddControl(combo);
    window.ApplyStyle();
    combo.SetFocus();
    // Down opens the list, and Escape leaves the text as it was, in its own case. Up opens the
    // list too, and Enter then takes the text of the row exactly, with its capital letter.
    user.Key(RKey::Down);
    user.Key(RKey::Escape);
    EXPECT_EQ(combo.GetText(), "tape");
    user.Key(RKey::Up);
    user.Key(RKey::Enter);
    EXPECT_EQ(combo.GetText(), "Tape");
    // The first Down opens the list at Tape, the second goes to the next row. Its text must arrive
    // with the angle brackets intact.
    user.Key(RKey::Down);
    user.Key(RKey::Down);
    user.Key(RKey::Enter);
    EXPECT_EQ(combo.GetText(), "<b> is no mark-up");
    EXPECT_TRUE(combo.IsFocused() && window.IsActive());
}
