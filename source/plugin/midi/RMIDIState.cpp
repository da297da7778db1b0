#include "plugin/midi/RMIDIState.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

namespace {

// Before the song, as in a count-in, positions are below 0. They are treated as the end of an earlier stretch
// of this length, in quarter notes. All note lengths and common bar lengths divide it without a remainder.
constexpr double stretchBefore = 3 * 5 * 7 * 512;

bool IsTold(double number) {
    return number >= 0 && std::isfinite(number);
}

double ComputePosition(double told) {
    const bool isBefore = told < 0 && told != RHostTime().position && told > -stretchBefore;
    return isBefore ? told + stretchBefore : told;
}

}  // namespace

void RMIDIState::Follow(const RTransport& told) noexcept {
    if (told.time.tempo >= 1 && told.time.tempo <= 10'000) time.tempo = told.time.tempo;
    if (const double position = ComputePosition(told.time.position); IsTold(position)) {
        if (position < time.position - stretchBefore / 2) beginning -= stretchBefore;
        time.position = position;
    }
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

bool RMIDIState::ContinuesFrom(double position) const noexcept {
    constexpr double jump = 0.01;  // quarter notes; allows for rounding by hosts and for tempo ramps
    const double moved = GetPlayedPosition() - position;
    return std::min(std::abs(moved), std::abs(moved + stretchBefore)) <= jump;  // a count-in ends at 0
}

void RMIDIState::Begin(bool hasSound) noexcept {
    beginning = time.position;
    framesToSound = hasSound ? soundDelay : 0;
    if (!hasSound) pastCount = 0;
}

bool RMIDIState::Advance(int32_t frames) noexcept {
    time.position = GetPosition(frames);
    if (soundDelay > 0) Remember(frames);
    if (framesToSound == 0) return false;
    framesToSound = std::max(0, framesToSound - frames);
    return framesToSound == 0;
}

void RMIDIState::Remember(int32_t frames) noexcept {
    if (pastCount == 0 || past[0].tempo != time.tempo) {
        pastCount = std::min(pastCount + 1, past.size());
        std::copy_backward(past.begin(), past.begin() + pastCount - 1, past.begin() + pastCount);
        past[0] = {time.tempo, 0};
    }
    past[0].frames = std::min(past[0].frames, soundDelay) + frames;
    size_t needed = 0;
    for (int32_t frame = 0; frame < soundDelay && needed < pastCount; ++needed)
        frame += past[needed].frames;
    pastCount = needed;
}

RHostTime RMIDIState::GetSoundTime(double before) const noexcept {
    if (!isPlaying) return {.tempo = time.tempo};
    RHostTime now = time;
    int32_t framesLeft = soundDelay;
    const auto goBack = [&](int32_t frames) {
        now.position -= frames * now.tempo / (sampleRate * 60);
        framesLeft -= frames;
    };
    for (size_t i = 0; i < pastCount && framesLeft > 0; ++i) {
        now.tempo = past[i].tempo;
        goBack(std::min(framesLeft, past[i].frames));
    }
    if (framesToSound > 0) return {.tempo = now.tempo};
    if (soundDelay == 0) return now;
    goBack(framesLeft);
    if (now.position < beginning)
        now.position = before;
    else if (now.position < 0)
        now.position += stretchBefore;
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
