#include "gui/forms/RShowMenu.h"

#include "FormTest.h"
#include "foundation/RThrow.h"
#include "gui/controls/RPanel.h"

namespace {

class RShowMenuTests : public FormTest {};

TEST_F(RShowMenuTests, ACommandRunsAfterTheMenuHasClosedIfItsOwnerStillExists) {
    auto owner = std::make_unique<RPanel>(window);
    int chosen = 0;
    RControlPointer<RMenu> menu;
    const auto open = [&] {
        user.Move({100, 100});
        menu = &RShowMenu(*owner, {{"Hidden", {}, {}, [] { FAIL(); }, {}, {}, true, false},
                                   {},
                                   {"Shown", "Explained", RStdIcon::Ok,
                                    [&] {
                                        EXPECT_FALSE(menu->IsOpen());
                                        ++chosen;
                                    }},
                                   {},
                                   {.title = "Hidden", .isShown = false},
                                   {}});
    };
    window.ShowWindow();
    open();
    EXPECT_EQ(menu->GetItems().size(), 1u);  // no separators without other rows
    user.Key(RKey::Enter);
    EXPECT_EQ(chosen, 1);
    open();
    owner.reset();
    EXPECT_FALSE(menu);
    user.Key(RKey::Enter);
    EXPECT_EQ(chosen, 1);
}

TEST_F(RShowMenuTests, CommandsMayThrowOrOpenTheNextMenu) {
    window.ShowWindow();
    user.Move({100, 100});
    RShowMenu(window, {{.title = "More", .rows = {{.title = "Fail", .choose = [&] {
                                                       RShowMenu(window, {{"Next", {}, {}, [] {}}});
                                                       RThrow("There is no preset.");
                                                   }}}}});
    user.Key(RKey::Right);
    EXPECT_EQ(ReadMessageOf([&] { user.Key(RKey::Enter); }), "There is no preset.");
}

}  // namespace
