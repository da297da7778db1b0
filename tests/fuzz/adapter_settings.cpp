// Loads any settings document into the product, and plays sound. What is saved afterwards must load as the
// same settings.
#include <cmath>
#include <cstdlib>
#include <string>
#include <vector>

#include "SettingsDocument.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"

namespace {

void Play(RAudioPlugin& plugin, int32_t frames) {
    const std::vector<float> input(static_cast<size_t>(frames), 0.5f);
    std::vector<float> left(input.size()), right(input.size());
    const float* inputs[RChannelLayout::maximalChannelCount] = {input.data(), input.data()};
    float* outputs[RChannelLayout::maximalChannelCount] = {left.data(), right.data()};
    plugin.ProcessHostBuffers(inputs, outputs, frames, true);
    for (size_t frame = 0; frame < input.size(); ++frame)
        if (!std::isfinite(left[frame]) || !std::isfinite(right[frame])) std::abort();
}

std::string Save(RAudioPlugin& plugin) {
    RXMLItem item("settings");
    plugin.Store(RStoreContext::Save(item));
    RMemoryStream stream;
    item.SaveToStream(stream);
    return *stream.GetBuffer();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static RTalvoreAudioEffectPlugin plugin;  // static, because creating one takes long
    RXMLItem item;
    if (!ReadSettings(data, size, item)) return 0;
    plugin.SetSampleRate(1000);  // a low rate keeps the delay lines short
    const std::string before = Save(plugin);
    try {
        plugin.Store(RStoreContext::Load(item));
    } catch (const RException&) {
        if (Save(plugin) != before) std::abort();
    }
    plugin.SetBypass(false);
    for (const int32_t frames : {300, 1, 100})
        Play(plugin, frames);

    const std::string saved = Save(plugin);
    RXMLItem again;
    RMemoryStream stream;
    stream.AttachBuffer(saved.data(), static_cast<int32_t>(saved.size()));
    if (!again.LoadFromStream(stream)) std::abort();
    plugin.Store(RStoreContext::Load(again));
    if (Save(plugin) != saved) std::abort();
    return 0;
}
