#pragma once

#include <cstdint>

#include "modulators/RLFOSettings.h"
#include "plugin/midi/RHostTime.h"
#include "values/RAtomicValue.h"

// The modulator mode that moves at random. The value at a position in the song is always the same.
class RLFORandomizer {
public:
    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RHostTime& time, int32_t frames);  // from 0 to 1
    void Restart() noexcept { clock = 0; }

    RAtomicValue<bool> isProjected = false;

private:
    double sampleRate = 0;
    double clock = 0;  // in quarter notes; it goes on while the song stands
};
