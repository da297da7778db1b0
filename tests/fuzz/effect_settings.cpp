// Loads any settings document into the delay, and plays sound.
#include <cmath>
#include <cstdlib>
#include <vector>

#include "SettingsDocument.h"
#include "effect/RDelayAudioEffectPlugin.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RXMLItem item;
    if (!ReadSettings(data, size, item)) return 0;

    RDelayAudioEffectPlugin delay;
    delay.Prepare(2, 1000);  // a low rate keeps the delay lines short
    delay.LoadParameters(item);
    const std::vector<float> input(300, 1.0f);
    std::vector<float> left(300), right(300);
    const float* const inputs[] = {input.data(), input.data()};
    float* const outputs[] = {left.data(), right.data()};
    for (const int32_t count : {300, 1, 100}) {
        delay.Process({.tempo = 120}, inputs, outputs, count);
        for (int32_t frame = 0; frame < count; ++frame)
            if (!std::isfinite(left[frame]) || !std::isfinite(right[frame])) std::abort();
    }

    RXMLItem saved;
    delay.SaveParameters(saved);
    RXMLItem again;
    delay.LoadParameters(saved);
    delay.SaveParameters(again);
    if (saved.GetAttributes().size() != again.GetAttributes().size()) std::abort();
    for (size_t i = 0; i < saved.GetAttributes().size(); ++i)
        if (!(saved.GetAttributes()[i].value == again.GetAttributes()[i].value)) std::abort();
    return 0;
}
