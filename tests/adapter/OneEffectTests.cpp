// Tests of plug-ins with a single effect: the delay without bands, and others.
#include <gtest/gtest.h>

#include <cmath>

#include "adapter/PlayedPlugin.h"
#include "adapter/RSoundLevels.h"
#include "foundation/RRandom.h"
#include "streams/TestDisk.h"

namespace {

RXMLItem Save(PlayedEcho& echo) {
    RXMLItem song("settings");
    echo->Store(RStoreContext::Save(song));
    return song;
}

// An effect with a gain that the automatic gain may change. Its sound is as loud as the last note.
class Amplifier final : public RAudioEffectPlugin, private RMIDIProcessorBase {
public:
    Amplifier() {
        description.parameters = parameters;
        description.midi = this;
    }
    void UpdateParameters() override { factor = static_cast<float>(std::pow(10, gain.GetValue() / 20)); }
    int32_t Prepare(int32_t channels, double) override { return channelCount = channels; }
    void Process(const RHostTime&, const float* const* inputs, float* const* outputs,
                 int32_t count) override {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            for (int32_t i = 0; i < count; ++i)
                outputs[channel][i] = factor * loudness * inputs[channel][i];
    }
    void Reset(bool) override {}
    bool IsSilent() override { return false; }
    void RandomizeParameterPresets() override { gain.value.Set(-6); }
    void LoadParameters(RXMLItem& item) override {
        if (onLoad) onLoad();
        RAudioEffectPlugin::LoadParameters(item);
    }

    static inline std::function<void()> onLoad;

private:
    void ProcessNote(const RNoteEvent& note) override { loudness = static_cast<float>(note.velocity); }

    RPluginParameter gain{.name = "Gain",
                          .id = "gain",
                          .value = RParameterValue::MakeDecibels(-24, 24, 0),
                          .sound = {.isAutoGainTarget = true}};
    const std::vector<RPluginParameter*> parameters = {&gain};
    int32_t channelCount = 0;
    float factor = 1;
    float loudness = 1;
};

int64_t AmplifierInterface(void* effect, uint64_t command, RTaggedValueBlock* arguments) {
    RPlugin* const plugin = effect ? static_cast<RPlugin*>(effect) : new Amplifier;
    if (command == RPluginCommand::GetEffect) return reinterpret_cast<int64_t>(plugin);
    return plugin->Dispatch(command, *arguments);
}

template <class Adapter>
struct PlayedAmplifierIn : Played<Adapter> {
    PlayedAmplifierIn() : Played<Adapter>(RString("Amplifier"), &AmplifierInterface) {}
};
using PlayedAmplifier = PlayedAmplifierIn<RAudioEffectPluginToAudioPluginAdapter>;

}  // namespace

TEST(OneEffect, SoundsLikeTheEffectItself) {
    PlayedEcho echo;
    echo.Set("Tap 1 - Delay", "20 ms");
    const auto alone = RAudioEffectPluginHost::Make("Echo", &RDelayAudioEffectPluginInterface);
    RXMLItem settings;
    echo->GetEffectHost().SaveParameters(settings);
    alone->LoadParameters(settings);
    alone->Prepare(2, 48000);

    Sound tone = MakeTone(700, 9600), left(tone.size()), right(tone.size());
    const float* inputs[] = {tone.data(), tone.data()};
    float* outputs[] = {left.data(), right.data()};
    alone->Process({}, inputs, outputs, 9600);
    const Sound heard = echo.Play(tone);
    EXPECT_GT(GetPeak(heard), 0.1);
    for (size_t i = 0; i < heard.size(); ++i)
        ASSERT_NEAR(heard[i], left[i], 1e-6) << i;
}

TEST(OneEffect, KeepsItsSongsPresetsAndSlots) {
    const TestDisk disk;
    PlayedEcho echo;
    echo.Set("Tap 1 - Feedback", "-12 dB");
    const RString preset = echo.Get("Tap 1 - Feedback");
    echo->GetPresets().AddCurrentAsPreset("Short");
    echo->SelectSlot(3);
    echo.Set("Tap 1 - Feedback", "-3 dB");
    const RString other = echo.Get("Tap 1 - Feedback");
    EXPECT_NE(preset, other);

    RXMLItem song = Save(echo);
    PlayedEcho opened;
    opened->Store(RStoreContext::Load(song));
    EXPECT_EQ(Write(Save(opened)), Write(Save(echo)));
    const Sound tone = MakeTone(700, 9600);
    EXPECT_EQ(opened.Play(tone), echo.Play(tone));
    EXPECT_EQ(opened.Get("Tap 1 - Feedback"), other);
    opened->SelectSlot(0);
    EXPECT_EQ(opened.Get("Tap 1 - Feedback"), preset);
    opened->SelectSlot(3);
    EXPECT_TRUE(opened->GetPresets().LoadPresetByOffset(1));
    EXPECT_EQ(opened.Get("Tap 1 - Feedback"), preset);

    // The product takes such a song for one of its own from the time when it had only one band.
    PlayedPlugin product;
    product->Store(RStoreContext::Load(song));
    EXPECT_EQ(product->GetBands().Count(), 1);
    EXPECT_EQ(product.Get("Band 1 - Tap 1 - Feedback"), other);
}

