#pragma once

class RControl;

// Which control of a window has the keyboard.
class RWindowFocus {
public:
    RControl* Get() const noexcept { return focused; }
    // False when the control can't have it.
    bool Set(RControl& control);
    // To the next control that can have it, in the order of the tree: parents before their children. Behind
    // the last one comes the first.
    void MoveFrom(RControl& control, bool backwards);
    void Forget(const RControl& control) noexcept {
        if (focused == &control) focused = nullptr;
    }

private:
    static bool CanHave(const RControl& control) noexcept;
    static RControl* FindFrom(RControl& control, bool backwards);
    void Change(RControl* newFocused);

    RControl* focused = nullptr;
};
