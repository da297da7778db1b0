#pragma once

#include <string>

#include "foundation/texts/RString.h"

// Sends real mouse and keyboard input, which the system delivers to the window under the pointer or with the
// focus. Positions are in pixels of the screen.
class UserInput {
public:
    enum class Button { Left, Right };

    static void Move(int32_t x, int32_t y);
    static void MoveBy(int32_t x, int32_t y);
    static void Press(Button button = Button::Left);
    static void Release(Button button = Button::Left);
    static void TurnWheel(int32_t notches);  // above 0: away from the user
    static void Type(const RString& text);
    static void PressKey(const std::string& name);  // "a", "F1", "Ctrl+Shift+Z"; throws for an unknown key
    static void HoldKey(const std::string& name, bool isDown);  // "Shift"

    static void SaveScreen(const RString& path);  // as a PNG picture
};
