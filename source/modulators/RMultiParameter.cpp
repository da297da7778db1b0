#include "modulators/RMultiParameter.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "foundation/RFlagScope.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "modulators/RModulation.h"
#include "plugin/parameters/RDescribedParameter.h"
#include "values/RTypedText.h"

// The value as hosts see it: its texts depend on the mode and on the first target.
class RMultiParameter::ValueParameter final : public RDescribedParameter {
public:
    explicit ValueParameter(RMultiParameter& shown)
        : RDescribedParameter(shown.value, {}), multiParameter(shown) {
        onSet = [this] { multiParameter.UpdateTargets(); };
    }

    // If a modulator moves the value temporarily, the targets move temporarily, too.
    void SetCurrent(int32_t, double position) override {
        multiParameter.value.value.SetCurrent(position);
        multiParameter.UpdateTargets(true);
    }
    void ResetCurrent(int32_t) override { multiParameter.value.value.ResetCurrent(); }

    double GetParameterDefaultValue(int32_t) const override { return multiParameter.defaultValue; }
    RString GetParameterValueName(int32_t index) const override {
        return multiParameter.GetValueText(GetParameter(index));
    }
    RString GetParameterValueNameFrom01(int32_t, double value) const override {
        return multiParameter.GetValueText(value);
    }
    bool ReadValueText(int32_t, const RString& text, double& result) const override {
        return multiParameter.ReadValueText(text, result);
    }

private:
    RMultiParameter& multiParameter;
};

RMultiParameter::RMultiParameter(RModulation& modulation, int32_t multiParameterNumber)
    : RParameterToEditContainer(modulation),
      value{.name = "MultiParameter " + RString::FromInteger(multiParameterNumber),
            .value = RParameterValue::MakeFloat(0, 1, 0.5),
            .isRandomizable = false},
      switchTime{
          .name = "Switch time",
          .value = RParameterValue::MakeFloat(0, 60, 1, &RUnit::Milliseconds, RParameterValue::Squared),
          .isRandomizable = false,
          .compatibilityOrder = 3} {}

// Songs refer to the parameters by number, so the order must not change.
void RMultiParameter::AddParameters() {
    RHostParameters& host = owner.plugin.GetParameters();
    host.Add(std::make_unique<ValueParameter>(*this));
    AddRangeParameters(0, value.name, {3, 3, 3});
    host.Add(switchTime, value.name);
    for (int32_t index = 1; index < automatableCount; ++index)
        AddRangeParameters(index, value.name, {71, 71, 71});
}

// --- Sound ------------------------------------------------------------------------------------------------

bool RMultiParameter::Move(int32_t frames, double sampleRate) noexcept {
    if (isUpdatePending.exchange(false)) UpdateTargets();
    if (!IsSwitch() || IsLearning()) return false;
    const bool isTrigger = mode == RMultiParameterMode::Trigger;
    if (IsMoving()) {
        const double totalFrames = switchTime.GetValue() * sampleRate;
        const double distance = frames < totalFrames ? frames / totalFrames : 1;
        position = std::clamp(position + (isRising ? distance : -distance), 0.0, 1.0);
        if (isTrigger && position == 1) isRising = false;
    }
    const bool isPressed = value.GetValue() >= 0.5;
    if (isPressed || !isTrigger) isRising = isPressed;  // a trigger completes its movement by itself
    if (isPressed && isTrigger) value.value.Set(0);
    // If a modulator has pressed the switch, the targets move temporarily until it has come back.
    isMovedTemporarily = value.value.HasTemporaryValue() || (isMovedTemporarily && IsMoving());
    if (isMovedTemporarily || position != userPosition) UpdateTargets(isMovedTemporarily);
    return IsMoving();
}

void RMultiParameter::Restart() noexcept {
    if (!std::exchange(isMovedTemporarily, false)) return;
    position = userPosition;
    isRising = mode == RMultiParameterMode::Switch && value.value.Get() >= 0.5;
}

void RMultiParameter::UpdateTargets(bool areTemporary) noexcept {
    const auto data = RSynchronizerLock::Try(owner.dataLock);
    if (!data) {
        isUpdatePending = true;
        return;
    }
    if (isUpdating || IsLearning()) return;
    const RFlagScope updating(isUpdating);
    if (IsSwitch() && !areTemporary) userPosition = position;
    const double newPosition = IsSwitch() ? position : areTemporary ? value.GetValue() : value.value.Get();
    if (mode == RMultiParameterMode::Banks) {
        for (const RLFOParameter& target : GetTargets())
            if (target.isEnabled)
                owner.MoveParameter(target.target.GetIndex(), target.MapBank(newPosition * (bankCount - 1)),
                                    areTemporary);
    } else {
        MoveTargets(newPosition, areTemporary);
    }
}

// --- Banks ------------------------------------------------------------------------------------------------

void RMultiParameter::LoadBank(int32_t bank) noexcept {
    value.value.Set(static_cast<double>(bank) / (bankCount - 1));
    UpdateTargets();
}

void RMultiParameter::SaveBank(int32_t bank) noexcept {
    for (RLFOParameter& target : GetTargets())
        if (const int32_t parameter = target.target.GetIndex(); parameter >= 0)
            target.banks[static_cast<size_t>(bank)] =
                static_cast<float>(owner.plugin.GetParameter(parameter));
}

void RMultiParameter::ArrangeBanks(const std::vector<int32_t>& order) {
    for (RLFOParameter& target : GetTargets()) {
        const RLFOParameter::Banks before = target.banks;
        for (size_t index = 0; index < order.size(); ++index)
            target.banks[index] = before[static_cast<size_t>(order[index])];
    }
}

