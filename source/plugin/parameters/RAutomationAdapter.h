#pragma once

#include <cstdint>

#include "foundation/REventTarget.h"
#include "foundation/RString.h"

enum class RParameterType : int32_t { Float = 1, Integer, Enumeration, Switch };

// What stands behind one parameter of the host, or behind several in a row. The index counts from the first
// of them, and values are from 0 to 1. Any thread may read and set values at any time.
class RAutomationAdapter : public REventTarget {
public:
    explicit RAutomationAdapter(int32_t count = 1) : parameterCount(count) {}

    int32_t GetParameterCount() const noexcept { return parameterCount; }

    // Quietly: neither the effect nor the editor is told.
    virtual void SetParameter(int32_t /*index*/, double /*value*/, bool /*quietly*/) {}
    virtual double GetParameter(int32_t /*index*/) const { return 0; }
    virtual double GetParameterDefaultValue(int32_t /*index*/) const { return 0.5; }
    virtual RParameterType GetParameterType(int32_t /*index*/) const { return RParameterType::Float; }

    virtual RString GetParameterID(int32_t /*index*/) const { return {}; }
    virtual RString GetParameterName(int32_t /*index*/) const { return {}; }
    virtual RString GetParameterValueName(int32_t index) const {
        return GetParameterValueNameFrom01(index, GetParameter(index));
    }
    virtual RString GetParameterValueNameFrom01(int32_t /*index*/, double /*value*/) const { return {}; }
    virtual double ParseParameterValueName(int32_t /*index*/, const RString& text) const {
        return text.ToDouble();
    }
    virtual RString GetParameterUnitsName(int32_t /*index*/) const { return {}; }

    // Within a long block the sound takes such a parameter to its new value in steps. They count for the
    // sound instead of the value until they end; the value itself stays what it was set to. On the audio
    // thread.
    virtual bool IsParameterInterpolated(int32_t /*index*/) const { return false; }
    virtual void Interpolate(int32_t /*index*/, double /*value*/) {}
    virtual void EndInterpolation(int32_t /*index*/) {}

private:
    const int32_t parameterCount;
};
