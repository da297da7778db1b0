#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "plugin/effects/RAudioPluginHostSync.h"
#include "plugin/effects/RPluginParameter.h"

// The parameters of the delay. To add one, declare it here, put it last in `all`, and describe it in the
// constructor or in Tap::Describe, with a `compatibilityOrder` (see RPluginParameter). It then appears in the
// panel, in the host and in files. The sound code reads it by name.
struct RDelayParameters {
    static constexpr int32_t tapCount = 2;
    enum DelayModes : int32_t { Parallel, Serial };
    enum FilterModes : int32_t { InputFilter, FeedbackFilter };

    RDelayParameters();
    RDelayParameters(const RDelayParameters&) = delete;
    RDelayParameters& operator=(const RDelayParameters&) = delete;

    struct Tap {
        void Describe(int32_t number);  // from 1

        RPluginParameter tap;  // the group; its switch turns the tap on
        RPluginParameter feedback;
        RPluginParameter gain;
        RPluginParameter panorama;
        RPluginParameter delay;
        RPluginParameter leftOffset;
        RPluginParameter rightOffset;
        RPluginParameter mode;
        RPluginParameter freeze;
        RAudioPluginHostSync sync;
    };

    RPluginParameter delayMode;
    RPluginParameter filterMode;
    RPluginParameter minFrequency;
    RPluginParameter maxFrequency;
    RPluginParameter resonance;
    RPluginParameter saturation;
    std::array<Tap, tapCount> taps;

    // Hosts number the parameters in this order, so existing ones have to keep their places.
    const std::vector<RPluginParameter*> all = {
        &delayMode,
        &filterMode,
        &minFrequency,
        &maxFrequency,
        &resonance,
        &saturation,
        &taps[0].tap,
        &taps[0].feedback,
        &taps[0].gain,
        &taps[0].panorama,
        &taps[0].delay,
        &taps[0].leftOffset,
        &taps[0].rightOffset,
        &taps[0].mode,
        &taps[0].freeze,
        &taps[1].tap,
        &taps[1].feedback,
        &taps[1].gain,
        &taps[1].panorama,
        &taps[1].delay,
        &taps[1].leftOffset,
        &taps[1].rightOffset,
        &taps[1].mode,
        &taps[1].freeze,
        &taps[0].sync.groupParameter,
        &taps[0].sync.lengthParameter,
        &taps[0].sync.typeParameter,
        &taps[1].sync.groupParameter,
        &taps[1].sync.lengthParameter,
        &taps[1].sync.typeParameter,
    };
};
