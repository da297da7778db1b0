#pragma once

#include "gui/controls/RControlContent.h"
#include "values/RValueLink.h"

// The standard buttons of dialogs.
enum class RStdButton { Ok, Cancel, Close, Yes, No, Process };

// A push button, which posts onClick. Enter clicks it, too, while it has the focus. The default button of a
// window (SetAsDefault) also gets Enter when another control has the focus.
//
//     panel.Add<RButton>("apply", RContentDataRef::FromText("Apply")).onClick.Connect(this, &Panel::OnApply);
//
// A switchable button stays down until it is clicked again, and posts onChange for each click. Several of
// them can form a choice: each stands for one value of the same number.
class RButton : public RControlContent {
public:
    RButton(RControl& newParent, const RString& newName, RContentDataRef newContent = {});
    RButton(RControl& newParent, const RString& newName, RStdButton kind);

    RModalValue modalValue = RModalValue::None;  // a click closes the window with this result, unless None
    bool isSwitchable = false;

    bool IsSwitched() const noexcept;
    void SetSwitched(bool shouldBeSwitched);
    // From now on, the button shows and changes this flag, which must outlive it. Pass a plain value to give
    // the button its own flag again.
    void Bind(RValueLink<bool> newFlag);

    // Makes the button one of several that form a choice: it is down while the number has the value of this
    // button, and a click sets the number to that value.
    void BindChoice(RValueLink<int32_t> chosenValue, int32_t buttonValue);
    int32_t switchedValue = 0;     // the value of this button
    bool canBeUnswitched = false;  // a click on the chosen button chooses none...
    int32_t unswitchedValue = -1;  // ...by setting the number to this value

    void SetContent(RContentDataRef newContent) override;  // centred
    void SetSwitchedContent(RContentDataRef newContent);   // shown while it is down; not in a choice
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
    // Called when Enter is pressed and released for this button, which needn't have the focus.
    virtual void OnEnterDown(RPoint) {}
    virtual void OnEnterUp(RPoint point) { Click(point); }

private:
    bool HandlePressKey(const RSystemEvent& event);
    void Choose(int32_t value);

    RContentDataRef switchedContent;
    RValueLink<bool> flag{false};
    std::optional<RValueLink<int32_t>> group;
};

// Clicks when it is pressed, and then repeatedly, ever faster, until it is released.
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

// A button with an icon, a bold title and an explanation below it. Both texts can have mark-up (RSTML).
class RButtonWithInfo : public RButton {
public:
    RButtonWithInfo(RControl& newParent, const RString& newName, const RString& title, const RString& info,
                    std::optional<RStdIcon> icon = {});
};
