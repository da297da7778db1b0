/*
 * Converts frames to quarter notes and tidies what the host reports.
 */
#include "plugin/RMIDIState.h"

#include <algorithm>

#include "values/RRounding.h"

double RMIDIState::GetPosition(int32_t frame) const noexcept {
    return time.position + frame * time.tempo / (sampleRate * 60);
}

// Uses time.denominator, so set that first. In 4/4, 3.98 becomes 4.
void RMIDIState::SetBarStart(double position) noexcept {
    const int32_t beatsInQuarter = std::max(1, time.denominator / 4);
    time.barStart = RRoundHalfUp(position * beatsInQuarter) / beatsInQuarter;
}

void RMIDIState::SetLoop(double start, double end) noexcept {
    const bool isLoop = end - start > 1e-20;
    loopStart = isLoop ? start : -1;
    loopEnd = isLoop ? end : -1;
}
