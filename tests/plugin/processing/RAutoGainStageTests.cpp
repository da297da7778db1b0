#include "plugin/processing/RAutoGainStage.h"

#include <gtest/gtest.h>

#include <random>

#include "plugin/StubPlugin.h"

namespace {

struct Delay {
    size_t frames;
    float dry, wet, feedback;
};

StubPlugin::Effect MakeEffect(const Delay& delay) {
    return [delay, line = Sound(delay.frames), place = size_t{0}](
               const float* const* inputs, float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i, place = (place + 1) % line.size()) {
            const float echo = line[place];
            line[place] = inputs[0][i] + delay.feedback * echo;
            outputs[0][i] = outputs[1][i] = delay.dry * inputs[0][i] + delay.wet * echo;
        }
    };
}

float GetPeak(const Sound& sound, double fromSeconds, double seconds) {
    const auto from = sound.begin() + static_cast<ptrdiff_t>(44100 * fromSeconds);
    return *std::max_element(from, from + static_cast<ptrdiff_t>(44100 * seconds));
}

Sound MakeChord(double seconds) {
    Sound sound = MakeSine(static_cast<int32_t>(44100 * seconds), 1000);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] *= std::exp(-static_cast<float>(i) / 40'000);
    return sound;
}

class RAutoGainStageTests : public testing::Test {
protected:
    RAutoGainStageTests() {
        RProcessingChoices choices;
        choices.isAutoGainOn = true;
        plugin.SetProcessingChoices(choices);
    }

    // Returns by how much the stage amplifies the sound after some seconds of a tone.
    double Play(float gain, double seconds) {
        plugin.gain = gain;
        const Sound sound = plugin.Play(MakeSine(static_cast<int32_t>(44100 * seconds), 1000));
        return *std::max_element(sound.end() - 441, sound.end()) / (0.5 * gain);
    }

    StubPlugin plugin;
};

TEST_F(RAutoGainStageTests, OutputGetsAsLoudAsTheInput) {
    EXPECT_NEAR(Play(2, 1), 0.5, 0.001);
    EXPECT_LE(Play(0.25, 0.9), 1) << "nothing is raised in the first two seconds";
    EXPECT_NEAR(Play(0.25, 4), 4, 0.5);
    EXPECT_NEAR(Play(2, 0.3), 0.5, 0.05) << "what is too loud gets softer at once";
    EXPECT_NEAR(Play(1, 2), 1, 0.1) << "and what is too soft within seconds";
    Play(0.1f, 8);
    EXPECT_NEAR(Play(0.008f, 15), 100, 1) << "but nothing by more than 40 dB";
}

// A take may begin with the noise of its room.
TEST_F(RAutoGainStageTests, NoiseBeforeTheMusicDoesntMoveTheGain) {
    Sound noise = MakeSine(5 * 44100, 1000);
    for (float& sample : noise)
        sample *= 0.001f;
    for (const float gain : {0.25f, 4.0f}) {
        plugin.gain = gain;
        plugin.RequestReset();
        EXPECT_NEAR(GetPeak(plugin.Play(noise), 4, 1), 0.0005 * gain, 1e-5);
    }
    EXPECT_LE(Play(0.25f, 1), 1) << "the two seconds begin with the music";
}