// --- Texts ------------------------------------------------------------------------------------------------

double RMultiParameter::Map(RLFOParameter& target, double from) const noexcept {
    return mode == RMultiParameterMode::Banks ? target.MapBank(from * (bankCount - 1))
                                              : target.Map(from, target.GetRange());
}

// Copies it with the lock held, because the audio thread uses the shape of the original.
void RMultiParameter::CopyFirstTarget(RLFOParameter& copy) const {
    const RSynchronizerLock guard(owner.dataLock);
    copy = (*this)[0];
}

RString RMultiParameter::GetValueText(double shownValue) const {
    if (valueMode == RMultiParameterValueMode::ByFirstParameter) {
        RLFOParameter first;
        CopyFirstTarget(first);
        return first.target.GetText(owner.plugin, Map(first, shownValue));
    }
    if (mode == RMultiParameterMode::Banks) return RFormat("{0.2}", shownValue * (bankCount - 1) + 1);
    return RPercentToText(shownValue);
}

bool RMultiParameter::ReadValueText(const RString& text, double& result) const {
    double number = 0;
    if (valueMode == RMultiParameterValueMode::ByFirstParameter)
        return (*this)[0].target.ReadText(owner.plugin, text, number) && FindValue(number, result);
    if (mode == RMultiParameterMode::Banks) {
        if (!RTypedToNumber(text, "{0}", number)) return false;
        number = (number - 1) / (bankCount - 1);
    } else if (!RTextToPercent(text, number)) {
        return false;
    }
    result = std::clamp(number, 0.0, 1.0);
    return true;
}

// Finds the value of the multiparameter that moves the first target there. A typed text is rounded, so it is
// enough if the target shows the same text.
bool RMultiParameter::FindValue(double firstTargetValue, double& found) const {
    RLFOParameter first;
    CopyFirstTarget(first);
    const RString text = first.target.GetText(owner.plugin, firstTargetValue);
    const auto getDistance = [&](double from) { return std::abs(Map(first, from) - firstTargetValue); };
    const auto isNearer = [&](double a, double b) { return getDistance(a) < getDistance(b); };
    const int32_t partCount = mode == RMultiParameterMode::Banks ? bankCount - 1 : 1;
    for (int32_t part = 0; part < partCount; ++part) {
        const double begin = static_cast<double>(part) / partCount;
        const double end = static_cast<double>(part + 1) / partCount;
        const bool isFalling = Map(first, begin) > Map(first, end);
        double low = begin, high = end;
        for (int32_t halving = 0; halving < 50; ++halving) {
            const double middle = (low + high) / 2;
            const bool isBelow = Map(first, middle) < firstTargetValue;
            (isBelow != isFalling ? low : high) = middle;
        }
        const double nearest = std::min({begin, end, low, high}, isNearer);
        if (getDistance(nearest) > 1e-8 && GetValueText(nearest) != text) continue;
        found = nearest;
        return true;
    }
    return false;
}

// --- Settings ---------------------------------------------------------------------------------------------

void RMultiParameter::Reset() {
    RemoveAll();
    CancelLearning();
    name = group = info = {};
    isEnabled = false;
    value.value.Set(0.5);
    defaultValue = 0.5;
    switchTime.value.Set(1);
    mode = RMultiParameterMode::Normal;
    valueMode = RMultiParameterValueMode::Percents;
    bankCount = 4;
    position = 0;
    userPosition = 0;
    isRising = isMovedTemporarily = isUpdatePending = false;
}

void RMultiParameter::Store(const RStoreContext& context) {
    context.Store("Name", name, {});
    context.Store("Enabled", isEnabled, false);
    context.Store("Group", group, {});
    context.Store("Info", info, {});
    context.StoreAlways("Mode", mode, RMultiParameterMode::Normal);
    context.StoreAlways("ValueMode", valueMode, RMultiParameterValueMode::Percents);
    switchTime.value.Store(context, "SwitchTime", 1);
    double newValue = value.value.Get();
    context.Store("Value", newValue);
    if (!context.saving) value.value.Set(newValue);
    context.Store("DefaultValue", defaultValue, 0.5);
    context.Store("BankCount", bankCount, 4);
    if (!context.saving) bankCount = std::clamp(bankCount.Get(), 2, maximalBankCount);
    // The targets are saved on their way if the switch is moving, so it continues from there.
    const double end = IsSwitch() && value.value.Get() >= 0.5 ? 1 : 0;
    double storedPosition = IsSwitch() ? userPosition.Get() : end;
    context.Store("Position", storedPosition, end);
    StoreTargets(context);
    if (context.saving) return;

    CancelLearning();
    position = std::clamp(storedPosition, 0.0, 1.0);
    userPosition = position;
    isRising = mode == RMultiParameterMode::Switch && end == 1;
    isMovedTemporarily = isUpdatePending = false;
}

// Filled banks are kept while another mode is in use.
void RMultiParameter::StoreTarget(RLFOParameter& target, const RStoreContext& context) {
    const int32_t bytes = bankCount * static_cast<int32_t>(sizeof(float));
    const bool hasBanks =
        context.saving ? target.HasFilledBanks() : context.item->GetText().Length() == 2 * bytes;
    context.Store("Interpolate", target.isBankInterpolated, true);
    if (mode != RMultiParameterMode::Banks && !hasBanks) return;
    if (context.saving) return context.item->SetBinaryValue(target.banks.data(), bytes, false);
    context.item->GetBinaryValue(target.banks.data(), bytes, false);
    for (float& bank : target.banks)
        bank = bank > 0 ? std::min(bank, 1.0f) : 0;
}
