#include "dsp/spectrum/RSignalWindow.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "dsp/filters/RZeroStuffUpsample.h"
#include "foundation/RException.h"

using enum RSignalWindowType;

TEST(RSignalWindow, HasTheShapeOfItsType) {
    const struct {
        RSignalWindowType type;
        double first, quarter, middle;  // of nine values
    } shapes[] = {
        {Rectangular, 1, 1, 1},
        {Hamming, 0.07672, 0.53836, 1},
        {Hann, 0, 0.5, 1},
        {Blackman, 0, 0.34, 1},
        {Sine, 0, std::sqrt(0.5), 1},
        {Sinc, std::sin(1), std::sin(0.5) / 0.5, 1},
        {Bartlett, 0, 0.5, 1},
        {Gaussian, std::exp(-3.125), std::exp(-0.78125), 1},
    };
    for (const auto& [type, first, quarter, middle] : shapes) {
        RSignalWindow window;
        RFillSignalWindow(window, 9, type);
        ASSERT_EQ(window.values.size(), 9);
        EXPECT_EQ(window.type, type);
        const int32_t name = static_cast<int32_t>(type);
        double sum = 0, sumOfSquares = 0;
        for (const double value : window.values) {
            sum += value;
            sumOfSquares += value * value;
        }
        EXPECT_NEAR(window.values[0], first, 1e-5) << name;
        EXPECT_NEAR(window.values[2], quarter, 1e-5) << name;
        EXPECT_NEAR(window.values[4], middle, 1e-5) << name;
        EXPECT_NEAR(window.values[6], quarter, 1e-5) << name;
        EXPECT_NEAR(window.values[8], first, 1e-5) << name;
        EXPECT_NEAR(window.sum, sum, 1e-5) << name;
        EXPECT_NEAR(window.sumOfSquares, sumOfSquares, 1e-5) << name;
    }
}

TEST(RSignalWindow, AKaiserWindowIsAsSteepAsItsParameterSays) {
    RSignalWindow window;
    window.parameter = 10;
    RFillSignalWindow(window, 5, Kaiser);
    EXPECT_EQ(window.values, std::vector<float>(5, 1.0f));

    // The window begins with its lowest value, and has its highest one at half its length.
    window.parameter = 20;
    RFillSignalWindow(window, 4, Kaiser);
    const double lowest = 1 / std::cyl_bessel_i(0, 1.24526);
    EXPECT_NEAR(window.values[0], lowest, 1e-6);
    EXPECT_EQ(window.values[2], 1);
    EXPECT_EQ(window.values[1], window.values[3]);
}

TEST(RSignalWindow, RefusesAnUnknownType) {
    RSignalWindow window;
    RFillSignalWindow(window, 3, Sine);
    EXPECT_THROW(RFillSignalWindow(window, 5, static_cast<RSignalWindowType>(9)), RException);
    EXPECT_EQ(window.values.size(), 3) << "and keeps what it has";
}

TEST(RBesselI0, AgreesWithTheStandardLibrary) {
    for (const double x : {0.0, 0.5, 3.0, 10.0, 17.77526})
        EXPECT_NEAR(RBesselI0(x) / std::cyl_bessel_i(0, x), 1, 1e-7) << x;
}

TEST(RZeroStuffUpsample, SpreadsTheSamples) {
    const float samples[] = {1, -0.5f};
    std::vector<float> spread(6);
    RZeroStuffUpsample(samples, 2, spread.data(), 3);
    EXPECT_EQ(spread, (std::vector<float>{3, 0, 0, -1.5f, 0, 0}));
}
