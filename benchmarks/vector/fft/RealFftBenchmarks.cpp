// Real transforms in the AVX variant beside those of FFTW 3: single precision, one thread, patient plans. The
// goal is a ratio of at most 1, the time of ours over theirs.
#include <benchmark/benchmark.h>
#include <fftw3.h>

#include <algorithm>
#include <chrono>

#include "vector/dispatch/RVecDispatch.h"
#include "vector/fft/RealFft.h"

namespace {

template <class Transform>
double Microseconds(int rounds, Transform transform) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < rounds; ++i)
        transform();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count() /
           rounds;
}

// Both take turns, and the fastest turn of each counts: the others were disturbed. The arrays stay 0, which
// takes as long as any other samples.
template <class Ours, class Theirs>
void Compare(benchmark::State& run, Ours ours, Theirs theirs) {
    const int rounds = 1 + (1 << 17) / int(run.range(0));
    double ourBest = 1e9, theirBest = 1e9;
    for (auto _ : run) {
        const double microseconds = Microseconds(rounds, ours);
        ourBest = std::min(ourBest, microseconds);
        theirBest = std::min(theirBest, Microseconds(rounds, theirs));
        run.SetIterationTime(microseconds * rounds * 1e-6);
    }
    run.counters["ours us"] = ourBest;
    run.counters["FFTW us"] = theirBest;
    run.counters["ratio"] = ourBest / theirBest;
}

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
        run, [=] { transform(ourData, context, nullptr); }, [=] { fftwf_execute(plan); });

    fftwf_destroy_plan(plan);
    fftwf_free(spectrum);
    fftwf_free(samples);
    fftwf_free(ourData);
    RFftRealFree(context);
    RVecDispatchInitAuto();
}
BENCHMARK_CAPTURE(RealTransform, forward, false)->RangeMultiplier(2)->Range(1024, 16384)->UseManualTime();
BENCHMARK_CAPTURE(RealTransform, inverse, true)->RangeMultiplier(2)->Range(1024, 16384)->UseManualTime();

}  // namespace
