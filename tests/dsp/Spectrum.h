#pragma once

#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

// What a filter does to a frequency, from the sound that it made of a single 1: the plain sum, in double.
template <class Sample>
std::complex<double> GetResponse(const std::vector<Sample>& impulseResponse, double frequency,
                                 double sampleRate) {
    const std::complex<double> turn = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate);
    std::complex<double> sum = 0;
    for (size_t i = impulseResponse.size(); i-- > 0;)
        sum = sum * turn + static_cast<double>(impulseResponse[i]);
    return sum;
}

inline double ToDecibels(std::complex<double> response) {
    return 20 * std::log10(std::abs(response));
}
