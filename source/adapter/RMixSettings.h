#pragma once

#include <cstdint>

#include "dsp/crossovers/RCrossover.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

enum class RCrossoverKind : int32_t { Analog, LinearPhase, Hybrid };

// The settings that the bands have in common.
struct RMixSettings {
    // Buttons that hold a level at 0% or 100% for a while.
    struct Hold {
        RAtomicValue<bool> isOff = false;
        RAtomicValue<bool> isFull = false;
        void Store(const RStoreContext& context, const RString& level);
    };
    struct Level {
        double Get() const noexcept { return hold.isFull ? 1 : hold.isOff ? 0 : parameter.GetValue(); }

        RPluginParameter parameter;
        Hold hold = {};
    };

    RMixSettings();
    void Store(const RStoreContext& context);
    // Parts of Store.
    static void StoreCrossover(const RStoreContext& context, RAtomicValue<RCrossoverKind>& kind);
    void StoreHolds(const RStoreContext& context);

    Level wet;
    Level dry;
    RPluginParameter inputGain;  // in dB
    RPluginParameter outputGain;
    RAtomicValue<bool> wetScalesGains = true;      // the gains of the bands fade away with the wet level
    RAtomicValue<bool> wetScalesPanoramas = true;  // likewise
    RAtomicValue<RCrossoverKind> crossover = RCrossoverKind::Analog;
    RAtomicValue<RCrossoverGeneralizedType> slope = RCrossoverGeneralizedType::Slope24;
    RAtomicValue<bool> areBandsLinked = false;     // a change of the effect in one band applies to all
    RAtomicValue<bool> isEditingPanorama = false;  // the band graph shows panoramas in place of gains
};
