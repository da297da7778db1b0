#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "modulators/RParameterToEditContainer.h"
#include "values/REnumNames.h"

enum class RMultiParameterMode : int32_t { Normal, Switch, Trigger, Banks };
template <>
inline constexpr REnumTable<RMultiParameterMode::Banks> REnumNames<RMultiParameterMode>{
    {"Normal", "Switch", "Trigger", "Banks"}};

// How the value is shown and typed.
enum class RMultiParameterValueMode : int32_t { Percents, ByFirstParameter };
template <>
inline constexpr REnumTable<RMultiParameterValueMode::ByFirstParameter> REnumNames<RMultiParameterValueMode>{
    {"Percents", "By first parameter"}};

// One value that moves several targets at once: as a knob, as a switch that takes its time, or as a position
// between banks, which have a value for each target.
class RMultiParameter final : public RParameterToEditContainer {
public:
    static constexpr int32_t maximalBankCount = RLFOParameter::maximalBankCount;

    RMultiParameter(RModulation& modulation, int32_t multiParameterNumber);  // from 1

    void AddParameters();

    // --- On the audio thread ------------------------------------------------------------------------------
    // Call before each step, with the frames since the last one. Returns true while a switch moves.
    bool Move(int32_t frames, double sampleRate) noexcept;
    // Call when the host starts anew. A switch that a modulator moves begins at the user's position again.
    void Restart() noexcept;

    // --- On any thread ------------------------------------------------------------------------------------
    // Moves the targets according to the value: at once, or with the next block if the data lock is taken.
    void UpdateTargets(bool areTemporary = false) noexcept;
    // True if the user has a button in place of a knob.
    bool IsSwitch() const noexcept {
        return mode == RMultiParameterMode::Switch || mode == RMultiParameterMode::Trigger;
    }
    // Call when the user presses the switch. The value of a trigger stays 0.
    void Toggle() noexcept {
        if (mode == RMultiParameterMode::Trigger)
            isRising = true;
        else
            value.value.Set(value.value.Get() < 0.5);
    }

    RString GetValueText(double shownValue) const;
    // Returns false if the text can't be parsed.
    bool ReadValueText(const RString& text, double& result) const;

    // --- Banks, counted from 0, with both locks held (RModulation::Change) ---------------------------------
    void LoadBank(int32_t bank) noexcept;  // moves the targets to their values in the bank
    void SaveBank(int32_t bank) noexcept;  // stores the current values of the targets
    // Changes the order of the banks. `order` contains the old index for each place.
    void ArrangeBanks(const std::vector<int32_t>& order);

    void Reset();
    void Store(const RStoreContext& context);

    RString name;  // empty: the user has given none
    RString group;
    RString info;
    RAtomicValue<bool> isEnabled = false;  // only stored, not used
    RPluginParameter value;
    RAtomicValue<double> defaultValue = 0.5;  // to which the user resets the knob
    RPluginParameter switchTime;              // in seconds, from one end to the other
    RAtomicValue<RMultiParameterMode> mode = RMultiParameterMode::Normal;
    RAtomicValue<RMultiParameterValueMode> valueMode = RMultiParameterValueMode::Percents;
    RAtomicValue<int32_t> bankCount = 4;  // at least 2

private:
    class ValueParameter;

    // At the top, a trigger turns back, and a switch stays.
    bool IsMoving() const noexcept {
        return isRising ? position < 1 || mode == RMultiParameterMode::Trigger : position > 0;
    }
    // Returns the target's value for a value of the multiparameter. Both range from 0 to 1.
    double Map(RLFOParameter& target, double from) const noexcept;
    void CopyFirstTarget(RLFOParameter& copy) const;
    bool FindValue(double firstTargetValue, double& found) const;
    void StoreTarget(RLFOParameter& target, const RStoreContext& context) override;
    RPluginParameter& GetKnob() override { return value; }

    double position = 0;  // of a switch, from 0 to 1: moves the current values of the targets
    RAtomicValue<double> userPosition = 0;  // the same without modulators: has moved the set values
    RAtomicValue<bool> isRising = false;
    bool isMovedTemporarily = false;

    bool isUpdating = false;  // a target can be another multiparameter, and lead back here
    std::atomic<bool> isUpdatePending = false;
};
