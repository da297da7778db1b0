// Loads any settings document as an envelope and as the ADSR of a note, and plays both.
#include <cmath>
#include <cstdlib>
#include <vector>

#include "SettingsDocument.h"
#include "dsp/envelopes/RADSR.h"

namespace {

void Expect(bool isTrue) {
    if (!isTrue) std::abort();
}

void Render(RXMLItem& item, bool storeRanges) {
    REnvelope envelope;
    envelope.storeRanges = storeRanges;
    envelope.Store(RStoreContext::Load(item));
    Expect(envelope.minX < envelope.maxX && envelope.minY < envelope.maxY);

    REnvelopeComputer computer;
    computer.BuildFromPoints(envelope);
    std::vector<float> values(500);
    const double width = envelope.maxX - envelope.minX;
    for (const double step : {width / 400, width / 1e6, width * 1e6}) {
        computer.RenderFloatBlock(values.data(), envelope.minX - 50 * step, step, 500);
        for (const float value : values)
            Expect(std::isfinite(value));
    }
    for (const REnvelopePoint& point : envelope.points)
        Expect(std::isfinite(computer.GetValue(point.x)));
}

void Play(RXMLItem& item) {
    RADSR adsr;
    adsr.Store(RStoreContext::Load(item));
    RADSR::PlayState note;
    for (int32_t step = 0; step < 1000; ++step) {
        if (step % 300 == 0) adsr.Trigger(note);
        if (step % 300 == 200) adsr.Release(note);
        Expect(std::isfinite(adsr.Step(note, 64)));
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RXMLItem item;
    if (!ReadSettings(data, size, item)) return 0;
    Render(item, false);
    Render(item, true);
    Play(item);
    return 0;
}
