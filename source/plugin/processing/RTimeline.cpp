#include "plugin/processing/RTimeline.h"

#include <algorithm>
#include <utility>

#include "plugin/processing/RStep.h"

RTimeline::RTimeline(MoveValue valueReceiver) : moveValue(std::move(valueReceiver)) {
    events.reserve(played.size());
    constexpr size_t mostPoints = 8192;  // 64 parameters that move in all steps of 4,096 frames
    points.reserve(mostPoints);
}

void RTimeline::Add(const Event& event) noexcept {
    const uint32_t place = playedCount.load(std::memory_order_relaxed);
    if (place - takenCount.load(std::memory_order_acquire) == played.size()) {
        hasLost = true;
        return;
    }
    played[place % played.size()] = event;
    playedCount.store(place + 1, std::memory_order_release);
}

void RTimeline::AddPoint(int32_t frame, int32_t parameter, double value) {
    if (points.size() == points.capacity()) ApplyValues();  // they come early then, but none is lost
    const bool isFirst = points.empty() || points.back().parameter != parameter;
    points.push_back({std::clamp(frame, isFirst ? 0 : points.back().frame, INT32_MAX - 1), parameter, value});
    nextMove = 0;
}

// Behind those of the same frame.
void RTimeline::Insert(const Event& event) noexcept {
    const auto isLater = [](int32_t frame, const Event& other) { return frame < GetFrame(other); };
    events.insert(std::upper_bound(events.begin(), events.end(), GetFrame(event), isLater), event);
}

void RTimeline::BeginBlock() {
    blockBegin = now;
    if (mustEndNotes.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
    uint32_t place = takenCount.load(std::memory_order_relaxed);
    for (const uint32_t end = playedCount.load(std::memory_order_acquire);
         place != end && events.size() < events.capacity(); ++place)
        Insert(played[place % played.size()]);
    takenCount.store(place, std::memory_order_release);
}

int64_t RTimeline::GetBegin(int32_t frame) const noexcept {
    return (blockBegin + int64_t{frame} * factor) / RStepFrames * RStepFrames;
}

bool RTimeline::PassOn() {
    const int64_t stepEnd = now / RStepFrames * RStepFrames + RStepFrames;
    const bool isMoving = GetBegin(nextMove) <= now &&
                          MoveParameters(static_cast<int32_t>((stepEnd - blockBegin + factor - 1) / factor));
    const size_t first = next;
    for (; next < events.size() && GetBegin(GetFrame(events[next])) <= now; ++next)
        Hear(events[next]);
    return isMoving || next > first;
}

// To where they are before this frame. False when they are there already.
bool RTimeline::MoveParameters(int32_t end) {
    const int32_t begin = std::exchange(movedFrames, end);
    bool isAnyMoving = false;
    nextMove = INT32_MAX;
    for (size_t i = 0; i < points.size(); ++i) {
        const auto [frame, parameter, value] = points[i];
        const int32_t lineBegin =
            i > 0 && points[i - 1].parameter == parameter ? std::max(begin, points[i - 1].frame + 1) : begin;
        if (frame < begin || lineBegin > end) continue;
        const double part = frame < end ? 1 : (end - lineBegin) / (frame + 1.0 - lineBegin);
        const bool isMoving = moveValue(parameter, value, part);
        isAnyMoving |= isMoving;
        if (part < 1) nextMove = std::min(nextMove, isMoving ? end : frame);
    }
    return isAnyMoving;
}

void RTimeline::FinishPoints() {
    MoveParameters(INT32_MAX);
    points.clear();
    movedFrames = 0;
}

int32_t RTimeline::GetFramesToNext() const noexcept {
    const int32_t frame = next < events.size() ? std::min(nextMove, GetFrame(events[next])) : nextMove;
    return static_cast<int32_t>(std::min<int64_t>(GetBegin(frame) - now, INT32_MAX));
}

void RTimeline::EndBlock() {
    FinishPoints();
    for (; next < events.size(); ++next)
        Hear(events[next]);
    events.clear();
    next = 0;
    // Nobody knows which notes have ended, so all do.
    if (hasLost.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
}

void RTimeline::ApplyValues() {
    events.erase(events.begin(), events.begin() + static_cast<ptrdiff_t>(std::exchange(next, 0)));
    FinishPoints();
}

void RTimeline::Hear(const Event& event) {
    if (const RNoteEvent* const note = std::get_if<RNoteEvent>(&event)) {
        RMIDIProcessorBase::ProcessNote(*note);
    } else {
        const auto& [kind, frame, position, channel, number, amount] = std::get<Control>(event);
        switch (kind) {
            case Control::Controller:
                RMIDIProcessorBase::ProcessMIDIController(frame, position, channel,
                                                          static_cast<uint8_t>(number), amount);
                return;
            case Control::Aftertouch:
                return RMIDIProcessorBase::ProcessAftertouch(frame, position, channel, number, amount);
            case Control::PitchBend:
                return RMIDIProcessorBase::ProcessPitchBend(frame, position, channel, amount);
            case Control::AllNotesOff:
                return RMIDIProcessorBase::ProcessAllNotesOff(frame, position);
        }
    }
}
