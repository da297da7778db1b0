#pragma once

#include <cstdint>
#include <functional>

#include "foundation/events/RCallback.h"
#include "foundation/texts/RString.h"
#include "plugin/effects/RPluginParameter.h"

enum class RParameterType : int32_t { Float = 1, Integer, Enumeration, Switch };

// Receives the values that the plug-in or its user has changed, to notify the host. The index is the host's.
class RAutomationReceiver {
public:
    virtual void SendAutomation(int32_t index, double value) = 0;

protected:
    ~RAutomationReceiver() = default;
};

// Implements one host parameter, or several consecutive ones. Indices count from the first of them, and
// values range from 0 to 1. Any thread, including the audio thread, may get and set values at any time.
class RAutomationAdapter : public RObject {
public:
    explicit RAutomationAdapter(int32_t count = 1) : parameterCount(count) {}
    RAutomationAdapter(const RAutomationAdapter&) = delete;
    RAutomationAdapter& operator=(const RAutomationAdapter&) = delete;

    int32_t GetParameterCount() const noexcept { return parameterCount; }
    int32_t GetFirstIndex() const noexcept { return firstIndex; }  // the host's

    virtual void SetParameter(int32_t /*index*/, double /*value*/) {}
    virtual double GetParameter(int32_t /*index*/) const { return 0; }
    virtual double GetParameterDefaultValue(int32_t /*index*/) const { return 0.5; }
    virtual RParameterType GetParameterType(int32_t /*index*/) const { return RParameterType::Float; }

    virtual RString GetParameterName(int32_t /*index*/) const { return {}; }
    // "Band 1 - Tap 1 - Feedback": shown by hosts, and used by stored settings to refer to the parameter.
    RString GetParameterID(int32_t index) const;
    virtual RString GetParameterValueName(int32_t index) const {
        return GetParameterValueNameFrom01(index, GetParameter(index));
    }
    virtual RString GetParameterValueNameFrom01(int32_t /*index*/, double /*value*/) const { return {}; }
    // Returns false and leaves `value` unchanged if the text can't be parsed.
    virtual bool ReadValueText(int32_t /*index*/, const RString& /*text*/, double& /*value*/) const {
        return false;
    }
    // Returns the present value if the text can't be parsed.
    double ParseParameterValueName(int32_t index, const RString& text) const {
        double value = 0;
        return ReadValueText(index, text, value) ? value : GetParameter(index);
    }
    virtual RString GetParameterUnitsName(int32_t /*index*/) const { return {}; }

    // Modulators move a parameter temporarily: until ResetCurrent, the sound uses the moved value, and
    // controls show it, but the set value stays. Call on the audio thread, or with the data lock held.
    virtual double GetCurrent(int32_t index) const { return GetParameter(index); }
    // Returns the current value in the parameter's own unit. It may exceed the limits, as the delay time of a
    // tap that is synchronized to a slow song does.
    virtual double GetDisplayedValue(int32_t index) const { return GetCurrent(index); }
    virtual void SetCurrent(int32_t /*index*/, double /*value*/) {}
    virtual void ResetCurrent(int32_t /*index*/) {}
    // Returns true if the parameter moves to a new value in steps within a long block, by SetCurrent.
    virtual bool IsParameterInterpolated(int32_t /*index*/) const { return false; }

    // Returns the range in which random modulators move the parameter. From 0 to 0: they never do.
    virtual RRandomRange GetRandomRange() const { return {}; }
    // Sets new random values (amount 1), or values near the old ones. Don't call while sound is processed.
    virtual void Randomize(double /*amount*/) {}

    // Notifies the host of values that the plug-in or its user has changed. Don't call with a lock held,
    // because some hosts answer with a call of their own.
    void SendAutomation(int32_t index) const { SendAutomationValue(index, GetParameter(index)); }
    void SendAllAutomation() const;
    void SendAutomationValue(int32_t index, double value) const;
    // Sends a slightly different value first, so that the host notices a change even if it has this value.
    void SendAutomationValueWithChange(int32_t index, double value) const;

    // Fired when values have changed. On the GUI thread, while an editor is open (RParameterNotifier).
    RCallback<ROnNotifyParams> changed;

    // Set these before the host or the sound starts. onSet is called as soon as a new value takes effect,
    // often on the audio thread.
    std::function<void()> onSet;
    RString prefix;                  // of the identifiers: "Band 1 - Tap 1"
    int32_t compatibilityOrder = 0;  // as in RPluginParameter
    // The part of the sound that depends on the parameter (REffectProcessing::PlayUntilNow); -1: none.
    int32_t soundPart = -1;

protected:
    void CallOnSet() const {
        if (onSet) onSet();
    }

private:
    friend class RHostParameters;

    const int32_t parameterCount;
    int32_t firstIndex = 0;
    RAutomationReceiver* receiver = nullptr;
};
