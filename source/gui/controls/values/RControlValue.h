#pragma once

#include <memory>

#include "gui/controls/RControlContent.h"
#include "values/RValue.h"

// Shows a value and changes it, by drags, the mouse wheel and keys. It posts onChange then. If the value is
// changed by other code, call Actualise.
//
//     auto& depth = panel.Add<RKnob>("depth", std::make_shared<RValueNumber<double>>(&settings.depth, 0, 1));
//     depth.onChange.Connect(this, &Panel::OnDepth);
//
// With a second value, it edits the interval between both. Without a value, it is empty and does nothing.
class RControlValue : public RControlContent {
public:
    RControlValue(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {},
                  std::shared_ptr<RValue> newMaximum = {});

    RValue* GetValue() const noexcept { return value.get(); }
    RValue* GetMaximum() const noexcept { return maximum.get(); }
    void SetValue(std::shared_ptr<RValue> newValue, std::shared_ptr<RValue> newMaximum = {});

    // These change the value as if the user did it, and post onChange.
    void StepValue(int32_t count) { Step(value.get(), count); }
    void SetRelativeValue(double position) { Move(value.get(), position); }
    void ResetValue();
    bool EnterText(RValue& target, const RString& text);  // false, and no change, if the text is invalid

    bool HasChoices() const { return value && !maximum && value->GetCount() > 0; }
    void CycleChoice(int32_t step);  // after the last one comes the first
    void ShowValueMenu();            // of the choices, if it has any

    void AskForText(RValue& target);  // opens a dialog in which the user types the value or the maximum
    bool canBeTyped = true;

    uint8_t valueBarAlpha = 0;  // opacity of a bar behind the text, from the left edge to the value

    RSize GetMinimalContentSize() override;  // for the longest text that it may show
    void Actualise() override;
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

protected:
    enum class Drag {
        None,
        Relative,  // up and down, without a limit: the pointer is kept in place
        Absolute   // the value follows the pointer
    };
    // Begins a drag, which continues until the button is released.
    void BeginDrag(Drag kind, RValue* target, const RSystemEvent& event);
    Drag GetDrag() const noexcept { return drag; }
    virtual int32_t GetStepsPerPixel(const RSystemEvent& move) const { return IsFine(move) ? 1 : 4; }
    virtual double GetPositionAt(RPoint) const { return 0; }  // for absolute drags

    // Returns whether a press here, with these modifier keys, opens a dialog to type the value. It does with
    // Shift, and on the text. The dialog opens when the button is released.
    bool CanTypeAt(RPoint point, uint8_t modifiers) const;
    bool BeginTyping(RValue* target, const RSystemEvent& event) {
        return CanTypeAt(ToControl(event), event.modifiers) && TypeOnRelease(target, event);
    }
    bool TypeOnRelease(RValue* target, const RSystemEvent& press);  // returns false if it can't be typed
    virtual bool IsOnText(RPoint) const { return false; }

    // During a drag, returns the position that the user sets, even if a modulator moves the value.
    double GetShownPosition(const RValue& shown) const {
        return drag == Drag::None ? shown.GetShownRelative() : shown.GetRelative();
    }

    virtual RValue* GetTarget(const RSystemEvent&) const { return value.get(); }  // the value to change
    virtual int32_t GetStepsPerNotch() const { return 1; }                        // of the wheel
    void Report();

private:
    bool Hold(const RSystemEvent& press);  // returns false while another button is held
    void ContinueDrag(const RSystemEvent& move);
    void EndPress(const RSystemEvent& release);
    bool IsFine(const RSystemEvent& event) const noexcept;
    void Step(RValue* target, int32_t count);
    void Move(RValue* target, double position);
    void OrderLimits();
    bool HandleKey(const RSystemEvent& event);

    std::shared_ptr<RValue> value;
    std::shared_ptr<RValue> maximum;

    Drag drag = Drag::None;
    RValue* dragged = nullptr;
    double dragOrigin = 0;  // position before the drag, for Escape
    RPoint anchor;          // in the window, because the control may move when its value changes
    RValue* typedValue = nullptr;
    uint8_t heldButton = 0;  // the button that drags the value, or opens the dialog on release
};
