// Parsing and writing a settings document of 1 MB, compared with libxml2 on the same bytes.
#include <libxml/parser.h>
#include <libxml/tree.h>
#include <malloc.h>

#include <string>

#include "Compare.h"
#include "foundation/texts/RStringList.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Similar to the settings of the plug-in: bands with groups of numbers, switches and a few names.
const RXMLItem& GetSettings() {
    static const RXMLItem settings = [] {
        RXMLItem root("settings");
        for (int32_t band = 0; band < 700; ++band) {
            RXMLItem* const item = root.AppendSubItem("band");
            item->SetAttribute("name", RString::Format("Band \"%d\"", band));
            for (const RString& groupName : RStringList{"Delay1", "Delay2", "Filter", "Saturation"}) {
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

void Parse(benchmark::State& state) {
    Compare(
        state, "libxml2",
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
        state, "libxml2",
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

BENCHMARK(Parse);
BENCHMARK(Write);
