#pragma once

#include <array>
#include <cstdint>

// Pulls a melody to the notes of a scale.
//
//     quantizer.enabledSemitones = {1, 0, 1, 0, 1, 1, 0, 1, 0, 1, 0, 1};  // C major
//     frequency = quantizer.Process(frequency, count);                   // for each block of `count` samples
class RNoteQuantizer {
public:
    // In Hz, and so is the result.
    double Process(double frequency, int32_t count);
    void Reset() noexcept {  // forgets the melody
        targetNote = -1;
        correction = deviation = 0;
    }

    double speed = 0.5;  // 0 to 1: a new note is in tune after a second, or at once
    double depth = 0.5;  // 0 to 1: a vibrato stays as it is, or becomes one steady note
    double sampleRate = 44100;
    std::array<bool, 12> enabledSemitones = {true, true, true, true, true, true,
                                             true, true, true, true, true, true};  // from C to B

private:
    // The nearest note of the scale, numbered as in MIDI; -1 for an empty scale.
    int32_t FindNote(double note) const;

    int32_t targetNote = -1;
    double correction = 0;  // 0 to 1, grows while the melody stays at a note
    double deviation = 0;   // of the melody from that note, in semitones, without its vibrato
};
