#include "gui/controls/buttons/RCheckBox.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/layouts/RLayoutGrid.h"

namespace {

using State = RCheckBoxState;

class RCheckBoxTests : public ControlTest {
protected:
    RCheckBoxTests() { window.AddLayout<RLayoutVertical>(); }

    RCheckBox& Make(const RString& name, State state = State::Off) {
        auto& box = window.Add<RCheckBox>(name, RContentDataRef::FromText(name), state);
        window.GetLayouts().back()->AddControl(box);
        box.onChange.Connect(&window, [this](RWindow&) { ++changes; });
        return box;
    }

    RWindow window{nullptr, "window", "Test"};
    int changes = 0;
};

}  // namespace

TEST_F(RCheckBoxTests, EachPressLeadsToTheNextState) {
    RCheckBox& box = Make("box", State::Grayed);
    window.ShowWindow();
    user.Move(On(box));
    for (const State next : {State::Off, State::On, State::Off}) {
        user.Press();
        EXPECT_EQ(box.GetState(), next);
        user.Release();
        EXPECT_EQ(box.GetState(), next);
    }
    box.hasThreeStates = true;
    for (const State next : {State::On, State::Grayed, State::Off}) {
        user.Key(RKey::Enter);
        EXPECT_EQ(box.GetState(), next);
    }
    EXPECT_EQ(changes, 6);
    box.SetState(State::On);
    EXPECT_EQ(changes, 6);
}

TEST_F(RCheckBoxTests, AFlagIsShownAndChanged) {
    RCheckBox& box = Make("box");
    box.hasThreeStates = true;
    bool flag = true;
    box.Bind(&flag);
    window.ShowWindow();
    EXPECT_TRUE(box.IsChecked());
    Click(box);
    EXPECT_FALSE(flag);
    Click(box);
    EXPECT_TRUE(flag);
    box.Bind(false);
    EXPECT_FALSE(box.IsChecked());
}

TEST_F(RCheckBoxTests, OneOfAGroupIsOn) {
    RCheckBox* boxes[] = {&Make("one", State::On), &Make("two", State::On), &Make("three")};
    bool flag = false;
    boxes[2]->Bind(&flag);
    {
        RCheckBoxGroup group;
        for (RCheckBox* const box : boxes)
            group.Add(*box);
        EXPECT_EQ(group.GetSelected(), boxes[0]);
        EXPECT_FALSE(boxes[1]->IsChecked());
        window.ShowWindow();
        for (int i = 0; i < 2; ++i) {
            Click(*boxes[2]);
            EXPECT_EQ(group.GetSelected(), boxes[2]);
            EXPECT_EQ(group.GetSelectedIndex(), 2);
            EXPECT_TRUE(flag);
            EXPECT_FALSE(boxes[0]->IsChecked());
        }
        EXPECT_EQ(changes, 2);
        boxes[2]->SetState(State::Off);
        EXPECT_TRUE(flag);
        delete boxes[2];
        EXPECT_EQ(group.GetSelected(), nullptr);
        EXPECT_EQ(group.GetSelectedIndex(), -1);
        EXPECT_EQ(group.GetBoxes().size(), 2u);
    }
    // Without their group, these are independent check boxes again.
    boxes[0]->SetState(State::On);
    boxes[1]->SetState(State::On);
    EXPECT_TRUE(boxes[0]->IsChecked());
}

// This must work even in a panel that holds nothing else.
TEST_F(ControlTest, ALongExplanationWrapsBesideItsCheckBox) {
    RWindow window(nullptr, "window", "Test");
    auto& panel = window.Add<RPanel>();
    window.AddLayout<RLayoutGrid>().AddControl(panel);
    const RString info = "It explains at great length what nobody who has ever used it would have to be told";
    auto& box = panel.Add<RCheckBoxWithInfo>("box", RString("Option"), info);
    panel.AddLayout<RLayoutGrid>().AddControl(box);
    window.ShowWindow();
    EXPECT_GE(box.GetSize().width, 200);
    EXPECT_LT(box.GetSize().width, style.font.GetTextWidth(info));
    EXPECT_GE(box.GetSize().height, 3 * style.font.GetLineHeight());
}
