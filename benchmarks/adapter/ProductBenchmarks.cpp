// The whole plug-in in a host, in stereo at 48 kHz with blocks of 256 frames. It is compared with a chain
// that musicians would use in its place: a crossover and six slap delays by another maker. The counters are
// in nanoseconds per frame.

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "Compare.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "foundation/threads/RSynchronizerLock.h"

namespace {

// Runs whole plug-in instances behind a small imitation of a host and takes three kinds of
// measurement: the time to process a block, the time to load settings, and the time for which a
// change keeps a lock busy. For the first, Play hands the plug-in to Compare and then relates the
// result to the chain's time from MeasureRival. For the last, Wait makes a change and plays a
// block in turn, while a Watcher probes the lock of the first band's effect from its own thread. A
// plug-in goes through Host::Prepare before its first block.
constexpr int32_t frames = 256;

class Host {
public:
    // Fills the input with a ramp that repeats every 100 samples, from -0.25 to 0.245. Sample 150,
    // for example, is 50 / 200 - 0.25 = 0. The outputs were copied from the input before this body
    // runs, so they start as silence.
    Host() {
        for (size_t i = 0; i < input.size(); ++i)
            input[i] = static_cast<float>(i % 100) / 200 - 0.25f;
    }
    void Prepare(RAudioPlugin& plugin) {
        plugin.SetSampleRate(48000);
        plugin.SetChannelCounts(2, 2);
        plugin.InitProcessing();
    }
    void Play(RAudioPlugin& plugin) {
        plugin.ProcessHostBuffers(inputs.data(), outputs.data(), frames, true);
    }

private:
    std::vector<float> input = std::vector<float>(frames);
    std::vector<float> left = input, right = input;
    // Both channels read the same input but have separate outputs, and the other 126 pointers are
    // null. The pointers lead into the vectors of this object, so a copy of a Host would still
    // play into the buffers of the first one.
    std::array<const float*, 128> inputs{input.data(), input.data()};
    std::array<float*, 128> outputs{left.data(), right.data()};
};

// Returns the nanoseconds per frame that lv2bench measures, or 0 if the plug-in isn't installed.
double MeasureRival(const std::string& uri) {
    // Has to equal the number after -n in the command below, 524288, or the time per frame is
    // wrong.
    constexpr double playedFrames = 1 << 19;
    double best = 0;
    for (int turn = 0; turn < 5; ++turn) {
        FILE* const answer = popen(("lv2bench -n 524288 -b 256 " + uri + " 2>/dev/null").c_str(), "r");
        double seconds = 0;
        // The first number in the answer is taken as seconds. A best of 0 means that there is no
        // result yet, otherwise no time could be below it.
        if (answer && std::fscanf(answer, "%lf", &seconds) == 1 && (best == 0 || seconds < best))
            best = seconds;
        if (answer) pclose(answer);
    }
    // A best time of 0.05 s gives 0.05 / 524288 * 1e9, about 95 ns per frame.
    return best / playedFrames * 1e9;
}

double MeasureChain() {
    // Static, so that the external program runs only at the first call, five times for each of the
    // two plug-ins. Later benchmarks reuse the sum.
    static const double chain = MeasureRival("http://lsp-plug.in/plugins/lv2/crossover_stereo") +
                                6 * MeasureRival("http://lsp-plug.in/plugins/lv2/slap_delay_stereo");
    return chain;
}

// Finds each parameter by its displayed name and lets the plug-in parse the text, so these strings
// have to follow any change of the names or units there.
void SetEverything(RAudioPlugin& plugin) {
    const auto set = [&](const RString& name, const RString& text) {
        const int32_t index = plugin.GetParameters().GetNames().FindExact(name);
        plugin.SetParameter(index, plugin.ParseParameterValueName(index, text));
    };
    // The names count bands from 1. All possible bands are set, however many are in use.
    for (int32_t band = 1; band <= RBands::maximalCount; ++band) {
        const RString prefix = "Band " + RString::FromInteger(band) + " - ";
        set(prefix + "Tap 2 - Tap 2", "On");
        set(prefix + "Min frequency", "100 Hz");
        set(prefix + "Max frequency", "5 kHz");
        set(prefix + "Saturation", "50%");
    }
}

void Play(benchmark::State& run, int32_t bandCount, bool hasEverything) {
    RTalvoreAudioEffectPlugin plugin;
    Host host;
    plugin.ChangeBands([&](RBands& bands) { bands.SetDefault(bandCount); });
    if (hasEverything) SetEverything(plugin);
    host.Prepare(plugin);
    // The rival is empty, so Compare derives the number of calls from its tiny time. If that is 25
    // ns, each measurement plays 50'000 / 25 = 2'000 blocks.
    Compare(
        run, "nothing", [&] { host.Play(plugin); }, [] {}, frames);
    run.counters["chain ns"] = MeasureChain();
    // Replaces the ratio that Compare has set, which refers to the empty rival. Both times are per
    // frame already.
    run.counters["ratio"] = run.counters["ours ns"] / run.counters["chain ns"];
}
BENCHMARK_CAPTURE(Play, OneBand, 1, false);
BENCHMARK_CAPTURE(Play, SixBands, 6, false);
BENCHMARK_CAPTURE(Play, SixBandsWithEverything, 6, true);

// The time to load settings. The host gets silence meanwhile.
void Load(benchmark::State& run) {
    RTalvoreAudioEffectPlugin plugin;
    Host host;
    plugin.ChangeBands([](RBands& bands) { bands.SetDefault(6); });
    host.Prepare(plugin);
    RXMLItem settings;
    // The settings come from the same plug-in, so each pass loads the state that it already has,
    // with six bands.
    plugin.SaveSettings(settings);
    for (auto _ : run)
        plugin.LoadSettings(settings);
}
BENCHMARK(Load)->Unit(benchmark::kMicrosecond);

// Measures the longest time for which a lock can't be taken, by trying it all the time on another thread.
class Watcher {
public:
    explicit Watcher(RSynchronizer& watched) : lock(watched) {}

