#pragma once

#include <cstdint>

#include "modulators/RLFOSettings.h"
#include "plugin/midi/RHostTime.h"
#include "values/RAtomicValue.h"

// The modulator mode that moves at random. The value at a position in the song is always the same, and each
// modulator has different values.
class RLFORandomizer {
public:
    explicit RLFORandomizer(int32_t modulatorNumber) : sequence(modulatorNumber - 1) {}

    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RHostTime& time, int32_t frames);  // from 0 to 1
    void Restart() noexcept { clock = 0; }

    RAtomicValue<bool> isProjected = false;

private:
    const int32_t sequence;
    double sampleRate = 0;
    double clock = 0;  // in quarter notes; it goes on while the song stands
};
