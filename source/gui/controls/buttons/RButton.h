#pragma once

#include "gui/controls/RControlContent.h"
#include "values/RValueLink.h"

// The buttons that all dialogs have.
enum class RStdButton { Ok, Cancel, Close, Yes, No, Process };

// A push button: listen to its onClick. Enter and Space click it, too, where it has the focus. Enter is also
// for the window's default button (SetAsDefault).
//
//     panel.Add<RButton>("apply", RContentDataRef::FromText("Apply")).onClick.Connect(this, &Panel::OnApply);
//
// A switchable one stays down until it is clicked again, and posts onChange then. Several of them can be a
// choice: each stands for a value of the same number.
class RButton : public RControlContent {
public:
    RButton(RControl& newParent, const RString& newName, RContentDataRef newContent = {});
    RButton(RControl& newParent, const RString& newName, RStdButton kind);

    RModalValue modalValue = RModalValue::None;  // a click closes the window with it
    bool isSwitchable = false;

    bool IsSwitched() const noexcept;
    void SetSwitched(bool shallBeSwitched);
    // It shows and changes this flag from now on, which stays as long as the button. A plain value makes it
    // the button's own.
    void Bind(RValueLink<bool> newFlag);

    // It is one of several: down while this number has its value, which a click gives it.
    void BindChoice(RValueLink<int32_t> chosenValue, int32_t valueOfThis);
    int32_t switchedValue = 0;     // the value of this
    bool isUnswitchable = false;   // a click on the chosen one chooses none...
    int32_t unswitchedValue = -1;  // ...which this value says

    void SetContent(RContentDataRef newContent) override;  // in the middle
    void SetSwitchedContent(RContentDataRef newContent);   // while it is down, outside groups
    const RContentDataRef& GetContent() const override;

    RStdColor highlightColor = RStdColor::Shape;  // of buttons without a background

    void Click(RPoint point) override;
    bool OnEvent(const RSystemEvent& event) override;
    bool HandleWindowEvent(const RSystemEvent& event) override;
    uint8_t GetPaintState() const override;
    void Paint(RDrawer& drawer) override;
    RStdCursor GetCursor(RPoint) override { return RStdCursor::Link; }
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

protected:
    // Enter, wherever the focus is.
    virtual void OnEnterDown(RPoint) {}
    virtual void OnEnterUp(RPoint point) { Click(point); }

private:
    bool HandlePressKey(const RSystemEvent& event);
    void Choose(int32_t value);

    RContentDataRef switchedContent;
    RValueLink<bool> flag{false};
    std::optional<RValueLink<int32_t>> group;
};

// Clicks when it is pressed, and again and again, ever faster, until it is released.
class RRepeaterButton : public RButton {
public:
    RRepeaterButton(RControl& newParent, const RString& newName, RContentDataRef newContent = {});

    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override { StopTimer(); }
    void OnTimer() override;

protected:
    void OnEnterDown(RPoint point) override { Begin(point); }
    void OnEnterUp(RPoint) override { StopTimer(); }

private:
    void Begin(RPoint point);

    int32_t periodMilliseconds = 0;
};

// An icon, and beside it a bold title above a text that explains it. Both texts can have mark-up (RSTML).
class RButtonWithInfo : public RButton {
public:
    RButtonWithInfo(RControl& newParent, const RString& newName, const RString& title, const RString& info,
                    std::optional<RStdIcon> icon = {});
};
