// The delay without bands, as a plug-in of its own.
#include <gtest/gtest.h>

#include "adapter/PlayedPlugin.h"
#include "adapter/RSoundLevels.h"
#include "streams/TestDisk.h"

namespace {

RXMLItem Save(PlayedEcho& echo) {
    RXMLItem song("settings");
    echo->Store(RStoreContext::Save(song));
    return song;
}

}  // namespace

TEST(OneEffect, SoundsAsByItself) {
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

    // The product takes it for one of its songs from the time when there was only one band.
    PlayedPlugin product;
    product->Store(RStoreContext::Load(song));
    EXPECT_EQ(product->GetBands().Count(), 1);
    EXPECT_EQ(product.Get("Band 1 - Tap 1 - Feedback"), other);
}

TEST(OneEffect, IsModulatedAndShowsItsLevels) {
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
    for (const auto kind : {RChance::Mixture, RChance::Everything, RChance::ALittle}) {
        echo->GetChance().Randomize(kind);
        EXPECT_NE(Write(Save(echo)), before);
        EXPECT_TRUE(echo->GetChance().Undo());
        EXPECT_EQ(Write(Save(echo)), before);
    }
}
