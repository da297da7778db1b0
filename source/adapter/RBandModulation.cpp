#include "adapter/RBandModulation.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "foundation/RRandom.h"

namespace {

// Returns 0 if there is nothing to choose from.
int32_t Choose(int32_t count) {
    return count > 0 ? RRandom::GetIndex(count) : 0;
}

// Returns a position from 0 to 1 for each band, at roughly equal distances.
std::vector<double> MakePositions(int32_t bandCount) {
    const auto getDeviation = [] { return std::pow(RRandom::GetUniform() - 0.5, 2); };
    if (bandCount == 2) {
        const double first = (getDeviation() + 0.5) / 2;
        return {first, 1 - first};
    }
    std::vector<double> positions;
    for (int32_t number = 1; number <= bandCount; ++number)
        positions.push_back((number + getDeviation()) / (bandCount + 1));
    std::sort(positions.begin(), positions.end());
    return positions;
}

// The choices that all targets share.
struct Plan {
    RBandModulation kind;
    int32_t count;                  // of the limits, gains or panoramas that are moved
    std::vector<double> positions;  // limits move between these
    double depth;                   // how far gains and panoramas move
};

bool MovesLimits(RBandModulation kind) {
    return kind <= RBandModulation::OverlappingLimits;
}

double ChooseDepth(RBandModulation kind) {
    const double depth = 0.3 + 0.1 * RRandom::GetIndex(8);
    return kind == RBandModulation::Gains ? depth / 2 : depth;
}

RString GetParameterName(RBandModulation kind, int32_t number) {
    const RString prefix = MovesLimits(kind)                ? RString("Band limit ")
                           : kind == RBandModulation::Gains ? RString("Band gain ")
                                                            : RString("Band panorama ");
    return prefix + RString::FromInteger(number);
}

void MoveLimit(RLFOParameter& target, int32_t number, const Plan& plan) {
    // Each limit moves in its own interval, so that none crosses another, or in a random range around that.
    int32_t lowest = number - 1, highest = number;
    if (plan.kind == RBandModulation::OverlappingLimits) {
        lowest = Choose(number);
        highest = number + Choose(plan.count - number);
    }
    target.rangeMode = RRangeMode::Interval;
    target.value.value.Set(plan.positions[static_cast<size_t>(lowest)]);
    target.maxValue.value.Set(plan.positions[static_cast<size_t>(highest)]);
}

void MoveLevel(RLFOParameter& target, const Plan& plan) {
    target.rangeMode = RRangeMode::FullRange;
    target.value.value.Set(0.5);
    target.range.value.Set(plan.depth);
}

// Makes the target move the limit, gain or panorama with this number, from 1.
void AssignTarget(RLFOParameter& target, int32_t number, const Plan& plan, const RAudioPlugin& plugin) {
    target.target.Set(plugin,
                      plugin.GetParameters().GetNames().FindExact(GetParameterName(plan.kind, number)));
    target.isEnabled = true;
    if (MovesLimits(plan.kind))
        MoveLimit(target, number, plan);
    else
        MoveLevel(target, plan);
}

}  // namespace

void RModulateBands(RModulation& modulation, int32_t bandCount, RBandModulation kind) {
    modulation.DisableModulators();
    const int32_t count = MovesLimits(kind) ? bandCount - 1 : bandCount;
    if (count <= 0) return;
    const Plan plan{kind, count, MakePositions(bandCount), ChooseDepth(kind)};

    std::vector<int32_t> remaining(static_cast<size_t>(count));
    std::iota(remaining.begin(), remaining.end(), 1);
    for (RLFO& modulator : modulation.modulators) {
        if (remaining.empty()) return;
        const auto remainingCount = static_cast<int32_t>(remaining.size());
        const bool isLast = &modulator == &modulation.modulators.back();
        const int32_t taken = isLast ? remainingCount : 1 + Choose(remainingCount);
        modulator.RemoveAll();
        for (int32_t index = 0; index < taken; ++index) {
            const auto chosen = remaining.begin() + Choose(static_cast<int32_t>(remaining.size()));
            RLFOParameter& target = index == 0 ? modulator[0] : modulator.Append();
            target.isInverted = index > 0 && RRandom::FlipCoin();
            AssignTarget(target, *chosen, plan, modulation.plugin);
            remaining.erase(chosen);
        }
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
    }
}
