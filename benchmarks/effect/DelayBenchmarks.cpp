// The delay at 48 kHz, compared with a simple loop, which is stereo and has no other modes. The counters are
// in nanoseconds per frame.
//
// To measure other delays on the same machine:
//     apt-get install lilv-utils lsp-plugins-lv2 calf-plugins
//     lv2bench -b 256 -n 4800000 http://lsp-plug.in/plugins/lv2/slap_delay_stereo
// prints the seconds for 4.8 million frames.

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>
#include <vector>

#include "Compare.h"
#include "effect/RDelayAudioEffectPlugin.h"
#include "platform/RFloatingPointScope.h"
#include "values/RLogFrequency.h"

namespace {

// Measures the delay plugin against PlainTap, a direct loop over delay lines of 4,800 frames,
// which are 100 ms at 48 kHz. Delay sets up one plugin per band and one PlainTap per tap and band,
// and feeds both sides the same input. Compare gets one closure for each side, and both write to
// the same output buffers. A Case holds what distinguishes the benchmarks, and InBlocks runs each
// of them with two block sizes.
constexpr int32_t length = 4800;

// A biquad in transposed direct form II. The two state values carry the sums for the next two
// frames. The feedback coefficients are added, so they have to come with their sign already
// turned.
struct PlainBiquad {
    double Tick(double x) {
        // The limit applies before y enters the state, so a loud loop can't feed ever larger
        // values back into the filter.
        const double y = std::clamp(filter.b0 * x + next, -10.0, 10.0);
        next = filter.b1 * x + afterNext + filter.negA1 * y;
        afterNext = filter.b2 * x + filter.negA2 * y;
        return y;
    }

