#pragma once

#include <cmath>
#include <complex>
#include <cstdint>
#include <numbers>
#include <vector>

// Returns the impulse response of a filter.
template <class Sample>
std::vector<Sample> GetImpulseResponse(const auto& process) {
    std::vector<Sample> sound(1 << 14);
    sound[0] = 1;
    process(sound.data(), static_cast<int32_t>(sound.size()));
    return sound;
}

// Returns the response of a filter at a frequency, as a plain Fourier sum of its impulse response, in double
// precision.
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
