// One second-order section, compared with a simple loop. The counters are nanoseconds per sample and section.
#include "vector/iir/Iir.h"

#include <vector>

#include "Compare.h"

namespace {

constexpr double taps[] = {0.2, 0.3, 0.2, 1, -0.6, 0.25};  // b0, b1, b2, a0, a1, a2

template <class Sample>
[[gnu::noinline]] void PlainLoop(const Sample* src, Sample* dst, int32_t len, const double* b,
                                 const double* a, double* z) {
    const double b0 = b[0], b1 = b[1], b2 = b[2], a1 = a[1], a2 = a[2];
    double z0 = z[0], z1 = z[1];
    for (int32_t i = 0; i < len; ++i) {
        const double x = src[i];
        const double y = b0 * x + z0;
        z0 = b1 * x + z1 - a1 * y;  // in this order, the next sample waits least
        z1 = b2 * x - a2 * y;
        dst[i] = static_cast<Sample>(y);
    }
    z[0] = z0;
    z[1] = z1;
}

template <class Sample, class State, class Create, class Filter, class Free>
void Biquad(benchmark::State& run, Create create, Filter filter, Free free) {
    const auto len = static_cast<int32_t>(run.range(0));
    std::vector<Sample> src(len), dst(len);
    for (int32_t i = 0; i < len; ++i)
        src[i] = static_cast<Sample>(i * 7919 % 1000 / 1000.0 - 0.5);
    State* state = nullptr;
    create(&state, taps, 1, nullptr);
    double z[2] = {};
    Compare(
        run, "plain", [&] { filter(src.data(), dst.data(), len, state); },
        [&] { PlainLoop(src.data(), dst.data(), len, taps, taps + 3, z); }, len);
    free(state);
}

void FloatSamplesDoubleTaps(benchmark::State& run) {
    Biquad<float, RIirStateFloatInDouble>(run, RIirCreateBiquadFloatInDouble, RIirFilterFloatInDouble,
                                          RIirFreeFloatInDouble);
}
void DoubleSamplesDoubleTaps(benchmark::State& run) {
    Biquad<double, RIirStateDouble>(run, RIirCreateBiquadDouble, RIirFilterDouble, RIirFreeDouble);
}
BENCHMARK(FloatSamplesDoubleTaps)->Arg(16)->Arg(64)->Arg(256)->Arg(1024);
BENCHMARK(DoubleSamplesDoubleTaps)->Arg(16)->Arg(64)->Arg(256)->Arg(1024);

}  // namespace
