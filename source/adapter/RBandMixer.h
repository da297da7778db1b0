#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "adapter/RBands.h"
#include "adapter/RGainGlide.h"
#include "dsp/crossovers/RCrossover.h"
#include "plugin/processing/RChannelLayout.h"

enum class RCrossoverKind : int32_t { Analog, LinearPhase, Hybrid };

// What the user sets for all bands together.
struct RMixSettings {
    // A level that a button can hold at nothing or at all for a while.
    struct Level {
        double Get() const noexcept { return isFull ? 1 : isOff ? 0 : parameter.GetValue(); }

        RPluginParameter parameter;
        bool isOff = false;
        bool isFull = false;
    };

    RMixSettings();

    Level wet;
    Level dry;
    RPluginParameter inputGain;  // in dB
    RPluginParameter outputGain;
    bool wetScalesGains = true;      // of the bands: without echoes they do nothing
    bool wetScalesPanoramas = true;  // likewise
    RCrossoverKind crossover = RCrossoverKind::Analog;
    RCrossoverGeneralizedType slope = RCrossoverGeneralizedType::Slope24;
};

// The sound of the bands:
//
//     input --> crossover --> gain, panorama --> effect --wet--> sum --> output
//                                          \-------------dry----/
//
// All of it happens with the plug-in's data lock held. Only Prepare takes memory.
class RBandMixer {
public:
    RBandMixer(RBands& mixedBands, RMixSettings& mixSettings) : bands(mixedBands), settings(mixSettings) {}

    // Begins with silence, and with all settings as they are.
    void Prepare(const RChannelLayout& layout, double newSampleRate);
    // After a change of the limits, the number of bands or the slope. Another kind of crossover needs
    // Prepare.
    void UpdateCrossover();
    void Reset();

    // Tables of channels are laid out as RChannelLayout says; the outputs are silent before.
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs, int32_t frames);
    // Gives a channel that takes no way through the bands the phase of their sum.
    void ProcessBypassed(int32_t channel, float* samples, int32_t frames) {
        crossover->ProcessBypassed(channel, samples, frames);
    }

    int32_t GetLatency() const noexcept;  // in frames

private:
    // So many frames are computed at once, so that they stay in a near cache.
    static constexpr int32_t maximalRun = 256;
    static constexpr size_t maximalChannelCount = RChannelLayout::GroupStride;
    using Channels = std::array<float*, maximalChannelCount>;

    struct Mix {
        RGainGlide gain;
        RGainGlide panorama;
        RGainGlide audible;   // 0 while it is muted
        RGainGlide bypassed;  // 1 while its effect is
        RGainGlide expanded;  // 1 while it has the whole spectrum
    };
    struct Ramps {
        RGainGlide::Ramp wet, dry, input, output;
    };

    void JumpToSettings();
    void BeginNewBands();
    void ProcessRun(const RHostTime& time, int32_t frames);
    void ProcessBand(int32_t band, const RHostTime& time, const Ramps& ramps, int32_t frames);
    void ShapeInput(int32_t band, const Ramps& ramps, int32_t frames);

    RBands& bands;
    RMixSettings& settings;

    std::unique_ptr<RCrossover> crossover;
    int32_t channelCount = 0;
    double sampleRate = 0;
    int32_t bandCount = 0;  // of the last run

    RGainGlide wet, dry, input, output;
    std::array<Mix, RBands::maximalCount> mixes;

    // Of the present run. Side-chains are not for the bands.
    std::array<const float*, maximalChannelCount> inputs{};
    Channels outputs{};
    std::vector<float> memory;
    std::array<Channels, RBands::maximalCount> bandInputs{};
    std::array<float* const*, RBands::maximalCount> bandTables{};
    Channels effectInputs{};
    Channels effectOutputs{};
};
