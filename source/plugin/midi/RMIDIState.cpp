#include "plugin/midi/RMIDIState.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

namespace {

// Before the song, as in a count-in, known positions are below 0, too.
bool IsKnown(double position) {
    return std::isfinite(position) && position != RHostTime().position;
}

}  // namespace

void RMIDIState::Follow(const RTransport& transport) noexcept {
    if (transport.time.tempo >= 1 && transport.time.tempo <= 10'000) time.tempo = transport.time.tempo;
    if (IsKnown(transport.time.position)) time.position = transport.time.position;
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
    return std::abs(GetPlayedPosition() - position) <= jump;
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
