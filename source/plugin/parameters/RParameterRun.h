#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/RLock.h"
#include "plugin/effects/RParameterValue.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/RLiveValue.h"

// The settings of one object as parameters in a row, each described by a line of a table.
class RParameterRun final : public RAutomationAdapter {
public:
    struct Setting {
        RString name;
        const RParameterValue& form;   // its limits and texts; it stays, and its own value is of no use
        std::function<double()> read;  // NaN: there is no such setting at present
        std::function<void(double)> write;
        std::function<void()> update;  // the object, after a change; null: nobody has to know
        const void* field = nullptr;   // where the object keeps it, for those who change it there
        // Where the object looks for what modulators make of it, NaN for nothing. Null: it looks nowhere, and
        // they set it as its user does.
        RLiveValue<double>* moved = nullptr;
    };
    using Table = std::vector<Setting>;

    // The lock keeps changes away from a block of sound. Who randomizes has it too, and updates the object,
    // which gets all new settings: a few others already make another waveform.
    RParameterRun(Table settingsTable, RSynchronizer& soundLock, const RString& idPrefix,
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

    // To be set before the sound begins.
    bool isInterpolated = true;

private:
    const Setting& At(int32_t index) const { return settings[static_cast<size_t>(index)]; }
    double Normalize(int32_t index, double plain) const;
    void Move(const Setting& setting, double plain);

    const Table settings;
    RSynchronizer& lock;
    const std::function<void()> randomize;
};
