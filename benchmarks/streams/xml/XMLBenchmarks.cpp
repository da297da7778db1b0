// Parsing and writing a settings document of 1 MB, beside libxml2 on the same bytes.
#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <libxml/tree.h>
#include <malloc.h>

#include <chrono>
#include <string>

#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// As the plug-in's own settings look: bands with groups of numbers, switches and a few names.
const RXMLItem& GetSettings() {
    static const RXMLItem settings = [] {
        RXMLItem root("settings");
        for (int32_t band = 0; band < 700; ++band) {
            RXMLItem* const item = root.AppendSubItem("band");
            item->SetAttribute("name", RString::Format("Band \"%d\"", band));
            for (const char* groupName : {"Delay1", "Delay2", "Filter", "Saturation"}) {
                RXMLItem* const group = item->AppendSubItem(groupName);
                for (int32_t index = 0; index < 15; ++index)
                    group->SetAttributeDouble(RString::Format("Parameter%02d", index), index * band / 7.0);
                group->SetAttributeInt("Enabled", band % 2);
            }
        }
        return root;
    }();
    return settings;
}

const std::string& GetDocument() {
    static const std::string document = [] {
        RMemoryStream stream;
        GetSettings().SaveToStream(stream);
        return *stream.GetBuffer();
    }();
    return document;
}

void ParseOurs(RXMLItem& item) {
    RMemoryStream stream;
    stream.AttachBuffer(GetDocument().data(), static_cast<int32_t>(GetDocument().size()));
    if (!item.LoadFromStream(stream)) std::abort();
}

xmlDoc* ParseTheirs() {
    return xmlReadMemory(GetDocument().data(), static_cast<int>(GetDocument().size()), nullptr, nullptr, 0);
}

// Runs both in turn, so that a busy machine slows both, and reports our time with its ratio to theirs.
template <class Ours, class Theirs>
void Compare(benchmark::State& state, Ours ours, Theirs theirs) {
    using Clock = std::chrono::steady_clock;
    std::chrono::duration<double> ourTime{}, theirTime{};
    for (auto _ : state) {
        const auto start = Clock::now();
        theirs();
        const auto middle = Clock::now();
        ours();
        const auto end = Clock::now();
        theirTime += middle - start;
        ourTime += end - middle;
        state.SetIterationTime(std::chrono::duration<double>(end - middle).count());
    }
    state.counters["ratio to libxml2"] = ourTime / theirTime;
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(GetDocument().size()));
}

void Parse(benchmark::State& state) {
    Compare(
        state,
        [] {
            RXMLItem item;
            ParseOurs(item);
        },
        [] { xmlFreeDoc(ParseTheirs()); });

    const size_t before = mallinfo2().uordblks;
    xmlDoc* const document = ParseTheirs();
    const size_t between = mallinfo2().uordblks;
    RXMLItem item;
    ParseOurs(item);
    state.counters["tree MB"] = static_cast<double>(mallinfo2().uordblks - between) / 1e6;
    state.counters["libxml2 tree MB"] = static_cast<double>(between - before) / 1e6;
    xmlFreeDoc(document);
}

void Write(benchmark::State& state) {
    xmlDoc* const document = ParseTheirs();
    Compare(
        state,
        [] {
            RMemoryStream stream;
            GetSettings().SaveToStream(stream);
        },
        [&] {
            xmlChar* text = nullptr;
            int size = 0;
            xmlDocDumpFormatMemoryEnc(document, &text, &size, "utf-8", 1);
            xmlFree(text);
        });
    xmlFreeDoc(document);
}

}  // namespace

BENCHMARK(Parse)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Write)->UseManualTime()->Unit(benchmark::kMillisecond);
