#pragma once

#include "plugin/effects/RParameterValue.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/RValue.h"

// Lets a control edit a parameter in place: a number or an entry of an enumeration, with the scale and the
// texts that hosts see. It shows what a modulator makes of the parameter for the moment, and changes what is
// set. Telling others of a change is up to the control's owner.
//
//     RCreateValueControl(parent, mode, label, "gain", std::make_shared<REditedParameter>(gain.value));
class REditedParameter final : public RValue {
public:
    // Both stay longer than this. What hosts know may read otherwise there: the range of a modulator, in the
    // units of its target.
    explicit REditedParameter(RParameterValue& edited, const RAutomationAdapter* known = nullptr)
        : parameter(edited), host(known) {}

    bool SetDefault() override { return SetPlain(parameter.defaultValue); }
    double GetPlain() const override { return parameter.Get(); }
    bool SetPlain(double number) override;
    RString FormatValue() const override { return ToText(parameter.Get()); }
    bool ParseText(const RString& text) override;
    // What old settings have beyond the limits stays there until the user changes it.
    void Validate() override {}
    bool IsLinked() const noexcept override { return true; }
    void Load(const RXMLItem&) override {}  // the effect keeps it

    bool Step(int32_t count, int32_t power) override;
    bool StepFine(int32_t count) override;

    double GetRelative() const override { return parameter.GetNormalized(); }
    bool SetRelative(double position) override { return SetPlain(parameter.FromNormalized(position)); }
    RString GetTextAt(double position) const override { return ToText(parameter.FromNormalized(position)); }
    double GetZero() const override { return parameter.maximum > 0 ? parameter.ToNormalized(0) : 0; }
    int32_t GetCount() const override;

    double GetShownRelative() const override { return parameter.ToNormalized(parameter.GetCurrent()); }
    RString GetShownText() const override { return ToText(parameter.GetCurrent()); }

private:
    bool Move(double steps);
    RString ToText(double number) const;

    RParameterValue& parameter;
    const RAutomationAdapter* const host;
};
