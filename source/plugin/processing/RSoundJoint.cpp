#include "plugin/processing/RSoundJoint.h"

#include <algorithm>

namespace {

// Of the new sound, from 0 to 1, without a corner at either end.
float GetShare(int32_t frame, int32_t length) {
    const float time = static_cast<float>(frame) / static_cast<float>(length);
    return time * time * (3 - 2 * time);
}

// Tells how a sound goes on: each sample is a sum of those before it, with weights that fit the sound best
// forwards and backwards. Burg's method finds them. So tones ring on, and noise dies away.
class Prediction {
public:
    Prediction(const float* sound, int32_t count) {
        sound += std::max(0, count - longestSound);
        count = std::min(count, longestSound);
        FindWeights(sound, count);
        for (int32_t i = 0; i < count; ++i)
            Add(static_cast<double>(sound[i]));
    }
    double GetNext() {
        const double next = sums[0];
        Add(next);
        return next;
    }
    // As if there had been silence.
    void Forget() { sums = {}; }
    // How far it is beside what comes in truth, squared.
    double Compare(double sample) {
        const double difference = sample - sums[0];
        Add(sample);
        return difference * difference;
    }

private:
    static constexpr int32_t longestSound = 128;
    static constexpr int32_t mostWeights = 16;

    // One more weight with each turn, for what the others leave unexplained.
    void FindWeights(const float* sound, int32_t count) {
        if (count == 1) weights[0] = 1;
        std::array<double, longestSound> forwards, backwards;
        std::copy_n(sound, count, forwards.begin());
        std::copy_n(sound, count, backwards.begin());
        double wholePower = 0;
        for (int32_t known = 0; known < std::min(mostWeights, count / 2); ++known) {
            double* const ahead = &forwards[static_cast<size_t>(known) + 1];
            const int32_t pairs = count - known - 1;
            double likeness = 0, power = 0;
            for (int32_t i = 0; i < pairs; ++i) {
                likeness += 2 * ahead[i] * backwards[i];
                power += ahead[i] * ahead[i] + backwards[i] * backwards[i];
            }
            if (known == 0) wholePower = power;
            if (power <= 1e-10 * wholePower) return;  // only rounding errors are left, and would grow
            const double weight = likeness / power;
            for (int32_t i = 0; i < pairs; ++i) {
                const double rest = ahead[i];
                ahead[i] -= weight * backwards[i];
                backwards[i] -= weight * rest;
            }
            const auto before = weights;
            for (int32_t i = 0; i < known; ++i)
                weights[i] -= weight * before[known - 1 - i];
            weights[known] = weight;
        }
    }

    void Add(double sample) {
        for (int32_t i = 0; i < mostWeights; ++i)
            sums[i] = sums[i + 1] + weights[i] * sample;
    }

    std::array<double, mostWeights> weights{};   // of the last sample, the one before it...
    std::array<double, mostWeights + 1> sums{};  // of what is known, for the next sample, the one after it...
};

}  // namespace

// The old sound has to tell it better than silence does, and as well as it tells its own end: else a step
// that happens to begin near the old sound would seem to go on from it.
bool RSoundJoint::GoesOn(const float* old, int32_t oldCount, const float* now, int32_t count) noexcept {
    constexpr int32_t enough = 32;
    count = std::min({count, enough, oldCount / 2});
    const float* const end = old + oldCount - count;
    Prediction goingOn(old, oldCount), beginning = goingOn, itsEnd = goingOn;
    beginning.Forget();
    itsEnd.Forget();
    for (const float* sample = old; sample < end; ++sample)
        itsEnd.Compare(static_cast<double>(*sample));
    double errors = 0, errorsOfBeginning = 0, errorsOfEnd = 0, power = 0;
    for (int32_t i = 0; i < count; ++i) {
        errors += goingOn.Compare(static_cast<double>(now[i]));
        errorsOfBeginning += beginning.Compare(static_cast<double>(now[i]));
        errorsOfEnd += itsEnd.Compare(static_cast<double>(end[i]));
        power += static_cast<double>(end[i]) * static_cast<double>(end[i]);
    }
    return errors < errorsOfBeginning / 2 && errors < 4 * errorsOfEnd + 1e-6 * power;
}

void RSoundJoint::Begin(const float* old, int32_t count, int32_t fadeFrames, New newSound) noexcept {
    length = std::clamp(fadeFrames, 1, maximalLength);
    next = 0;
    isNewFading = newSound == FadesIn;
    if (count == 0) return tail.fill(0);
    Prediction prediction(old, count);
    for (int32_t frame = 0; frame < length; ++frame)
        tail[static_cast<size_t>(frame)] =
            static_cast<float>(prediction.GetNext()) * (1 - GetShare(frame, length));
}

void RSoundJoint::Process(float* samples, int32_t count) noexcept {
    for (int32_t i = 0; i < count && next < length; ++i, ++next) {
        if (isNewFading) samples[i] *= GetShare(next, length);
        samples[i] += tail[static_cast<size_t>(next)];
    }
}
