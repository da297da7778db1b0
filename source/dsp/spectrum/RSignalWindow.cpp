#include "dsp/spectrum/RSignalWindow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/RThrow.h"
#include "vector/core/RSimd.h"
#include "vector/core/Vectors.h"

void RFillSignalWindow(RSignalWindow& window, int32_t length, RSignalWindowType type) {
    constexpr double pi = std::numbers::pi;
    if (type < RSignalWindowType::Rectangular || type > RSignalWindowType::Kaiser)
        RThrow("Unknown signal window type.");
    length = std::max(length, 1);
    std::vector<float>& values = window.values;
    values.assign(static_cast<size_t>(length), 1.0f);
    float* const first = values.data();
    // A shape is a function of the position, which goes from -1 to 1.
    const auto fill = [&](auto shape) {
        const double last = std::max(length - 1, 1);
        for (int32_t i = 0; i < length; ++i)
            values[i] = static_cast<float>(shape(2 * i / last - 1));
    };

    switch (type) {
        using enum RSignalWindowType;
        case Rectangular:
            break;
        case Hamming:
            fill([](double x) { return 0.53836 + 0.46164 * std::cos(pi * x); });
            break;
        case Hann:
            RVecWindowHannInPlaceFloat(first, length);
            break;
        case Blackman:
            RVecWindowBlackmanInPlaceFloat(first, length);
            break;
        case Sine:
            fill([](double x) { return std::cos(pi / 2 * x); });
            break;
        case Sinc:
            fill([](double x) { return x == 0 ? 1 : std::sin(x) / x; });
            break;
        case Bartlett:
            RVecWindowBartlettInPlaceFloat(first, length);
            break;
        case Gaussian:
            fill([](double x) { return std::exp(-0.5 * (x / 0.4) * (x / 0.4)); });
            break;
        case Kaiser: {
            const double attenuation = window.parameter;
            const double beta = attenuation < 20 ? 0 : 0.1102 * (attenuation - 8.7);
            const double scale = 1 / RBesselI0(beta);
            // The peak is at half the length, half a sample later than that of the other windows.
            for (int32_t i = 0; i <= length / 2; ++i) {
                const double x = 2.0 * i / length - 1;
                const double value = scale * RBesselI0(beta * std::sqrt(1 - x * x));
                values[i] = values[(length - i) % length] = static_cast<float>(value);
            }
            break;
        }
    }

    window.type = type;
    window.sum = RSimdSum(first, length);
    window.sumOfSquares = 0;
    RVecDotProductFloat(first, first, length, &window.sumOfSquares);
}

double RBesselI0(double x) {
    // The sum of ((x/2)^k / k!)^2
    double sum = 1;
    double term = 1;
    for (int32_t k = 1; k <= 25; ++k) {
        term *= x / 2 / k;
        sum += term * term;
        if (sum * 1e-8 > term * term) break;
    }
    return sum;
}
