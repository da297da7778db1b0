#include "plugin/processing/RChannelLayout.h"

#include <numeric>

void RChannelLayout::Choose(RChannelMode mode, const Surround& surround, int32_t channels) {
    channelCount = std::clamp(channels, 1, groupStride);
    const bool hasPair = channelCount >= 2;
    isMidSide = hasPair && RIsMidSide(mode);
    invertsRight = hasPair && mode == RChannelMode::LeftRightNegative;

    const auto isProcessed = [&](int32_t channel) {
        switch (mode) {
            case RChannelMode::Left:
            case RChannelMode::Mono:
                return channel == 0;
            case RChannelMode::Right:
            case RChannelMode::Stereo:
                return channel == 1 || !hasPair;
            case RChannelMode::Surround:
                return surround[static_cast<size_t>(channel)] || channelCount <= 2;
            default:
                return channel < 2;
        }
    };
    std::iota(order.begin(), order.end(), 0);
    const auto firstUnprocessed =
        std::stable_partition(order.begin(), order.begin() + channelCount, isProcessed);
    processedCount = static_cast<int32_t>(firstUnprocessed - order.begin());
}
