#include "modulators/RLFOFollower.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "values/RLogFrequency.h"
#include "vector/core/Vectors.h"

namespace {

using enum RLFOSettings::Name;

// The longest RMS window, in seconds. Users can set longer windows than hosts.
constexpr double longestWindow = 0.1;

double FromDecibels(double decibels) {
    return std::exp(std::numbers::ln10 / 20 * std::clamp(decibels, -300.0, 300.0));
}

bool Update(double& field, double next) {
    return std::exchange(field, next) != next;
}

}  // namespace

void RLFOFollower::Prepare(int32_t channelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    channels.assign(static_cast<size_t>(channelCount), {});
    state = {};
    state.rms.Prepare(longestWindow * sampleRate);  // allocates enough for shorter ones, too
    UpdateDetection();
}

void RLFOFollower::ResetSound() noexcept {
    std::fill(channels.begin(), channels.end(), RDetectorEqualizer::Channel());
    state.Reset();
    activeSettings.sampleRate = 0;  // forces a new setup in the next block
}

void RLFOFollower::UpdateDetection() {
    if (sampleRate == 0) return;
    activeSettings = detection;
    activeSettings.sampleRate = 0;  // forces a new setup in the next block
    cutoffs.fill(std::numeric_limits<double>::quiet_NaN());
    processor.Setup(activeSettings);
    equalizer.settings.cutsEnabled = true;
    equalizer.Prepare(sampleRate);
}

void RLFOFollower::ApplySettings(const RLFOSettings& settings) {
    bool isNew = Update(activeSettings.sampleRate, sampleRate);
    isNew |= Update(activeSettings.attack, settings.Get(FollowerAttack));
    isNew |= Update(activeSettings.release, settings.Get(FollowerRelease));
    isNew |= Update(activeSettings.peakHold, settings.Get(FollowerHold));
    isNew |= Update(activeSettings.rmsLength, std::min(settings.Get(FollowerRMSLength), longestWindow));
    if (isNew) {
        processor.Setup(activeSettings);
        processor.Attach(state);
    }

    const std::array newCutoffs{settings.Get(FollowerBandPassMin), settings.Get(FollowerBandPassMax),
                                settings.Get(FollowerBandPassQ)};
    if (std::exchange(cutoffs, newCutoffs) == newCutoffs) return;
    const auto toHertz = [](double cutoff) { return std::clamp(RFromLogFrequency(cutoff), 20.0, 20000.0); };
    equalizer.settings.minFrequency = toHertz(newCutoffs[0]);
    equalizer.settings.maxFrequency = toHertz(newCutoffs[1]);
    equalizer.settings.minQ = equalizer.settings.maxQ = std::max(0.05, newCutoffs[2]);
    equalizer.SetCutFilters(sampleRate);
}

const float* RLFOFollower::FilterPart(const RSoundBlock& sound, size_t channel, int32_t start,
                                      int32_t count) {
    const float* const samples = sound.channels[channel] + start;
    if (!equalizer.IsFilteringActive()) return samples;
    equalizer.Process(channels[channel], samples, filtered.data(), count);
    return filtered.data();
}

// Returns the middle between the lowest and the highest sample of the block.
double RLFOFollower::MeasureMiddle(const RSoundBlock& sound) {
    float lowest = 0, highest = 0;
    bool isFirst = true;
    for (size_t channel = 0; channel < sound.channels.size(); ++channel) {
        for (int32_t start = 0; start < sound.frames; start += partLength) {
            const int32_t count = std::min(partLength, sound.frames - start);
            float low = 0, high = 0;
            RVecMinMaxFloat(FilterPart(sound, channel, start, count), count, &low, &high);
            lowest = isFirst ? low : std::min(lowest, low);
            highest = isFirst ? high : std::max(highest, high);
            isFirst = false;
        }
    }
    return (static_cast<double>(lowest) + highest) / 2;
}

