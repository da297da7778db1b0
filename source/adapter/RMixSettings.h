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
        bool isOff = false;
        bool isFull = false;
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
    static void StoreCrossover(const RStoreContext& context, RCrossoverKind& kind);
    void StoreHolds(const RStoreContext& context);

    Level wet;
    Level dry;
    RPluginParameter inputGain;  // in dB
    RPluginParameter outputGain;
    bool wetScalesGains = true;      // the gains of the bands fade away with the wet level
    bool wetScalesPanoramas = true;  // likewise
    RCrossoverKind crossover = RCrossoverKind::Analog;
    RCrossoverGeneralizedType slope = RCrossoverGeneralizedType::Slope24;
    bool areBandsLinked = false;     // a change of the effect in one band applies to all
    bool isEditingPanorama = false;  // the band graph shows panoramas in place of gains
};