    // Runs the change on the calling thread and returns the longest wait that the other thread has
    // noted since the reset.
    double GetLongestMicroseconds(const std::function<void()>& change) {
        longest = 0;
        change();
        return longest;
    }

private:
    void Ask(const std::stop_token& end) {
        using Clock = std::chrono::steady_clock;
        // The last moment at which the lock was known to be free.
        Clock::time_point last = Clock::now();
        while (!end.stop_requested()) {
            // The guard is a temporary that ends with this statement, so the watcher doesn't keep
            // the lock from others.
            const bool isFree = static_cast<bool>(RSynchronizerLock::Try(lock));
            const std::chrono::duration<double, std::micro> wait = Clock::now() - last;
            if (isFree)
                last = Clock::now();
            else
                longest = std::max(longest.load(), wait.count());
        }
    }

    RSynchronizer& lock;
    std::atomic<double> longest = 0;
    // Has to stay the last member. The thread starts when the lock and the maximum are ready, and
    // it is stopped and joined before they go.
    std::jthread thread{[this](const std::stop_token& end) { Ask(end); }};
};

// Measures how long a change blocks the audio thread. A short block takes little more than a millisecond, so
// a tenth of that is much.
void Wait(benchmark::State& run, void (*change)(RTalvoreAudioEffectPlugin&, bool isEven)) {
    RTalvoreAudioEffectPlugin plugin;
    Host host;
    host.Prepare(plugin);
    // Declared after the plug-in, so that the thread ends before the plug-in is destroyed. The
    // reference to the lock is taken once and used in all iterations, so this effect has to
    // outlive the changes.
    Watcher watcher(plugin.GetBands()[0].effect->GetLock());
    std::vector<double> waits;
    for (auto _ : run) {
        // The change runs before its result is added, so the size is the number of finished
        // iterations: the first turn is even, the next one odd.
        waits.push_back(watcher.GetLongestMicroseconds([&] { change(plugin, waits.size() % 2 == 0); }));
        // Played after the wait was read. What the watcher notes meanwhile is dropped by the next
        // reset.
        host.Play(plugin);
    }
    std::sort(waits.begin(), waits.end());
    run.counters["median us"] = waits[waits.size() / 2];
    // With the 1000 iterations set below, this is element 990 of the sorted waits, so only nine
    // come after it. The median is element 500.
    run.counters["99% us"] = waits[waits.size() * 99 / 100];
}

void ChangeBandCount(RTalvoreAudioEffectPlugin& plugin, bool isEven) {
    plugin.ChangeBands([&](RBands& bands) { bands.SetDefault(isEven ? 6 : 1); });
}
void InsertOrDeleteBand(RTalvoreAudioEffectPlugin& plugin, bool isEven) {
    // Relies on the even turn coming first: each deletion removes the band inserted before it, so
    // the count doesn't grow.
    plugin.ChangeBands([&](RBands& bands) { isEven ? bands.Insert(0, 2, true) : bands.Delete(0); });
}
void ChangeCrossover(RTalvoreAudioEffectPlugin& plugin, bool isEven) {
    plugin.ChangeMix([&](RMixSettings& mix) {
        mix.crossover = isEven ? RCrossoverKind::LinearPhase : RCrossoverKind::Analog;
    });
}
// Does the same in even and odd turns. The wait covers all three steps: enabling the modulators,
// saving them and loading them again.
void LoadModulators(RTalvoreAudioEffectPlugin& plugin, bool) {
    RModulation& modulation = plugin.GetModulation();
    modulation.Change([&] {
        for (RLFO& modulator : modulation.modulators)
            modulator[0].isEnabled = true;
    });
    const auto store = [&](const RStoreContext& context) { modulation.Store(context); };
    RXMLItem settings;
    modulation.Save(settings, store);
    modulation.Load(settings, store);
}
BENCHMARK_CAPTURE(Wait, BandCount, ChangeBandCount)->Iterations(1000);
BENCHMARK_CAPTURE(Wait, InsertOrDeleteBand, InsertOrDeleteBand)->Iterations(1000);
BENCHMARK_CAPTURE(Wait, Crossover, ChangeCrossover)->Iterations(1000);
BENCHMARK_CAPTURE(Wait, Modulators, LoadModulators)->Iterations(1000);

}  // namespace
