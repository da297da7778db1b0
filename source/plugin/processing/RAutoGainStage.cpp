#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "vector/core/RSimd.h"

namespace {

// As mean squares.
constexpr double softestMusic = 1e-5;  // what comes in softer is noise
constexpr double softestSound = 1e-6;  // what comes out softer is the end of old echoes
constexpr double softestNoise = 1e-10;
constexpr double loudestSound = 1e6;  // what is louder is nonsense from another plug-in

constexpr double firstSounds = 0.25;  // seconds after a pause

constexpr double softestStart = 0.06;  // what is louder by more than the output gain makes it is a loop

// From mean squares.
double ComputeGain(double played, double heard) {
    return heard > 0 ? std::clamp(std::sqrt(played / heard), 0.01, 100.0) : 100;
}

}  // namespace

void RAutoGainStage::Prepare(int32_t channelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    stepSeconds = stepLength / sampleRate;
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    for (double* const factor : {&weighting.stages[1].b0, &weighting.stages[1].b1, &weighting.stages[1].b2})
        *factor *= std::pow(10, 0.00216);

    for (Side* const side : {&input, &output}) {
        side->channels.resize(static_cast<size_t>(channelCount));
        side->average.Prepare(0.2 / stepSeconds);
    }
    toldGain = 0;
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Side* const side : {&input, &output}) {
        std::fill(side->channels.begin(), side->channels.end(), Weighting::Filters());
        side->average.Reset();
        side->stepEnergy = side->energy = side->usual = side->song = side->before = side->loudness = 0;
        side->loudest.fill(0);
    }
    stepPosition = 0;
    stepPeak = 0;
    gain = nextGain = 1;
    entry = Entry::None;
    isToldAnew = false;
    soundSeconds = noiseSeconds = heardSeconds = musicSeconds = restSeconds = tenthSeconds = 0;
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    constexpr double usualLevel = 0.05;
    for (int32_t done = 0; done < frames;) {
        int32_t count = std::min(frames - done, stepLength - stepPosition);
        stepPeak = std::max(stepPeak, FindPeak(outputs, done, count));
        // The first hit gets its gain at once, frame by frame. What has gone on without an input is a loop.
        const bool isStart = heardSeconds == 0 && soundSeconds < 0.1;
        if (isStart && stepPeak > 1e-4f) count = 1;
        const double energyBefore = output.energy + output.stepEnergy;
        Measure(output, outputs, done, count);
        if (inputs)
            Measure(input, inputs, done, count);
        else if (output.loudness >= 0.1 * output.GetLoudest())
            input.stepEnergy += usualLevel * count;
        if (isStart && output.stepEnergy > softestMusic) {
            soundSeconds = std::max(soundSeconds, stepSeconds);
            if (input.stepEnergy > softestMusic * (stepPosition + count)) {
                const double goal =
                    std::clamp(std::sqrt(input.stepEnergy / output.stepEnergy), softestStart, 1.0);
                // In the middle of what is heard already, a jump would click.
                const double share = 1 - energyBefore / (output.energy + output.stepEnergy);
                gain = nextGain = gain + share * (goal - gain);
            }
        }
        ApplyGain(outputs, done, count);
        done += count;
        stepPosition += count;
        if (stepPosition == stepLength) BeginStep();
    }
}

float RAutoGainStage::FindPeak(const float* const* channels, int32_t start, int32_t frames) const noexcept {
    float peak = 0;
    for (size_t channel = 0; channel < output.channels.size(); ++channel)
        peak = std::max(peak, RSimdMaxMagnitude(channels[channel] + start, frames));
    return peak;
}