double RLFOFollower::MeasureLevel(double threshold, const RSoundBlock& sound) {
    for (int32_t start = 0; start < sound.frames; start += partLength) {
        const int32_t count = std::min(partLength, sound.frames - start);
        RVecZeroFloat(power.data(), count);
        for (size_t channel = 0; channel < sound.channels.size(); ++channel) {
            const float* const samples = FilterPart(sound, channel, start, count);
            RVecAddProductFloat(samples, samples, power.data(), count);
        }
        if (isMaximized)
            for (float& sample : std::span(power).first(static_cast<size_t>(count)))
                sample = sample >= threshold ? 1 : 0;
        RVecMulConstInPlaceFloat(1.0f / static_cast<float>(std::max<size_t>(1, sound.channels.size())),
                                 power.data(), count);
        processor.Process(state, power.data(), count);
    }
    return state.level;
}

double RLFOFollower::Process(const RLFOSettings& settings, const RSoundBlock& sound) {
    ApplySettings(settings);
    const double lowestDecibels = settings.Get(FollowerLevelMin);
    const double highestDecibels = std::max(settings.Get(FollowerLevelMax), lowestDecibels + 1);
    const auto getFraction = [](double number, double from, double to) {
        return std::clamp((number - from) / (to - from), 0.0, 1.0);
    };

    const RLFOFollowerMode scale = mode;
    if (scale == RLFOFollowerMode::Direct)
        return getFraction(MeasureMiddle(sound), -FromDecibels(lowestDecibels),
                           FromDecibels(highestDecibels));
    const double level = MeasureLevel(settings.Get(FollowerThreshold), sound);
    if (scale == RLFOFollowerMode::Logarithmic)
        return getFraction(20 * std::log10(level), lowestDecibels, highestDecibels);
    const double fraction = getFraction(level, FromDecibels(lowestDecibels), FromDecibels(highestDecibels));
    return scale == RLFOFollowerMode::Squared ? std::sqrt(fraction) : fraction;
}

// --- Settings ---------------------------------------------------------------------------------------------

void RLFOFollower::Reset() {
    isProjected = isMaximized = false;
    mode = RLFOFollowerMode::Logarithmic;
    ResetDetection();
    UpdateDetection();
}

void RLFOFollower::ResetDetection() {
    detection = {};
    processor.ResetCustomShapes();
    equalizer.settings = {};
    RXMLItem defaults;
    REqualizerProcessor().Store(RStoreContext::Save(defaults));
    equalizer.equalizer.Store(RStoreContext::Load(defaults));
}

void RLFOFollower::Store(const RStoreContext& context) {
    context.Store("Project", isProjected, true);
    context.Store("Maximize", isMaximized, false);
    context.StoreAlways("FollowerMode", mode, RLFOFollowerMode::Linear);

    if (!context.saving && !context.item->FindSubItem("Advanced"))  // old settings
        ResetDetection();
    else
        StoreDetection(context.GetSubItem("Advanced"));
    if (!context.saving) UpdateDetection();
}

void RLFOFollower::StoreDetection(const RStoreContext& context) {
    detection.Store(context);
    processor.attackShape.Store(context.GetSubItem("CustomAttackShape"), equalizer.equalizer.lock);
    processor.releaseShape.Store(context.GetSubItem("CustomReleaseShape"), equalizer.equalizer.lock);

    // The audio thread changes the cutoffs, so the settings are copied with the lock held.
    const auto exchange = [&](RDetectorSideChainSettings& target, const RDetectorSideChainSettings& source) {
        const RSynchronizerLock guard(equalizer.equalizer.lock);
        target = source;
    };
    RDetectorSideChainSettings settings;
    exchange(settings, equalizer.settings);
    if (context.saving)  // everything except the cutoffs
        settings = {.weightingEnabled = settings.weightingEnabled,
                    .equalizerEnabled = settings.equalizerEnabled,
                    .magnitudeEnabled = settings.magnitudeEnabled};
    settings.Store(context);
    if (!context.saving) exchange(equalizer.settings, settings);
    equalizer.equalizer.Store(context.GetSubItem("SideChainEq"));
}
