#include "dsp/followers/RMovingAverage.h"

#include <algorithm>
#include <cstdint>

#include "values/RRounding.h"

void RMovingAverage::Prepare(double length) {
    samples.clear();
    ChangeLength(length, 0);
}

void RMovingAverage::ChangeLength(double length, float mean) {
    const auto newSize = static_cast<size_t>(std::max(1, RNarrow<int32_t>(length)));
    if (newSize == samples.size()) return;
    samples.assign(newSize, mean);
    next = 0;
    sum = static_cast<double>(mean) * static_cast<double>(newSize);
    freshSum = 0;
}
