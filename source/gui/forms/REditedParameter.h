#pragma once

#include "plugin/effects/RParameterValue.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/RValue.h"

// Lets a control edit a parameter in place: a number or an entry of an enumeration, with the scale and the
// texts that hosts see. While a modulator moves the parameter, the control shows the modulated value but
// edits the set one. The owner of the control has to notify the effect and the host of changes.
//
//     RCreateValueControl(parent, mode, label, "gain", std::make_shared<REditedParameter>(gain.value));
class REditedParameter final : public RValue {
public:
    // Both arguments must outlive this object. With an adapter, texts are those that hosts see. They can
    // differ from the parameter's own: the range of a modulator is shown in the units of its target.
    explicit REditedParameter(RParameterValue& editedParameter,
                              const RAutomationAdapter* newAdapter = nullptr)
        : parameter(editedParameter), adapter(newAdapter) {}

    bool SetDefault() override { return SetPlain(parameter.defaultValue); }
    double GetPlain() const override { return parameter.Get(); }
    bool SetPlain(double number) override;
    RString FormatValue() const override { return ToText(parameter.Get()); }
    bool ParseText(const RString& text) override;
    // Does nothing: values beyond the limits, as old settings can have, stay until the user changes them.
    void Validate() override {}
    bool IsLinked() const noexcept override { return true; }
    void Load(const RXMLItem&) override {}  // the effect loads it

    bool Step(int32_t count, int32_t power) override;
    bool StepFine(int32_t count) override;

    double GetRelative() const override { return parameter.GetNormalized(); }
    bool SetRelative(double position) override;
    RString GetTextAt(double position) const override { return ToText(parameter.FromNormalized(position)); }
    double GetZero() const override { return parameter.maximum > 0 ? parameter.ToNormalized(0) : 0; }
    int32_t GetCount() const override;

    double GetShownRelative() const override { return parameter.ToNormalized(parameter.GetCurrent()); }
    RString GetShownText() const override { return ToText(parameter.GetCurrent()); }

private:
    bool Move(double steps);
    RString ToText(double number) const;

    RParameterValue& parameter;
    const RAutomationAdapter* const adapter;  // for texts as hosts see them; null: the parameter's own
};
