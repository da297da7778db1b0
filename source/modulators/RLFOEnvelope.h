#pragma once

#include "dsp/envelopes/RADSR.h"
#include "modulators/RLFONotes.h"
#include "modulators/RLFOSettings.h"
#include "modulators/RSoundBlock.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// What opens and closes the envelope's gate.
enum class RLFOEnvelopeMode : int32_t { MIDI, Audio };
template <>
inline constexpr REnumTable<RLFOEnvelopeMode::Audio> REnumNames<RLFOEnvelopeMode>{{"MIDI", "Audio"}};

// The modulator mode that plays an envelope for each note, or each time the sound gets loud.
class RLFOEnvelope {
public:
    explicit RLFOEnvelope(RSynchronizer& soundLock) { adsr.lock = &soundLock; }

    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RSoundBlock& sound, RLFONotes& notes);  // from 0 to 1
    void ResetSound() noexcept;

    void Reset();  // the settings
    void Store(const RStoreContext& context);

    RADSR adsr;
    RAtomicValue<RLFOEnvelopeMode> source = RLFOEnvelopeMode::Audio;
    RAtomicValue<bool> isProjected = false;

private:
    struct Gate {
        bool isOpen;
        int32_t frame;  // of its last change within the sound
    };
    Gate UpdateGate(const RLFOSettings& settings, const RSoundBlock& sound);

    double sampleRate = 0;
    RADSR::PlayState note;
    bool isOpen = false;
    double power = 0;
};