    RAudioFilters::Filter filter;
    double next = 0, afterNext = 0;
};

// A stereo tap that is computed sample by sample.
struct PlainTap {
    // Adds to the output instead of replacing it, so that several taps can share it. The caller
    // has to clear it first.
    void Process(const std::vector<float>* input, std::vector<float>* output, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // The ramp starts anew in each block. With a step of 1e-5, the feedback goes from 0.16
            // to 0.16255 in 256 frames.
            const double f = feedback + i * step;
            const double side = i * step;
            // Both channels are read before the loop below overwrites the same place, which makes
            // the delay exactly as long as the line.
            const double left = lines[0][position];
            const double right = lines[1][position];
            for (int32_t c = 0; c < 2; ++c) {
                double next = input[c][i] + f * lines[c][position];
                if (isEverythingOn) {
                    next = lowPass[c].Tick(highPass[c].Tick(next));
                    const double size = std::abs(next);
                    // The factor makes the curve meet the constant 1 without a jump, because
                    // tanh(3.14159) is about 0.99627, and 0.99627 * 1.00374 is about 1.
                    const double bent =
                        std::copysign(size < 1 ? std::tanh(3.14159 * size) * 1.00374 : 1, next);
                    // The squared term is positive for both signs, so the curve isn't symmetric:
                    // 0.5 becomes about 0.772, but -0.5 becomes about -0.648.
                    next = 0.5 * next + 0.5 * (bent + 0.7 * (bent - next) * (bent - next));
                }
                lines[c][position] = static_cast<float>(next);
            }
            // What the left output loses goes to the right one, so the sum of both stays the same
            // while the tap moves.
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

// The defaults describe both taps with everything, and a benchmark names only what differs.
struct Case {
    int32_t tapCount = 2;
    bool isEverythingOn = true;  // filters and saturation in the loop, and levels that move in each block
    std::vector<std::pair<const char*, double>> settings;  // further settings
    bool isDelayMoving = false;
    int32_t channelCount = 2;
    int32_t bandCount = 1;
};

void Delay(benchmark::State& run, const Case& test) {
    const RFloatingPointScope scope;
    const auto frames = static_cast<int32_t>(run.range(0));
    std::vector<std::unique_ptr<RDelayAudioEffectPlugin>> delays;
    for (int32_t band = 0; band < test.bandCount; ++band) {
        RDelayAudioEffectPlugin& delay = *delays.emplace_back(std::make_unique<RDelayAudioEffectPlugin>());
        // Looks a parameter up by its id. An id that matches none changes nothing and gives no
        // error, so a misspelt one would measure another setup.
        const auto set = [&](const char* id, double value) {
            for (RPluginParameter* const parameter : delay.GetParameters().all)
                if (parameter->id == RString::FromStaticText(id)) parameter->value.Set(value);
        };
        set("tap1", test.tapCount == 2);
        if (test.isEverythingOn) {
            set("FilterMode", RDelayParameters::FeedbackFilter);
            set("MinFrequency", RToLogFrequency(100));
            set("MaxFrequency", RToLogFrequency(5000));
            set("Saturation", 0.5);
        }
        // These come last, so a case can override what was set above.
        for (const auto& [id, value] : test.settings)
            set(id, value);
        delay.Prepare(test.channelCount, 48000);
        delay.UpdateParameters();
    }

    // Six bands with two taps need 12 of them. Each computes two channels, even where the plugin
    // gets one or eight.
    std::vector<PlainTap> plainTaps(static_cast<size_t>(test.tapCount * test.bandCount));
    for (PlainTap& tap : plainTaps) {
        tap.isEverythingOn = test.isEverythingOn;
        tap.step = test.isEverythingOn ? 1e-5 : 0;
        for (int32_t c = 0; c < 2; ++c) {
            tap.highPass[c].filter.Design({.type = RFilterType::HighPass, .frequency = 100, .q = 0.5}, 48000);
            tap.lowPass[c].filter.Design({.type = RFilterType::LowPass, .frequency = 5000, .q = 0.5}, 48000);
        }
    }

    std::vector<std::vector<float>> input(8), output(8);
    std::vector<const float*> inputs;
    std::vector<float*> outputs;
    for (int32_t c = 0; c < 8; ++c) {
        // A fixed pattern that jumps between -0.5 and 0.499, the same in each run: it starts with
        // -0.5, 0.419 and 0.338.
        for (int32_t i = 0; i < frames; ++i)
            input[c].push_back(static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f);
        output[c].resize(static_cast<size_t>(frames));
        inputs.push_back(input[c].data());
        outputs.push_back(output[c].data());
    }

    double moving = 0;
    Compare(
        run, "plain",
        [&] {
            // Alternates between 0.5 and 0, so the levels have a new target in each block.
            moving = 0.5 - moving;
            for (const auto& delay : delays) {
                for (auto& tap : delay->GetParameters().taps) {
                    if (test.isEverythingOn)
                        for (RPluginParameter* const parameter : {&tap.feedback, &tap.gain, &tap.panorama})
                            parameter->value.Set(moving);
                    // The delay alternates between 0.1002 and 0.1 seconds, and 0.0002 s are 9.6
                    // frames at 48 kHz.
                    if (test.isDelayMoving) tap.delay.value.Set(0.1 + moving / 2500);  // by 10 frames
                }
                delay->Process({.tempo = 120}, inputs.data(), outputs.data(), frames);
            }
        },
        [&] {
            // PlainTap adds to what is there, so without this the sum would grow from call to
            // call.
            for (auto& channel : output)
                std::fill(channel.begin(), channel.end(), 0.0f);
            for (PlainTap& tap : plainTaps)
                tap.Process(input.data(), output.data(), frames);
        },
        frames);
}

// The settings move once per block, so with 32 frames their cost weighs eight times as much per
// frame as with 256.
void InBlocks(benchmark::internal::Benchmark* each) {
    each->ArgName("block")->Arg(256)->Arg(32);
}
BENCHMARK_CAPTURE(Delay, one tap, {.tapCount = 1, .isEverythingOn = false})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, both taps, {.isEverythingOn = false})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, one tap with everything, {.tapCount = 1})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, both taps with everything, {})->Apply(InBlocks);
// This case and those below change one aspect of the previous one, so filters, saturation and
// moving levels stay on.
BENCHMARK_CAPTURE(Delay, the delay time moves, {.isDelayMoving = true})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, ping pong, {.settings = {{"mode", 2}, {"mode1", 2}}})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, serial, {.settings = {{"DelayMode", 1}}})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, frozen, {.settings = {{"Freeze", 1}, {"Freeze1", 1}}})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, mono, {.channelCount = 1})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, eight channels, {.channelCount = 8})->Apply(InBlocks);
BENCHMARK_CAPTURE(Delay, six bands, {.bandCount = 6})->Apply(InBlocks);

}  // namespace
