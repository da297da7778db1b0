#include "gui/controls/tabs/RTabSet.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/layouts/RLayoutSwitch.h"

namespace {

class RTabSetTests : public ControlTest {
protected:
    RTabSetTests() {
        window.SetCaptionType(RCaptionType::None);
        top.AddControl(tabs);
        tabs.onChange.Connect(&window, [this](RWindow&) { ++changes; });
    }
    TestControl& AddPage(RSize size = {10, 10}) {
        auto& page = window.Add<TestControl>();
        page.contentSize = size;
        pages.AddControl(page);
        tabs.AddTab(RContentDataRef::FromText("Tab"), &page);
        return page;
    }
    void Show(int32_t width) {
        window.ShowWindow();
        Resize(width);
    }
    // Sets the width of the tabs. They and the window have frames of one pixel.
    void Resize(int32_t width) { window.SetSize({width + 4, 200}); }
    RPoint OnTab(int32_t index) {
        return tabs.GetScreenPosition() + tabs.GetItemRect(index).Corner() + RPoint{10, 2};
    }
    // Returns whether a tab is visible from end to end.
    bool IsWhole(int32_t index) { return tabs.GetRect().Covers(tabs.GetItemRect(index)); }
    int TakeChanges() { return std::exchange(changes, 0); }

    RWindow window{nullptr, "window", "Test"};
    RTabSet& tabs = window.Add<RTabSet>("tabs", true);
    RLayoutTop& top = window.AddLayout<RLayoutTop>();
    RLayoutSwitch& pages = window.AddLayout<RLayoutSwitch>();
    int changes = 0;
};

}  // namespace

TEST_F(RTabSetTests, TabsShareTheWidth) {
    for (int32_t index = 0; index < 3; ++index)
        AddPage();
    Show(300);
    const std::pair<int32_t, int32_t> sides[] = {{0, 101}, {99, 200}, {198, 299}};
    for (int32_t index = 0; index < 3; ++index) {
        const RRect tab = tabs.GetItemRect(index);
        EXPECT_EQ(std::pair(tab.left - 1, tab.right - 1), sides[index]);
    }
}

TEST_F(RTabSetTests, ATabCanGetItsPageLater) {
    const TestControl& first = AddPage();
    auto& page = window.Add<TestControl>();
    pages.AddControl(page);
    const int32_t index = tabs.AddTab(RContentDataRef::FromText("Tab"));
    tabs.SetPage(index, page);
    Show(300);
    EXPECT_FALSE(page.IsVisible());
    user.Click(OnTab(index));
    EXPECT_TRUE(page.IsShown());
    EXPECT_FALSE(first.IsShown());
}

TEST_F(RTabSetTests, TheSelectedTabShowsItsPage) {
    const TestControl* const all[] = {&AddPage(), &AddPage({200, 150}), &AddPage()};
    const auto expectPage = [&](int32_t selected) {
        EXPECT_EQ(tabs.GetSelection(), selected);
        for (int32_t index = 0; index < 3; ++index)
            EXPECT_EQ(all[index]->IsShown(), index == selected) << index;
    };
    window.ShowWindow();
    expectPage(0);
    EXPECT_GE(window.GetSize().height, 150);  // with room for the largest page
    user.Click(OnTab(1));
    expectPage(1);
    EXPECT_EQ(TakeChanges(), 1);
    user.Click(OnTab(1));
    EXPECT_EQ(TakeChanges(), 0);
    user.Key(RKey::Right);
    user.Key(RKey::Right);
    expectPage(2);
    EXPECT_EQ(TakeChanges(), 1);

    EXPECT_TRUE(tabs.SetSelection(0));
    expectPage(0);
    delete all[1];
    user.Click(OnTab(1));
    EXPECT_FALSE(all[0]->IsVisible());
    EXPECT_EQ(TakeChanges(), 1);
}

TEST_F(RTabSetTests, ShortcutsOfAPageWorkWhileItsTabHasTheFocus) {
    AddPage();
    TestControl& second = AddPage();
    int saved = 0;
    second.shortcuts.Connect(&window, [&](RWindow&) { ++saved; }, {.keyCode = 'S'});
    Show(200);
    user.Click(OnTab(0));
    user.Key('S');
    EXPECT_EQ(saved, 0);
    user.Click(OnTab(1));
    user.Key('S');
    EXPECT_EQ(saved, 1);
}

TEST_F(RTabSetTests, AFlagIsSwitchedInItsTab) {
    bool isOn = false;
    AddPage();
    AddPage();
    const int32_t width = tabs.GetMinimalContentSize().width;
    tabs.BindTabFlag(1, &isOn);
    EXPECT_EQ(tabs.GetMinimalContentSize().width, width + 2 * 16);  // beside its text; both tabs are as wide
    int32_t switched = -1;
    tabs.onFlagChange.Connect(
        &window, [&](RWindow&, const ROnItemParams<int32_t>& params) { switched = params.item; });
    Show(300);
    const RRect tab = tabs.GetItemRect(1);
    user.Click(tabs.GetScreenPosition() + RPoint{tab.right - 10, 5});
    EXPECT_TRUE(isOn);
    EXPECT_EQ(switched, 1);
    EXPECT_EQ(tabs.GetSelection(), 0);
    user.Click(OnTab(1));
    EXPECT_TRUE(isOn);
    EXPECT_EQ(tabs.GetSelection(), 1);
}

TEST_F(RTabSetTests, ARowThatIsTooLongScrolls) {
    tabs.SetFitAllButtons(false);
    constexpr int32_t count = 12;
    for (int32_t index = 0; index < count; ++index)
        tabs.AddTab(RContentDataRef::FromText("Tab"), nullptr, 50);
    Show(260);
    const RControl& down = *tabs.GetChildren()[0];
    const RControl& up = *tabs.GetChildren()[1];
    EXPECT_FALSE(down.IsEnabled());
    EXPECT_TRUE(IsWhole(0));
    EXPECT_FALSE(IsWhole(5));

    // Every tab must become visible on the way to the end and back.
    for (int32_t index = 0; index < count; ++index) {
        while (!IsWhole(index) && up.IsEnabled())
            Click(up);
        EXPECT_TRUE(IsWhole(index)) << index;
    }
    EXPECT_FALSE(up.IsEnabled());
    window.Update();
    EXPECT_TRUE(IsWhole(count - 1));
    for (int32_t index = count - 1; index >= 0; --index) {
        while (!IsWhole(index) && down.IsEnabled())
            Click(down);
        EXPECT_TRUE(IsWhole(index)) << index;
    }
    EXPECT_FALSE(down.IsEnabled());

    tabs.SetSelection(7);
    EXPECT_TRUE(IsWhole(7));
    Resize(1000);  // with room for all tabs
    EXPECT_TRUE(IsWhole(0));
    EXPECT_TRUE(IsWhole(count - 1));
    Resize(70);  // not wide enough for a single tab
    EXPECT_EQ(tabs.GetItemRect(7).left, tabs.GetRect().left);
}

TEST_F(RTabSetTests, ARightClickListsTheTabs) {
    AddPage();
    AddPage();
    AddPage();
    Show(300);
    user.Click(OnTab(0), RSystemEvent::RightButton);  // opens no menu, because all tabs are visible
    tabs.SetFitAllButtons(false);
    user.Click(OnTab(0), RSystemEvent::RightButton);
    user.Key(RKey::Down);
    user.Key(RKey::Enter);
    EXPECT_EQ(tabs.GetSelection(), 1);
    EXPECT_EQ(TakeChanges(), 1);
}
