#pragma once

#include <cmath>
#include <deque>
#include <functional>
#include <limits>
#include <utility>

#include "values/RAtomicValue.h"

// Temporary modulation of numbers in a settings object. Modulators leave the settings themselves alone: the
// sound is computed from a copy, in which the modulated numbers replace the ones that the user has set.
//
//     auto& phase = modulation.Add([](Settings& modulated, double number) { modulated.phase = number; });
//     phase = 0.25;  // overrides the setting until it is `none` again
//     modulation.ApplyTo(modulated = settings);
template <class Settings>
class RModulatedNumbers {
public:
    static constexpr double none = std::numeric_limits<double>::quiet_NaN();
    using Write = std::function<void(Settings& modulated, double number)>;

    // Registers a number. Any thread may write to the returned value, which starts as `none` and stays valid.
    RAtomicValue<double>& Add(Write write) { return numbers.emplace_back(std::move(write)).value; }

    void ApplyTo(Settings& modulated) const {
        for (const Number& number : numbers)
            if (const double value = number.value; !std::isnan(value)) number.write(modulated, value);
    }

private:
    struct Number {
        explicit Number(Write newWrite) : write(std::move(newWrite)) {}

        Write write;
        RAtomicValue<double> value = none;
    };
    std::deque<Number> numbers;
};
