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
    // The same for a user, who wants to see where he is.
    void MoveByKey(RControl& control, bool backwards);
    void Forget(const RControl& control) noexcept {
        if (focused == &control) focused = nullptr;
        if (entered == &control) entered = nullptr;
    }

    // Enter went down on a control, and is down until it is released there. It need not have the focus: the
    // default button of a window has Enter, too. False when nothing follows: the key only repeats itself, or
    // the control has gone meanwhile.
    bool PressEnter(RControl& control);
    bool IsEnterPressed(const RControl& control) const noexcept { return entered == &control; }
    bool ReleaseEnter(const RControl& control);  // false when it was not down there
    // Of this control, or of one in it, when the release can't come there any more.
    void CancelEnterIn(const RControl& control);

private:
    static bool CanHave(const RControl& control) noexcept;
    static RControl* FindFrom(RControl& control, bool backwards);
    void Change(RControl* newFocused);

    RControl* focused = nullptr;
    RControl* entered = nullptr;
};
