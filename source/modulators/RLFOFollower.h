#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "dsp/filters/RDetectorEqualizer.h"
#include "dsp/followers/RDynamicsProcessorFollower.h"
#include "modulators/RLFOSettings.h"
#include "modulators/RSoundBlock.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// How the level becomes a number from 0 to 1. Direct uses the samples themselves instead of their level.
enum class RLFOFollowerMode : int32_t { Linear, Squared, Logarithmic, Direct };
template <>
inline constexpr REnumTable<RLFOFollowerMode::Direct> REnumNames<RLFOFollowerMode>{
    {"Linear", "Squared", "Logarithmic", "Direct"}};

// The modulator mode that follows the level of a sound.
class RLFOFollower {
public:
    explicit RLFOFollower(RSynchronizer& soundLock) { equalizer.equalizer.lock = &soundLock; }

    void Prepare(int32_t channelCount, double newSampleRate);
    double Process(const RLFOSettings& settings, const RSoundBlock& sound);  // from 0 to 1
    void ResetSound() noexcept;

    void Reset();  // the settings
    void Store(const RStoreContext& context);

    RAtomicValue<bool> isProjected = false;
    RAtomicValue<bool> isMaximized = false;  // a sample is either silent or loud
    RAtomicValue<RLFOFollowerMode> mode = RLFOFollowerMode::Logarithmic;

    // Call UpdateDetection after changing these settings, so that the sound uses them. Times and cutoffs that
    // are parameters of the modulator override the ones here.
    void UpdateDetection();
    RFollowerSettings detection;
    RDynamicsProcessorFollower::RAttackReleaseProcessor processor;
    RDetectorEqualizer equalizer;

private:
    static constexpr int32_t partLength = 256;

    void ResetDetection();
    void StoreDetection(const RStoreContext& context);
    void ApplySettings(const RLFOSettings& settings);
    double MeasureMiddle(const RSoundBlock& sound);
    double MeasureLevel(double threshold, const RSoundBlock& sound);
    // Returns a part of a channel after the detector's filters.
    const float* FilterPart(const RSoundBlock& sound, size_t channel, int32_t start, int32_t count);

    double sampleRate = 0;
    RFollowerSettings activeSettings;  // the settings in use
    std::array<double, 3> cutoffs;     // in use: the lowest and the highest log frequency, and the Q
    RFollowerChannelState state;
    std::vector<RDetectorEqualizer::Channel> channels;
    std::array<float, partLength> filtered;
    std::array<float, partLength> power;
};