// A kick comes every 0.6 seconds, and only its echoes are heard.
TEST_F(RAutoGainStageTests, EchoesOfABeatGetAsLoudAsTheBeat) {
    Sound beat;
    const Sound tone = MakeSine(26'460, 60);
    for (int kick = 0; kick < 20; ++kick)
        for (size_t i = 0; i < tone.size(); ++i)
            beat.push_back(tone[i] * std::exp(-static_cast<float>(i) / 3000));
    for (const float wet : {0.2f, 1.0f, 4.0f}) {
        SCOPED_TRACE(wet);
        plugin.effect = MakeEffect({13'230, 0, wet, 0});
        plugin.RequestReset();
        const Sound echoes = plugin.Play(beat);
        const float loudness = GetPeak(beat, 0, 1);
        for (double time = 5.4; time < 11; time += 0.6)
            ASSERT_NEAR(GetPeak(echoes, time, 0.6) / loudness, 1, 0.2) << time;
    }
}

// Only the echoes of the hits are heard, in the rests between them.
TEST_F(RAutoGainStageTests, EchoesOfSingleHitsGetNearlyAsLoudAsTheHits) {
    Sound hit = MakeSine(44100, 1000);
    for (size_t i = 0; i < hit.size(); ++i)
        hit[i] *= std::exp(-static_cast<float>(i) / 2'000);
    // The first echo begins softly and is turned up.
    for (const Delay& delay :
         {Delay{13'230, 0, 0.2f, 0.5f}, {13'230, 0, 1, 0.5f}, {22'050, 0.25f, 1, 0.3f}}) {
        plugin.effect = MakeEffect(delay);
        for (int count = 0; count < 12; ++count)
            plugin.Play(hit);
        const float loudness = GetPeak(plugin.Play(hit), 0, 1) / GetPeak(hit, 0, 1);
        EXPECT_GT(loudness, 0.7) << delay.wet;
        EXPECT_LT(loudness, 1.5) << delay.wet;
    }
}

// The echo of each hit is still heard after the hit has ended.
TEST_F(RAutoGainStageTests, DrumsWithShortEchoesKeepTheirLevel) {
    Sound hit = MakeSine(30'870, 200);
    for (size_t i = 0; i < hit.size(); ++i)
        hit[i] *= std::exp(-static_cast<float>(i) / 1'500);
    plugin.effect = MakeEffect({8'820, 1, 0.6f, 0.3f});
    for (int count = 0; count < 6; ++count)
        plugin.Play(hit);
    for (int count = 0; count < 12; ++count)
        EXPECT_GT(GetPeak(plugin.Play(hit), 0, 0.1) / GetPeak(hit, 0, 0.1), 0.8) << count;
}

// In a pause, the echoes must fade as they do without this stage, and the next phrase must be as loud as the
// last one. The hum stands for microphones and amplifiers, which are never quite silent.
TEST_F(RAutoGainStageTests, KeepsItsGainInPauses) {
    constexpr double phrase = 4, pause = 5;
    Sound sound = MakeSine(44100 * 4, 1000);
    sound.resize(44100 * 9);
    sound.insert(sound.end(), sound.begin(), sound.begin() + 44100 * 5);
    const Sound hum = MakeSine(static_cast<int32_t>(sound.size()), 100);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] += 0.0006f * hum[i];

    const Delay delays[] = {{22'050, 0.5f, 0.5f, 0.5f}, {22'050, 0.5f, 1, 0.7f}, {13'230, 0, 0.25f, 0.5f},
                            {88'200, 0, 1, 0},          {22'050, 0.5f, 0.5f, 1}, {4'410, 1, 0.75f, 0.75f}};
    for (const Delay& delay : delays) {
        SCOPED_TRACE(testing::Message() << delay.frames << " " << delay.wet << " " << delay.feedback);
        StubPlugin plain;
        plain.effect = MakeEffect(delay);
        plugin.effect = MakeEffect(delay);
        plugin.Play(Sound(1));
        plugin.RequestReset();
        const Sound echoes = plain.Play(sound), gained = plugin.Play(sound);
        const auto getGain = [&](double seconds) {
            return GetPeak(gained, seconds, 0.1) / GetPeak(echoes, seconds, 0.1);
        };
        const float held = getGain(phrase - 0.1);
        for (double time = phrase + 0.1; time < phrase + pause - 0.1; time += 0.3)
            ASSERT_NEAR(getGain(time) / held, 1, 0.2) << time;
        EXPECT_LE(GetPeak(gained, phrase + pause, 4), 1) << "at most 6 dB too loud";
        EXPECT_NEAR(GetPeak(gained, phrase + pause + 3, 0.9), 0.5, 0.15);
    }
}

// The noise of a guitar or microphone has peaks above the limit of a pause.
TEST_F(RAutoGainStageTests, AFrozenLoopKeepsItsLevelOverNoise) {
    plugin.effect = [loop = MakeSine(20 * 44100, 300), position = size_t{0}](
                        const float* const* inputs, float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i)
            outputs[0][i] = outputs[1][i] = inputs[0][i] + loop[position++];
    };
    plugin.Play(MakeSine(4 * 44100, 1000));
    std::minstd_rand random;
    std::normal_distribution<float> distribution(0, 0.001f);
    Sound noise(10 * 44100);
    for (float& sample : noise)
        sample = distribution(random);
    const Sound sound = plugin.Play(noise);
    EXPECT_NEAR(GetPeak(sound, 9, 1) / GetPeak(sound, 0.5, 0.5), 1, 0.05);
}

// The echoes ring longer than the chord, and then there is only hum.
TEST_F(RAutoGainStageTests, TheLastChordOfASongHardlyMovesTheGain) {
    const Sound chord = MakeChord(0.5);
    plugin.effect = MakeEffect({22'050, 1, 0.7f, 0.63f});
    for (int count = 0; count < 8; ++count)
        plugin.Play(chord);
    const double gain = plugin.GetAutoGain();
    plugin.Play(MakeChord(8));
    Sound hum = MakeSine(44100 * 2, 300);
    for (float& sample : hum)
        sample *= 0.015f;
    plugin.Play(hum);
    EXPECT_NEAR(plugin.GetAutoGain() / gain, 1, 0.35);
}

// This happens when the user solos a soft band. Each phrase must be heard.
TEST_F(RAutoGainStageTests, ShortPhrasesAreRaisedAfterTheOutputIsTurnedDown) {
    Sound phrase = MakeSine(44100, 1000);
    phrase.resize(6 * 44100);
    for (int count = 0; count < 4; ++count)
        plugin.Play(phrase);
    plugin.gain = 0.05f;
    for (int count = 0; count < 5; ++count)
        plugin.Play(phrase);
    EXPECT_GT(GetPeak(plugin.Play(phrase), 0.5, 0.4), 0.4);
    plugin.gain = 1;
    EXPECT_LT(GetPeak(plugin.Play(phrase), 0.05, 0.4), 0.75) << "nor far too loud afterwards";
}

// In the first milliseconds of the next chord, the echoes are still those of the last one, which must not
// affect the gain.
TEST_F(RAutoGainStageTests, AChordAfterDenseEchoesIsHeardAtOnce) {
    const Sound lastChord = MakeChord(5);
    const Sound chord(lastChord.begin(), lastChord.begin() + 22'050);
    plugin.effect = MakeEffect({22'050, 1, 1, 0.7f});
    for (int song = 0; song < 2; ++song) {
        for (int count = 0; count < 6; ++count)
            plugin.Play(chord);
        plugin.Play(lastChord);
    }
    const Sound sound = plugin.Play(chord);
    EXPECT_GT(GetPeak(sound, 0.05, 0.02) / GetPeak(chord, 0.05, 0.02), 0.15);
}

TEST_F(RAutoGainStageTests, ASoftVerseIsNotTakenForAPause) {
    Play(1, 4);
    Sound verse = MakeSine(44100, 1000);
    for (float& sample : verse)
        sample *= 0.25f;
    plugin.Play(verse);
    plugin.gain = 4;
    for (int count = 0; count < 3; ++count)
        EXPECT_LT(GetPeak(plugin.Play(verse), 0.1, 0.9), 0.4) << "no louder than the part before";
    EXPECT_NEAR(GetPeak(plugin.Play(verse), 0, 1), 0.125, 0.02);
}

// An echo comes later than the sound with which it is compared.
TEST_F(RAutoGainStageTests, SoundIsHardlyLouderAfterARest) {
    plugin.effect = MakeEffect({13'000, 0, 0.25f, 0});
    plugin.Play(MakeSine(4 * 44100, 1000));
    plugin.Play(Sound(44100));
    EXPECT_NEAR(GetPeak(plugin.Play(MakeSine(2 * 44100, 1000)), 0, 2), 0.5, 0.2);
}

// The echo comes long after its sound.
TEST_F(RAutoGainStageTests, TheFirstEchoKeepsItsLevel) {
    plugin.effect = MakeEffect({40'000, 0, 1, 0});
    Sound sound = MakeSine(4410, 1000);
    sound.resize(2 * 44100);
    const Sound echo = plugin.Play(sound);
    for (const double time : {0.91, 0.95, 0.99})
        EXPECT_NEAR(GetPeak(echo, time, 0.01), 0.5, 0.01) << time;
}

// Once the music begins, it must be heard at its own level.
TEST_F(RAutoGainStageTests, ALoopBeforeTheMusicIsNotComparedWithNoise) {
    plugin.effect = [loop = MakeSine(6 * 44100, 300), place = size_t{0}](
                        const float* const* inputs, float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i)
            outputs[0][i] = outputs[1][i] = inputs[0][i] + loop[place++];
    };
    Sound hum = MakeSine(3 * 44100, 100);
    for (float& sample : hum)
        sample *= 0.002f;
    EXPECT_NEAR(GetPeak(plugin.Play(hum), 2, 1), 0.5, 0.01);
    EXPECT_NEAR(GetPeak(plugin.Play(MakeSine(3 * 44100, 1000)), 0.1, 1), 0.7, 0.2);
}

// A band may have been muted while the others were soft.
TEST_F(RAutoGainStageTests, SoundThatReturnsStaysBelowFullScale) {
    Play(1, 4);
    EXPECT_GT(Play(0.05f, 8), 15);
    plugin.gain = 1;
    const Sound sound = plugin.Play(MakeSine(4410, 1000));
    const auto [lowest, highest] = std::minmax_element(sound.begin(), sound.end());
    EXPECT_GE(*lowest, -1);
    EXPECT_LE(*highest, 1);
}

// This happens after the user has soloed a soft band.
TEST_F(RAutoGainStageTests, SoundTurnedUpInAPauseIsSoonNoLouderThanTheMusicBefore) {
    for (const float level : {1.0f, 0.2f}) {
        Play(0.05f, 8);
        plugin.Play(Sound(44100));
        plugin.gain = 1;
        Sound sound = MakeSine(44100, 1000);
        for (float& sample : sound)
            sample *= level;
        EXPECT_LT(GetPeak(plugin.Play(sound), 0.05, 0.9), 0.6) << level;
    }
}

// A soloed band passes the noise of the hand at its full level, but the music softly.
TEST_F(RAutoGainStageTests, AHandOnTheStringsKeepsTheGain) {
    Play(0.05f, 8);
    plugin.Play(Sound(4 * 44100));
    plugin.gain = 1;
    Sound touch = MakeSine(1'323, 3000);
    for (float& sample : touch)
        sample *= 0.05f;
    plugin.Play(touch);
    plugin.Play(Sound(44100));
    EXPECT_GT(Play(0.05f, 0.3), 13);
}

TEST_F(RAutoGainStageTests, AMutedOutputReturnsAtItsLevel) {
    Play(1, 3);
    EXPECT_LT(Play(1e-9f, 8), 2);
    plugin.gain = 1;
    EXPECT_LT(GetPeak(plugin.Play(MakeSine(4410, 1000)), 0.02, 0.08), 0.6);
}

// Whatever was played before.
TEST_F(RAutoGainStageTests, EachStartFadesInAndSoundsTheSame) {
    const auto start = [&](float gain) {
        plugin.gain = gain;
        plugin.Play(Sound(1));
        plugin.RequestReset();
        return plugin.Play(Sound(512, 0.5f));
    };
    const Sound first = start(1);
    EXPECT_EQ(first[0], 0);
    EXPECT_NEAR(first[128], 0.25, 0.01);
    EXPECT_NEAR(first[256], 0.5, 0.01);
    Play(0.1f, 5);
    EXPECT_EQ(start(1), first);
}

// This happens when another song is loaded while notes ring.
TEST_F(RAutoGainStageTests, SoftSoundDoesntClickAfterAStart) {
    plugin.gain = 2;
    Sound tone = MakeSine(22'050, 50);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] *= std::min(1e-5f * static_cast<float>(i), 0.1f);
    const Sound sound = plugin.Play(tone);
    EXPECT_LT(GetPeak(sound, 0.4, 0.1), 0.06) << "it has become softer";
    for (size_t i = 1; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], sound[i - 1], 0.002) << i;
}

// Another plug-in may send such values.
TEST(RAutoGainStageAloneTests, InvalidSamplesAreForgotten) {
    for (const float nonsense : {std::nanf(""), HUGE_VALF, 1e30f}) {
        RAutoGainStage stage;
        stage.Prepare(1, 44100);
        const auto play = [&](const Sound& input, float gain) {
            Sound output = input;
            for (float& sample : output)
                sample *= gain;
            const float* const inputs[] = {input.data()};
            float* const outputs[] = {output.data()};
            stage.Process(inputs, outputs, static_cast<int32_t>(std::ssize(output)));
            return output.back() / input.back();
        };
        const Sound tone = MakeSine(3 * 44100, 1000, 1);
        play(tone, 2);
        play(Sound(1, nonsense), 2);
        EXPECT_NEAR(play(tone, 4), 1, 0.01) << nonsense;
    }
}

// A bounce in long blocks must sound like the playback in short ones.
TEST(RAutoGainStageAloneTests, TheResultDoesNotDependOnTheBlockLength) {
    const auto play = [](int32_t blockLength) {
        RAutoGainStage stage;
        stage.Prepare(1, 44100);
        const Sound input = MakeSine(30000, 500);
        Sound output(input.size());
        for (size_t frame = 0; frame < input.size(); ++frame)
            output[frame] = input[frame] * (frame < 9000 ? 3.0f : 1.5f);
        for (int32_t start = 0, count = 0; start < std::ssize(input); start += count) {
            count = std::min(blockLength, static_cast<int32_t>(std::ssize(input)) - start);
            const float* const inputs[] = {&input[static_cast<size_t>(start)]};
            float* const outputs[] = {&output[static_cast<size_t>(start)]};
            stage.Process(inputs, outputs, count);
        }
        return output;
    };
    const Sound expected = play(30000);
    for (const int32_t blockLength : {1, 77, 512}) {
        const Sound sound = play(blockLength);
        for (size_t frame = 0; frame < sound.size(); ++frame)
            ASSERT_NEAR(sound[frame], expected[frame], 1e-6) << blockLength << " at " << frame;
    }
}

}  // namespace
