// Measures how long the plug-in takes to start, and how much memory it needs. Prints a name and a number on
// each line. tools/compare-start runs this program.
#include <windows.h>

#include <ole2.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "PluginLibrary.h"
#include "foundation/RException.h"
#include "gui/system/windows/HostWindow.h"

namespace {

constexpr int32_t furtherCount = 100;  // in a large song

template <class Work>
double Measure(const Work& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double GetMedian(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end());
    return values[values.size() / 2];
}

std::unique_ptr<Vst3Host> Start(const PluginLibrary& library) {
    auto host = library.OpenVst3();
    host->Start(48000, 512);
    std::vector<float> sound(512, 0.1f);
    host->Process({sound.data(), sound.data()}, {sound.data(), sound.data()}, 512);
    return host;
}

double CountMegabytes() {
    double bytes = 0;
    std::array<HANDLE, 64> heaps;
    const DWORD count = GetProcessHeaps(static_cast<DWORD>(heaps.size()), heaps.data());
    for (size_t i = 0; i < count; ++i) {
        PROCESS_HEAP_ENTRY block{};
        while (HeapWalk(heaps[i], &block))
            if (block.wFlags & PROCESS_HEAP_ENTRY_BUSY) bytes += block.cbData;
    }
    return bytes / 1e6;
}

// Measures the time until the editor is painted.
double MeasureEditor(PluginHost& host) {
    const HostWindow frame(1200, 800);
    const double time = Measure([&] {
        host.OpenEditor(frame.handle);
        UpdateWindow(GetWindow(frame.handle, GW_CHILD));
    });
    host.CloseEditor();
    return time;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) return EXIT_FAILURE;
    const std::string path = arguments[1];
    const std::wstring name(path.begin(), path.end());
    // Hosts have loaded these parts of the system long before.
    OleInitialize(nullptr);
    LoadLibraryW(L"ws2_32.dll");
    const HostWindow host;
    try {
        std::unique_ptr<PluginLibrary> library;
        std::vector<std::unique_ptr<Vst3Host>> hosts;
        const double loading = Measure([&] { library = std::make_unique<PluginLibrary>(name.c_str()); });
        const double starting = Measure([&] { hosts.push_back(Start(*library)); });
        std::printf("loading_ms %.3f\nfirst_sound_ms %.3f\n", loading, loading + starting);

        const double before = CountMegabytes();
        std::vector<double> times;
        for (int32_t i = 0; i < furtherCount; ++i)
            times.push_back(Measure([&] { hosts.push_back(Start(*library)); }));
        Sleep(100);  // a separate thread allocates the reserve memory
        std::printf("further_sound_ms %.3f\nfurther_MB %.3f\n", GetMedian(times),
                    (CountMegabytes() - before) / furtherCount);

        std::printf("first_editor_ms %.3f\n", MeasureEditor(*hosts.front()));
        times.clear();
        for (int32_t i = 0; i < 10; ++i)
            times.push_back(MeasureEditor(*hosts[static_cast<size_t>(i + 1)]));
        std::printf("further_editor_ms %.3f\n", GetMedian(times));
        hosts.clear();
    } catch (const RException& exception) {
        std::printf("%s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return EXIT_FAILURE;
    }
}
