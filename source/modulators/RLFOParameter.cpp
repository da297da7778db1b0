#include "modulators/RLFOParameter.h"

#include <algorithm>

namespace {

RPluginParameter MakeFraction(const RString& name, double defaultValue) {
    return {.name = name, .value = RParameterValue::MakeFloat(0, 1, defaultValue, &RUnit::Percents)};
}

}  // namespace

RLFOParameter::RLFOParameter()
    : value(MakeFraction("Value", 0.5)),
      maxValue(MakeFraction("MaxValue", 0.5)),
      range(MakeFraction("Range", 1)) {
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
    userValue = other.userValue;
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
    auto mode = static_cast<int32_t>(context.saving ? rangeMode.Get() : RRangeMode::UpAndDown);
    context.Store("FullRange", mode);
    if (!context.saving) rangeMode = static_cast<RRangeMode>(mode);
    isInverted.Store(context, "Invert", false);
    usesFirstRange.Store(context, "UseFirstRange", false);

    if (!context.saving && !context.item->FindSubItem("Shape")) return;
    isShaped.Store(context, "ShapeEnabled", false);
    shape.Store(context.GetSubItem("Shape"));
    if (!context.saving) shapeComputer.BuildFromPoints(shape);
}
