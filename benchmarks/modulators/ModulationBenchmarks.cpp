// The CPU time of modulators: one band in stereo at 48 kHz with blocks of 256 frames, and with four
// modulators that move four targets each, every 32 frames. It is compared with the same band alone. The
// counters are in nanoseconds per frame; "each ns" is the share of one modulator. In short blocks, the
// slowest one is reported, too.

#include <array>
#include <vector>

#include "Compare.h"
#include "CompareBlocks.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"

namespace {

constexpr int32_t frames = 256;
constexpr int32_t shortBlock = 32;

class PlayedBand {
public:
    explicit PlayedBand(int32_t bandCount = 1) {
        for (size_t i = 0; i < input.size(); ++i)
            input[i] = static_cast<float>(i % 100) / 200 - 0.25f;
        plugin.SetSampleRate(48000);
        plugin.SetChannelCounts(2, 2);
        plugin.ChangeBands([=](RBands& bands) { bands.SetDefault(bandCount); });
        plugin.InitProcessing();
    }
    void Play(int32_t count = frames) {
        plugin.ProcessHostBuffers(inputs.data(), outputs.data(), count, true);
    }

    RTalvoreAudioEffectPlugin plugin;

private:
    std::vector<float> input = std::vector<float>(frames);
    std::vector<float> left = input, right = input;
    std::array<const float*, 128> inputs{input.data(), input.data()};
    std::array<float*, 128> outputs{left.data(), right.data()};
};

constexpr const char* targets[] = {"Band 1 - Tap 1 - Feedback", "Band 1 - Tap 1 - Gain",
                                   "Band 1 - Tap 1 - Panorama", "Band gain 1"};

void AddModulators(PlayedBand& band, RLFOMode mode, bool isEnabled) {
    RModulation& modulation = band.plugin.GetModulation();
    modulation.Change([&] {
        for (RLFO& modulator : modulation.modulators) {
            for (const char* const target : targets)
                modulator.Append().target.Set(band.plugin, band.plugin.GetParameters().GetNames().FindExact(
                                                               RString::FromStaticText(target)));
            modulator.SetMode(mode);
            modulator.settings[RLFOSettings::Enabled].value.Set(isEnabled);
        }
    });
    for (int32_t i = 0; i < 64; ++i)
        band.Play();  // the pitch detector needs its first full frame
}

void Modulate(benchmark::State& run, RLFOMode mode, bool isEnabled, int32_t bandCount = 1) {
    PlayedBand alone(bandCount), modulated(bandCount);
    AddModulators(modulated, mode, isEnabled);
    Compare(
        run, "alone", [&] { modulated.Play(); }, [&] { alone.Play(); }, frames);
    run.counters["added ns"] = run.counters["ours ns"] - run.counters["alone ns"];
    run.counters["each ns"] = run.counters["added ns"] / RModulation::modulatorCount;
}
BENCHMARK_CAPTURE(Modulate, Off, RLFOMode::Normal, false);
BENCHMARK_CAPTURE(Modulate, Waveform, RLFOMode::Normal, true);
BENCHMARK_CAPTURE(Modulate, Follower, RLFOMode::Follower, true);
BENCHMARK_CAPTURE(Modulate, Envelope, RLFOMode::Envelope, true);
BENCHMARK_CAPTURE(Modulate, Random, RLFOMode::Random, true);
BENCHMARK_CAPTURE(Modulate, Pitch, RLFOMode::Pitch, true);

// With four pitch detectors, each of which computes a spectrum every 72 frames.
void ModulateShortBlocks(benchmark::State& run, RLFOMode mode) {
    PlayedBand alone, modulated;
    AddModulators(modulated, mode, true);
    CompareBlocks<frames / shortBlock>(
        run, "alone", [&] { modulated.Play(shortBlock); }, [&] { alone.Play(shortBlock); }, shortBlock);
    run.counters["dearest to average"] =
        run.counters["ours dearest us"] * 1000 / (run.counters["ours ns"] * shortBlock);
}
BENCHMARK_CAPTURE(ModulateShortBlocks, Pitch, RLFOMode::Pitch)->Iterations(5'000);

// Only the first band is modulated, so this adds little more than the cases above.
BENCHMARK_CAPTURE(Modulate, OneOfSixBands, RLFOMode::Normal, true, 6);

}  // namespace
