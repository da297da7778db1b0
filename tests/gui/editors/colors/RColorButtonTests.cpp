#include "gui/editors/colors/RColorButton.h"

#include "gui/controls/ControlTest.h"
#include "streams/xml/RXMLItem.h"

class RColorButtonTests : public ControlTest {};

TEST_F(RColorButtonTests, RemembersItsColor) {
    RWindow window(nullptr, "window", "Test");
    const RColor pale(255, 0, 0, 128);
    RXMLItem state("button");
    EXPECT_TRUE(window.Add<RColorButton>("left", pale).SaveState(state));
    auto& button = window.Add<RColorButton>("opened");
    button.LoadState(state);
    EXPECT_EQ(button.GetColor(), pale);
    state.SetAttribute("color", "00FF00");  // without opacity
    button.LoadState(state);
    EXPECT_EQ(button.GetColor(), RColor(0, 255, 0, 255));
}
