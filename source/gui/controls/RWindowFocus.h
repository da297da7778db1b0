#pragma once

class RControl;

// The keyboard focus within a window.
class RWindowFocus {
public:
    RControl* Get() const noexcept { return focused; }
    // Returns false if the control can't have the focus.
    bool Set(RControl& control);
    // Moves the focus to the next control that can have it, in the order of the tree: parents before their
    // children. After the last control, it continues with the first.
    void MoveFrom(RControl& control, bool backwards);
    // The same for keys of the user: also scrolls until the focused control is visible.
    void MoveByKey(RControl& control, bool backwards);
    void Forget(const RControl& control) noexcept {
        if (focused == &control) focused = nullptr;
        if (pressedByEnter == &control) pressedByEnter = nullptr;
    }

    // Marks a control as pressed by Enter until the key is released. The control need not have the focus:
    // Enter also presses the default button of a window. Returns false if there is nothing to do, because the
    // key only repeats or the control was deleted meanwhile.
    bool PressEnter(RControl& control);
    bool IsEnterPressed(const RControl& control) const noexcept { return pressedByEnter == &control; }
    bool ReleaseEnter(const RControl& control);  // returns false if Enter wasn't pressed on it
    // Cancels the press of this control or one inside it, because the release of Enter won't arrive.
    void CancelEnterIn(const RControl& control);

private:
    static bool CanFocus(const RControl& control) noexcept;
    static RControl* FindFrom(RControl& control, bool backwards);
    void Change(RControl* newFocused);

    RControl* focused = nullptr;
    RControl* pressedByEnter = nullptr;
};
