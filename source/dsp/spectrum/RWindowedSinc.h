#pragma once

#include <cstdint>
#include <span>
#include <vector>

// The taps of a low-pass that delays every frequency alike, by half its length. The length is made odd.
//
// A `transitionLimit` above 0 allows the slope to be that wide, in Hz: what it takes fewer taps for leaves
// zeros at both ends.
std::vector<float> RDesignWindowedSincLowPass(double cutoff, double sampleRate, int32_t length,
                                              double transitionLimit = -1);

// The same for sound that goes on: fills an odd number of taps. Only the first design of all allocates, and
// takes longer.
void RDesignWindowedSincLowPass(std::span<float> taps, double cutoff, double sampleRate,
                                double transitionLimit = -1);
