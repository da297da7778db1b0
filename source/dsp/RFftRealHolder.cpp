#include "dsp/RFftRealHolder.h"

#include <bit>
#include <cstdint>
#include <new>

#include "dsp/RFilter.h"
#include "dsp/RSimd.h"
#include "vector/core/Vectors.h"
#include "vector/fft/RealFft.h"

void RFftRealHolder::Prepare(size_t newSize) {
    if (size == newSize) return;
    RFftRealContext* created = nullptr;
    if (RFftRealCreate(&created, std::bit_width(newSize) - 1, RFftScaleInverse, 0)) throw std::bad_alloc();
    context = {created, RFftRealFree};
    size = newSize;
}

void RFftRealHolder::Forward(std::span<float> samples) {
    Prepare(samples.size());
    RFftRealForwardInPlace(samples.data(), context.get(), nullptr);
    RVecAddConstInPlaceFloat(RAudioFilters::DenormalGuard, samples.data(),
                             static_cast<int32_t>(samples.size()));
}

void RFftRealHolder::InverseWithGain(std::span<float> spectrum) {
    Prepare(spectrum.size());
    RFftRealInverseInPlace(spectrum.data(), context.get(), nullptr);
    if (gain != 1) RSimdScaleInPlace(spectrum.data(), static_cast<int32_t>(spectrum.size()), gain);
}

void RMultiplySpectrum(std::span<float> spectrum, std::span<const float> filter) {
    // The lowest and the highest frequency are real and come first.
    spectrum[0] *= filter[0];
    spectrum[1] *= filter[1];
    const auto complexFilter = reinterpret_cast<const RVecComplex*>(filter.data());
    const auto complexSpectrum = reinterpret_cast<RVecComplex*>(spectrum.data());
    RVecMulComplex(complexFilter + 1, complexSpectrum + 1, complexSpectrum + 1,
                   static_cast<int32_t>(spectrum.size() / 2 - 1));
}
