#pragma once
#include <cmath>

#include "vector/dispatch/Variant.h"

// Symmetric windows: elements k and len - 1 - k get the same weight, and if the length is odd, the middle
// element keeps its value. The weights are calculated by recurrence, so the whole window needs at most two
// cosines. The baseline variant calculates everything in double, the others apply the weights in float.
namespace RVEC_VARIANT {

constexpr double twoPi = 6.283185307179586;

template <class Number>
float Weighted(float x, Number weight) {
    return float(x * weight);
}

template <class Number>
RVecComplex Weighted(RVecComplex z, Number weight) {
    return {float(z.re * weight), float(z.im * weight)};
}

// The elements to which a window is applied: floats or complex numbers. In place if dst is src.
template <class Element>
struct Pairs {
    const Element* src;
    Element* dst;
    int32_t len;  // at least 4

    int32_t Count() const { return len / 2; }
    void CopyMiddle() const { dst[len / 2] = src[len / 2]; }

    template <class Number>
    void ApplyWeight(int32_t k, Number weight) const {
        dst[k] = Weighted(src[k], weight);
        dst[len - 1 - k] = Weighted(src[len - 1 - k], weight);
    }
};

// Returns cos(0), cos(angle), cos(2 angle)... by rotating a vector.
class Rotation {
public:
    explicit Rotation(double angle)
        : stepCosine(std::cos(angle)), stepSine(std::sqrt(1 - stepCosine * stepCosine)) {}

    double Next() {
        const double current = cosine;
        cosine = current * stepCosine - sine * stepSine;
        sine = sine * stepCosine + current * stepSine;
        return current;
    }

private:
    double stepCosine, stepSine;
    double cosine = 1, sine = 0;
};

template <class Element>
void Bartlett(Pairs<Element> pairs) {
    pairs.CopyMiddle();
    const double step = 2.0 / (pairs.len - 1);
    if (inDouble) {
        pairs.dst[0] = pairs.dst[pairs.len - 1] = {};
        double weight = 0;
        for (int32_t k = 1; k < pairs.Count(); ++k)
            pairs.ApplyWeight(k, weight += step);
        return;
    }
    const float s = float(step);
    float weights[4] = {0, s, 2 * s, 3 * s};
    int32_t k = 0;
    for (; k + 4 <= pairs.Count(); k += 4) {
        for (int32_t lane = 0; lane < 4; ++lane) {
            pairs.ApplyWeight(k + lane, weights[lane]);
            weights[lane] += 4 * s;
        }
    }
    for (float weight = weights[0]; k < pairs.Count(); ++k, weight += s)
        pairs.ApplyWeight(k, weight);
}

template <class Element>
void Hann(Pairs<Element> pairs) {
    pairs.CopyMiddle();
    const double angle = twoPi / (pairs.len - 1);
    if (inDouble) {
        Rotation cosines(angle);
        for (int32_t k = 0; k < pairs.Count(); ++k)
            pairs.ApplyWeight(k, (1 - cosines.Next()) * 0.5);
        return;
    }
    // Halved cosines: h(k + 2) = 2 cos(2 angle) h(k) - h(k - 2), seeded with steps of one angle.
    const double cosine = std::cos(angle), cosine2 = std::cos(2 * twoPi / (pairs.len - 1));
    double h[4] = {0.5};
    h[1] = h[0] * (2 * cosine) - 0.5 * cosine;
    h[2] = h[1] * (2 * cosine) - h[0];
    h[3] = h[2] * (2 * cosine) - h[1];
    for (int32_t k = 0; k < pairs.Count(); ++k) {
        pairs.ApplyWeight(k, float(0.5 - h[0]));
        const double next = h[2] * (2 * cosine2) - h[0];
        h[0] = h[1], h[1] = h[2], h[2] = h[3], h[3] = next;
    }
}

// (alpha + 1) / 2 - cos(k angle) / 2 - alpha / 2 cos(2 k angle)
template <class Element>
void Blackman(Pairs<Element> pairs, float alpha) {
    pairs.CopyMiddle();
    const double angle = twoPi / (pairs.len - 1);
    if (inDouble) {
        Rotation cosines(angle);
        const double constant = (alpha + 1.0) * 0.5, half = alpha * 0.5;
        for (int32_t k = 0; k < pairs.Count(); ++k) {
            const double cosine = cosines.Next(), cosine2 = (cosine + cosine) * cosine - 1;
            pairs.ApplyWeight(k, (constant - cosine * 0.5) - half * cosine2);
        }
        return;
    }
    // With u = cos(k angle) / 2, the formula becomes alpha + 1/2 - u - 4 alpha u^2.
    const double cosine = std::cos(angle);
    const float constant = alpha + 0.5f, square = -4 * alpha;
    double previous = 0.5 * cosine, current = 0.5;
    const int32_t groupedCount = pairs.Count() / 4 * 4;
    for (int32_t k = 0; k < pairs.Count(); ++k) {
        const float u = float(current);
        pairs.ApplyWeight(
            k, k < groupedCount ? (u * u) * square + (constant - u) : (constant - u) + (square * u) * u);
        const double next = current * (2 * cosine) - previous;
        previous = current, current = next;
    }
}

}  // namespace RVEC_VARIANT
