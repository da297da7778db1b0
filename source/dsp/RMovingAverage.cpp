#include "dsp/RMovingAverage.h"

#include <algorithm>
#include <cstdint>

#include "values/RRounding.h"

void RMovingAverage::SetLength(double length) {
    samples.assign(static_cast<size_t>(std::max(1, RNarrow<int32_t>(length))), 0.0f);
    next = 0;
    sum = freshSum = 0;
}
