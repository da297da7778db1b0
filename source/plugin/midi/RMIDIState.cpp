#include "plugin/midi/RMIDIState.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

namespace {

// Before the song, as in a count-in, positions are below 0. They are treated as the end of an earlier stretch
// of this length, in quarter notes. All note lengths and common bar lengths divide it without a remainder.
constexpr double preRollLength = 3 * 5 * 7 * 512;

bool IsKnown(double number) {
    return number >= 0 && std::isfinite(number);
}

double ComputePosition(double reported) {
    const bool isPreRoll = reported < 0 && reported != RHostTime().position && reported > -preRollLength;
    return isPreRoll ? reported + preRollLength : reported;
}

}  // namespace

void RMIDIState::Follow(const RTransport& transport) noexcept {
    if (transport.time.tempo >= 1 && transport.time.tempo <= 10'000) time.tempo = transport.time.tempo;
    if (const double position = ComputePosition(transport.time.position); IsKnown(position)) {
        if (position < time.position - preRollLength / 2) startPosition -= preRollLength;
        time.position = position;
    }
    if (transport.time.signatureNumerator > 0 && transport.time.signatureDenominator > 0) {
        time.signatureNumerator = transport.time.signatureNumerator;
        time.signatureDenominator = transport.time.signatureDenominator;
    }
    if (IsKnown(transport.time.barStart)) {
        SetBarStart(transport.time.barStart);
    } else {
        const double barLength = 4.0 * time.signatureNumerator / time.signatureDenominator;
        time.barStart += std::floor((time.position - time.barStart) / barLength) * barLength;
    }
    SetLoop(transport.loopStart, transport.loopEnd);
    isPlaying = transport.isPlaying;
    hasJumped = transport.hasJumped;
}

double RMIDIState::GetPosition(int32_t frame) const noexcept {
    return time.position + frame * time.tempo / (sampleRate * 60);
}

bool RMIDIState::ContinuesFrom(double position) const noexcept {
    constexpr double jump = 0.01;  // quarter notes; allows for rounding by hosts and for tempo ramps
    const double distance = GetPlayedPosition() - position;
    return std::min(std::abs(distance), std::abs(distance + preRollLength)) <= jump;  // a count-in ends at 0
}

void RMIDIState::Begin(bool hasOldSound) noexcept {
    startPosition = time.position;
    framesToSound = hasOldSound ? soundDelay : 0;
    if (!hasOldSound) historyCount = 0;
}

bool RMIDIState::Advance(int32_t frames) noexcept {
    time.position = GetPosition(frames);
    if (soundDelay > 0) Remember(frames);
    if (framesToSound == 0) return false;
    framesToSound = std::max(0, framesToSound - frames);
    return framesToSound == 0;
}

void RMIDIState::Remember(int32_t frames) noexcept {
    if (historyCount == 0 || history[0].tempo != time.tempo) {
        historyCount = std::min(historyCount + 1, history.size());
        std::copy_backward(history.begin(), history.begin() + historyCount - 1,
                           history.begin() + historyCount);
        history[0] = {time.tempo, 0};
    }
    history[0].frames = std::min(history[0].frames, soundDelay) + frames;
    size_t needed = 0;
    for (int32_t frame = 0; frame < soundDelay && needed < historyCount; ++needed)
        frame += history[needed].frames;
    historyCount = needed;
}

RHostTime RMIDIState::GetSoundTime(double fallbackPosition) const noexcept {
    if (!isPlaying) return {.tempo = time.tempo};
    RHostTime now = time;
    int32_t framesLeft = soundDelay;
    const auto goBack = [&](int32_t frames) {
        now.position -= frames * now.tempo / (sampleRate * 60);
        framesLeft -= frames;
    };
    for (size_t i = 0; i < historyCount && framesLeft > 0; ++i) {
        now.tempo = history[i].tempo;
        goBack(std::min(framesLeft, history[i].frames));
    }
    if (framesToSound > 0) return {.tempo = now.tempo};
    if (soundDelay == 0) return now;
    goBack(framesLeft);
    if (now.position < startPosition)
        now.position = fallbackPosition;
    else if (now.position < 0)
        now.position += preRollLength;
    return now;
}

void RMIDIState::SetBarStart(double position) noexcept {
    const int32_t beatsPerQuarter = std::max(1, time.signatureDenominator / 4);
    time.barStart = RRoundHalfUp(position * beatsPerQuarter) / beatsPerQuarter;
}

void RMIDIState::SetLoop(double start, double end) noexcept {
    const bool isLoop = end - start > 1e-20;
    loopStart = isLoop ? start : -1;
    loopEnd = isLoop ? end : -1;
}
