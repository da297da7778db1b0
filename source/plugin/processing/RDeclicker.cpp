#include "plugin/processing/RDeclicker.h"

#include <algorithm>

namespace {

// Returns the gain of the new sound: a curve from 0 to 1 without a corner at either end.
float GetFadeInGain(int32_t frame, int32_t length) {
    const float time = static_cast<float>(frame) / static_cast<float>(length);
    return time * time * (3 - 2 * time);
}

// Predicts how a sound continues: each sample is a weighted sum of those before it. Burg's method finds the
// weights that fit the sound best forwards and backwards. So tones ring on, and noise dies away.
class Predictor {
public:
    Predictor(const float* sound, int32_t count) {
        sound += std::max(0, count - maximalSampleCount);
        count = std::min(count, maximalSampleCount);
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
    static constexpr int32_t maximalSampleCount = 128;
    static constexpr int32_t maximalWeightCount = 16;

    // Each iteration adds one weight, to explain what the others leave over.
    void FindWeights(const float* sound, int32_t count) {
        if (count == 1) weights[0] = 1;
        std::array<double, maximalSampleCount> forwards, backwards;
        std::copy_n(sound, count, forwards.begin());
        std::copy_n(sound, count, backwards.begin());
        double totalPower = 0;
        for (int32_t known = 0; known < std::min(maximalWeightCount, count / 2); ++known) {
            double* const forward = &forwards[static_cast<size_t>(known) + 1];
            const int32_t pairs = count - known - 1;
            double correlation = 0, power = 0;
            for (int32_t i = 0; i < pairs; ++i) {
                correlation += 2 * forward[i] * backwards[i];
                power += forward[i] * forward[i] + backwards[i] * backwards[i];
            }
            if (known == 0) totalPower = power;
            if (power <= 1e-10 * totalPower) return;  // only rounding errors are left, and would grow
            const double weight = correlation / power;
            for (int32_t i = 0; i < pairs; ++i) {
                const double forwardSample = forward[i];
                forward[i] -= weight * backwards[i];
                backwards[i] -= weight * forwardSample;
            }
            const auto before = weights;
            for (int32_t i = 0; i < known; ++i)
                weights[i] -= weight * before[known - 1 - i];
            weights[known] = weight;
        }
    }

    void Add(double sample) {
        for (int32_t i = 0; i < maximalWeightCount; ++i)
            sums[i] = sums[i + 1] + weights[i] * sample;
    }

    std::array<double, maximalWeightCount> weights{};   // for the last sample, the one before it...
    std::array<double, maximalWeightCount + 1> sums{};  // known part of the next sample, the one after it...
};

}  // namespace

// The old sound must predict the new one better than silence does, and about as well as it predicts its own
// end. Otherwise any new sound that starts near the last sample would seem to continue the old one.
bool RDeclicker::IsContinuation(const float* old, int32_t oldCount, const float* incoming,
                                int32_t count) noexcept {
    constexpr int32_t maximalCount = 32;
    count = std::min({count, maximalCount, oldCount / 2});
    const float* const end = old + oldCount - count;
    Predictor continuation(old, oldCount), newStart = continuation, oldEnd = continuation;
    newStart.Forget();
    oldEnd.Forget();
    for (const float* sample = old; sample < end; ++sample)
        oldEnd.Compare(static_cast<double>(*sample));
    double errors = 0, newStartErrors = 0, oldEndErrors = 0, power = 0;
    for (int32_t i = 0; i < count; ++i) {
        errors += continuation.Compare(static_cast<double>(incoming[i]));
        newStartErrors += newStart.Compare(static_cast<double>(incoming[i]));
        oldEndErrors += oldEnd.Compare(static_cast<double>(end[i]));
        power += static_cast<double>(end[i]) * static_cast<double>(end[i]);
    }
    return errors < newStartErrors / 2 && errors < 4 * oldEndErrors + 1e-6 * power;
}

void RDeclicker::Begin(const float* old, int32_t count, int32_t fadeFrames, NewSound newSound) noexcept {
    length = std::clamp(fadeFrames, 1, maximalLength);
    next = 0;
    fadesIn = newSound == FadesIn;
    if (count == 0) return tail.fill(0);
    Predictor predictor(old, count);
    for (int32_t frame = 0; frame < length; ++frame)
        tail[static_cast<size_t>(frame)] =
            static_cast<float>(predictor.GetNext()) * (1 - GetFadeInGain(frame, length));
}

void RDeclicker::Process(float* samples, int32_t count) noexcept {
    for (int32_t i = 0; i < count && next < length; ++i, ++next) {
        if (fadesIn) samples[i] *= GetFadeInGain(next, length);
        samples[i] += tail[static_cast<size_t>(next)];
    }
}