// After some frames, at most a step.
void RAutoGainStage::Measure(Side& side, const float* const* channels, int32_t start, int32_t frames) {
    std::array<float, stepLength> weighted;
    const double share = 1.0 / static_cast<double>(side.channels.size());
    for (size_t channel = 0; channel < side.channels.size(); ++channel) {
        weighting.Process(side.channels[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            side.stepEnergy += share * weighted[i] * weighted[i];
    }
}

void RAutoGainStage::ApplyGain(float* const* channels, int32_t start, int32_t frames) const {
    const auto first = static_cast<float>(gain);
    const auto slope = static_cast<float>((nextGain - gain) / stepLength);
    for (size_t channel = 0; channel < output.channels.size(); ++channel) {
        float* const sound = channels[channel] + start;
        for (int32_t i = 0; i < frames; ++i) {
            const float highest = std::max(1.0f, std::abs(sound[i]));
            const float raised = (first + static_cast<float>(stepPosition + i) * slope) * sound[i];
            sound[i] = std::clamp(raised, -highest, highest);
        }
    }
}

// --- Once in each step ------------------------------------------------------------------------------------

void RAutoGainStage::BeginStep() noexcept {
    Listen(input);
    Listen(output);
    if (soundSeconds > 0) soundSeconds += stepSeconds;
    PassTime();
    FollowEntry();
    gain = nextGain;
    if (input.GetLoudest() > softestMusic && output.GetLoudest() > softestSound)
        Glide();
    else if (heardSeconds == 0 && output.loudness > softestNoise)
        noiseSeconds += stepSeconds;
    // The sound stays below full scale.
    nextGain = std::min(nextGain, std::max(1.0, 1.0 / static_cast<double>(stepPeak)));
    stepPeak = 0;
    stepPosition = 0;
}

void RAutoGainStage::Listen(Side& side) noexcept {
    auto mean = static_cast<float>(side.stepEnergy / stepLength);
    if (!(mean < loudestSound)) {  // nor is it a number, and the filters would remember it for ever
        std::fill(side.channels.begin(), side.channels.end(), Weighting::Filters());
        mean = 0;
    }
    side.energy += mean * stepLength;
    side.average.Process(std::span(&mean, 1));
    side.loudness = std::max(mean, 0.0f);  // rounding can leave a little less than nothing
    side.loudest[0] = std::max(side.loudest[0], side.loudness);
    side.stepEnergy = 0;
}

double RAutoGainStage::Side::GetLoudest() const noexcept {
    return *std::max_element(loudest.begin(), loudest.end());
}

// Only with the music that comes in, and the slower the softer that has become: in a pause nothing is
// forgotten, and the echoes fall off as they do without a gain.
void RAutoGainStage::PassTime() noexcept {
    if (input.loudness < softestMusic) return;
    tenthSeconds += stepSeconds * std::min(1.0, 6 * std::sqrt(input.loudness / input.GetLoudest()));
    if (tenthSeconds < 0.1) return;
    tenthSeconds = 0;
    input.song = std::max(0.98 * input.song, input.loudness);
    for (Side* const side : {&input, &output}) {
        std::shift_right(side->loudest.begin(), side->loudest.end(), 1);
        side->loudest[0] = side->loudness;
        side->usual = std::min(side->usual + 0.2 * (side->loudness - side->usual), side->GetLoudest());
    }
}

void RAutoGainStage::FollowEntry() noexcept {
    const Entry previous = std::exchange(entry, ComputeEntry());
    const double before = std::exchange(entrySeconds, entry == Entry::None ? 0 : entrySeconds + stepSeconds);
    const double share = stepSeconds / 0.3;
    const double pace = input.loudness < input.before ? 3 : 1;  // a short pause is one, too
    input.before += pace * share * (input.loudness - input.before);
    if (entry == Entry::None) {
        output.before += share * (output.loudness - output.before);
    } else if (previous == Entry::None) {
        restSeconds = 0;
        output.before = std::min(output.before, output.loudness);
        // Old echoes were heard without their music. What was too soft even so has been turned down.
        if (std::exchange(isToldAnew, false) && ComputeBalance() < toldGain) Remember(toldGain);
        toldGain = std::max<double>(toldGain, ComputeBalance());
    } else if (entry == Entry::GoesThrough && before < firstSounds && entrySeconds >= firstSounds) {
        ForgetSofterOutput();
    }
}

// As if the output had always needed it.
void RAutoGainStage::Remember(double newGain) noexcept {
    const double share = 1 / (newGain * newGain);
    output.usual = share * input.usual;
    std::ranges::transform(input.loudest, output.loudest.begin(),
                           [=](double energy) { return share * energy; });
    toldGain = newGain;
}

// It would make what goes through louder than the input: in the pause a solo has ended, or the output was
// turned up.
void RAutoGainStage::ForgetSofterOutput() noexcept {
    const double highest = ComputeGain(input.loudness, output.loudness - output.before);
    const bool isNoise = input.loudness < 0.01 * input.song;  // as of a hand on the strings
    const bool isHit = input.loudness < input.before;         // what is heard now is its echo
    if (!isNoise && !isHit && toldGain > 1.4 * highest) Remember(highest);
}

// What goes through gets louder together with the input. Old echoes don't, or only a little.
RAutoGainStage::Entry RAutoGainStage::ComputeEntry() const noexcept {
    constexpr double longestDelay = 3;
    // The last chord, and its echoes louder than that. Softer music may begin then.
    const bool isRinging = restSeconds > 0.7 && ComputeBalance() < 0.9 * toldGain;
    switch (entry) {
        case Entry::None:
            if (heardSeconds < 2 || toldGain == 0 || input.loudness < softestMusic) break;
            if (input.HasRisen(isRinging ? 4 : 10)) return Entry::Begins;
            break;
        case Entry::Begins:
            if (entrySeconds < 0.1)
                return IsHeard() && output.HasRisen(4) ? Entry::GoesThrough : Entry::Begins;
            if (!IsHeard() && !output.HasRisen(30) && entrySeconds < longestDelay) return Entry::Begins;
            break;
        case Entry::GoesThrough:
            if (entrySeconds < firstSounds) return Entry::GoesThrough;
            // Of a single hit, only the echo is still to come.
            if (input.loudness < 0.02 * input.GetLoudest()) break;
            if (ComputeLowestGain() > ComputeBalance()) return Entry::GoesThrough;
            break;
    }
    return Entry::None;
}

void RAutoGainStage::Glide() noexcept {
    // In decibels per second.
    constexpr double fastestRise = 60;
    constexpr double fallToHiss = -20;
    const auto computeStep = [&](double speed) { return std::pow(10, speed / 20 * stepSeconds); };
    const auto glideTo = [&](double goal, double longest) {
        const double glideSeconds = std::clamp(soundSeconds, stepSeconds, longest);
        nextGain *= std::pow(goal / nextGain, stepSeconds / glideSeconds);
    };
    heardSeconds += stepSeconds;
    // What goes through is never made louder than the input.
    const double highest = std::max(1.0, ComputeGain(input.loudness, output.loudness));
    // Old echoes say nothing about the new ones.
    if (entry == Entry::Begins) {
        nextGain = std::min(nextGain, highest);
        return glideTo(std::min<double>(toldGain, highest), 0.002);
    }
    const double balance = ComputeBalance(), lowest = ComputeLowestGain();
    const bool isMusic = input.IsMusic();
    musicSeconds = isMusic ? musicSeconds + stepSeconds : 0;
    restSeconds = isMusic ? 0 : restSeconds + stepSeconds;
    if (heardSeconds > 1.5 && musicSeconds > 0.05) {
        toldGain = balance;
        isToldAnew = isToldAnew || musicSeconds > 0.15;
    }
    // Where the noise of a room was heard before the music, that goes through, too.
    const bool isNew = heardSeconds + (IsHeard() ? noiseSeconds : 0) < 2;
    double goal = std::max(lowest, isNew ? std::min(balance, 1.0) : balance);
    if (entry == Entry::GoesThrough && entrySeconds < firstSounds) {
        goal = std::min(goal, highest);
        nextGain = std::min(nextGain, highest);
    }
    // Nor is hiss in a pause, when the echoes have ended.
    const bool isHiss = input.loudness < softestMusic && output.loudness < 4 * input.loudness;
    if (isHiss && goal > 2 * highest) {
        nextGain = std::max(std::min(nextGain, 2 * highest), nextGain * computeStep(fallToHiss));
        return;
    }
    if (goal < nextGain || nextGain < lowest) return glideTo(goal, 0.02);
    nextGain = std::min(goal, nextGain * computeStep(fastestRise));
}

// The loudest moments tell soon after a change. Echoes that fill the gaps between the sounds make the output
// louder still.
double RAutoGainStage::ComputeBalance() const noexcept {
    const double ofLoudest = ComputeGain(input.GetLoudest(), output.GetLoudest());
    return std::clamp(ComputeGain(input.usual, output.usual), 0.5 * ofLoudest, ofLoudest);
}

// What goes through would be far too soft when loud echoes have ended, and after a pause until there are new
// ones. Later the output may well be softer than the input, where echoes are most of it.
double RAutoGainStage::ComputeLowestGain() const noexcept {
    const double present = ComputeGain(input.loudness, output.loudness);
    if (entry == Entry::GoesThrough) return std::min(0.7 * present, std::max(1.0, 3 * toldGain));
    const double lately = ComputeGain(input.loudest[0], output.loudest[0]);
    return std::max(present, lately) < 1.4 ? 0.7 * present : 0;
}

void RAutoGainStage::HandOver(double factor) noexcept {
    toldGain = toldGain / factor;
    nextGain /= factor;
    output.average.Reset();
    output.usual *= factor * factor;
    output.before *= factor * factor;
    for (double& loudness : output.loudest)
        loudness *= factor * factor;
}
