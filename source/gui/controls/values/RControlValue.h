#pragma once

#include <memory>

#include "gui/controls/RControlContent.h"
#include "values/RValue.h"

// Shows a value and changes it: by drags, the wheel and keys. It posts onChange then. Whoever changes the
// value otherwise calls Actualise.
//
//     auto& depth = panel.Add<RKnob>("depth", std::make_shared<RValueNumber<double>>(&settings.depth, 0, 1));
//     depth.onChange.Connect(this, &Panel::OnDepth);
//
// With a second value it edits the interval between both. Without any it is empty and does nothing.
class RControlValue : public RControlContent {
public:
    RControlValue(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue = {},
                  std::shared_ptr<RValue> newMaximum = {});

    RValue* GetValue() const noexcept { return value.get(); }
    RValue* GetMaximum() const noexcept { return maximum.get(); }
    void SetValue(std::shared_ptr<RValue> newValue, std::shared_ptr<RValue> newMaximum = {});

    // What the user does, for code that does it in his place.
    void StepValue(int32_t count) { Step(value.get(), count); }
    void SetRelativeValue(double position) { Move(value.get(), position); }
    void ResetValue();
    bool EnterText(RValue& target, const RString& text);  // false, and no change: it means nothing

    bool HasChoices() const { return value && !maximum && value->GetCount() > 0; }
    void CycleChoice(int32_t step);  // behind the last one comes the first
    void ShowValueMenu();            // of the choices, if it has any

    void AskForText(RValue& target);  // one of its values; the user types what EnterText takes
    bool canBeTyped = true;
    virtual RString GetTitle() const;  // what the value is called: the text of its label

    uint8_t valueBarAlpha = 0;  // of a bar behind the text, from zero to the value

    RSize GetMinimalContentSize() override;  // for whatever it may have to show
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
        Relative,  // up and down, for as long as one likes: the pointer stays in its place
        Absolute   // the value follows the pointer
    };
    // It goes on by itself until the button is up again.
    void BeginDrag(Drag kind, RValue* target, const RSystemEvent& event);
    Drag GetDrag() const noexcept { return drag; }
    virtual int32_t GetStepsPerPixel(const RSystemEvent& move) const { return IsFine(move) ? 1 : 4; }
    virtual double GetPositionAt(RPoint) const { return 0; }  // for absolute drags

    // With Shift, or on the text, a press means that the value shall be typed once the button is up.
    bool IsTyping(uint8_t modifiers, RPoint point) const;
    bool BeginTyping(RValue* target, const RSystemEvent& event) {
        return IsTyping(event.modifiers, ToControl(event)) && TypeOnRelease(target, event);
    }
    bool TypeOnRelease(RValue* target, const RSystemEvent& press);  // false when it can't be typed
    virtual bool IsOnText(RPoint) const { return false; }

    // Who drags a value sees what he sets, also while a modulator moves it.
    double GetShownPosition(const RValue& shown) const {
        return drag == Drag::None ? shown.GetShownRelative() : shown.GetRelative();
    }

    virtual RValue* GetTarget(const RSystemEvent&) const { return value.get(); }  // the value that it means
    virtual int32_t GetStepsPerNotch() const { return 1; }                        // of the wheel
    void Report();

private:
    bool Hold(const RSystemEvent& press);  // false while another button does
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
    double dragOrigin = 0;  // where it was before, for Escape
    RPoint anchor;          // in the window: the control itself may move when its value changes
    RValue* typed = nullptr;
    uint8_t heldButton = 0;  // that drags it, or will let it be typed
};
