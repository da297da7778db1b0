#pragma once

#include <cstdint>

#include "modulators/RLFOSettings.h"
#include "plugin/midi/RHostTime.h"
#include "values/RLiveValue.h"

// The mode of a modulator that wanders about. The same place in the song always has the same value, and each
// modulator goes its own way.
class RLFORandomizer {
public:
    explicit RLFORandomizer(int32_t modulatorNumber) : sequence(modulatorNumber - 1) {}

    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RHostTime& time, int32_t frames);  // from 0 to 1
    void BeginAnew() noexcept { clock = 0; }

    RLiveValue<bool> isProjected = false;

private:
    const int32_t sequence;
    double sampleRate = 0;
    double clock = 0;  // in quarter notes; it goes on while the song stands
};
