#pragma once

#include <string>

#include "foundation/texts/RString.h"

// A user at the screen: real mouse and keyboard input, which the system brings to whatever window is there.
// Places are pixels of the screen.
class UserHands {
public:
    enum class Button { Left, Right };

    static void Move(int32_t x, int32_t y);
    static void MoveBy(int32_t x, int32_t y);
    static void Press(Button button = Button::Left);
    static void Release(Button button = Button::Left);
    static void Turn(int32_t notches);  // the wheel, away from the user
    static void Type(const RString& text);
    static void PressKey(const std::string& name);  // "a", "F1", "Ctrl+Shift+Z"; throws when there is none
    static void HoldKey(const std::string& name, bool isDown);  // "Shift"

    static void SaveScreen(const RString& path);  // as a PNG picture
};
