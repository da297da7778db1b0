#pragma once

#include <cstdint>
#include <functional>

#include "foundation/events/RCallback.h"
#include "foundation/texts/RString.h"
#include "plugin/effects/RPluginParameter.h"

enum class RParameterType : int32_t { Float = 1, Integer, Enumeration, Switch };

// Tells the host of new values: the plug-in. The index is the host's.
class RAutomationReceiver {
public:
    virtual void SendAutomation(int32_t index, double value) = 0;

protected:
    ~RAutomationReceiver() = default;
};

// Shows a setting of the plug-in to the host as a parameter, or several settings as consecutive parameters.
// RHostParameters owns the adapters and keeps them until the plug-in is deleted.
//
// `index` counts from the adapter's first parameter, and values range from 0 to 1. Unless stated otherwise,
// any thread may call these functions at any time.
class RAutomationAdapter : public RObject {
public:
    explicit RAutomationAdapter(int32_t count = 1) : parameterCount(count) {}
    RAutomationAdapter(const RAutomationAdapter&) = delete;
    RAutomationAdapter& operator=(const RAutomationAdapter&) = delete;

    int32_t GetParameterCount() const noexcept { return parameterCount; }
    int32_t GetFirstIndex() const noexcept { return firstIndex; }  // the host's index of the first parameter

    // --- The set value: from the user, the host or a preset -----------------------------------------------
    virtual void SetParameter(int32_t /*index*/, double /*value*/) {}
    virtual double GetParameter(int32_t /*index*/) const { return 0; }
    virtual double GetParameterDefaultValue(int32_t /*index*/) const { return 0.5; }
    virtual RParameterType GetParameterType(int32_t /*index*/) const { return RParameterType::Float; }

    // --- The current value, which is audible and which controls show --------------------------------------
    // SetCurrent moves it away from the set value, for modulators and while a parameter glides. ResetCurrent
    // ends that. Call both with the plug-in's data lock held.
    virtual double GetCurrent(int32_t index) const { return GetParameter(index); }
    virtual void SetCurrent(int32_t /*index*/, double /*value*/) {}
    virtual void ResetCurrent(int32_t /*index*/) {}
    // Fired on the GUI thread when the current value has changed, while an editor is open
    // (RParameterNotifier).
    RCallback<ROnNotifyParams> changed;
    // Returns true if the current value glides to a new set value within a long block (RParameterGlides).
    virtual bool IsParameterInterpolated(int32_t /*index*/) const { return false; }

    // --- Texts --------------------------------------------------------------------------------------------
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
    // Returns the set value if the text can't be parsed.
    double ParseParameterValueName(int32_t index, const RString& text) const {
        double value = 0;
        return ReadValueText(index, text, value) ? value : GetParameter(index);
    }
    virtual RString GetParameterUnitsName(int32_t /*index*/) const { return {}; }

    // --- Random settings ----------------------------------------------------------------------------------
    // Returns the range in which random modulators move the parameter. From 0 to 0: they never do.
    virtual RRandomRange GetRandomRange() const { return {}; }
    // Sets new random values (amount 1), or values near the old ones. Don't call while sound is processed.
    virtual void Randomize(double /*amount*/) {}

    // --- Telling the host ---------------------------------------------------------------------------------
    // Call after the plug-in or its user has set a value. Hold no lock, because some hosts answer with a call
    // of their own.
    void SendAutomation(int32_t index) const { SendAutomationValue(index, GetParameter(index)); }
    void SendAllAutomation() const;
    void SendAutomationValue(int32_t index, double value) const;
    // Sends a slightly different value first, so that the host notices a change even if it has this value.
    void SendAutomationValueWithChange(int32_t index, double value) const;

    // --- To be set before the host or the sound starts ----------------------------------------------------
    std::function<void()> onSet;     // called after each change of a value, on the thread that changes it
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
