#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/RSignalWindow.h"

// The taps of a low-pass that delays every frequency alike, by half its length. The length is made odd.
//
// A `transitionLimit` above 0 allows the slope to be that wide, in Hz: what it takes fewer taps for leaves
// zeros at both ends.
std::vector<float> RDesignWindowedSincLowPass(double cutoff, double sampleRate, int32_t length,
                                              double transitionLimit = -1);

// The same for sound that goes on: fills an odd number of taps. The window costs more than all the rest, so
// it is kept for the next design, which mostly needs the same.
void RDesignWindowedSincLowPass(std::span<float> taps, RSignalWindow& window, double cutoff,
                                double sampleRate, double transitionLimit);
