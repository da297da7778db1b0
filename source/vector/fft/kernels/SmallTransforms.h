#pragma once
#include "vector/fft/kernels/Butterflies.h"

// Transforms of up to 64 samples, as straight-line code.
namespace RVEC_VARIANT::Fft {

template <size_t count>
struct Reals {  // samples, or the spectrum that replaces them
    float x[count];
};

// The position at which the spectrum of N samples contains point k of the N/4 points that make up its odd
// bins. Every second odd bin is one of these points, and the bins between them are mirror images.
struct OddBin {
    size_t index;
    float sign;  // of the imaginary part
    constexpr OddBin(size_t k, size_t samples) {
        const bool direct = 4 * k + 1 < samples / 2;
        index = 2 * (direct ? 4 * k + 1 : samples - 4 * k - 1);
        sign = direct ? 1 : -1;
    }
};

RVEC_INLINE Reals<1> ToSpectrum(Reals<1> sample) {
    return sample;
}
RVEC_INLINE Reals<2> ToSpectrum(Reals<2> samples) {
    return {{samples.x[0] + samples.x[1], samples.x[0] - samples.x[1]}};
}
// The even bins are the spectrum of x[n] + x[n + N/2]; the odd ones come from the differences, which form
// complex points.
template <size_t count, size_t... n>
RVEC_INLINE Reals<count> ToSpectrum(Reals<count> samples, std::index_sequence<n...>) {
    constexpr size_t half = count / 2, quarter = count / 4;
    const auto& x = samples.x;
    const auto even =
        ToSpectrum(Reals<half>{{x[n] + x[n + half]..., x[n + quarter] + x[n + quarter + half]...}});
    const auto odd = Transform(Points<float, quarter>{
        {Turn<n, count>(Complex<float>{x[n] - x[n + half], x[n + quarter + half] - x[n + quarter]})...}});
    Reals<count> spectrum;
    for (size_t k = 0; k < quarter; ++k) {
        spectrum.x[4 * k] = even.x[2 * k];
        spectrum.x[4 * k + 1] = even.x[2 * k + 1];
        const OddBin bin(k, count);
        spectrum.x[bin.index] = odd.z[k].re;
        spectrum.x[bin.index + 1] = odd.z[k].im * bin.sign;
    }
    return spectrum;
}
template <size_t count>
RVEC_INLINE Reals<count> ToSpectrum(Reals<count> samples) {
    return ToSpectrum(samples, std::make_index_sequence<count / 4>());
}

// The inverse steps, with real and imaginary parts exchanged. The result is N times the samples.
RVEC_INLINE Reals<1> ToSamples(Reals<1> spectrum) {
    return spectrum;
}
RVEC_INLINE Reals<2> ToSamples(Reals<2> spectrum) {
    return ToSpectrum(spectrum);
}
template <size_t count, size_t... n>
RVEC_INLINE Reals<count> ToSamples(Reals<count> spectrum, std::index_sequence<n...>) {
    constexpr size_t half = count / 2, quarter = count / 4;
    Reals<half> even;
    Points<float, quarter> odd;
    for (size_t k = 0; k < quarter; ++k) {
        even.x[2 * k] = spectrum.x[4 * k];
        even.x[2 * k + 1] = spectrum.x[4 * k + 1];
        const OddBin bin(k, count);
        odd.z[k] = {spectrum.x[bin.index + 1] * bin.sign, spectrum.x[bin.index]};
    }
    even = ToSamples(even);
    odd = Transform(odd);
    odd = {{Turn<n, count>(odd.z[n])...}};
    const auto& x = even.x;
    return {{x[n] + 2 * odd.z[n].im..., x[n + quarter] - 2 * odd.z[n].re...,  //
             x[n] - 2 * odd.z[n].im..., x[n + quarter] + 2 * odd.z[n].re...}};
}
template <size_t count>
RVEC_INLINE Reals<count> ToSamples(Reals<count> spectrum) {
    return ToSamples(spectrum, std::make_index_sequence<count / 4>());
}

template <bool inverse, size_t count>
void SmallTransform(const float* src, float* dst, float scale) {
    Reals<count> values;
    for (size_t i = 0; i < count; ++i)
        values.x[i] = src[i];
    values = inverse ? ToSamples(values) : ToSpectrum(values);
    for (size_t i = 0; i < count; ++i)
        dst[i] = values.x[i] * scale;
}

template <bool inverse>
constexpr void (*smallTransforms[])(const float* src, float* dst, float scale) = {
    SmallTransform<inverse, 1>,  SmallTransform<inverse, 2>,  SmallTransform<inverse, 4>,
    SmallTransform<inverse, 8>,  SmallTransform<inverse, 16>, SmallTransform<inverse, 32>,
    SmallTransform<inverse, 64>,
};
constexpr int32_t smallOrders = 7;

}  // namespace RVEC_VARIANT::Fft
