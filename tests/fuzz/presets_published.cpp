// Uses any document as the presets that the exchange server has published, and any bytes as its reply. The
// user's own presets must survive.
#include <cstdlib>

#include "SettingsDocument.h"
#include "foundation/texts/RFormatter.h"
#include "presets/RPresetExchange.h"
#include "presets/TestPresets.h"
#include "streams/RZLibStream.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"

namespace {

std::string Pack(const uint8_t* data, size_t size) {
    RMemoryStream packed;
    RZLibStream packer;
    packer.Open(&packed, true, 1);
    packer.Write(data, static_cast<int32_t>(size));
    packer.Finish();
    packer.Close();
    return packed.ReadAllAsHex(true).ConvertToUTF8();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    static const TestDisk disk;
    const RPresetStore store("Test");
    store.Change([](RXMLItem& presets) {
        presets.Assign(
            Parse("<r><preset name='Preset 1' a='1'/><Directory Name='Pads'><preset/></Directory></r>"));
    });
    std::string reply = "HTTP/1.0 200 OK\r\n\r\n";
    if (data[0] == '<')
        reply += Pack(data, size);
    else
        reply.append(reinterpret_cast<const char*>(data), size);
    TestServer server({{reply}});
    RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());
    try {
        RPresetExchange::ExchangeOnline(store);
    } catch (const RException&) {
    }
    const RXMLItem presets = *store.Read();
    const RXMLItem* const own = FindPreset(presets, "Preset 1");
    if (!own || RDecodePreset(*own).GetAttribute("a") != "1") std::abort();
    if (RCollectPresets(presets).size() < 2) std::abort();
    return 0;
}
