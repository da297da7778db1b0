#pragma once

#include <array>
#include <cstdint>

// Pulls a melody to the notes of a scale.
//
//     quantizer.enabledSemitones = {1, 0, 1, 0, 1, 1, 0, 1, 0, 1, 0, 1};  // C major
//     frequency = quantizer.Process(frequency, count);                   // for each block of `count` samples
class RNoteQuantizer {
public:
    // `frequency` and the result are in Hz.
    double Process(double frequency, int32_t count);
    void Reset() noexcept {  // forgets the melody
        targetNote = -1;
        correction = deviation = 0;
    }

    double speed = 0.5;  // 0 to 1: a new note is in tune after a second (0) or at once (1)
    double depth = 0.5;  // 0 to 1: a vibrato is kept (0) or removed (1)
    double sampleRate = 44100;
    std::array<bool, 12> enabledSemitones = {true, true, true, true, true, true,
                                             true, true, true, true, true, true};  // from C to B

private:
    // Returns the nearest note of the scale as a MIDI note number, or -1 if the scale is empty.
    int32_t FindNote(double note) const;

    int32_t targetNote = -1;
    double correction = 0;  // 0 to 1, grows while the melody stays at a note
    double deviation = 0;   // of the melody from that note, in semitones, without its vibrato
};
