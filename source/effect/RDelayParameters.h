#pragma once

#include <array>
#include <cstdint>

#include "plugin/RAudioPluginHostSync.h"
#include "plugin/RPluginParameter.h"

// The settings of the delay. Hosts number them in this order, and settings in files go by their identifiers:
// both must stay.
class RDelayParameters {
public:
    static constexpr int32_t TapCount = 2;

    enum Global : int32_t {
        DelayMode,
        FilterMode,
        MinFrequency,
        MaxFrequency,
        Resonance,
        Saturation,
        GlobalCount
    };
    // `Tap` is the group; its switch turns the tap on.
    enum OfTap : int32_t {
        Tap,
        Feedback,
        Gain,
        Panorama,
        Delay,
        LeftOffset,
        RightOffset,
        Mode,
        Freeze,
        OfTapCount
    };
    enum OfSync : int32_t { Sync, SyncLength, SyncType, OfSyncCount };
    static constexpr int32_t Count = GlobalCount + TapCount * OfTapCount + TapCount * OfSyncCount;

    enum DelayModes : int32_t { Parallel, Serial };
    enum FilterModes : int32_t { InputFilter, FeedbackFilter };

    RDelayParameters();
    RDelayParameters(const RDelayParameters&) = delete;
    RDelayParameters& operator=(const RDelayParameters&) = delete;

    static constexpr int32_t GetIndex(int32_t tap, OfTap parameter) {
        return GlobalCount + tap * OfTapCount + parameter;
    }
    RPluginParameter& Get(Global parameter) noexcept { return all[parameter]; }
    RPluginParameter& Get(int32_t tap, OfTap parameter) noexcept { return all[GetIndex(tap, parameter)]; }
    const RAudioPluginHostSync& GetSync(int32_t tap) const noexcept { return syncs[tap]; }

    std::array<RPluginParameter, Count> all;

private:
    void InitTap(int32_t tap);

    std::array<RAudioPluginHostSync, TapCount> syncs;
};
