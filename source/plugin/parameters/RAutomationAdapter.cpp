#include "plugin/parameters/RAutomationAdapter.h"

#include "plugin/effects/RPluginParameter.h"

RString RAutomationAdapter::GetParameterID(int32_t index) const {
    return RJoinParameterName(prefix, GetParameterName(index));
}

void RAutomationAdapter::SendAllAutomation() const {
    for (int32_t index = 0; index < parameterCount; ++index)
        SendAutomation(index);
}

void RAutomationAdapter::SendAutomationValue(int32_t index, double value) const {
    if (receiver) receiver->SendAutomation(firstIndex + index, value);
}

void RAutomationAdapter::SendAutomationValueWithChange(int32_t index, double value) const {
    constexpr double smallestChange = 1e-10;
    SendAutomationValue(index, value > smallestChange ? value - smallestChange : value + smallestChange);
    SendAutomationValue(index, value);
}
