#pragma once

#include <cstdint>
#include <vector>

enum class RSignalWindowType : int32_t {
    Rectangular,
    Hamming,
    Hann,
    Blackman,
    Sine,
    Sinc,
    Bartlett,
    Gaussian,
    Kaiser,
};

// A window function: weights that fade a section of sound, or the taps of a filter, in and out.
struct RSignalWindow {
    std::vector<float> values;
    RSignalWindowType type = RSignalWindowType::Rectangular;
    double parameter = 0;  // for Kaiser: the wanted stop-band attenuation of a filter, in dB
    float sum = 0;
    float sumOfSquares = 0;
};

// Allocates only if the window has never been this long.
void RFillSignalWindow(RSignalWindow& window, int32_t length, RSignalWindowType type);

// The modified Bessel function of the first kind and order 0.
double RBesselI0(double x);
