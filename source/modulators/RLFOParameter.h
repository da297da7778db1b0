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

// A target of a modulator or a multiparameter: a parameter of the plug-in, and where it is taken.
struct RLFOParameter {
    // Between the last bank and the one after it nothing is left to interpolate.
    static constexpr int32_t maximalBankCount = 32;
    using Banks = std::array<float, maximalBankCount + 1>;

    RLFOParameter();
    RLFOParameter(const RLFOParameter&) = delete;

    // Takes everything that the user has set, but stays the same object for those who refer to it.
    RLFOParameter& operator=(const RLFOParameter& other);

    void Store(const RStoreContext& context, const RAudioPlugin& plugin);
    void StoreRange(const RStoreContext& context);  // what hosts see of it
    bool HasUsualRange() const noexcept;

    RRange GetRange() const noexcept {
        return {rangeMode, value.GetValue(), maxValue.GetValue(), range.GetValue()};
    }
    // The source is from 0 to 1, and so is the result.
    double Map(double source, const RRange& usedRange) noexcept {
        if (isShaped) source = shapeComputer.GetValue(source);
        return usedRange.Map(isInverted ? 1 - 2 * source : 2 * source - 1);
    }

    RParameterReference target;
    RLiveValue<bool> isEnabled = true;
    RLiveValue<bool> isInverted = false;
    RLiveValue<bool> isShaped = false;
    RLiveValue<bool> usesFirstRange = false;  // that of the first target in the list, but not its inversion
    RLiveValue<RRangeMode> rangeMode = RRangeMode::UpAndDown;
    // What the loaded settings say that the user had set, for RModulation::Store; -1: nothing.
    double loadedValue = -1;

    RPluginParameter value;
    RPluginParameter maxValue;
    RPluginParameter range;

    // From the source's value to the one that counts. Who changes the shape holds the data lock, and builds
    // the computer from its points again.
    REnvelope shape;
    REnvelopeComputer shapeComputer;

    // Of multiparameters: where each bank takes the target. The place counts from 0, and can be between two.
    double MapBank(double place) const noexcept {
        const auto bank = static_cast<size_t>(place);
        if (!isBankInterpolated) return banks[static_cast<size_t>(place + 0.5)];
        return std::lerp(banks[bank], banks[bank + 1], place - static_cast<double>(bank));
    }
    bool HasFilledBanks() const noexcept;
    Banks banks;
    RLiveValue<bool> isBankInterpolated = true;

    // While the list learns: where the user has moved the target. -1: he has not touched it.
    double lowestSeen = -1;
    double highestSeen = -1;
    bool mustMoveToStay = false;  // else it goes when learning ends
};
