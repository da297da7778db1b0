#pragma once

#include "plugin/effects/RPluginParameter.h"
#include "plugin/parameters/RAutomationAdapter.h"

// A host parameter with a descriptor, as effects, bands and modulators have them.
class RDescribedParameter : public RAutomationAdapter {
public:
    // The descriptor must stay at its address. Throws if hosts can't set a parameter of its type.
    RDescribedParameter(RPluginParameter& parameterDescriptor, const RString& idPrefix);

    RPluginParameter& GetDescriptor() const noexcept { return descriptor; }

    void SetParameter(int32_t, double value) override {
        descriptor.value.SetNormalized(value);
        CallOnSet();
    }
    double GetParameter(int32_t) const override { return descriptor.value.GetNormalized(); }
    double GetParameterDefaultValue(int32_t index) const override;
    RParameterType GetParameterType(int32_t) const override { return type; }

    RString GetParameterName(int32_t) const override { return descriptor.name; }
    RString GetParameterValueName(int32_t) const override { return descriptor.value.GetText(); }
    RString GetParameterValueNameFrom01(int32_t index, double value) const override;
    bool ReadValueText(int32_t index, const RString& text, double& value) const override;

    double GetCurrent(int32_t) const override { return descriptor.value.ToNormalized(descriptor.GetValue()); }
    void SetCurrent(int32_t index, double value) override;
    void ResetCurrent(int32_t index) override;
    bool IsParameterInterpolated(int32_t) const override { return descriptor.sound.isInterpolated; }

    RRandomRange GetRandomRange() const override {
        return descriptor.isRandomizable ? descriptor.randomRange : RRandomRange{0, 0};
    }
    void Randomize(double amount) override;

private:
    RPluginParameter& descriptor;
    const RParameterType type;
};
