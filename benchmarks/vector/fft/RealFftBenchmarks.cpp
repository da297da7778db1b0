// Real Fourier transforms in the AVX variant, compared with those of FFTW 3: single precision, one thread,
// patient plans. The goal is a ratio of at most 1, which is our time divided by theirs.
#include <fftw3.h>

#include <algorithm>

#include "Compare.h"
#include "vector/dispatch/RVecDispatch.h"
#include "vector/fft/RealFft.h"

namespace {

// The arrays contain only zeros, which take as long as other samples.
void RealTransform(benchmark::State& run, bool inverse) {
    RVecDispatchIndex = RVecVariantAvx;
    const int count = int(run.range(0));
    RFftRealContext* context = nullptr;
    RFftRealCreate(&context, __builtin_ctz(count), RFftScaleNone, 0);
    float* const ourData = fftwf_alloc_real(count);
    float* const samples = fftwf_alloc_real(count);
    fftwf_complex* const spectrum = fftwf_alloc_complex(count / 2 + 1);
    const fftwf_plan plan = inverse ? fftwf_plan_dft_c2r_1d(count, spectrum, samples, FFTW_PATIENT)
                                    : fftwf_plan_dft_r2c_1d(count, samples, spectrum, FFTW_PATIENT);
    std::fill_n(ourData, count, 0.0f);
    std::fill_n(samples, count, 0.0f);
    std::fill_n(spectrum[0], count + 2, 0.0f);

    const auto transform = inverse ? RFftRealInverseInPlace : RFftRealForwardInPlace;
    Compare(
        run, "FFTW", [=] { transform(ourData, context, nullptr); }, [=] { fftwf_execute(plan); });

    fftwf_destroy_plan(plan);
    fftwf_free(spectrum);
    fftwf_free(samples);
    fftwf_free(ourData);
    RFftRealFree(context);
    RVecDispatchInitAuto();
}
BENCHMARK_CAPTURE(RealTransform, forward, false)->RangeMultiplier(2)->Range(1024, 16384);
BENCHMARK_CAPTURE(RealTransform, inverse, true)->RangeMultiplier(2)->Range(1024, 16384);

}  // namespace
