#include "dsp/delay/RDelay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>
#include <random>
#include <thread>
#include <vector>

#include "vector/dispatch/RVecMemory.h"

using RAudioFilters::Delay;

namespace {

constexpr double sampleRate = 48'000;

using Source = std::function<float(int64_t frame)>;

// Feeds the delay with the frames from `first` on and returns its output. Calls `beforeBlock` with the first
// frame of each block.
std::vector<float> Play(Delay& line, const Source& source, int64_t first, int64_t count, int32_t block = 256,
                        const std::function<void(int64_t)>& beforeBlock = {}) {
    std::vector<float> output;
    for (int64_t done = 0; done < count;) {
        if (beforeBlock && done % block == 0) beforeBlock(first + done);
        const auto left = static_cast<int32_t>(std::min(block - done % block, count - done));
        const int32_t run = line.GetRun(left);
        line.Begin(run);
        for (int32_t i = 0; i < run; ++i) {
            output.push_back(line.GetOutputs()[0][i]);
            line.GetInput(0)[i] = source(first + done + i);
        }
        line.End();
        done += run;
    }
    return output;
}

float Count(int64_t frame) {
    return static_cast<float>(frame + 1);
}

// Prepares a delay and fills it with one turn of sound.
void Fill(Delay& line, int32_t length) {
    line.Prepare(1, length, sampleRate);
    line.Resize(length);
    Play(line, Count, 0, length);
}

Source MakeTone(double frequency) {
    return [=](int64_t frame) {
        return static_cast<float>(
            std::sin(2 * std::numbers::pi * frequency * static_cast<double>(frame) / sampleRate));
    };
}

}  // namespace

