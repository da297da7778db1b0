#include "adapter/RBandModulation.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>
#include <vector>

#include "foundation/RRandom.h"

namespace {

// Gives 0 where there is nothing to choose.
int32_t Choose(int32_t count) {
    return count > 0 ? RRandom::GetIndex(count) : 0;
}

// As many as there are bands, from 0 to 1, about as far apart.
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

}  // namespace

void RModulateBands(RModulation& modulation, int32_t bandCount, RBandModulation kind) {
    modulation.DisableModulators();
    const bool movesLimits = kind <= RBandModulation::OverlappingLimits;
    const int32_t count = movesLimits ? bandCount - 1 : bandCount;
    if (count <= 0) return;

    const RString prefix = movesLimits                      ? RString("Band limit ")
                           : kind == RBandModulation::Gains ? RString("Band gain ")
                                                            : RString("Band panorama ");
    const std::vector<double> positions = MakePositions(bandCount);
    const auto getPosition = [&](int32_t place) { return positions[static_cast<size_t>(place)]; };
    double depth = 0.3 + 0.1 * RRandom::GetIndex(8);
    if (kind == RBandModulation::Gains) depth /= 2;

    const auto aim = [&](RLFOParameter& target, int32_t number) {
        target.target.Set(modulation.plugin, modulation.plugin.GetParameters().GetNames().FindExact(
                                                 prefix + RString::FromInteger(number)));
        target.isEnabled = true;
        if (!movesLimits) {
            target.rangeMode = RRangeMode::FullRange;
            target.value.value.Set(0.5);
            target.range.value.Set(depth);
            return;
        }
        // Each limit within its own interval, so that none crosses another, or anywhere about there.
        int32_t lowest = number - 1, highest = number;
        if (kind == RBandModulation::OverlappingLimits) {
            lowest = Choose(number);
            highest = number + Choose(count - number);
        }
        target.rangeMode = RRangeMode::Interval;
        target.value.value.Set(getPosition(lowest));
        target.maxValue.value.Set(getPosition(highest));
    };

    std::vector<int32_t> left(static_cast<size_t>(count));
    std::iota(left.begin(), left.end(), 1);
    for (RLFO& modulator : modulation.modulators) {
        if (left.empty()) return;
        const auto leftCount = static_cast<int32_t>(left.size());
        const bool isLast = &modulator == &modulation.modulators.back();
        const int32_t taken = isLast ? leftCount : 1 + Choose(leftCount);
        modulator.RemoveAll();
        for (int32_t place = 0; place < taken; ++place) {
            const auto chosen = left.begin() + Choose(static_cast<int32_t>(left.size()));
            RLFOParameter& target = place == 0 ? modulator[0] : modulator.Append();
            target.isInverted = place > 0 && RRandom::GetCoin();
            aim(target, *chosen);
            left.erase(chosen);
        }
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
    }
}
