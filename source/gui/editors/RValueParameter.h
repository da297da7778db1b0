#pragma once

#include "plugin/effects/RParameterValue.h"
#include "values/RValue.h"

// Lets a control edit a parameter in place: a number or an entry of an enumeration, with the scale and the
// texts that hosts see. Telling others of a change is up to the control's owner.
//     RCreateValueControl(parent, mode, label, "gain", std::make_shared<RValueParameter>(gain.value));
class RValueParameter final : public RValue {
public:
    explicit RValueParameter(RParameterValue& edited) : parameter(edited) {}  // which stays longer

    bool SetDefault() override { return SetPlain(parameter.defaultValue); }
    double GetPlain() const override { return parameter.Get(); }
    bool SetPlain(double number) override;
    RString FormatValue() const override { return parameter.GetText(); }
    bool ParseText(const RString& text) override;
    // What old settings have beyond the limits stays there until the user changes it.
    void Validate() override {}
    // The effect keeps it. A window that remembers its controls must not change the sound when it opens.
    void Load(const RXMLItem&) override {}

    bool Step(int32_t count, int32_t power) override;
    bool StepFine(int32_t count) override;

    double GetRelative() const override { return parameter.GetNormalized(); }
    bool SetRelative(double position) override { return SetPlain(parameter.FromNormalized(position)); }
    RString GetTextAt(double position) const override {
        return parameter.ToText(parameter.FromNormalized(position));
    }
    int32_t GetCount() const override;

private:
    bool Move(double steps);

    RParameterValue& parameter;
};