TEST(RDelay, DelaysBlocksOfAnySizeByItsLength) {
    for (const int32_t length : {1, 2, 7, 100, 20'000}) {
        for (const int32_t block : {1, 13, 1'000}) {
            Delay line;
            line.Prepare(1, length, sampleRate);
            EXPECT_EQ(line.GetRun(10), 0) << "without a length";
            EXPECT_TRUE(line.Resize(length));
            EXPECT_FALSE(line.Resize(length));
            const std::vector<float> output = Play(line, Count, 0, 50'000, block);
            for (int64_t frame = 0; frame < 50'000; ++frame)
                ASSERT_EQ(output[static_cast<size_t>(frame)], frame < length ? 0 : Count(frame - length))
                    << length << " " << block;
        }
    }
}

// During one turn, the recorded sound is played slower or faster. After that, the output is exact again.
TEST(RDelay, GlidesToANearbyLengthAndIsExactAfterwards) {
    const Source tone = MakeTone(1'000);
    for (const int32_t length : {2'060, 1'950}) {  // within a semitone, so the glide begins at once
        Delay line;
        line.Prepare(1, 4'000, sampleRate);
        line.Resize(2'000);
        Play(line, tone, 0, 5'000);
        line.Resize(length);
        const std::vector<float> output = Play(line, tone, 5'000, 2 * length);
        for (int32_t i = 0; i < length; ++i) {
            const double played = 3'000 + i * 2'000.0 / length;
            const double expected = std::sin(2 * std::numbers::pi * 1'000 * played / sampleRate);
            ASSERT_NEAR(output[static_cast<size_t>(i)], expected, 2e-3) << length << " " << i;
        }
        for (int32_t i = length; i < 2 * length; ++i)
            ASSERT_EQ(output[static_cast<size_t>(i)], tone(5'000 + i - length)) << length << " " << i;
    }
}

TEST(RDelay, ChangesToAnyLengthWithoutAClick) {
    const Source tone = MakeTone(100);
    const double steepest = 2 * std::numbers::pi * 100 / sampleRate;
    const std::vector<int32_t> lengths = {3'000,  4'000, 3'500, 20,    1,      15,
                                          24'000, 9'000, 3'001, 3'000, 12'000, 480};
    Delay line;
    line.Prepare(1, 24'000, sampleRate);
    line.Resize(3'000);
    float last = Play(line, tone, 0, 6'000).back();
    size_t next = 0;
    const std::vector<float> output = Play(line, tone, 6'000, 400'000, 37, [&](int64_t frame) {
        if (frame % 9'000 < 37) line.Resize(lengths[next++ % lengths.size()]);
    });
    for (size_t i = 0; i < output.size(); ++i) {
        // The sound plays at most four times as fast, or crossfades to another one in 10 ms.
        ASSERT_LT(std::abs(output[i] - last), 5 * steepest) << i;
        last = output[i];
    }
}

// Old echoes go on until there is enough sound for the new length. Rounded to whole frames, a note four times
// as long can be a little shorter than four times the old length.
TEST(RDelay, OldEchoesRingOutUntilALongerLengthHasItsSound) {
    constexpr int32_t turn = 4'800, fade = 480;
    constexpr float feedback = 0.7f;
    const Source tone = MakeTone(1'010);
    const auto play = [&](Delay& line, int64_t first, int64_t count, bool hasInput) {
        std::vector<float> output;
        for (int32_t run; count > 0; first += run, count -= run) {
            run = line.GetRun(static_cast<int32_t>(std::min<int64_t>(count, 256)));
            line.Begin(run);
            for (int32_t i = 0; i < run; ++i) {
                output.push_back(line.GetOutputs()[0][i]);
                line.GetInput(0)[i] = feedback * output.back() + (hasInput ? tone(first + i) : 0);
            }
            line.End();
        }
        return output;
    };
    for (const int32_t length : {4 * turn - 1, 24'000, 90'000}) {
        Delay line, old;
        for (Delay* const each : {&line, &old}) {
            each->Prepare(1, length, sampleRate);
            each->SetFeedback(feedback);
            each->Resize(turn);
            play(*each, 0, 3 * turn, true);
        }
        line.Resize(length);
        const std::vector<float> output = play(line, 3 * turn, 2 * length, true);
        const std::vector<float> expected = play(old, 3 * turn, length, false);
        for (int32_t i = 0; i < length; ++i) {
            const float tolerance = (i + fade) % turn < fade ? 2 : 1e-5f;
            ASSERT_NEAR(output[i], expected[i], tolerance) << length << " " << i;
        }
        for (int32_t i = length + fade + 1; i < 2 * length; ++i)
            ASSERT_EQ(output[i], feedback * output[i - length] + tone(3 * turn + i - length));
    }
}

// The echoes of a very short length are a tone, which ends at once.
TEST(RDelay, TheFirstEchoIsWholeAfterAJumpFromAVeryShortLength) {
    constexpr int32_t length = 6'100, fade = 480;
    const Source tone = MakeTone(1'010);
    for (const int32_t turn : {50, 250, 700}) {
        Delay line;
        line.Prepare(1, length, sampleRate);
        line.Resize(turn);
        Play(line, tone, 0, 3 * length);
        line.Resize(length);
        const std::vector<float> output = Play(line, tone, 0, 2 * length);
        for (int32_t i = length + fade + 1; i < 2 * length; ++i)
            ASSERT_EQ(output[i], tone(i - length)) << turn << " " << i;
    }
}

TEST(RDelay, RecordsAllInputWhenItJumpsDuringAGlide) {
    constexpr int32_t length = 50'000, jump = 21'000, fade = 480;
    Delay line;
    line.Prepare(1, length, sampleRate);
    line.Resize(3'000);
    Play(line, Count, 0, 20'000);
    line.Resize(6'000);
    Play(line, Count, 20'000, jump - 20'000);
    line.Resize(length);
    Play(line, Count, jump, length + fade);
    const std::vector<float> output = Play(line, Count, jump + length + fade, length);
    for (int32_t i = 0; i < length; ++i)
        ASSERT_EQ(output[i], Count(jump + fade + i));
}

TEST(RDelay, AJumpThatIsTakenBackAtOnceChangesNothing) {
    std::vector<float> outputs[2];
    for (const bool jumps : {false, true}) {
        Delay line;
        line.Prepare(1, 50'000, sampleRate);
        line.Resize(6'000);
        Play(line, Count, 0, 20'000);
        if (jumps) line.Resize(50'000);
        Play(line, Count, 20'000, 1'000);
        line.Resize(6'000);
        outputs[jumps] = Play(line, Count, 21'000, 20'000);
    }
    EXPECT_EQ(outputs[0], outputs[1]);
}

// A glide would play the echoes two octaves higher, as a squeal. Only a held loop glides there, because it
// must stay whole.
TEST(RDelay, JumpsToAQuarterOfItsLengthAtAnyTempo) {
    constexpr int32_t fade = 480;
    for (const auto& [whole, quarter] :
         {std::pair(24'000, 6'000), std::pair(24'615, 6'154), std::pair(111'845, 27'961)}) {
        Delay line, held;
        for (Delay* const each : {&line, &held}) {
            each->Prepare(1, whole, sampleRate);
            each->Resize(whole);
            Play(*each, Count, 0, 2 * whole);
            each->Hold(each == &held);
            Play(*each, Count, 2 * whole, 1);
            each->Resize(quarter);
            Play(*each, Count, 2 * whole + 1, fade);
        }
        EXPECT_TRUE(held.IgnoresInputs()) << whole;
        const std::vector<float> output = Play(line, Count, 2 * whole + 1 + fade, quarter);
        for (int32_t i = 0; i < quarter; ++i)
            ASSERT_EQ(output[i], Count(2 * whole + 1 + fade + i - quarter)) << whole;
    }
}

// A knob or automation raises the length in steps. If that is faster than the sound can follow, the result is
// that of a jump.
TEST(RDelay, FollowsAQuickRiseFromTheShortestLengthWithoutAPause) {
    constexpr int32_t length = 24'000, fade = 480;
    const Source one = [](int64_t) { return 1.0f; };
    for (const int32_t step : {32, 768}) {
        for (const double framesInFrame : {0.2, 1.0, 1.5, 10.0}) {
            Delay line;
            line.Prepare(1, length, sampleRate);
            line.Resize(1);
            Play(line, one, 0, 5'000);
            const auto pull = [&](int64_t frame) {
                line.Resize(static_cast<int32_t>(
                    std::min<double>(length, 1 + framesInFrame * static_cast<double>(frame - 5'000))));
            };
            const std::vector<float> output = Play(line, one, 5'000, 2 * length, step, pull);
            const int32_t back = framesInFrame < 4 ? 2 * step + 3 * fade : length + step + fade;
            for (int32_t i = back; i < 2 * length; ++i)
                ASSERT_NEAR(output[i], 1, 0.01f) << step << " " << framesInFrame << " " << i;
        }
    }
}

// If the length moves on before the echoes have followed, they must not play many octaves higher, as noise.
TEST(RDelay, DoesNotSquealWhenOneGlideFollowsTheOther) {
    const Source tone = MakeTone(100);
    const double steepest = 2 * std::numbers::pi * 100 / sampleRate;
    for (const int32_t pause : {100, 1'500, 5'000}) {
        Delay line;
        line.Prepare(1, 24'000, sampleRate);
        line.Resize(24'000);
        float last = Play(line, tone, 0, 48'000).back();
        int64_t turn = 0;
        const std::vector<float> output = Play(line, tone, 48'000, 40 * pause, pause, [&](int64_t) {
            const int64_t octave = std::abs(7 - turn++ % 14);
            line.Resize(24'000 >> (7 - octave));
        });
        for (size_t i = 0; i < output.size(); ++i) {
            ASSERT_LT(std::abs(output[i] - last), 5 * steepest) << pause << " " << i;
            last = output[i];
        }
    }
}

// Automation may jump again during the crossfade of the last jump. The old sound must not overtake the new
// one then.
TEST(RDelay, PlaysOnlyItsOwnSoundHoweverWildlyItsLengthJumps) {
    constexpr double longest = 24'000;
    const Source one = [](int64_t) { return 1.0f; };
    uint32_t state = 1;
    const auto draw = [&] { return (state = state * 1664525 + 1013904223) * 0x1p-32; };
    Delay line;
    line.Prepare(1, longest, sampleRate);
    for (int32_t jump = 0; jump < 20'000; ++jump) {
        line.Resize(static_cast<int32_t>(std::pow(longest, draw())));
        for (const float sample : Play(line, one, 0, 1 + static_cast<int32_t>(600 * draw())))
            ASSERT_LT(std::abs(sample), 1.25f) << jump;
    }
}

// A host that moves the tempo changes the length in every block, however short its blocks are.
TEST(RDelay, KeepsItsTrebleWhileItsLengthWaversAndIsExactAfterwards) {
    constexpr int32_t length = 6'000;
    const Source tone = MakeTone(10'000);
    for (const int32_t block : {1, 16, 500}) {
        Delay line;
        line.Prepare(1, 2 * length, sampleRate);
        line.Resize(length);
        Play(line, tone, 0, length);
        const auto waver = [&](int64_t frame) {
            line.Resize(length + static_cast<int32_t>(30 * std::sin(static_cast<double>(frame) / 700)));
        };
        const std::vector<float> output = Play(line, tone, length, 8 * length, block, waver);
        double power = 0;
        for (const float sample : output)
            power += sample * sample;
        EXPECT_NEAR(power / (8 * length), 0.5, 0.005) << block;

        line.Resize(length);
        Play(line, Count, 0, 3 * length);
        const std::vector<float> exact = Play(line, Count, 3 * length, length);
        for (int32_t i = 0; i < length; ++i)
            ASSERT_EQ(exact[static_cast<size_t>(i)], Count(2 * length + i));
    }
}

// At full feedback, the echoes last for long while the tempo wavers, but they must not get louder.
TEST(RDelay, GetsNoLouderHoweverLongItGlides) {
    constexpr int32_t length = 500;
    Delay line;
    line.Prepare(1, 2 * length, sampleRate);
    line.Resize(length);
    const auto getPower = [](const std::vector<float>& sound) {
        return std::inner_product(sound.begin(), sound.end(), sound.begin(), 0.0);
    };
    uint32_t state = 1;
    const std::vector<float> noise = Play(
        line,
        [&](int64_t) {
            return static_cast<float>(static_cast<int32_t>(state = state * 1664525 + 1013904223)) * 0x1p-31f;
        },
        0, 2 * length);
    std::vector<float> echoes;
    for (int64_t frame = 0; frame < 2'000 * length; frame += length) {
        line.Resize(length + static_cast<int32_t>(20 * std::sin(static_cast<double>(frame) / 3'000)));
        echoes.clear();
        for (int32_t run; static_cast<int32_t>(echoes.size()) < length;) {
            run = line.GetRun(length - static_cast<int32_t>(echoes.size()));
            line.Begin(run);
            const float* const output = line.GetOutputs()[0];
            echoes.insert(echoes.end(), output, output + run);
            std::copy_n(output, run, line.GetInput(0));
            line.End();
        }
    }
    EXPECT_LT(getPower(echoes), getPower(noise));
    EXPECT_GT(getPower(echoes), 1e-3 * getPower(noise));
}

namespace {

// A slow and simple loop for comparison: it keeps all sound with the turn at which each sample was recorded,
// and plays the sound from one turn ago. While it is held, it repeats that turn.
class SlowLoop {
public:
    void Hold(bool isOn) {
        if (isOn == isHeld) return;
        const auto lastTurn = std::prev(std::ranges::lower_bound(sound, now - 1, {}, &Sample::turn));
        if (isOn) {
            loop.assign(lastTurn, sound.end());
            begin = loop.front().turn;
            loop.push_back({begin + 1, loop.front().sample});
            way = oldWay = 0;
        } else {
            for (auto each = lastTurn; each != sound.end(); ++each)
                each->sample = FindHeld(each->turn + way);
        }
        isHeld = isOn;
    }
    void Turn(double turns) {
        oldWay = std::exchange(way, way + turns);
        framesLeft = fadeLength;
    }
    // It has turned by so much more than its length says.
    void Drift(double turns) {
        way += turns;
        oldWay += turns;
    }
    double Play() {
        if (!isHeld) return Find(sound, now - 1);
        const double share = static_cast<double>(framesLeft) / fadeLength;
        framesLeft -= framesLeft > 0;
        return std::lerp(FindHeld(now + way), FindHeld(now + oldWay), share);
    }
    void Record(double sample, double length) {
        sound.push_back({now, sample});
        now += 1 / length;
    }

private:
    static constexpr int32_t fadeLength = 480;
    struct Sample {
        double turn, sample;
    };
    static double Find(const std::vector<Sample>& samples, double turn) {
        const auto next = std::ranges::upper_bound(samples, turn, {}, &Sample::turn);
        if (next == samples.begin()) return 0;
        if (next == samples.end()) return samples.back().sample;
        const auto last = std::prev(next);
        return std::lerp(last->sample, next->sample, (turn - last->turn) / (next->turn - last->turn));
    }
    double FindHeld(double turn) const { return Find(loop, turn - std::floor(turn - begin)); }

    std::vector<Sample> sound, loop;
    double now = 0, begin = 0;
    double way = 0, oldWay = 0;
    int32_t framesLeft = 0;
    bool isHeld = false;
};

}  // namespace

// Freezes, thaws, and changes its length and its place in the song in random order, however soon one follows
// the other.
TEST(RDelay, MatchesASimpleLoopInAnyOrderOfEvents) {
    constexpr double tolerance = 0.03;  // the steepest change of the sound within two frames
    constexpr float holdStep = 1.0f / 480;
    const Source low = MakeTone(63), high = MakeTone(100);
    for (uint32_t seed = 0; seed < 5; ++seed) {
        std::minstd_rand random(seed + 1);
        const auto draw = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
        Delay line;
        SlowLoop slow;
        line.Prepare(1, 6'000, sampleRate);
        line.Resize(3'000);
        bool isFrozen = false;
        float hold = 0;
        double turns = 0;
        for (int64_t frame = 0; frame < 200'000;) {
            if (draw(4) == 0 && frame > 6'000) isFrozen = !isFrozen;
            if (draw(4) == 0) line.Resize(draw(3) == 0 ? 3'000 : 2'000 + draw(4'000));
            for (int32_t left = 1 + draw(draw(2) ? 300 : 6'000), run; left > 0; left -= run, frame += run) {
                if (draw(100) == 0) line.Follow(0.01 * draw(100), draw(2) / 3'000.0);
                line.Hold(isFrozen && hold == 1);
                run = line.GetRun(left);
                slow.Hold(line.IgnoresInputs());
                if (std::abs(line.GetTurns() - turns) > 1e-9) slow.Turn(line.GetTurns() - turns);
                turns = line.GetTurns();
                line.Begin(run);
                for (int32_t i = 0; i < run; ++i) {
                    const float output = line.GetOutputs()[0][i];
                    ASSERT_NEAR(output, slow.Play(), tolerance) << seed << " " << frame + i;
                    const float input = 0.5f * (low(frame + i) + high(frame + i));
                    line.GetInput(0)[i] = std::lerp(input, output, hold);
                    slow.Record(line.GetInput(0)[i], line.GetCurrentLength());
                    if (!line.IgnoresInputs())
                        hold = std::clamp(hold + (isFrozen ? holdStep : -holdStep), 0.0f, 1.0f);
                }
                const double passed = run / static_cast<double>(line.GetCurrentLength());
                line.End();
                slow.Drift(line.GetTurns() - turns - passed);
                turns = line.GetTurns();
            }
        }
    }
}

// Each halving of the length plays the loop an octave higher. A knob that is turned down does the same in
// smaller steps.
TEST(RDelay, ALoopIsWholeAgainAfterRollsOfAnyLength) {
    constexpr int32_t length = 24'000, turn = 2 * length;
    for (const std::vector<int32_t>& steps : std::vector<std::vector<int32_t>>{
             {12'000, 6'000, 3'000}, {6'000, 5'990}, {6'000, 1'500, 375}, {12'000, 3'000, 12'000}}) {
        SCOPED_TRACE(testing::PrintToString(steps));
        Delay line;
        Fill(line, length);
        line.Hold(true);
        Play(line, Count, length, length);
        for (const int32_t step : steps) {
            line.Resize(step);
            const std::vector<float> output = Play(line, Count, 0, turn);
            const auto [least, most] = std::minmax_element(output.end() - 2 * step, output.end());
            EXPECT_GT(*most - *least, 0.95f * length) << "all of it, in each turn";
        }
        line.Resize(length);
        Play(line, Count, 0, turn);
        std::vector<float> output = Play(line, Count, 0, length);
        std::rotate(output.begin(), std::min_element(output.begin(), output.end()), output.end());
        for (int32_t i = 0; i < length; ++i)
            ASSERT_EQ(output[i], Count(i));
    }
}

TEST(RDelay, ALoopBeginsAtOnceWhereverItLiesOnTheTape) {
    constexpr int32_t length = 10'000, piece = RTapePiece::sampleCount;
    for (int32_t older = piece - 20; older < piece; ++older) {
        Delay line;
        Fill(line, length);
        Play(line, Count, length, older);
        line.Hold(true);
        line.GetRun(1);
        EXPECT_TRUE(line.IgnoresInputs()) << older;
    }
}

// The tempo may change a little just before the freeze.
TEST(RDelay, ALoopRollsAtOnceEvenIfItsLengthHasJustChanged) {
    constexpr int32_t length = 24'000, newLength = 24'400, soon = 1'000;
    Delay line;
    Fill(line, length);
    line.Resize(newLength);
    Play(line, Count, length, soon);
    line.Hold(true);
    Play(line, Count, length + soon, 2 * soon);
    line.Resize(newLength / 2);
    const std::vector<float> rolled = Play(line, Count, 0, soon);
    EXPECT_NEAR((rolled[soon - 1] - rolled[soon - 101]) / 100, 2, 0.1f);
    line.Resize(newLength);
    Play(line, Count, 0, newLength);
    const std::vector<float> turn = Play(line, Count, 0, newLength);
    EXPECT_EQ(Play(line, Count, 0, newLength), turn);
    const auto [least, most] = std::minmax_element(turn.begin(), turn.end());
    EXPECT_GE(*most - *least, length) << "all of it";
}

// A frozen bar is rolled in sixteenths. Afterwards it continues as if it had played on, so it is on the beat.
TEST(RDelay, AVeryShortRollRepeatsAPartOfTheLoopAndReturnsToTheWhole) {
    constexpr int32_t length = 24'000, part = 1'500, fade = 480, before = 5'000, rolled = 10'100;
    for (const bool isReleased : {false, true}) {
        Delay line;
        Fill(line, length);
        line.Hold(true);
        Play(line, Count, 0, before);
        line.Resize(part);
        const std::vector<float> roll = Play(line, Count, 0, rolled);
        for (int32_t i = fade; i < rolled; i += i % part == part - 1 ? 1 + fade : 1)
            ASSERT_EQ(roll[i], Count(before - part + i % part)) << i;
        line.Resize(length);
        line.Hold(!isReleased);
        const std::vector<float> whole = Play(line, Count, 0, length);
        for (int32_t i = 2 * fade; i < length; ++i)
            ASSERT_EQ(whole[i], Count((before + rolled + i) % length)) << i;
    }
}

TEST(RDelay, ARollThatIsReleasedEchoesOnlyItsOwnPart) {
    constexpr int32_t length = 24'000, part = 3'000, fade = 480, before = 5'000, rolled = 10'000;
    Delay line;
    Fill(line, length);
    line.Hold(true);
    Play(line, Count, 0, before);
    line.Resize(part);
    Play(line, Count, 0, rolled);
    line.Hold(false);
    const Source silence = [](int64_t) { return 0.0f; };
    const std::vector<float> echoes = Play(line, silence, 0, part);
    const auto getPosition = [](int32_t i) { return (rolled + i) % part; };
    for (int32_t i = 0; i < part; i += getPosition(i) == part - 1 ? 1 + fade : 1)
        ASSERT_EQ(echoes[i], Count(before - part + getPosition(i))) << i;
}

TEST(RDelay, ARollStaysOnTheBeatWhenTheSongJumpsOrRestarts) {
    constexpr int32_t length = 24'000, part = 3'000, fade = 480, distance = 700;
    for (const bool isRestart : {false, true}) {
        Delay line;
        Fill(line, length);
        line.Hold(true);
        const auto follow = [&](int32_t frame) {
            line.Follow(static_cast<double>(frame) / part, 1.0 / part);
        };
        follow(0);
        line.Resize(part);
        Play(line, Count, 0, part);
        follow(part + distance);
        if (isRestart) line.Restart();
        Play(line, Count, 0, part);  // until the next repetition
        const std::vector<float> roll = Play(line, Count, 0, part - distance);
        for (int32_t i = fade; i < part - distance; ++i)
            ASSERT_EQ(roll[i], Count(length - part + distance + i)) << isRestart << " " << i;
    }
}

// The line then has no sound that is long enough. Once it is released, it sounds for a whole turn.
TEST(RDelay, ALoopThatGetsMuchLongerIsRepeated) {
    constexpr int32_t length = 24'000, part = length / 8;
    const auto playHeld = [](Delay& line, int32_t count) {
        for (int32_t run; count > 0; count -= run) {
            run = line.GetRun(count);
            line.Begin(run);
            std::copy_n(line.GetOutputs()[0], run, line.GetInput(0));
            line.End();
        }
    };
    Delay line;
    line.SetFeedback(0.5f);
    Fill(line, part);
    line.Hold(true);
    for (const int32_t next : {part, length}) {
        line.Resize(next);
        playHeld(line, 2 * length);
    }
    line.Hold(false);
    const Source silence = [](int64_t) { return 0.0f; };
    const std::vector<float> echoes = Play(line, silence, 0, 2 * length);
    for (int32_t i = 0; i < length; ++i)
        ASSERT_EQ(echoes[i], Count(i % part)) << i;
    EXPECT_EQ(echoes[length + part], 0);
}

TEST(RDelay, ARollOfALoopWithANewLengthRepeatsTheLatestPartAtOnce) {
    constexpr int32_t length = 24'000, part = length / 8;
    Delay line;
    Fill(line, length);
    line.Hold(true);
    Play(line, Count, 0, length / 2);
    line.Resize(length + 100);
    Play(line, Count, 0, length);
    const std::vector<float> latest = Play(line, Count, 0, part);
    line.Resize(part);
    EXPECT_NEAR(Play(line, Count, 0, part)[part / 2], latest[part / 2], 50);
}

// The buttons for the roll and the freeze are released together.
TEST(RDelay, EchoesStayOnTheBeatWhenARollAndItsFreezeEndTogether) {
    constexpr int32_t length = 24'000, after = 4'000;
    for (const int32_t part : {2, 4}) {
        for (const int32_t moved : {0, 50}) {  // a change of the length by the tempo
            Delay line;
            Fill(line, length);
            line.Hold(true);
            Play(line, Count, length, length);
            line.Resize(length / part);
            const float last = Play(line, Count, 2 * length, length + length / part / 2).back();
            line.Hold(false);
            line.Resize(length + moved);
            EXPECT_NEAR(Play(line, Count, 3 * length, after).back(), last + after, 25)
                << part << " " << moved;
        }
    }
}

// The buttons for the roll and the freeze are released one after the other.
TEST(RDelay, AStutterKeepsItsPitchWhenItEnds) {
    constexpr int32_t beat = 6'000;
    for (const int32_t between : {500, 4 * beat}) {
        Delay line;
        line.Prepare(1, 4 * beat, sampleRate);
        line.Resize(beat);
        Play(line, Count, 0, 2 * beat);
        line.Hold(true);
        Play(line, Count, 0, beat);
        line.Resize(4 * beat);
        Play(line, Count, 0, between);
        const bool isBack = between > beat;  // the length goes back while the freeze is still on
        isBack ? void(line.Resize(beat)) : line.Hold(false);
        Play(line, Count, 0, 2 * beat + 1'000);
        const std::vector<float> output = Play(line, Count, 0, 100);
        EXPECT_NEAR(output.back() - output.front(), 99, 1) << between;
    }
}

// The new length takes effect once there is enough sound for it.
TEST(RDelay, ALoopHeldSoonAfterAJumpKeepsItsPlaceInTheSong) {
    constexpr int32_t length = 24'000;
    for (const int32_t before : {1'000, 6'000}) {
        Delay line;
        line.Prepare(1, length, sampleRate);
        line.Resize(before);
        Play(line, Count, 0, length);
        line.Resize(length);
        Play(line, Count, length, length - 1'100);
        line.Hold(true);
        const double turns = line.GetTurns();
        const std::vector<float> output =
            Play(line, Count, 2 * length - 1'100, 3 * length, 2'048, [&](int64_t frame) {
                line.Follow(turns + static_cast<double>(frame - 2 * length + 1'100) / length, 1.0 / length);
            });
        const auto frame = static_cast<int32_t>(output.back());
        EXPECT_EQ(frame % length, (5 * length - 1'100) % length) << before;
    }
}

// A change of the tempo shortly before can leave the loop beside its place in the song.
TEST(RDelay, AHeldLoopMovesToItsPlaceInTheSong) {
    constexpr int32_t length = 24'000, late = 2'400;
    Delay line;
    Fill(line, length);
    const double turns = line.GetTurns() + static_cast<double>(late) / length;
    const auto follow = [&](int64_t frame) {
        line.Follow(turns + static_cast<double>(frame - length) / length, 1.0 / length);
    };
    Play(line, Count, length, 512, 256, follow);
    line.Hold(true);
    const std::vector<float> output = Play(line, Count, length + 512, 4'096, 256, follow);
    EXPECT_EQ(output.back(), Count(512 + 4'096 - 1 + late));
}

// The first beat after a jump of the song must not come late, whenever that happens.
TEST(RDelay, AHeldLoopFollowsAJumpOfTheSongAtOnce) {
    constexpr int32_t length = 24'000, fade = 480, distance = 7'000;
    for (const int32_t before : {5'120, 5'190}) {
        Delay line;
        Fill(line, length);
        line.Hold(true);
        const double turns = line.GetTurns();
        const auto follow = [&](int32_t frame) {
            line.Follow(turns + static_cast<double>(frame) / length, 1.0 / length);
        };
        follow(0);
        Play(line, Count, 0, before);
        follow(before + distance);
        const std::vector<float> output = Play(line, Count, 0, 1'000);
        for (int32_t i = fade; i < 1'000; ++i)
            ASSERT_EQ(output[i], Count(before + distance + i)) << before << " " << i;
    }
}

// While the loop moves to its place in the song, its length differs from that of every note.
TEST(RDelay, ALoopThawedOnTheWayToItsPlacePlaysOn) {
    constexpr int32_t length = 24'000, part = 3'000;
    Delay line;
    Fill(line, length);
    line.Hold(true);
    for (int32_t rolled = length; rolled > part; Play(line, Count, 0, length)) {
        rolled /= 2;
        line.Resize(rolled);
    }
    const double turns = line.GetTurns();
    Play(line, Count, 0, 5'000, 256,
         [&](int64_t frame) { line.Follow(turns + 0.03 + static_cast<double>(frame) / part, 1.0 / part); });
    line.Hold(false);
    const Source silence = [](int64_t) { return 0.0f; };
    const std::vector<float> output = Play(line, silence, 0, part);
    for (int32_t i = 500; i < 1'000; ++i)  // after the loop has settled on a whole frame
        EXPECT_NEAR(output[i] - output[i - 1], 8, 0.1) << i;
}

// The tempo may go on moving after a roll with a quarter of the length.
TEST(RDelay, ARollThatIsThawedNeverPlaysFasterThanBefore) {
    constexpr int32_t length = 24'000, period = 240, soon = 1'000;
    const Source tone = MakeTone(static_cast<double>(sampleRate) / period);
    Delay line;
    line.Prepare(1, length, sampleRate);
    line.Resize(length);
    Play(line, tone, 0, length);
    line.Hold(true);
    line.Resize(length / 4);
    Play(line, tone, 0, length);
    line.Hold(false);
    const Source echo = MakeTone(4.0 * sampleRate / period);  // as the rolled loop plays it
    Play(line, echo, 0, soon);
    line.Resize(length / 4 - 100);
    const std::vector<float> output = Play(line, echo, soon, length);
    int32_t steepCount = 0;
    for (size_t i = 1; i < output.size(); ++i)
        steepCount += std::abs(output[i] - output[i - 1]) > 1.2 * 4 * 2 * std::numbers::pi / period;
    EXPECT_LE(steepCount, 10) << "where the new sound begins";
}

TEST(RDelay, ALoopThawedDuringALengthChangePlaysOn) {
    constexpr int32_t length = 24'000;
    Delay line;
    Fill(line, length);
    line.Hold(true);
    const float last = Play(line, Count, 0, 1'000).back();
    line.Hold(false);
    line.Resize(length + 100);
    EXPECT_NEAR(Play(line, Count, 0, 1)[0], last + 1, 0.1f);
}

TEST(RDelay, ALoopRestartsAtItsPlaceInTheSong) {
    constexpr int32_t length = 3'000;
    Delay line;
    Fill(line, length);
    line.Hold(true);
    Play(line, Count, length, 700);
    line.Restart();
    line.Follow(0.5, 1.0 / length);
    const std::vector<float> output = Play(line, Count, 0, 100);
    for (int32_t i = 0; i < 100; ++i)
        ASSERT_EQ(output[i], Count(length / 2 + i));
}

// After a long length, a short one must not read memory that was released, and the tail must end in time.
TEST(RDelay, KnowsWhenItIsSilent) {
    Delay line;
    line.Prepare(1, 100'000, sampleRate);
    line.Resize(90'000);
    EXPECT_FALSE(line.HasSound());
    const Source click = [](int64_t frame) { return frame == 5 ? 1e-19f : 0.0f; };
    Play(line, click, 0, 90'000);
    EXPECT_TRUE(line.HasSound());
    Play(line, click, 90'000, RTape::maximalRun);
    EXPECT_FALSE(line.HasSound());

    line.Reset();
    line.Resize(100);
    Play(
        line, [](int64_t) { return 1e-21f; }, 0, 50);
    EXPECT_FALSE(line.HasSound());
}

namespace {

std::atomic<std::thread::id> audioThread;
std::atomic<int32_t> askedBySound = 0;

void* CountAllocation(size_t bytes) {
    askedBySound += std::this_thread::get_id() == audioThread;
    return std::malloc(bytes);
}

// Installed before any test runs, because other threads allocate memory all the time.
const RVecAllocatorHooks usualAllocator = std::exchange(RVecAllocator, {CountAllocation, std::free});

}  // namespace

TEST(RDelay, AnotherThreadAllocatesTheMemoryForLongLengths) {
    constexpr int32_t length = 500'000;
    // On a busy machine, the thread that allocates the memory may be late, so each round gives it more time.
    for (int32_t patience = 1; patience < 5'000; patience *= 4) {
        Delay line;
        line.Prepare(1, 1'000, sampleRate);
        line.Resize(1'000);
        Play(line, Count, 0, 5'000);
        audioThread = std::this_thread::get_id();
        askedBySound = 0;
        line.Resize(length);
        const std::vector<float> output = Play(line, Count, 5'000, 2 * length, 10'000, [&](int64_t) {
            std::this_thread::sleep_for(std::chrono::microseconds(100 * patience));
        });
        audioThread = std::thread::id();
        for (int32_t i = length + 480; i < 2 * length; ++i)
            ASSERT_EQ(output[static_cast<size_t>(i)], Count(5'000 + i - length));
        line.Resize(1'000);
        Play(line, Count, 0, 100'000);  // releases the memory
        if (askedBySound == 0) return;
    }
    ADD_FAILURE() << "the audio thread asked for memory";
}

// The caller may hold a lock for which the audio thread waits, so Prepare takes memory that was allocated
// before.
TEST(RDelay, PrepareTakesMemoryThatWasAllocatedBefore) {
    Delay other;
    other.Prepare(2, 0, sampleRate);
    for (int32_t patience = 1; patience < 10'000; patience *= 4) {
        std::this_thread::sleep_for(std::chrono::microseconds(100 * patience));
        audioThread = std::this_thread::get_id();
        askedBySound = 0;
        Delay line;
        line.Prepare(2, 100'000, sampleRate);
        const int32_t askedAtFirst = askedBySound;
        line.Prepare(1, 200'000, sampleRate);  // reuses the same memory
        EXPECT_EQ(askedBySound, askedAtFirst);
        audioThread = std::thread::id();
        if (askedAtFirst == 0) return;
    }
    ADD_FAILURE() << "no memory lay ready";
}
