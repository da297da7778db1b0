#include "plugin/processing/RDeclicker.h"

#include <algorithm>

namespace {

// Returns the gain of the new sound: a curve from 0 to 1 without a corner at either end.
float GetShare(int32_t frame, int32_t length) {
    const float time = static_cast<float>(frame) / static_cast<float>(length);
    return time * time * (3 - 2 * time);
}

// Predicts how a sound continues: each sample is a weighted sum of those before it. Burg's method finds the
// weights that fit the sound best forwards and backwards. So tones ring on, and noise dies away.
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
    // Continues as if there had been silence. The weights stay.
    void Forget() { sums = {}; }
    // Adds the actual next sample, and returns the squared error of its prediction.
    double Compare(double sample) {
        const double difference = sample - sums[0];
        Add(sample);
        return difference * difference;
    }

private:
    static constexpr int32_t longestSound = 128;
    static constexpr int32_t mostWeights = 16;

    // Each iteration adds one weight, to explain what the others leave over.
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

    std::array<double, mostWeights> weights{};   // for the last sample, the one before it...
    std::array<double, mostWeights + 1> sums{};  // known part of the next sample, the one after it...
};

}  // namespace

// The old sound must predict the new one better than silence does, and about as well as it predicts its own
// end. Otherwise any new sound that starts near the last sample would seem to continue the old one.
bool RDeclicker::IsContinuation(const float* old, int32_t oldCount, const float* now,
                                int32_t count) noexcept {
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

void RDeclicker::Begin(const float* old, int32_t count, int32_t fadeFrames, New newSound) noexcept {
    length = std::clamp(fadeFrames, 1, maximalLength);
    next = 0;
    isNewFading = newSound == FadesIn;
    if (count == 0) return tail.fill(0);
    Prediction prediction(old, count);
    for (int32_t frame = 0; frame < length; ++frame)
        tail[static_cast<size_t>(frame)] =
            static_cast<float>(prediction.GetNext()) * (1 - GetShare(frame, length));
}

void RDeclicker::Process(float* samples, int32_t count) noexcept {
    for (int32_t i = 0; i < count && next < length; ++i, ++next) {
        if (isNewFading) samples[i] *= GetShare(next, length);
        samples[i] += tail[static_cast<size_t>(next)];
    }
}
