// Loads any document as the settings of a level detector. Its equalizer and its follower must stay finite.
#include <cmath>
#include <cstdlib>
#include <memory>
#include <vector>

#include "dsp/filters/REqualizerProcessor.h"
#include "dsp/followers/RDynamicsProcessorFollower.h"
#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

void ExpectFinite(const std::vector<float>& sound) {
    for (const float sample : sound)
        if (!std::isfinite(sample)) std::abort();
}

// Returns loud noise, which is the same each time.
std::vector<float> MakeNoise() {
    std::vector<float> noise(512);
    uint32_t random = 1;
    for (float& sample : noise)
        sample = static_cast<float>(static_cast<int32_t>(random = random * 214013 + 2531011)) * 1e-8f;
    return noise;
}

void Run(const RXMLItem& document) {
    RXMLItem item = document;
    const RStoreContext context = RStoreContext::Load(item);
    double highPass = 1, lowPass = 1;
    REqualizerProcessor equalizer;
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = &lowPass;
    equalizer.Store(context.GetSubItem("SideChainEq"));

    RDynamicsProcessorFollower::RAttackReleaseProcessor follower;
    RFollowerSettings settings;
    settings.Store(context);
    follower.attackShape.Store(context.GetSubItem("CustomAttackShape"));
    follower.releaseShape.Store(context.GetSubItem("CustomReleaseShape"));

    const auto channel = std::make_unique<REqualizerProcessor::Channel>();
    RFollowerChannelState state;
    // The lowest rate has no room for most frequencies. One of the rates listens to a single band.
    for (const double sampleRate : {192000, 44100, 8000}) {
        equalizer.autoListenBand = sampleRate == 44100 ? 0 : -1;
        equalizer.sampleRate = settings.sampleRate = sampleRate;
        equalizer.UpdateFilters();
        follower.Setup(settings);
        follower.Attach(state);
        std::vector<float> sound = MakeNoise();
        equalizer.Process(*channel, sound.data(), sound.data(), static_cast<int32_t>(sound.size()));
        ExpectFinite(sound);
        for (float& sample : sound)
            sample *= sample;
        follower.Process(state, sound.data(), static_cast<int32_t>(sound.size()));
        if (!std::isfinite(state.level)) std::abort();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RMemoryStream stream;
    stream.AttachBuffer(data, static_cast<int32_t>(size));
    RXMLItem document;
    try {
        if (document.LoadFromStream(stream)) Run(document);
    } catch (const RException&) {
    }
    return 0;
}