// An editor compares the stamp before it restores old settings. They must not replace those of a song that a
// host is loading on another thread.
TEST(OneEffect, ALoadChangesTheStampBeforeTheSettings) {
    PlayedAmplifier amplifier;
    RXMLItem song("settings");
    amplifier->Store(RStoreContext::Save(song));
    const std::function<void()> loads[] = {[&] { amplifier->Store(RStoreContext::Load(song)); },
                                           [&] { amplifier->LoadSettings(song); }};
    for (const auto& load : loads) {
        std::optional<bool> isOutdated;
        Amplifier::onLoad = [&, stamp = amplifier->GetStamp()] {
            if (!isOutdated) isOutdated = amplifier->GetStamp() != stamp;
        };
        load();
        Amplifier::onLoad = nullptr;
        EXPECT_EQ(isOutdated, true);
    }
}

TEST(OneEffect, CanBeModulatedAndMetered) {
    PlayedEcho echo;
    RModulation& modulation = echo->GetModulation();
    const int32_t feedback = echo.Find("Tap 1 - Feedback");
    modulation.Change([&] {
        RLFO& modulator = modulation.modulators[0];
        modulator.SetTarget(0, feedback);
        modulator[0].isEnabled = true;
        modulator[0].range.value.Set(1);
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
    });
    RSoundLevels levels(*echo);
    levels.Start();
    const double before = echo->GetParameter(feedback);
    echo.Play(MakeTone(700, 12'000));
    EXPECT_NE(echo->GetCurrent(feedback), before);
    EXPECT_EQ(echo->GetParameter(feedback), before);
    EXPECT_NEAR(levels.Get(RSoundListener::Input)[0].Get(), 0.25, 0.03);
    EXPECT_GT(levels.Get(RSoundListener::Output)[0].Get(), 0.01);
}

TEST(OneEffect, HasRandomSettings) {
    const TestDisk disk;
    PlayedEcho echo;
    const std::string before = Write(Save(echo));
    for (const auto kind : {RRandomizer::Mixture, RRandomizer::Everything, RRandomizer::ALittle}) {
        echo->GetRandomizer().Randomize(kind);
        EXPECT_NE(Write(Save(echo)), before);
        EXPECT_TRUE(echo->GetRandomizer().Undo());
        EXPECT_EQ(Write(Save(echo)), before);
    }
}

// Presets don't hold everything that an effect can choose.
TEST(OneEffect, ChoosesWhatAPresetMixtureDoesNotHold) {
    const TestDisk disk;
    PlayedAmplifier amplifier;
    for (int32_t preset = 0; preset < 9; ++preset)
        amplifier->GetPresets().AddCurrentAsPreset(RString::FromInteger(preset));
    RRandom::SetState(1);
    amplifier->GetRandomizer().Randomize(RRandomizer::Mixture);
    EXPECT_EQ(amplifier.Get("Gain"), "-6.00 dB");
}

TEST(OneEffect, TakesTheAutomaticGainOver) {
    PlayedAmplifier amplifier;
    RProcessingChoices choices = amplifier->GetProcessingChoices();
    choices.isAutoGainOn = true;
    amplifier->SetProcessingChoices(choices);
    amplifier.Set("Gain", "-6 dB");
    amplifier.Play(MakeTone(1000, 3 * 48'000));
    EXPECT_TRUE(amplifier->ApplyAutoGain());
    EXPECT_NEAR(amplifier.Get("Gain").ToDouble(), 0, 0.1);
}

// Each of the first bands hears its own MIDI channel, and all bands hear the other channels.
TEST(OneEffect, HearsMidiNotes) {
    PlayedAmplifier alone;
    PlayedAmplifierIn<RAudioEffectPluginToAudioPluginMultiBandAdapter> band;
    band->ChangeBands([](RBands& bands) { bands.SetDefault(1); });
    band.Set("Dry", "0");
    const auto expect = [](auto& plugin, uint8_t channel, float expected) {
        plugin.Play(Sound(1024, 0.1f));
        plugin->ProcessNotePerform(
            {.frame = 100, .channel = channel, .key = 60, .velocity = 0.5, .isOn = true});
        const Sound sound = plugin.Play(Sound(256, 0.1f));
        EXPECT_NEAR(sound[99], 0.1, 1e-4);
        EXPECT_NEAR(sound[100], expected, 1e-4);
    };
    expect(alone, 1, 0.05f);
    expect(band, 1, 0.1f);
    expect(band, 6, 0.05f);
}
