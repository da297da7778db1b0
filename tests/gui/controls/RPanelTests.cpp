#include "gui/controls/RPanel.h"

#include "ControlTest.h"

using RPanelTests = ControlTest;

TEST_F(RPanelTests, PanelsHoldControlsAndTakeNoFocus) {
    RWindow window(nullptr, "window", "Test");
    auto& column = window.AddLayout<RLayoutVertical>();
    RControl* inner[2];
    for (const bool hasFrame : {false, true}) {
        auto& panel = window.Add<RPanel>({}, hasFrame);
        column.AddControl(panel);
        inner[hasFrame] = &panel.Add<TestControl>();
        panel.AddLayout<RLayoutVertical>().AddControl(*inner[hasFrame]);
    }
    window.ShowWindow();
    window.SetSize({100, 200});
    EXPECT_EQ(inner[false]->GetRectInParent().Corner(), RPoint());
    EXPECT_EQ(inner[true]->GetRectInParent().Corner(), (RPoint{1, 1}));

    inner[true]->SetFocus();
    user.Click(window.GetScreenPosition() + RPoint{1, 199 - 1});  // the frame
    EXPECT_TRUE(inner[true]->IsFocused());
    inner[true]->FocusNext();
    EXPECT_FALSE(window.GetChildren()[0]->IsFocused());
}
