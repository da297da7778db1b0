#include "dsp/spectrum/RFftRealHolder.h"

#include <array>
#include <bit>
#include <cstdint>
#include <mutex>
#include <new>

#include "vector/core/Vectors.h"
#include "vector/fft/RealFft.h"

namespace {

// Transforms only read the tables, so all instances with the same length share them.
std::shared_ptr<RFftRealContext> GetContext(int32_t order) {
    static std::mutex mutex;
    static std::array<std::weak_ptr<RFftRealContext>, 32> contexts;
    const std::lock_guard guard(mutex);
    std::weak_ptr<RFftRealContext>& cached = contexts.at(static_cast<size_t>(order));
    if (std::shared_ptr<RFftRealContext> shared = cached.lock()) return shared;
    RFftRealContext* created = nullptr;
    if (RFftRealCreate(&created, order, RFftScaleInverse, 0)) throw std::bad_alloc();
    std::shared_ptr<RFftRealContext> shared(created, RFftRealFree);
    cached = shared;
    return shared;
}

}  // namespace

void RFftRealHolder::Prepare(size_t newSize) {
    if (size == newSize) return;
    context = GetContext(std::bit_width(newSize) - 1);
    size = newSize;
}

void RFftRealHolder::Forward(std::span<float> samples) {
    Prepare(samples.size());
    RFftRealForwardInPlace(samples.data(), context.get(), nullptr);
}

void RFftRealHolder::InverseWithGain(std::span<float> spectrum) {
    Prepare(spectrum.size());
    RFftRealInverseInPlace(spectrum.data(), context.get(), nullptr);
    if (gain != 1) RVecMulConstInPlaceFloat(gain, spectrum.data(), static_cast<int32_t>(spectrum.size()));
}

// The lowest and the highest frequency are real and share the first complex element. The functions below
// still multiply whole spectra, because vectors that start at the second element are slower, and then correct
// the first element.
namespace {

const RVecComplex* Bins(std::span<const float> spectrum) {
    return reinterpret_cast<const RVecComplex*>(spectrum.data());
}
RVecComplex* Bins(std::span<float> spectrum) {
    return reinterpret_cast<RVecComplex*>(spectrum.data());
}

}  // namespace

void RMultiplySpectrum(std::span<float> spectrum, std::span<const float> filter) {
    const float lowest = spectrum[0] * filter[0], highest = spectrum[1] * filter[1];
    RVecMulComplex(Bins(filter), Bins(spectrum), Bins(spectrum), static_cast<int32_t>(spectrum.size() / 2));
    spectrum[0] = lowest;
    spectrum[1] = highest;
}

void RAddFilteredSpectra(std::span<const float> spectrum1, std::span<const float> filter1,
                         std::span<const float> spectrum2, std::span<const float> filter2,
                         std::span<float> result) {
    RVecAddProductsComplex(Bins(spectrum1), Bins(filter1), Bins(spectrum2), Bins(filter2), Bins(result),
                           static_cast<int32_t>(result.size() / 2));
    for (const size_t i : {0, 1})
        result[i] = spectrum1[i] * filter1[i] + spectrum2[i] * filter2[i];
}
