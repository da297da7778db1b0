#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Designs a linear-phase low-pass, which delays every frequency by half its length. An even length is
// increased by one.
//
// A `transitionLimit` above 0 allows the transition band to be that wide, in Hz. If fewer taps are enough for
// this, the others, at both ends, are 0.
std::vector<float> RDesignWindowedSincLowPass(double cutoff, double sampleRate, int32_t length,
                                              double transitionLimit = -1);

// The same for the audio thread: fills an odd number of taps. Only the first design allocates and is slow.
void RDesignWindowedSincLowPass(std::span<float> taps, double cutoff, double sampleRate,
                                double transitionLimit = -1);
