#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "dsp/delay/RTape.h"

namespace RAudioFilters {

// A delay line for several channels, which works like a loop of tape: what is recorded comes out when the
// loop has turned once. For another length it turns faster or slower, so that the echoes glide to their new
// time without a click. A length that is far from the old one is a jump, with a crossfade, once there is
// sound of that age. Until then the old echoes ring out, without what comes in.
//
//     const int32_t run = line.GetRun(count);  // so many frames go at once
//     line.Begin(run);
//     for (int32_t i = 0; i < run; ++i)
//         line.GetInput(channel)[i] = sound[i] + 0.5f * line.GetOutputs()[channel][i];
//     line.End();
class Delay {
public:
    // With memory for lengths up to this one, or none yet for 0: for longer ones it is fetched while sound
    // runs. Allocates.
    void Prepare(int32_t newChannelCount, int32_t longest, double sampleRate);

    // --- On the audio thread -------------------------------------------------------------------------------
    // Forgets the sound and the length.
    void Reset() noexcept;
    // In frames, at least 1. It may change as often as one likes. False when that is the length already.
    bool Resize(int32_t newLength) noexcept;
    int32_t GetLength() const noexcept { return length; }
    int32_t GetPresentLength() const noexcept { return GetSpeed(recording).length; }
    // How much of it goes round again.
    void SetFeedback(float newFeedback) noexcept { feedback = newFeedback; }

    // Nothing but its own sound goes in. Unless its length changes, that stays as it is, bit for bit; and
    // with any other one, it is there again when the length comes back.
    void Hold(bool isOn) noexcept { isHeld = isOn; }
    // Nothing goes in at all. That ends after Hold(false), but some frames later where it would else click.
    bool IsLoop() const noexcept { return tape.IsLoop() || IsAhead(); }
    // How often it has turned since the beginning.
    double GetTurns() const noexcept { return turns; }
    // A held one keeps its place in the song, without a click. For each block, with the turns that it should
    // have made by then and makes in a frame; 0: none, it turns by itself.
    void Follow(double newSongTurns, double newTurnsInFrame) noexcept;
    // A held one begins a turn.
    void Restart() noexcept;

    int32_t GetRun(int32_t count) noexcept;  // 0 without a length or any memory
    void Begin(int32_t newRun) noexcept;
    using Outputs = std::array<const float*, RTape::maximalChannelCount>;
    const Outputs& GetOutputs() const noexcept { return outputs; }
    float* GetInput(int32_t channel) noexcept {
        return IsLoop() ? unheard[channel].data() : tape.GetHead(channel);
    }
    void End() noexcept;

    // Whether anything louder than -400 dB is still to come out.
    bool HasSound() const noexcept;

private:
    using Sound = std::array<std::array<float, RTape::maximalRun>, RTape::maximalChannelCount>;

    // The speeds of the loop: from a frame on, it turns once in `length` frames. None lasts for less than
    // this part of a turn, so a loop never holds more of them. One that is held has the speed at which it was
    // recorded, and another one at which it is played.
    struct Speed {
        int64_t since;
        int32_t length;
    };
    static constexpr int32_t speedsInTurn = 512;
    static constexpr int64_t longAgo = INT64_MIN / 2;

    const Speed& GetSpeed(size_t number) const noexcept { return speeds[number % speeds.size()]; }
    void SetPresentLength(int32_t newLength) noexcept {
        speeds[recording % speeds.size()] = {now, newLength};
        longestPlayed = IsGliding() ? std::max(longestPlayed, newLength) : newLength;
    }
    bool IsGliding() const noexcept { return playing != recording; }
    bool IsFading() const noexcept { return old.framesLeft > 0; }
    bool IsRingingOut() const noexcept { return jumpSince != longAgo; }
    // Whether the echoes lie on the tape as they shall be heard.
    bool IsPlain() const noexcept { return !IsGliding() && !IsFading() && !IsRingingOut(); }

    int32_t FindEchoes(int32_t echoAge, int32_t count) noexcept;
    int32_t GetRecordedRun() noexcept;
    void Play(double from, double speed, Sound& sound, int32_t first, int32_t count) const noexcept;
    double GetPlayedSpeed() const noexcept;
    void Glide() noexcept;
    double GetEvenRest(int32_t done) const noexcept;
    int32_t GetEvenRun(int32_t done, int32_t count) const noexcept;  // at one speed
    void Fade() noexcept;
    void Record() noexcept;
    void NoteSound() noexcept;

    static bool IsFarAbove(int64_t longer, int64_t other, bool isOfLoop) noexcept;
    bool CanGlide() const noexcept;
    // These say for how many frames that holds: a glide takes its time whatever the length of the runs.
    int32_t ChangeSpeed() noexcept;
    int32_t Jump() noexcept;
    int32_t JumpTo(int32_t newLength) noexcept;
    int32_t RingOut() noexcept;
    void CrossfadeTo(double newAge, float newLevel) noexcept;

    bool IsToBeLoop() const noexcept { return isHeld && CanGlide(); }
    bool IsAhead() const noexcept { return framesAhead > 0; }
    void HoldOrThaw() noexcept;
    void BeginLoop() noexcept;
    void RecordAhead(int32_t count) noexcept;
    void EndRoll() noexcept;
    void PlayLoopAs(int32_t newLength) noexcept;
    bool IsNearLoop(int32_t other) const noexcept;
    void Thaw() noexcept;
    bool IsOnFrame() const noexcept;
    void Settle() noexcept;
    int32_t KeepPlace() noexcept;
    void TurnToPlace() noexcept;
    int32_t GetWantedLength() const noexcept;
    double GetWay(double newTurns) const noexcept;
    void Turn(double way) noexcept;
    void MoveHead(int32_t way) noexcept;

    RTape tape;
    int32_t channelCount = 0;
    int32_t length = 0;  // that it shall have
    int32_t run = 0;
    int64_t now = 0;
    int64_t lastSound = longAgo;
    int64_t keptSince = 0;  // all from there on is on the tape, as it was heard

    std::array<Speed, 2 * speedsInTurn> speeds{};
    size_t recording = 0;       // the number of the present speed
    size_t playing = 0;         // and of the one at which the sound was recorded that comes out
    int32_t longestPlayed = 0;  // none from there to the present one is longer
    double age = 0;             // of that sound
    float level = 1;
    Sound glided;
    Outputs outputs{};

    // After a jump, the sound from the old place fades out.
    int32_t fadeLength = 1;
    struct {
        double age = 0;
        double speed = 1;
        float level = 1;
        int32_t framesLeft = 0;
    } old;

    // While there is no sound yet for a much longer length, the old echoes ring out.
    int64_t jumpSince = longAgo;
    int32_t wait = 0;          // for so many frames from then on
    int64_t oldTurnSince = 0;  // when they began to go round, behind the last glide
    float feedback = 1;

    // What is to be a loop is recorded before it is heard, with so much more lead after each short run: in a
    // small block, too, that takes little time.
    static constexpr int32_t runAhead = 32;
    static constexpr int32_t leadInRun = 31 * runAhead;
    int32_t framesAhead = 0;

    // A loop, and its place in the song.
    bool isHeld = false;
    double turns = 0;
    double songTurns = 0;
    double songTurnsInFrame = 0;
    bool hasSongJumped = false;
    bool isUnheard = false;  // since it has restarted
    double late = 0;         // on the way to its place, in frames of the loop
    Sound unheard;           // what would go into it
};

}  // namespace RAudioFilters
