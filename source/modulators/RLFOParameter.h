#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "modulators/RParameterReference.h"
#include "modulators/RRange.h"
#include "plugin/effects/RPluginParameter.h"

// A target of a modulator or a multiparameter: a parameter of the plug-in, and the range in which it moves.
struct RLFOParameter {
    // `Banks` has one entry more, because interpolation at the last bank also reads the next.
    static constexpr int32_t maximalBankCount = 32;
    using Banks = std::array<float, maximalBankCount + 1>;

    RLFOParameter();
    RLFOParameter(const RLFOParameter&) = delete;

    // Copies all settings of the user. The object stays at its address for those who refer to it.
    RLFOParameter& operator=(const RLFOParameter& other);

    void Store(const RStoreContext& context, const RAudioPlugin& plugin, RSynchronizer& dataLock);
    void StoreRange(const RStoreContext& context);  // what hosts see of it
    bool HasDefaultRange() const noexcept;

    RRange GetRange() const noexcept {
        return {rangeMode, value.GetValue(), maxValue.GetValue(), range.GetValue()};
    }
    // The source and the result range from 0 to 1.
    double Map(double source, const RRange& usedRange) noexcept {
        if (isShaped) source = shapeComputer.GetValue(source);
        return usedRange.Map(isInverted ? 1 - 2 * source : 2 * source - 1);
    }

    RParameterReference target;
    RAtomicValue<bool> isEnabled = true;
    RAtomicValue<bool> isInverted = false;
    RAtomicValue<bool> isShaped = false;
    RAtomicValue<bool> usesFirstRange = false;  // the range of the first target, but not its inversion
    RAtomicValue<RRangeMode> rangeMode = RRangeMode::UpAndDown;
    // The value that the user had set, according to the loaded settings, for RModulation::Store; -1: none.
    double loadedValue = -1;

    RPluginParameter value;
    RPluginParameter maxValue;
    RPluginParameter range;

    // Maps the source's value to the one that is used. Hold the data lock while changing the shape, then
    // rebuild the computer from its points.
    REnvelope shape;
    REnvelopeComputer shapeComputer;

    // For multiparameters: the target's value in each bank. `position` counts from 0, and may be in between.
    double MapBank(double position) const noexcept {
        const auto bank = static_cast<size_t>(position);
        if (!isBankInterpolated) return banks[static_cast<size_t>(position + 0.5)];
        return std::lerp(banks[bank], banks[bank + 1], position - static_cast<double>(bank));
    }
    bool HasFilledBanks() const noexcept;
    Banks banks;
    RAtomicValue<bool> isBankInterpolated = true;

    // While the list learns: the range in which the user has moved the target. -1: it hasn't been touched.
    double lowestLearned = -1;
    double highestLearned = -1;
    bool removeIfUnmoved = false;  // when learning ends
};
