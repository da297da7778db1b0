#pragma once

#include <cmath>
#include <deque>
#include <functional>
#include <limits>
#include <utility>

#include "values/RLiveValue.h"

// Numbers of some settings that a modulator moves for the moment. The settings stay as they were set: what
// sounds is a copy of them, in which these numbers stand.
//
//     RLiveValue<double>& phase = moved.Add([](Settings& heard, double number) { heard.phase = number; });
//     phase = 0.25;  // until it is none again
//     moved.ApplyTo(heard = settings);
template <class Settings>
class RMovedNumbers {
public:
    static constexpr double none = std::numeric_limits<double>::quiet_NaN();
    using Write = std::function<void(Settings& heard, double number)>;

    // It stays at its place, and any thread may set it.
    RLiveValue<double>& Add(Write write) { return numbers.emplace_back(std::move(write)).value; }

    void ApplyTo(Settings& heard) const {
        for (const Number& number : numbers)
            if (const double value = number.value; !std::isnan(value)) number.write(heard, value);
    }

private:
    struct Number {
        explicit Number(Write itsWrite) : write(std::move(itsWrite)) {}

        Write write;
        RLiveValue<double> value = none;
    };
    std::deque<Number> numbers;
};
