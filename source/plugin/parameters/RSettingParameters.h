#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/RLock.h"
#include "plugin/effects/RParameterValue.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/RAtomicValue.h"

// The settings of one object as consecutive host parameters. A table describes each of them.
class RSettingParameters final : public RAutomationAdapter {
public:
    struct Setting {
        RString name;
        const RParameterValue& prototype;  // its limits and texts (not its value); must outlive this object
        std::function<double()> read;      // returns NaN if there is no such setting now
        std::function<void(double)> write;
        std::function<void()> update;  // updates the object after a change; may be null
        const void* field = nullptr;   // the setting's address in the object, for FindField
        // Where the object reads the value that modulators give the setting; NaN: none. If this is null,
        // modulators set the setting itself, as the user does.
        RAtomicValue<double>* modulated = nullptr;
    };
    using Table = std::vector<Setting>;

    // The lock prevents changes during a block of sound. `randomizeObject` is called with this lock held; it
    // gives the object all new settings and updates it. (A small random change isn't possible: changing a few
    // settings already makes another waveform.)
    RSettingParameters(Table settingsTable, RSynchronizer& soundLock, const RString& idPrefix,
                       std::function<void()> randomizeObject = {});

    int32_t FindField(const void* field) const noexcept;  // -1: it is not in the table

    void SetParameter(int32_t index, double value) override;
    double GetParameter(int32_t index) const override { return Normalize(index, At(index).read()); }
    double GetCurrent(int32_t index) const override;
    void SetCurrent(int32_t index, double value) override;
    void ResetCurrent(int32_t index) override;
    RString GetParameterName(int32_t index) const override { return At(index).name; }
    RString GetParameterValueName(int32_t index) const override;
    RString GetParameterValueNameFrom01(int32_t index, double value) const override;
    bool ReadValueText(int32_t index, const RString& text, double& value) const override;
    bool IsParameterInterpolated(int32_t) const override { return isInterpolated; }
    void Randomize(double amount) override;

    // Set this before the sound starts.
    bool isInterpolated = true;

private:
    const Setting& At(int32_t index) const { return settings[static_cast<size_t>(index)]; }
    double Normalize(int32_t index, double plain) const;
    void Move(const Setting& setting, double plain);

    const Table settings;
    RSynchronizer& lock;
    const std::function<void()> randomize;
};
