#include "gui/controls/tabs/RSelector.h"

#include "gui/controls/ControlTest.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

namespace {

class RSelectorTests : public ControlTest {
protected:
    RSelector& Make(std::shared_ptr<RValue> value = {}) {
        auto& selector = window.Add<RSelector>({}, std::move(value));
        window.AddLayout<RLayoutVertical>().AddControl(selector);
        selector.onChange.Connect(&window, [this](RWindow&) { ++changes; });
        return selector;
    }
    static RStringList MakeNames(int32_t count) {
        RStringList names;
        for (int32_t index = 0; index < count; ++index)
            names.Append(RString::FromInteger(index));
        return names;
    }
    // Shows the selector in this size. The window has a frame of one pixel.
    void Show(RSize size) {
        window.SetCaptionType(RCaptionType::None);
        window.ShowWindow();
        window.SetSize({size.width + 2, size.height + 2});
    }
    static RPoint OnItem(const RSelector& selector, int32_t index) {
        return selector.GetScreenPosition() + selector.GetItemRect(index).Corner();
    }
    int TakeChanges() { return std::exchange(changes, 0); }

    RWindow window{nullptr, "window", "Test"};
    int changes = 0;
};

}  // namespace

TEST_F(RSelectorTests, ItemsShareAllOfTheRoom) {
    RSelector& selector = Make();
    EXPECT_EQ(selector.GetMinimalContentSize(), (RSize{0, 2}));
    for (int32_t index = 0; index < 3; ++index)
        selector.AddItem(RContentDataRef::FromText("Item"));
    Show({100, 50});
    EXPECT_EQ(selector.GetItemRect(0), (RRect{0, 0, 32, 49}));
    EXPECT_EQ(selector.GetItemRect(1), (RRect{33, 0, 65, 49}));
    EXPECT_EQ(selector.GetItemRect(2), (RRect{66, 0, 99, 49}));
    EXPECT_TRUE(selector.GetItemRect(3).IsEmpty());
    selector.isVertical = true;
    EXPECT_EQ(selector.GetItemRect(1), (RRect{0, 16, 99, 32}));
    EXPECT_EQ(selector.GetItemRect(2), (RRect{0, 33, 99, 49}));
}

TEST_F(RSelectorTests, ClicksAndKeysChangeTheValue) {
    int32_t slot = 1;
    RSelector& selector = Make(std::make_shared<RValueList>(&slot, MakeNames(4)));
    Show({100, 20});
    EXPECT_EQ(selector.GetSelection(), 1);
    user.Click(OnItem(selector, 2));
    EXPECT_EQ(slot, 2);
    EXPECT_EQ(TakeChanges(), 1);
    user.Click(OnItem(selector, 2));
    EXPECT_EQ(TakeChanges(), 0);

    for (const int32_t expected : {3, 3}) {
        user.Key(RKey::Right);
        EXPECT_EQ(slot, expected);
    }
    for (const int32_t expected : {2, 1, 0, 0}) {
        user.Key(RKey::Left);
        EXPECT_EQ(slot, expected);
    }
    EXPECT_EQ(TakeChanges(), 4);
    EXPECT_TRUE(selector.IsFocused());

    slot = 3;
    selector.Actualise();
    EXPECT_EQ(selector.GetSelection(), 3);
    EXPECT_TRUE(selector.SetSelection(2));
    EXPECT_EQ(slot, 2);
    EXPECT_EQ(TakeChanges(), 0);
}

TEST_F(RSelectorTests, AValueWithoutDiscreteChoicesIsNotChanged) {
    const auto position = std::make_shared<RValueNumber<double>>(0.4, 0.0, 1.0);
    RSelector& selector = Make(position);
    Show({100, 20});
    Click(selector);
    selector.SetSelection(5);
    EXPECT_EQ(position->GetRelative(), 0.4);
    selector.SetValue(std::make_shared<RValueNumber<int32_t>>(2, 0, 3));
    EXPECT_EQ(selector.GetItemCount(), 4);
    EXPECT_EQ(selector.GetSelection(), 2);
}

TEST_F(RSelectorTests, BindingANumberKeepsItUntilThereAreItems) {
    RSelector& selector = Make();
    int32_t group = 7;
    selector.Bind(&group);
    EXPECT_EQ(selector.GetSelection(), 0);
    EXPECT_EQ(group, 7);
    for (int32_t index = 0; index < 3; ++index)
        selector.AddItem(RContentDataRef::FromText("Item"));
    EXPECT_EQ(selector.GetSelection(), 2);
    selector.Bind(&group);
    EXPECT_EQ(group, 2);
    Show({90, 20});
    user.Click(OnItem(selector, 1));
    EXPECT_EQ(group, 1);
    group = -5;
    EXPECT_EQ(selector.GetSelection(), 0);
    selector.Bind(0);
    selector.SetSelection(2);
    EXPECT_EQ(group, -5);
}

TEST_F(RSelectorTests, TheItemUnderThePointerIsLit) {
    RSelector& selector = Make(std::make_shared<RValueList>(0, MakeNames(3)));
    Show({90, 20});
    const auto getBrightness = [&](int32_t item) {
        return user.TakeSnapshot(window).At(1 + 30 * item, 1)->red;
    };
    const int plain = getBrightness(2);
    user.Move(OnItem(selector, 2));
    EXPECT_NE(getBrightness(2), plain);
    EXPECT_EQ(getBrightness(1), plain);
    user.Move(window.GetScreenPosition() + RPoint{500, 500});
    EXPECT_EQ(getBrightness(2), plain);
    EXPECT_NE(getBrightness(0), plain);  // this one is selected
}
