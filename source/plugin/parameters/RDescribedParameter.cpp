#include "plugin/parameters/RDescribedParameter.h"

#include "foundation/RThrow.h"

namespace {

RParameterType FindType(RParameterValue::Type type) {
    switch (type) {
        case RParameterValue::Float:
            return RParameterType::Float;
        case RParameterValue::Integer:
            return RParameterType::Integer;
        case RParameterValue::Enumeration:
            return RParameterType::Enumeration;
        case RParameterValue::Switch:
        case RParameterValue::Group:
            return RParameterType::Switch;
        default:
            RThrow("Invalid plugin parameter type.");
    }
}

}  // namespace

RDescribedParameter::RDescribedParameter(RPluginParameter& parameterDescriptor, const RString& idPrefix)
    : descriptor(parameterDescriptor), type(FindType(descriptor.value.type)) {
    prefix = idPrefix;
    compatibilityOrder = descriptor.compatibilityOrder;
}

double RDescribedParameter::GetParameterDefaultValue(int32_t) const {
    return descriptor.value.ToNormalized(descriptor.value.defaultValue);
}

RString RDescribedParameter::GetParameterValueNameFrom01(int32_t, double value) const {
    return descriptor.value.ToText(descriptor.value.FromNormalized(value));
}

bool RDescribedParameter::ReadValueText(int32_t, const RString& text, double& value) const {
    double plain = 0;
    if (!descriptor.value.FromText(text, plain)) return false;
    value = descriptor.value.ToNormalized(plain);
    return true;
}

void RDescribedParameter::SetCurrent(int32_t, double value) {
    descriptor.value.SetCurrent(descriptor.value.FromNormalized(value));
    CallOnSet();
}

void RDescribedParameter::ResetCurrent(int32_t) {
    descriptor.value.ResetCurrent();
    CallOnSet();
}

void RDescribedParameter::Randomize(double amount) {
    descriptor.Randomize(amount);
    CallOnSet();
}
