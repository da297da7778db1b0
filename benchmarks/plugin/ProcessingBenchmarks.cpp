// Processing a stereo block with a plug-in that only copies it, compared with a loop that copies it directly.
// The counters are in nanoseconds per frame.

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "Compare.h"
#include "plugin/RAudioPlugin.h"

namespace {

class Values final : public RAutomationAdapter {
public:
    explicit Values(int32_t count) : RAutomationAdapter(count), values(static_cast<size_t>(count)) {}

    void SetParameter(int32_t index, double value) override {
        values[static_cast<size_t>(index)] = value;
    }
    double GetParameter(int32_t index) const override { return values[static_cast<size_t>(index)]; }
    bool IsParameterInterpolated(int32_t) const override { return true; }

private:
    std::vector<double> values;
};

class Copier final : public RAudioPlugin {
public:
    Copier() {
        for (const char* const side : {"L", "R"}) {
            inputChannelNames.Append(RString::FromStaticText(side));
            outputChannelNames.Append(RString::FromStaticText(side));
        }
        parameters.Add(std::make_unique<Values>(1075));
        InitProcessing();
    }

    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override {
        for (int32_t channel = 0; channel < 2; ++channel)
            std::copy_n(inputs[channel], frames, outputs[channel]);
    }
};

// With or without a parameter that the host changes before each block.
void Process(benchmark::State& run, bool isAutomated) {
    const auto frames = static_cast<int32_t>(run.range(0));
    std::vector<float> input(static_cast<size_t>(frames), 0.5f), left(input), right(input);
    const std::array<const float*, 128> inputs{input.data(), input.data()};
    const std::array<float*, 128> outputs{left.data(), right.data()};
    Copier plugin;
    double value = 0;
    Compare(
        run, "copy",
        [&] {
            if (isAutomated) plugin.SetParameter(500, value = 1 - value);
            plugin.ProcessHostBuffers(inputs.data(), outputs.data(), frames, true);
        },
        [&] {
            for (size_t channel = 0; channel < 2; ++channel)
                std::copy_n(inputs[channel], frames, outputs[channel]);
            benchmark::ClobberMemory();
        },
        frames);
}
BENCHMARK_CAPTURE(Process, Still, false)->Arg(64)->Arg(256)->Arg(1024);
BENCHMARK_CAPTURE(Process, Automated, true)->Arg(64)->Arg(256)->Arg(1024);

}  // namespace
