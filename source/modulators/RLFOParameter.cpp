#include "modulators/RLFOParameter.h"

#include <algorithm>

RLFOParameter::RLFOParameter()
    : value{.name = "Value", .value = RParameterValue::MakePercents(0.5)},
      maxValue{.name = "MaxValue", .value = RParameterValue::MakePercents(0.5)},
      range{.name = "Range", .value = RParameterValue::MakePercents(1)} {
    shape.AppendEndPoints(0, 1);
    shapeComputer.BuildFromPoints(shape);
    banks.fill(0.5f);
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
    lowestSeen = other.lowestSeen;
    highestSeen = other.highestSeen;
    mustMoveToStay = other.mustMoveToStay;
    return *this;
}

void RLFOParameter::Store(const RStoreContext& context, const RAudioPlugin& plugin) {
    isEnabled.Store(context, "ParameterEnabled", true);
    target.Store(context, plugin);

    // A setting that a file does not name is not always the one of a new target.
    value.value.Store(context, "Value", 0.5);
    maxValue.value.Store(context, "MaxValue", 1);
    range.value.Store(context, "Range", 1);
    RStoreRangeMode(context, rangeMode, RRangeMode::UpAndDown);
    isInverted.Store(context, "Invert", false);
    usesFirstRange.Store(context, "UseFirstRange", false);

    if (!context.saving && !context.item->FindSubItem("Shape")) return;
    isShaped.Store(context, "ShapeEnabled", false);
    shape.Store(context.GetSubItem("Shape"));
    if (!context.saving) shapeComputer.BuildFromPoints(shape);
}
