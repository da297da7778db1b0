// One delay in stereo, at 48 kHz in blocks of 256 frames, beside the loop that one would write first. The
// counters are nanoseconds per frame.
//
// For a look at other people's delays on the same machine:
//     apt-get install lilv-utils lsp-plugins-lv2 calf-plugins
//     lv2bench -b 256 -n 4800000 http://lsp-plug.in/plugins/lv2/slap_delay_stereo
// prints the seconds for 4.8 million frames.

#include <algorithm>
#include <cmath>
#include <vector>

#include "Compare.h"
#include "effect/RDelayAudioEffectPlugin.h"
#include "vector/dispatch/RVecDispatch.h"

namespace {

constexpr int32_t frames = 256;
constexpr int32_t length = 4800;

struct PlainBiquad {
    double Tick(double x) {
        const double y = std::clamp(filter.b0 * x + next, -10.0, 10.0);
        next = filter.b1 * x + afterNext + filter.negA1 * y;
        afterNext = filter.b2 * x + filter.negA2 * y;
        return y;
    }

    RAudioFilters::Filter filter;
    double next = 0, afterNext = 0;
};

// A tap in stereo, sample by sample.
struct PlainTap {
    void Process(const std::vector<float>* input, std::vector<float>* output) {
        for (int32_t i = 0; i < frames; ++i) {
            const double f = feedback + i * step;
            const double side = i * step;
            const double left = lines[0][position];
            const double right = lines[1][position];
            for (int32_t c = 0; c < 2; ++c) {
                double next = input[c][i] + f * lines[c][position];
                if (isEverythingOn) {
                    next = lowPass[c].Tick(highPass[c].Tick(next));
                    const double size = std::abs(next);
                    const double bent =
                        std::copysign(size < 1 ? std::tanh(3.14159 * size) * 1.00374 : 1, next);
                    next = 0.5 * next + 0.5 * (bent + 0.7 * (bent - next) * (bent - next));
                }
                lines[c][position] = static_cast<float>(next);
            }
            output[0][i] += static_cast<float>((1 - side) * left);
            output[1][i] += static_cast<float>(right + side * left);
            if (++position == length) position = 0;
        }
    }

    bool isEverythingOn = false;
    double feedback = 0.16;
    double step = 0;
    std::vector<float> lines[2] = {std::vector<float>(length), std::vector<float>(length)};
    int32_t position = 0;
    PlainBiquad highPass[2], lowPass[2];
};

void Delay(benchmark::State& run, int32_t tapCount, bool isEverythingOn) {
    RVecDispatchInitAuto();
    RDelayAudioEffectPlugin delay;
    RDelayParameters& parameters = delay.GetParameters();
    std::vector<PlainTap> plainTaps(static_cast<size_t>(tapCount));
    if (tapCount == 2) parameters.taps[1].tap.value.Set(1);
    if (isEverythingOn) {
        parameters.filterMode.value.Set(RDelayParameters::FeedbackFilter);
        parameters.minFrequency.value.Set(2);
        parameters.maxFrequency.value.Set(3.7);
        parameters.saturation.value.Set(0.5);
        for (PlainTap& tap : plainTaps) {
            tap.isEverythingOn = true;
            tap.step = 1e-5;
            for (int32_t c = 0; c < 2; ++c) {
                tap.highPass[c].filter.Design(RFilterType::HighPass, 0, 100, 48000, 0.5);
                tap.lowPass[c].filter.Design(RFilterType::LowPass, 0, 5000, 48000, 0.5);
            }
        }
    }
    delay.Prepare(2, 48000);
    delay.UpdateParameters();

    std::vector<float> input[2], output[2];
    for (int32_t c = 0; c < 2; ++c) {
        output[c].resize(frames);
        for (int32_t i = 0; i < frames; ++i)
            input[c].push_back(static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f);
    }
    const float* const inputs[] = {input[0].data(), input[1].data()};
    float* const outputs[] = {output[0].data(), output[1].data()};

    double moving = 0;
    Compare(
        run, "plain",
        [&] {
            if (isEverythingOn) {
                moving = 0.5 - moving;
                for (auto& tap : parameters.taps)
                    for (RPluginParameter* const parameter : {&tap.feedback, &tap.gain, &tap.panorama})
                        parameter->value.Set(moving);
            }
            delay.Process({.tempo = 120}, inputs, outputs, frames);
        },
        [&] {
            for (auto& channel : output)
                std::fill(channel.begin(), channel.end(), 0.0f);
            for (PlainTap& tap : plainTaps)
                tap.Process(input, output);
        },
        frames);
}
BENCHMARK_CAPTURE(Delay, one tap, 1, false);
BENCHMARK_CAPTURE(Delay, both taps, 2, false);
BENCHMARK_CAPTURE(Delay, one tap with everything, 1, true);
BENCHMARK_CAPTURE(Delay, both taps with everything, 2, true);

}  // namespace
