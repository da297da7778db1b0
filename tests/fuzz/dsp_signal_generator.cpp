// Loads the settings of a signal generator from any document. The waveform must stay finite, and the saved
// settings must load again.
#include <cmath>
#include <cstdlib>

#include "dsp/generators/RSignalGenerator.h"
#include "foundation/RException.h"
#include "streams/RMemoryStream.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RMemoryStream stream;
    stream.AttachBuffer(data, static_cast<int32_t>(size));
    RXMLItem item;
    RSignalGenerator generator;
    try {
        if (!item.LoadFromStream(stream)) return 0;
        generator.steps.StorePreset(RStoreContext::Load(item), true);
        generator.Load(item);
    } catch (const RException&) {
        // The settings that were read before the error stay, and must be valid, too.
    }
    for (const bool runHarmonics : {false, true}) {
        if (runHarmonics) {
            generator.mode = RSignalGeneratorMode::Harmonics;
            generator.AnalyzeSamplePitch();
        }
        generator.ComputeTable();
        for (const float value : generator.GetTable())
            if (!std::isfinite(value)) std::abort();
        RXMLItem saved;
        generator.Save(saved);
        generator.Load(saved);
    }
    return 0;
}
