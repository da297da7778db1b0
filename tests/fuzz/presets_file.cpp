// Uses any document as a file of presets, with every operation for such files. No preset may be lost.
#include <cstdlib>

#include "SettingsDocument.h"
#include "presets/RPresetItems.h"
#include "presets/RPresetMixture.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RXMLItem file;
    if (!ReadSettings(data, size, file)) return 0;
    const size_t count = RCollectPresets(file).size();

    RXMLItem packed(file);
    try {
        RCompressPresets(packed);
    } catch (const RException&) {
        // The file has names that cannot be saved.
    }
    if (RCollectPresets(packed).size() != count) std::abort();
    for (const RXMLItem* const preset : RCollectPresets(packed)) {
        try {
            RDecodePreset(*preset);
        } catch (const RException&) {
        }
        RFindMatchingItem(file, *preset);
    }

    RXMLItem merged("presets");
    if (RMergePresets(merged, packed, 1) != static_cast<int32_t>(count)) std::abort();
    RMergePresets(merged, packed, 2);
    RMarkExchangedPresets(merged, file);
    try {
        RMixPresets(file);
    } catch (const RException&) {
    }
    return 0;
}
