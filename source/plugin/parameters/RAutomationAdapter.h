#pragma once

#include <cstdint>
#include <functional>

#include "foundation/events/RCallback.h"
#include "foundation/texts/RString.h"
#include "plugin/effects/RPluginParameter.h"

enum class RParameterType : int32_t { Float = 1, Integer, Enumeration, Switch };

// Hears of values that the plug-in or its user has changed, for the host. The index is the host's.
class RAutomationReceiver {
public:
    virtual void SendAutomation(int32_t index, double value) = 0;

protected:
    ~RAutomationReceiver() = default;
};

// What stands behind one parameter of the host, or behind several in a row. The index counts from the first
// of them, and values are from 0 to 1. Any thread may read and set values at any time, the audio thread too.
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
    // "Band 1 - Tap 1 - Feedback": hosts show it, and stored settings refer to the parameter by it.
    RString GetParameterID(int32_t index) const;
    virtual RString GetParameterValueName(int32_t index) const {
        return GetParameterValueNameFrom01(index, GetParameter(index));
    }
    virtual RString GetParameterValueNameFrom01(int32_t /*index*/, double /*value*/) const { return {}; }
    // False, and no change, when the text means nothing.
    virtual bool ReadValueText(int32_t /*index*/, const RString& /*text*/, double& /*value*/) const {
        return false;
    }
    // Then this gives the present value.
    double ParseParameterValueName(int32_t index, const RString& text) const {
        double value = 0;
        return ReadValueText(index, text, value) ? value : GetParameter(index);
    }
    virtual RString GetParameterUnitsName(int32_t /*index*/) const { return {}; }

    // Modulators move a parameter for the moment: until the reset that counts for the sound, and controls
    // show it, while the value itself stays what it was set to. On the audio thread, or with the data lock
    // held.
    virtual double GetCurrent(int32_t index) const { return GetParameter(index); }
    // The same in a unit of its own, also beyond its limits: there is a delay in time with a slow song.
    virtual double GetShown(int32_t index) const { return GetCurrent(index); }
    virtual void SetCurrent(int32_t /*index*/, double /*value*/) {}
    virtual void ResetCurrent(int32_t /*index*/) {}
    // The host sets it ahead of the sound: the parameter has the value at once, and the one before counts
    // until the sound gets there. It hears of each value that was set so, and with the last what is set
    // counts again.
    virtual void SetAhead(int32_t index, double value) {
        SetCurrent(index, GetCurrent(index));
        SetParameter(index, value);
    }
    virtual void Hear(int32_t index, double value, bool isLast) {
        isLast ? ResetCurrent(index) : SetCurrent(index, value);
    }
    // Within a long block the sound takes such a parameter to its new value in steps, in the same way.
    virtual bool IsParameterInterpolated(int32_t /*index*/) const { return false; }

    virtual RRandomRange GetRandomRange() const { return {}; }  // from 0 to 0: it has none
    // New values (amount 1), or some near the old ones. Not while sound is processed.
    virtual void Randomize(double /*amount*/) {}

    // Tells the host of values that the plug-in or its user has changed. Not with a lock held: some hosts
    // answer with a call of their own.
    void SendAutomation(int32_t index) const { SendAutomationValue(index, GetParameter(index)); }
    void SendAllAutomation() const;
    void SendAutomationValue(int32_t index, double value) const;
    // The host sees a change even if it has this value already.
    void SendAutomationValueWithChange(int32_t index, double value) const;

    // Values are new, whoever has set them. On the GUI thread, while an editor is open (RParameterDisplay).
    RCallback<ROnNotifyParams> changed;

    // To be set before the host or the sound begins.
    // As soon as a new value counts, on the thread that sees to that: often the audio thread.
    std::function<void()> onSet;
    RString prefix;                  // of the identifiers: "Band 1 - Tap 1"
    int32_t compatibilityOrder = 0;  // as in RPluginParameter
    // Of the sound that depends on it (RCarriedProcessing::PlayUntilNow); -1: none does.
    int32_t soundPart = -1;

protected:
    void NoteSet() const {
        if (onSet) onSet();
    }

private:
    friend class RHostParameters;

    const int32_t parameterCount;
    int32_t firstIndex = 0;
    RAutomationReceiver* receiver = nullptr;
};
