// A file with a thousand presets of the plug-in: opening it, stepping to the next one, saving another one.
// The rivals are libxml2, reading the same file, and a simple program that safely writes the same bytes.
#include <libxml/parser.h>

#include <filesystem>
#include <random>

#include "Compare.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "platform/RDisk.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

class Bank {
public:
    Bank() {
        folder = std::filesystem::temp_directory_path() /
                 ("varnelle-presets-" + std::to_string(std::random_device()()));
        std::filesystem::create_directories(folder);
        RDisk::UseForTests(folder.u16string());
        std::minstd_rand random(1);
        for (int32_t preset = 0; preset < 1000; ++preset) {
            for (int32_t index = 0; index < 195; ++index)
                plugin.SetParameter(index, random() % 1001 / 1000.0);
            RXMLItem& item = *presets.AppendSubItem("preset");
            plugin.SaveSettings(item);
            item.SetAttribute("name", RString::FromInteger(preset));
        }
        Restore();
        path = plugin.GetPresets().GetStore().GetPresetFilePath().ConvertToUTF8();
    }
    ~Bank() {
        RDisk::UseForTests();
        std::filesystem::remove_all(folder);
    }

    void Restore() {
        plugin.GetPresets().GetStore().Change([&](RXMLItem& file) { file.Assign(presets); });
    }

    std::filesystem::path folder;
    std::string path;
    RTalvoreAudioEffectPlugin plugin;
    RXMLItem presets;
};

Bank& GetBank() {
    static Bank bank;
    return bank;
}

void ReadWithLibXml() {
    xmlFreeDoc(xmlReadFile(GetBank().path.c_str(), nullptr, XML_PARSE_HUGE));
}

void Open(benchmark::State& run) {
    const RString path = GetBank().plugin.GetPresets().GetStore().GetPresetFilePath();
    Compare(
        run, "libxml2",
        [&] {
            RXMLItem file;
            benchmark::DoNotOptimize(file.LoadFromFile(path));
        },
        ReadWithLibXml);
}

void Step(benchmark::State& run) {
    Compare(
        run, "libxml2", [] { GetBank().plugin.GetPresets().LoadPresetByOffset(1); }, ReadWithLibXml);
}

void Save(benchmark::State& run) {
    const RString path = GetBank().plugin.GetPresets().GetStore().GetPresetFilePath();
    const RString bytes = RStdFileStream(path, RFileMode::Read).ReadAllAsText(true);
    const std::string document = bytes.ConvertToUTF8();
    const RString copy = path + ".copy";
    Compare(
        run, "writing", [] { GetBank().plugin.GetPresets().AddCurrentAsPreset("another"); },
        [&] {
            RFile::Save(copy, [&](RStream& file) {
                file.Write(document.data(), static_cast<int32_t>(document.size()));
            });
        });
    run.counters["bytes"] = static_cast<double>(document.size());
    GetBank().Restore();
}

}  // namespace

BENCHMARK(Open);
BENCHMARK(Step);
BENCHMARK(Save);
