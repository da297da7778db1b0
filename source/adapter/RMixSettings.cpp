#include "adapter/RMixSettings.h"

namespace {

RPluginParameter MakeLevel(const RString& name) {
    return {.name = name, .value = RParameterValue::MakePercents(1), .isRandomizable = false};
}

RPluginParameter MakeGain(const RString& name) {
    return {.name = name, .value = RParameterValue::MakeDecibels(-24, 24, 0), .isRandomizable = false};
}

// Lists all fields. A new one doesn't compile until it is added here: then add it to Store, too.
[[maybe_unused]] void CountFields(const RMixSettings& settings) {
    [[maybe_unused]] const auto& [wet, dry, inputGain, outputGain, wetScalesGains, wetScalesPanoramas,
                                  crossover, slope, areBandsLinked, isEditingPanorama] = settings;
}

}  // namespace

RMixSettings::RMixSettings()
    : wet{MakeLevel("Wet")},
      dry{MakeLevel("Dry")},
      inputGain(MakeGain("Input gain")),
      outputGain(MakeGain("Output gain")) {}

void RMixSettings::StoreCrossover(const RStoreContext& context, RAtomicValue<RCrossoverKind>& kind) {
    bool hasLinearPhase = kind != RCrossoverKind::Analog;
    bool hasConstantQ = kind == RCrossoverKind::Hybrid;
    context.Store("LinearPhaseCrossover", hasLinearPhase);
    context.Store("LinearPhaseCrossoverFixedQ", hasConstantQ);
    if (!context.saving)
        kind = !hasLinearPhase ? RCrossoverKind::Analog
               : hasConstantQ  ? RCrossoverKind::Hybrid
                               : RCrossoverKind::LinearPhase;
}

void RMixSettings::Hold::Store(const RStoreContext& context, const RString& level) {
    context.Store(level + "0", isOff, false);
    context.Store(level + "100", isFull, false);
}

void RMixSettings::StoreHolds(const RStoreContext& context) {
    wet.hold.Store(context, "DryWet");
    dry.hold.Store(context, "DryWet2");
}

void RMixSettings::Store(const RStoreContext& context) {
    const auto storeParameter = [&](const RString& name, RPluginParameter& parameter) {
        parameter.value.Store(context, name, parameter.value.defaultValue);
    };
    const auto storeLevel = [&](const RString& name, Level& level) {
        storeParameter(name, level.parameter);
        level.hold.Store(context, name);
    };

    // The fallbacks are for settings in which these are missing. They can differ from a new plug-in's.
    context.StoreAlways("CrossoverMode", slope, RCrossoverGeneralizedType::Slope24);
    StoreCrossover(context, crossover);
    context.StoreAlways("DryWetAffectsInputGain", wetScalesGains, false);
    context.Store("DryWetAffectsInputPan", wetScalesPanoramas, true);
    context.Store("Link", areBandsLinked);
    context.Store("EditBandPanorama", isEditingPanorama, false);
    storeLevel("DryWet", wet);
    storeLevel("DryWet2", dry);
    storeParameter("InputGain", inputGain);
    storeParameter("OutputGain", outputGain);
}
