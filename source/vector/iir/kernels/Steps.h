#pragma once
// Filters one or two samples at a time, in transposed direct form II: y = b0 x + z0. What x and y add to
// later outputs is stored in the delay line z, which moves by one place for each sample.
#include <type_traits>

#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

// `taps` are b0 ... bN, a1 ... aN, and z[N] is 0.
template <class Tap>
Tap RIirOrderStep(Tap x, const Tap* taps, Tap* z, int32_t order) {
    if (order <= 0) return x * taps[0];
    const Tap y = taps[0] * x + z[0];
    for (int32_t k = 0; k < order; ++k)
        z[k] = (taps[k + 1] * x - taps[order + k + 1] * y) + z[k + 1];
    return y;
}

// Filters two samples at a time, for orders from 2 on.
template <class Tap>
void RIirOrderTwoSteps(Tap (&samples)[2], const Tap* taps, Tap* z, int32_t order) {
    const Tap* const b = taps;
    const Tap* const a = taps + order;  // a[0] does not exist
    const Tap x0 = samples[0], x1 = samples[1];
    const Tap y0 = b[0] * x0 + z[0];
    const Tap y1 = ((b[0] * x1 + z[1]) + b[1] * x0) - a[1] * y0;
    for (int32_t k = 0; k < order - 1; ++k)
        z[k] = (((b[k + 1] * x1 - a[k + 1] * y1) + b[k + 2] * x0) - a[k + 2] * y0) + z[k + 2];
    z[order - 1] = b[order] * x1 - a[order] * y1;
    samples[0] = y0;
    samples[1] = y1;
}

// `taps` are b0, b1, b2, a1, a2 of each section.
template <class Tap>
Tap RIirBiquadStep(Tap x, const Tap* taps, Tap* z, int32_t sections) {
    for (; sections > 0; --sections, taps += 5, z += 2) {
        const Tap y = taps[0] * x + z[0];
        if constexpr (std::is_same_v<Tap, double> && variant != RVecVariantSse2)
            z[0] = taps[1] * x + (z[1] - taps[3] * y);
        else
            z[0] = (taps[1] * x + z[1]) - taps[3] * y;
        z[1] = taps[2] * x - taps[4] * y;
        x = y;
    }
    return x;
}

}  // namespace RVEC_VARIANT
