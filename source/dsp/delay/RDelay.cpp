#include "dsp/delay/RDelay.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "dsp/RFadeLength.h"
#include "vector/core/RSimd.h"

namespace RAudioFilters {

namespace {

constexpr double rounding = 1e-6;     // of places on the tape, in frames
constexpr int64_t furthestGlide = 4;  // two octaves
constexpr int32_t semitone = 16;      // the part of a length that is one

// A loop that is played at another speed anyway comes to its place by so much more or less of that: 9 cents.
constexpr double furthestCorrection = 0.005;

}  // namespace

void Delay::Prepare(int32_t newChannelCount, int32_t longest, double sampleRate) {
    channelCount = newChannelCount;
    fadeLength = RGetFadeLength(sampleRate);
    tape.Prepare(channelCount, longest > 0 ? longest + fadeLength : 0);
    Reset();
}

void Delay::Reset() noexcept {
    tape.Reset();
    length = 0;
    now = keptSince = 0;
    lastSound = longAgo;
    recording = playing = 0;
    turns = songTurns = songTurnsInFrame = late = 0;
    hasSongJumped = isUnheard = false;
    level = 1;
    jumpSince = longAgo;
    old.framesLeft = 0;
    framesAhead = 0;
}

bool Delay::Resize(int32_t newLength) noexcept {
    constexpr int32_t longest = 1 << 30;
    newLength = std::clamp(newLength, 1, longest);
    if (newLength == length) return false;
    length = newLength;
    tape.Expect(length + fadeLength);
    if (now == 0) {
        SetPresentLength(length);
        age = length;
    }
    return true;
}

// --- A run ------------------------------------------------------------------------------------------------

int32_t Delay::GetRun(int32_t count) noexcept {
    if (length == 0) return 0;
    count = std::min(count, RTape::maximalRun);
    HoldOrThaw();
    if (IsAhead())  // until more is to be recorded
        return FindEchoes(framesAhead, std::min(count, 1 + (framesAhead - 1) % leadInRun));
    if (tape.IsLoop()) count = std::min(count, KeepPlace());
    if (GetWantedLength() != GetPresentLength() || IsRingingOut())
        count = std::min(count, std::max(1, ChangeSpeed()));
    if (tape.IsLoop())
        Settle();
    else
        count = std::min(count, tape.GetRoom());
    if (IsFading()) count = std::min(count, old.framesLeft);
    if (IsPlain()) return FindEchoes(GetPresentLength(), count);
    return tape.IsLoop() ? count : std::min(count, GetRecordedRun());
}

// Those that lie on the tape as they shall be heard.
int32_t Delay::FindEchoes(int32_t echoAge, int32_t count) noexcept {
    const RTape::Place place = tape.Find(echoAge);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        outputs[channel] = place.GetSound(channel);
    return std::min({count, echoAge, place.length});
}

// The interpolation looks five frames ahead, which may have been recorded at a quarter of the speed.
int32_t Delay::GetRecordedRun() noexcept {
    int32_t recorded = GetPresentLength() - 20;
    if (IsFading()) {
        // A fast one can catch up with what is being recorded. From there on it keeps its distance.
        if (old.age - 5 < old.speed) old.speed = 1;
        recorded = std::min(recorded, static_cast<int32_t>((old.age - 5) / old.speed));
    }
    return std::max(1, recorded);
}

void Delay::Begin(int32_t newRun) noexcept {
    run = newRun;
    if (IsAhead() || IsPlain()) return;  // on the tape, where they lie already
    for (int32_t channel = 0; channel < channelCount; ++channel)
        outputs[channel] = glided[channel].data();
    Glide();
    if (IsFading()) Fade();
}

void Delay::Play(double from, double speed, Sound& sound, int32_t first, int32_t count) const noexcept {
    RTape::Destinations destinations{};
    for (int32_t channel = 0; channel < channelCount; ++channel)
        destinations[channel] = sound[channel].data() + first;
    tape.Play(from, speed, destinations, count);
}

double Delay::GetPlayedSpeed() const noexcept {
    const double recorded = GetSpeed(playing).length;
    return IsGliding() ? RTape::RoundSpeed(recorded / GetPresentLength()) : 1;
}

// The sound of one speed after the other, until what comes out was recorded at the present one.
void Delay::Glide() noexcept {
    const double present = GetPresentLength();
    for (int32_t done = 0, count; done < run; done += count) {
        count = GetEvenRun(done, run - done);
        const double speed = GetPlayedSpeed();
        const double passed = count * speed - GetEvenRest(done);
        Play(age - done, speed, glided, done, count);
        age += count * (1 - speed);
        if (passed < -rounding) continue;
        const double played = GetSpeed(playing).length;
        const double next = GetSpeed(++playing).length;
        age = IsGliding() ? age + passed * (1 - next / played) : present;
        if (!IsGliding()) longestPlayed = GetPresentLength();
    }
    if (level == 1) return;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        for (int32_t i = 0; i < run; ++i)
            glided[channel][i] *= level;
}

// So much is left on the tape of what was recorded at the speed that is being played.
double Delay::GetEvenRest(int32_t done) const noexcept {
    if (!IsGliding() || tape.IsLoop()) return std::numeric_limits<double>::infinity();
    return static_cast<double>(GetSpeed(playing + 1).since - now - done) + age;
}

int32_t Delay::GetEvenRun(int32_t done, int32_t count) const noexcept {
    const double frames = std::ceil((GetEvenRest(done) - rounding) / GetPlayedSpeed());
    return static_cast<int32_t>(std::clamp<double>(frames, 0, count));
}

void Delay::Fade() noexcept {
    Sound sound;
    Play(old.age, old.speed, sound, 0, run);
    const float step = 1 / static_cast<float>(fadeLength);
    for (int32_t i = 0; i < run; ++i, --old.framesLeft) {
        const float share = static_cast<float>(old.framesLeft) * step;
        for (int32_t channel = 0; channel < channelCount; ++channel)
            glided[channel][i] += share * (old.level * sound[channel][i] - glided[channel][i]);
    }
    old.age += run * (1 - old.speed);
}

void Delay::End() noexcept {
    turns += static_cast<double>(run) / GetPresentLength();
    songTurns += run * songTurnsInFrame;
    isUnheard = false;
    if (IsAhead()) {
        framesAhead -= run;
    } else if (tape.IsLoop()) {
        now += run;
        lastSound += run;  // it turns with the loop
        MoveHead(run);
    } else {
        Record();
    }
}

void Delay::Record() noexcept {
    NoteSound();
    tape.Advance(run);
    now += run;
    const int32_t needed = length + (IsRingingOut() ? GetPresentLength() : 0);
    const double oldest = std::max<double>(IsFading() ? std::max(age, old.age) : age, needed);
    const int32_t kept = 1 + static_cast<int32_t>(oldest) + fadeLength;  // for a turn that ends early
    keptSince = std::max(keptSince, now - kept);
    tape.Keep(kept);
}

void Delay::NoteSound() noexcept {
    constexpr float silence = 1e-20f;
    const auto isLoud = [&](int32_t channel) {
        const float* const sound = tape.GetHead(channel);
        return std::abs(sound[run - 1]) >= silence || RSimdMaxMagnitude(sound, run) >= silence;
    };
    for (int32_t channel = 0; channel < channelCount; ++channel)
        if (isLoud(channel)) lastSound = now + run;
}

bool Delay::HasSound() const noexcept {
    return lastSound > now - static_cast<int64_t>(age);
}

// --- Another length ---------------------------------------------------------------------------------------

// However lengths are rounded, notes of four times the length are on the same side at any tempo: for a loop
// that is near, and for what runs it is far.
bool Delay::IsFarAbove(int64_t longer, int64_t other, bool isOfLoop) noexcept {
    constexpr int64_t room = 4;  // frames
    return isOfLoop ? longer > furthestGlide * other + room : 10 * longer > 39 * other;
}

// Whether the new length is near, and nothing that is still to come out would squeal there. What got longer
// step by step may play as slowly as it likes, but only a loop two octaves higher; and from wherever steps
// have led it, it comes home.
bool Delay::CanGlide() const noexcept {
    const auto isNear = [&](int32_t other) {
        return !IsFarAbove(length, other, true) && !IsFarAbove(other, length, true);
    };
    if (tape.IsLoop()) return isNear(GetPresentLength()) || isNear(tape.GetLoopLength());
    if (IsFarAbove(length, GetPresentLength(), false)) return false;
    if (!IsFarAbove(longestPlayed, length, isHeld)) return true;
    // What was thawed in a roll is that high already, and a jump would make the new sound so, too.
    const bool isSmall = std::abs(length - GetPresentLength()) <= length / semitone;
    for (size_t number = playing; number <= recording; ++number) {
        const int32_t other = GetSpeed(number).length;
        if (isSmall && IsFarAbove(other, GetPresentLength(), false)) continue;
        if (IsFarAbove(other, length, isHeld)) return false;
    }
    return true;
}

int32_t Delay::ChangeSpeed() noexcept {
    constexpr int32_t shortestTime = 32;
    const auto getTime = [=](int32_t turn) { return std::max(shortestTime, turn / speedsInTurn); };
    if (IsRingingOut()) return Jump();
    // What is to be held becomes a loop first, and one that is to be thawed or to jump is none any more.
    if (tape.IsLoop() != IsToBeLoop()) return RTape::maximalRun;
    if (!CanGlide()) return Jump();

    const Speed present = GetSpeed(recording);
    const int32_t time = getTime(present.length);
    const int64_t passed = now - present.since;
    if (passed < time) return time - static_cast<int32_t>(passed);
    // By a semitone within that time, as a tape machine has some weight.
    const double furthest = std::max(1.0, 1.0 * present.length / semitone * time / shortestTime);
    const auto next = static_cast<int32_t>(
        std::clamp<double>(GetWantedLength(), present.length - furthest, present.length + furthest));
    if (tape.IsLoop()) {
        PlayLoopAs(next);
        old.speed = GetPlayedSpeed();
    } else {
        ++recording;
        SetPresentLength(next);
    }
    return getTime(next);
}

int32_t Delay::Jump() noexcept {
    if (IsFading()) return old.framesLeft;  // one after the other
    const auto recorded = static_cast<int32_t>(std::min<int64_t>(length, now - jumpSince));
    if (recorded < length && CanGlide()) {  // back to the old echoes
        if (!IsGliding()) return JumpTo(GetPresentLength());
        jumpSince = longAgo;  // none goes round yet
        return 1;
    }
    const bool isLonger = length > GetPresentLength();
    // What is held goes on until it has enough of itself.
    const int32_t rest =
        IsRingingOut() || (isLonger && !isHeld) ? RingOut() : length - static_cast<int32_t>(now - keptSince);
    return rest > 0 ? rest : JumpTo(recorded);
}

int32_t Delay::JumpTo(int32_t newLength) noexcept {
    CrossfadeTo(newLength, 1);
    jumpSince = longAgo;
    recording = playing = 0;
    SetPresentLength(newLength);
    if (songTurnsInFrame > 0) turns = songTurns;  // those before had another length
    return RTape::maximalRun;
}

// The last turn from before the jump goes round, softer each time, and what has come in since waits for its
// new length. 0 when that is over. A length that is pulled up further is waited for only as long as there is
// too little sound to glide after it.
int32_t Delay::RingOut() noexcept {
    // A turn fades before it is over, as what comes in follows it. So the next one begins with older sound.
    const int64_t older = std::clamp<int64_t>(now - GetPresentLength() - keptSince, 0, fadeLength);
    if (!IsRingingOut()) {
        jumpSince = now;
        oldTurnSince = now - older;
    }
    const auto passed = static_cast<int32_t>(now - jumpSince);
    if (length < wait || length > furthestGlide * passed) wait = length;
    if (IsGliding()) {
        const int32_t even = GetEvenRun(0, RTape::maximalRun);
        oldTurnSince = now + even - older;
        return even;
    }
    const int32_t rest = wait - passed;
    if (rest <= 0 || level == 0) return rest;
    const int32_t turn = GetPresentLength();
    const auto place = static_cast<int32_t>((now - oldTurnSince) % turn);
    const bool isTone = turn <= 2 * fadeLength;  // and no echo any more
    if (now > oldTurnSince && place == 0) CrossfadeTo(age + turn, isTone ? 0 : level * feedback);
    return std::min(rest, turn - place);
}

void Delay::CrossfadeTo(double newAge, float newLevel) noexcept {
    old = {age, GetPlayedSpeed(), level, fadeLength};
    age = newAge;
    level = newLevel;
}

// --- A loop -----------------------------------------------------------------------------------------------

// What is held stands still on the tape: so it stays exact, any place of it can be heard at once, and for
// another length it is only played at another speed.
void Delay::HoldOrThaw() noexcept {
    if (IsAhead()) BeginLoop();
    if (IsAhead() || IsFading() || tape.IsLoop() == IsToBeLoop()) return;
    if (!tape.IsLoop()) {
        if (!IsRingingOut()) BeginLoop();
        return;
    }
    if (!isHeld && IsGliding()) EndRoll();
    if (IsOnFrame()) Thaw();
}

// A loop has one speed, so what was recorded at others is recorded anew as it will be heard. Since nothing
// else goes in, that need not wait until then.
void Delay::BeginLoop() noexcept {
    if (framesAhead % leadInRun == 0) RecordAhead(leadInRun + runAhead);
    if (IsGliding()) return;
    tape.BeginLoop(GetPresentLength());
    if (tape.IsLoop()) tape.Turn(-std::exchange(framesAhead, 0));
}

void Delay::RecordAhead(int32_t count) noexcept {
    for (; IsGliding() && count > 0; count -= run, framesAhead += run) {
        run = std::min({count, RTape::maximalRun, tape.GetRoom(), GetRecordedRun()});
        Glide();
        for (int32_t channel = 0; channel < channelCount; ++channel)
            std::copy_n(glided[channel].data(), run, tape.GetHead(channel));
        Record();
    }
}

// Who ends it and lets go of the loop, nearly at once, has its echoes on their beats, as they were.
void Delay::EndRoll() noexcept {
    const int32_t loop = tape.GetLoopLength();
    if (IsNearLoop(length))
        PlayLoopAs(length);
    else if (GetPresentLength() != length && IsFarAbove(length, loop, false))
        PlayLoopAs(loop);
}

void Delay::PlayLoopAs(int32_t newLength) noexcept {
    recording = playing + (newLength != tape.GetLoopLength());
    SetPresentLength(newLength);
}

bool Delay::IsNearLoop(int32_t other) const noexcept {
    return std::abs(other - tape.GetLoopLength()) <= tape.GetLoopLength() / semitone;
}

// What comes out next is the oldest sound of the loop, and is recorded behind the latest.
void Delay::Thaw() noexcept {
    if (HasSound()) lastSound = now;
    age = tape.GetLoopLength();
    // At nearly its own speed, all of it can go on at that.
    keptSince = IsNearLoop(GetPresentLength()) ? now - tape.GetLoopLength() : now;
    const bool isCorrected =
        IsGliding() && std::abs(GetPresentLength() - length) <= 1 + furthestCorrection * length;
    SetPresentLength(isCorrected ? length : GetPresentLength());  // from now on
    tape.EndLoop();
}

bool Delay::IsOnFrame() const noexcept {
    return std::abs(age - tape.GetLoopLength()) < rounding;
}

// Between two of its frames, a loop would be interpolated for ever, and nothing could be recorded behind it.
void Delay::Settle() noexcept {
    const bool isPlayedOn = IsGliding() && IsToBeLoop();
    if (isPlayedOn || IsFading() || IsOnFrame()) return;
    CrossfadeTo(age, 1);
    Turn(0);
}

void Delay::Follow(double newSongTurns, double newTurnsInFrame) noexcept {
    constexpr double jump = 1e-3;  // turns
    const double change = newSongTurns - songTurns;
    hasSongJumped = hasSongJumped || songTurnsInFrame == 0 || std::abs(change - std::round(change)) > jump;
    songTurns = newSongTurns;
    songTurnsInFrame = newTurnsInFrame;
}

// At times that do not depend on the blocks, unless the song has jumped. Until the next one there are so many
// frames.
int32_t Delay::KeepPlace() noexcept {
    constexpr int32_t interval = 1024;
    const auto passed = static_cast<int32_t>(now % interval);
    if (songTurnsInFrame == 0) late = 0;
    const bool isTime = songTurnsInFrame > 0 && (passed == 0 || hasSongJumped);
    if (isTime && isHeld && !IsFading()) TurnToPlace();
    return interval - passed;
}

void Delay::TurnToPlace() noexcept {
    const double millisecond = fadeLength / 10;
    const double way = GetWay(songTurns);
    const double distance = std::abs(way);
    const bool isOnItsWay = length != tape.GetLoopLength() && distance < 20 * millisecond;
    hasSongJumped = false;
    late = isOnItsWay ? way : 0;
    if (isOnItsWay || distance <= millisecond) return;  // hosts round their place
    if (!isUnheard) CrossfadeTo(age, 1);
    // Nobody hears a single frame. What is further off has jumped.
    Turn(distance <= 2 * millisecond ? std::copysign(1, way) : way);
}

int32_t Delay::GetWantedLength() const noexcept {
    const int32_t loop = tape.GetLoopLength();
    if (late == 0 || !tape.IsLoop() || length == loop) return length;
    const double second = 100 * fadeLength;
    const double share =
        std::clamp(late / std::max<double>(loop, second), -furthestCorrection, furthestCorrection);
    const auto wanted = static_cast<int32_t>(std::lround(length * (1 - share)));
    return wanted == loop ? length : std::max(1, wanted);
}

void Delay::Restart() noexcept {
    old.framesLeft = 0;
    isUnheard = hasSongJumped = true;
    if (tape.IsLoop()) Turn(GetWay(0));
}

// In frames of the loop, on or back.
double Delay::GetWay(double newTurns) const noexcept {
    const double way = newTurns - turns;
    return (way - std::round(way)) * tape.GetLoopLength();
}

// By so many frames, and to where a fade from the old place ends on a whole one.
void Delay::Turn(double way) noexcept {
    const double faded = old.framesLeft * GetPlayedSpeed();
    const int32_t loop = tape.GetLoopLength();
    const double heard = loop - age;  // from the head on
    const double next = std::round(heard + way + faded) - faded;
    turns += (next - heard) / loop;
    age = loop - next;
    MoveHead(0);
}

// The head keeps just ahead of what is heard.
void Delay::MoveHead(int32_t way) noexcept {
    const auto ahead = static_cast<int32_t>(std::ceil(tape.GetLoopLength() - age - rounding));
    tape.Turn(way + ahead);
    age += ahead;
    old.age += ahead;
}

}  // namespace RAudioFilters
