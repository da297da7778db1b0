#include "dsp/delay/RDelay.h"

#include <algorithm>
#include <cmath>

#include "dsp/RFadeLength.h"
#include "vector/core/RSimd.h"

namespace RAudioFilters {

namespace {

// The rest of a glide is recorded ahead in portions, one for every 32 frames that are played.
constexpr int32_t portionInterval = 32;
constexpr int32_t portionLength = 1024;
constexpr int32_t leadGrowth = portionLength - portionInterval;

bool IsWithinSemitone(int32_t length, int32_t other) noexcept {
    return std::abs(length - other) <= other / 16;
}

}  // namespace

void Delay::Prepare(int32_t channelCount, int32_t longest, double sampleRate) {
    crossfade.Prepare(RGetFadeLength(sampleRate));
    tape.Prepare(channelCount, longest > 0 ? longest + crossfade.GetLength() : 0);
    Reset();
}

void Delay::Reset() noexcept {
    tape.Reset();
    crossfade.Stop();
    ringOut.End();
    turns.Reset();
    length = framesAhead = 0;
    now = 0;
    lastSound = usableSince = longAgo;
}

bool Delay::Resize(int32_t newLength) noexcept {
    constexpr int32_t longest = 1 << 30;
    newLength = std::clamp(newLength, 1, longest);
    if (newLength == length) return false;
    length = newLength;
    tape.RequestMemory(length + crossfade.GetLength());
    if (now == 0) {
        currentLength = length;
        currentSince = now;
        varispeed.Reset(length);
    }
    return true;
}

// --- Processing -------------------------------------------------------------------------------------------

int32_t Delay::GetRun(int32_t count) noexcept {
    if (length == 0) return 0;
    count = std::min(count, RTape::maximalRun);
    if (!crossfade.IsOn()) {  // nothing else changes until the crossfade is over
        BeginOrEndLoop();
        if (IsAhead()) return ReadInPlace(framesAhead, std::min(count, GetRunToNextPortion()));
        count = std::min(count, UpdateLength());
        if (tape.IsLoop()) count = std::min(count, loop.GetRun(now, !IsToBeLoop()));
    }
    if (crossfade.IsOn()) count = std::min(count, crossfade.GetFramesLeft());
    if (!tape.IsLoop()) count = std::min(count, tape.GetRoom());
    if (CanReadInPlace()) return ReadInPlace(tape.IsLoop() ? tape.GetRecordedLength() : currentLength, count);
    return tape.IsLoop() ? count : std::min(count, GetRecordedRun());
}

// Returns whether the outputs can be read from the tape without interpolation and fades.
bool Delay::CanReadInPlace() const noexcept {
    if (IsAhead()) return true;
    if (crossfade.IsOn() || ringOut.IsOn()) return false;
    return tape.IsLoop() ? loop.IsExact() : !varispeed.IsGliding();
}

int32_t Delay::ReadInPlace(int32_t age, int32_t count) noexcept {
    const RTape::Section section = tape.Find(age);
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        outputs[channel] = section.GetSound(channel);
    return std::min({count, age, section.length});
}

// Returns how many frames can be read before more sound has to be recorded.
int32_t Delay::GetRecordedRun() noexcept {
    int32_t recorded = currentLength - 4 * RTape::lookAhead;  // the playback rate can be 4
    if (crossfade.IsOn()) recorded = std::min(recorded, crossfade.GetRecordedRun());
    return std::max(1, recorded);
}

void Delay::Begin(int32_t newRun) noexcept {
    run = newRun;
    if (CanReadInPlace()) return;  // GetRun has set the outputs
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        outputs[channel] = readSound[channel].data();
    if (tape.IsLoop())
        loop.Read(readSound, run);
    else
        varispeed.Read(tape, now, readSound, run);
    if (crossfade.IsOn()) crossfade.Mix(tape, readSound, run);
}

void Delay::End() noexcept {
    if (tape.IsLoop()) {
        loop.Advance(run);
        now += run;
        lastSound += run;  // it repeats with the loop
        return;
    }
    turns.Advance(run, 1.0 / currentLength);
    if (IsAhead())
        framesAhead -= run;
    else
        Record();
}

void Delay::Record() noexcept {
    NoteSound();
    tape.Advance(run);
    const int32_t needed = length + (ringOut.IsOn() ? currentLength : 0);
    const double oldest = std::max<double>({varispeed.GetPosition().age, crossfade.GetAge(), 1.0 * needed});
    tape.EraseBefore(1 + static_cast<int32_t>(oldest) + crossfade.GetLength());
    now += run;
}

void Delay::NoteSound() noexcept {
    constexpr float silence = 1e-20f;
    const auto isLoud = [&](int32_t channel) {
        const float* const sound = tape.GetWritePointer(channel);
        return std::abs(sound[run - 1]) >= silence || RSimdMaxMagnitude(sound, run) >= silence;
    };
    for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
        if (isLoud(channel)) lastSound = now + run;
}

bool Delay::HasSound() const noexcept {
    const double age = tape.IsLoop() ? tape.GetRecordedLength() : varispeed.GetPosition().age;
    return lastSound > now - static_cast<int64_t>(age);
}

// --- Changes of the length --------------------------------------------------------------------------------

int32_t Delay::UpdateLength() noexcept {
    if (ringOut.IsOn()) return RingOut();
    // A line that is about to become a loop, or a loop that is about to end, does that first.
    if (length == currentLength || tape.IsLoop() != IsToBeLoop()) return RTape::maximalRun;
    if (tape.IsLoop()) return UpdateLoopLength();
    return CanGlide() ? Glide() : Jump();
}

// Returns whether the length is close enough for a glide: less than two octaves away. The exact limit allows
// for rounded lengths, so that echoes always jump between a note and one of four times its length. They also
// jump if a glide would raise any remaining sound by two octaves.
bool Delay::CanGlide() noexcept {
    return length <= 3.9 * currentLength && !varispeed.HasLonger(3.9 * length);
}

// Changes the length by up to a semitone in 32 frames, like a tape machine with some inertia.
int32_t Delay::Glide() noexcept {
    constexpr int32_t shortestTime = 32;
    constexpr double semitone = 1.0 / 16;
    const auto getTime = [=](int32_t turnLength) {
        return std::max(shortestTime, turnLength / RVarispeed::lengthsInTurn);
    };
    const int32_t time = getTime(currentLength);
    const int64_t rest = currentSince + time - now;
    if (rest > 0) return static_cast<int32_t>(rest);
    const double furthest = std::max(1.0, currentLength * semitone * time / shortestTime);
    SetCurrentLength(
        static_cast<int32_t>(std::clamp<double>(length, currentLength - furthest, currentLength + furthest)));
    return getTime(currentLength);
}

void Delay::SetCurrentLength(int32_t newLength) noexcept {
    currentLength = newLength;
    currentSince = now;
    if (tape.IsLoop())
        loop.SetLength(newLength);
    else
        varispeed.SetLength(now, newLength);
}

int32_t Delay::Jump() noexcept {
    const int64_t rest = usableSince + std::min(length, currentLength) - now;
    if (rest > 0) return static_cast<int32_t>(rest);
    if (length < currentLength) return JumpTo(length);
    // What is left of a glide continues at the pitch at which it was recorded.
    if (varispeed.IsGliding()) JumpTo(std::max(1, static_cast<int32_t>(varispeed.GetPosition().age)));
    ringOut.Begin(now, currentLength, length, tape.GetRecordedLength());
    return crossfade.IsOn() ? RTape::maximalRun : RingOut();
}

int32_t Delay::JumpTo(int32_t newLength) noexcept {
    crossfade.Begin(varispeed.GetPosition());
    varispeed.Reset(newLength);
    turns.MatchSong();  // the turns before had another length
    currentLength = newLength;
    currentSince = now;
    ringOut.End();
    return RTape::maximalRun;
}

int32_t Delay::RingOut() noexcept {
    const int32_t missing = ringOut.GetMissingFrames(now, length);
    if (missing == 0) return JumpTo(std::min(length, ringOut.GetNewFrames(now)));
    if (CanGlide()) return JumpTo(currentLength);  // the length has come back
    return std::min(missing, ringOut.Repeat(now, GetRingOutFeedback()));
}

float Delay::GetRingOutFeedback() const noexcept {
    if (isHeld) return 1;
    const bool isEcho = currentLength > 2 * crossfade.GetLength();  // shorter turns would be heard as a tone
    return isEcho ? feedback : 0;
}

// --- The frozen loop --------------------------------------------------------------------------------------

// If the length of a held line becomes much longer than its loop, or too short for an echo, the loop ends. At
// the new length the line becomes a loop again.
bool Delay::IsToBeLoop() noexcept {
    if (!isHeld || ringOut.IsOn()) return false;
    if (!tape.IsLoop()) return CanGlide();
    const bool canBePart = length > 2 * crossfade.GetLength() && length < tape.GetRecordedLength();
    return canBePart || CanPlayWholeLoop();
}

// Returns whether the whole loop can be played at this length. The current length counts, too, so a knob that
// is turned down slowly never cuts the loop. The exact limit allows for rounded lengths.
bool Delay::CanPlayWholeLoop() const noexcept {
    const auto isNear = [&](int32_t other) { return length <= 4.1 * other && other <= 4.1 * length; };
    return isNear(tape.GetRecordedLength()) || (!loop.IsPart() && isNear(currentLength));
}

// Returns the length for playing the whole loop at its own pitch: the recorded length, or the set one if the
// tempo has changed it by less than a semitone.
int32_t Delay::GetOwnLength() const noexcept {
    return IsWithinSemitone(length, tape.GetRecordedLength()) ? length : tape.GetRecordedLength();
}

// The loop returns to its own length with a crossfade, not a glide, because its position changes, too.
int32_t Delay::UpdateLoopLength() noexcept {
    const int32_t ownLength = GetOwnLength();
    const bool isReturning = length == ownLength && !IsWithinSemitone(currentLength, ownLength);
    if (CanPlayWholeLoop()) return loop.IsPart() || isReturning ? JumpLoopTo(ownLength) : Glide();
    if (loop.IsPart() && IsWithinSemitone(length, currentLength))
        loop.SetPartLength(length);
    else
        loop.RepeatPart(length);
    currentLength = length;
    currentSince = now;
    return RTape::maximalRun;
}

int32_t Delay::JumpLoopTo(int32_t newLength) noexcept {
    currentLength = newLength;
    currentSince = now;
    loop.JumpTo(newLength);
    return RTape::maximalRun;
}

void Delay::BeginOrEndLoop() noexcept {
    if (IsAhead()) BeginLoop();
    if (IsAhead() || tape.IsLoop() == IsToBeLoop()) return;
    if (!tape.IsLoop()) return BeginLoop();
    // If the length has been set back just before the loop is released, or at the same time, the echoes
    // continue at their own rate at once. So they stay on the beat.
    const int32_t ownLength = GetOwnLength();
    if (loop.IsPart() && length == ownLength) {
        JumpLoopTo(ownLength);
    } else if (loop.IsPart()) {
        // The line jumps to the part when that has been played to its end.
        usableSince = now - loop.GetPartPosition();
        SetCurrentLength(ownLength);
    } else if (!isHeld && !IsWithinSemitone(length, currentLength)) {
        SetCurrentLength(ownLength);
    }
    if (!crossfade.IsOn() && loop.IsOnFrame()) EndLoop();
}

// A loop must have been recorded at a single length, so a line that is held during a glide first records the
// rest of the glide. A held line records nothing but its outputs, so it can do this ahead of time: the loop
// is complete after 3 % of its length, and not only when the glide has been played. Recording in portions
// spreads the load.
void Delay::BeginLoop() noexcept {
    if (varispeed.IsGliding() && framesAhead % leadGrowth == 0) RecordAhead();
    if (!varispeed.IsGliding() && loop.Begin(currentLength, framesAhead)) framesAhead = 0;
}

int32_t Delay::GetRunToNextPortion() const noexcept {
    return 1 + (framesAhead - 1) % leadGrowth;
}

void Delay::RecordAhead() noexcept {
    for (int32_t left = portionLength; left > 0 && varispeed.IsGliding(); left -= run) {
        run = std::min({left, RTape::maximalRun, tape.GetRoom(), GetRecordedRun()});
        varispeed.Read(tape, now, readSound, run);
        for (int32_t channel = 0; channel < tape.GetChannelCount(); ++channel)
            std::copy_n(readSound[channel].data(), run, tape.GetWritePointer(channel));
        Record();
        framesAhead += run;
    }
}

// Playback continues with the oldest sound of the loop, and new sound is recorded after the latest.
void Delay::EndLoop() noexcept {
    if (HasSound()) lastSound = now;
    const int32_t recordedLength = tape.GetRecordedLength();
    varispeed.Reset(recordedLength);
    if (currentLength != recordedLength) varispeed.SetLength(now, currentLength);
    if (!IsWithinSemitone(currentLength, recordedLength)) usableSince = now;
    tape.EndLoop();
}

}  // namespace RAudioFilters
