#include "dsp/followers/RNoteQuantizer.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

int32_t RNoteQuantizer::FindNote(double note) const {
    const int32_t nearest = RNarrow<int32_t>(RRoundHalfUp(note));
    const int32_t towardsNote = note < nearest ? -1 : 1;
    for (int32_t distance = 0; distance <= 6; ++distance) {
        for (const int32_t candidate : {nearest + distance * towardsNote, nearest - distance * towardsNote}) {
            if (candidate >= 0 && enabledSemitones[candidate % 12]) return candidate;
        }
    }
    return -1;
}

double RNoteQuantizer::Process(double frequency, int32_t count) {
    if (frequency <= 0) return frequency;  // no melody
    constexpr double concertPitch = 440;
    constexpr int32_t concertNote = 69;
    const double note = concertNote + 12 * std::log2(frequency / concertPitch);
    const int32_t target = FindNote(note);
    if (target < 0) return frequency;

    if (target != targetNote) correction = deviation = 0;
    targetNote = target;
    const double growth = 1 / (std::pow(1 - speed, 4) * sampleRate + 1);
    correction = std::min(1.0, correction + count * growth);
    const double smoothingLength = std::pow(1 - depth, 4) * sampleRate;
    const double decay = smoothingLength > 0 ? std::exp(-count / smoothingLength) : 0;
    deviation = decay * deviation + (1 - decay) * (note - target);
    return concertPitch * std::exp2((note - correction * deviation - concertNote) / 12);
}
