#include "plugin/midi/RMIDIState.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

namespace {

bool IsTold(double number) {
    return number >= 0 && std::isfinite(number);
}

}  // namespace

void RMIDIState::Follow(const RTransport& told) noexcept {
    if (told.time.tempo >= 1 && told.time.tempo <= 10'000) time.tempo = told.time.tempo;
    if (IsTold(told.time.position)) time.position = told.time.position;
    if (told.time.signatureNumerator > 0 && told.time.signatureDenominator > 0) {
        time.signatureNumerator = told.time.signatureNumerator;
        time.signatureDenominator = told.time.signatureDenominator;
    }
    if (IsTold(told.time.barStart)) {
        SetBarStart(told.time.barStart);
    } else {
        const double barLength = 4.0 * time.signatureNumerator / time.signatureDenominator;
        time.barStart += std::floor((time.position - time.barStart) / barLength) * barLength;
    }
    SetLoop(told.loopStart, told.loopEnd);
    isPlaying = told.isPlaying;
    hasJumped = told.hasJumped;
}

double RMIDIState::GetPosition(int32_t frame) const noexcept {
    return time.position + frame * time.tempo / (sampleRate * 60);
}

void RMIDIState::Begin(bool hasSound) noexcept {
    beginning = time.position;
    framesToSound = hasSound ? soundDelay : 0;
}

bool RMIDIState::Advance(int32_t frames) noexcept {
    time.position = GetPosition(frames);
    if (framesToSound == 0) return false;
    framesToSound = std::max(0, framesToSound - frames);
    return framesToSound == 0;
}

RHostTime RMIDIState::GetSyncTime() const noexcept {
    if (!isPlaying || framesToSound > 0) return {.tempo = time.tempo};
    RHostTime now = time;
    if (soundDelay > 0) now.position = std::max(beginning, GetPosition(-soundDelay));
    return now;
}

void RMIDIState::SetBarStart(double position) noexcept {
    const int32_t beatsInQuarter = std::max(1, time.signatureDenominator / 4);
    time.barStart = RRoundHalfUp(position * beatsInQuarter) / beatsInQuarter;
}

void RMIDIState::SetLoop(double start, double end) noexcept {
    const bool isLoop = end - start > 1e-20;
    loopStart = isLoop ? start : -1;
    loopEnd = isLoop ? end : -1;
}
