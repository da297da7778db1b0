#include "modulators/RLFOParameter.h"

#include <algorithm>

namespace {

constexpr float emptyBank = 0.5f;

}  // namespace

RLFOParameter::RLFOParameter()
    : value{.name = "Value", .value = RParameterValue::MakePercents(0.5), .isRandomizable = false},
      maxValue{.name = "MaxValue", .value = RParameterValue::MakePercents(0.5), .isRandomizable = false},
      range{.name = "Range", .value = RParameterValue::MakePercents(1), .isRandomizable = false} {
    shape.AppendEndPoints(0, 1);
    shapeComputer.BuildFromPoints(shape);
    banks.fill(emptyBank);
}

RLFOParameter& RLFOParameter::operator=(const RLFOParameter& other) {
    target = other.target;
    isEnabled = other.isEnabled;
    for (RPluginParameter RLFOParameter::*const setting :
         {&RLFOParameter::value, &RLFOParameter::maxValue, &RLFOParameter::range})
        (this->*setting).value.Set((other.*setting).value.Get());
    rangeMode = other.rangeMode;
    isInverted = other.isInverted;
    usesFirstRange = other.usesFirstRange;
    isShaped = other.isShaped;
    shape = other.shape;
    shapeComputer = other.shapeComputer;
    banks = other.banks;
    isBankInterpolated = other.isBankInterpolated;
    loadedValue = other.loadedValue;
    lowestLearned = other.lowestLearned;
    highestLearned = other.highestLearned;
    removeIfUnmoved = other.removeIfUnmoved;
    return *this;
}

void RLFOParameter::Store(const RStoreContext& context, const RAudioPlugin& plugin, RSynchronizer& dataLock) {
    context.Store("ParameterEnabled", isEnabled, true);
    target.Store(context, plugin);
    StoreRange(context);
    RStoreRangeMode(context, rangeMode, RRangeMode::UpAndDown);
    context.Store("Invert", isInverted, false);
    context.Store("UseFirstRange", usesFirstRange, false);

    if (!context.saving && !context.item->FindSubItem("Shape")) return;
    context.Store("ShapeEnabled", isShaped, false);
    shape.Store(context.GetSubItem("Shape"), &dataLock);
    if (!context.saving) shapeComputer.BuildFromPoints(shape);
}

// Settings that are missing in a file get the fallbacks below, which can differ from a new target's.
void RLFOParameter::StoreRange(const RStoreContext& context) {
    value.value.Store(context, "Value", 0.5);
    maxValue.value.Store(context, "MaxValue", 1);
    range.value.Store(context, "Range", 1);
}

bool RLFOParameter::HasFilledBanks() const noexcept {
    return std::ranges::any_of(banks, [](float bank) { return bank != emptyBank; });
}

bool RLFOParameter::HasDefaultRange() const noexcept {
    return std::ranges::all_of(std::array{&value, &maxValue, &range}, [](const RPluginParameter* setting) {
        return setting->value.Get() == setting->value.defaultValue;
    });
}
