#include "plugin/processing/RTimeline.h"

#include <algorithm>
#include <utility>

#include "plugin/processing/RStep.h"

RTimeline::RTimeline(MoveValue valueReceiver, IsOverridden overriddenParameters,
                     ApplySetValue setValueReceiver)
    : moveValue(std::move(valueReceiver)),
      isOverridden(std::move(overriddenParameters)),
      applySetValue(std::move(setValueReceiver)) {
    events.reserve(played.size());
    constexpr size_t mostPoints = 8192;  // 64 parameters that move in each of the 128 steps in 4,096 frames
    points.reserve(mostPoints);
}

void RTimeline::Add(const Event& event) noexcept {
    uint32_t place = playedCount;
    do {
        if (place - takenCount == played.size()) {
            hasLost = true;
            return;
        }
    } while (!playedCount.compare_exchange_weak(place, place + 1));
    Played& own = played[place % played.size()];
    own.event = event;
    own.isThere = true;
}

void RTimeline::AddPoint(int32_t frame, int32_t parameter, double value, bool jumps, int32_t lead) {
    if (points.size() == points.capacity()) FinishAutomation();  // early, but none is lost
    const bool goesOn = !points.empty() && points.back().parameter == parameter;
    const int64_t blockBefore = -int64_t{lead + 1} * factor;
    const int64_t from = goesOn ? std::max(points.back().to, blockBefore) : blockBefore;
    const int64_t to = std::max(from, (int64_t{std::max(frame, 0)} - lead) * factor);
    // Points at consecutive frames form a line, not a series of jumps.
    const bool isOneOfMany =
        goesOn && points.back().to == from && from - points.back().from == factor && to > from;
    points.push_back(
        {from, to, value, parameter, lead * factor, jumps || (to - from <= factor && !isOneOfMany)});
}

void RTimeline::AddSetValue(int32_t parameter, double value, int32_t lead) {
    if (points.size() == points.capacity()) FinishAutomation();
    const int64_t to = -int64_t{lead} * factor;
    points.push_back({to, to, value, parameter, lead * factor, true, true});
}

// Inserts the event after others of the same frame.
void RTimeline::Insert(const Event& event) noexcept {
    const auto isLater = [](int32_t frame, const Event& other) { return frame < GetFrame(other); };
    events.insert(std::upper_bound(events.begin(), events.end(), GetFrame(event), isLater), event);
}

void RTimeline::BeginBlock(int32_t frames) {
    blockBegin = now;
    if (mustEndNotes.exchange(false)) {
        // Ends notes that are still waiting, too.
        for (; next < events.size() && GetFrame(events[next]) < 0; ++next)
            Deliver(events[next]);
        RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
    }
    for (; events.size() < events.capacity(); ++takenCount) {
        Played& oldest = played[takenCount % played.size()];
        if (!oldest.isThere.exchange(false)) break;
        Insert(oldest.event);
    }
    // Hosts may give frames beyond the block.
    for (size_t last = events.size(); last > next && GetFrame(events[last - 1]) >= frames; --last)
        SetFrame(events[last - 1], frames - 1);
    for (Point& point : points)
        point.to = std::min(point.to, int64_t{frames - 1} * factor);
    DropOverriddenPoints();
    nextMove = now;
}

// Drops automation from earlier blocks if somebody else has set its parameter.
void RTimeline::DropOverriddenPoints() {
    for (Point& point : points) {
        const bool isOnItsWay = point.parameter != nothing && point.isOld && point.to < 0 && !point.isSet;
        if (isOnItsWay && isOverridden(point.parameter)) point.parameter = nothing;
    }
}

int64_t RTimeline::GetBegin(const Event& event) const noexcept {
    return blockBegin + int64_t{GetFrame(event)} * factor + delay;
}

bool RTimeline::ApplyDueEvents() {
    const bool isMoving = nextMove <= now && MoveParameters();
    const size_t first = next;
    for (; next < events.size() && GetBegin(events[next]) <= now; ++next)
        Deliver(events[next]);
    return isMoving || next > first;
}

// Returns false if nothing moves.
bool RTimeline::MoveParameters() {
    const int64_t position = now - blockBegin - delay;  // of the present sound within the block
    bool isAnyMoving = false;
    nextMove = INT64_MAX;
    for (Point& point : points)
        if (point.parameter != nothing)
            isAnyMoving |= point.jumps ? Jump(point, position) : FollowLine(point, position);
    return isAnyMoving;
}

// Points at the very start apply at once, so that the first sound begins with their values.
bool RTimeline::IsThere(const Point& point, int64_t position) const noexcept {
    return point.to <= std::max(position, -blockBegin - point.lead);
}

bool RTimeline::Jump(Point& point, int64_t position) {
    if (!IsThere(point, position)) {
        nextMove = std::min(nextMove, now - position + point.to);
        return false;
    }
    // The jump also ends an earlier line of this parameter. (At the start of a step, FollowLine has done so.)
    for (Point* earlier = points.data(); !IsAtStep(RStepFrames) && earlier < &point; ++earlier)
        if (earlier->parameter == point.parameter) earlier->parameter = nothing;
    const bool isMoving = (point.isSet || !isOverridden(point.parameter)) && Move(point, 1);
    point.parameter = nothing;
    return isMoving;
}

// On a line, parameters move only where steps begin, so the positions don't depend on the block length.
bool RTimeline::FollowLine(Point& point, int64_t position) {
    const bool isThere = IsThere(point, position);
    bool isMoving = false;
    if (IsAtStep(RStepFrames) && (isThere || point.from < position)) {
        const double part =
            isThere ? 1
                    : static_cast<double>(position - point.from) / static_cast<double>(point.to - point.from);
        isMoving = !isOverridden(point.parameter) && Move(point, part);
        if (isThere) {
            point.parameter = nothing;
            return isMoving;
        }
        point.from = position;
    }
    const int64_t wanted = now - position + std::max(point.from, position) + 1;
    nextMove = std::min(nextMove, (wanted + RStepFrames - 1) / RStepFrames * RStepFrames);
    return isMoving;
}

bool RTimeline::Move(const Point& point, double part) {
    if (!point.isSet) return moveValue(point.parameter, point.value, part);
    const Point* const end = points.data() + points.size();
    const bool isLast = std::none_of(&point + 1, end, [&](const Point& later) {
        return later.isSet && later.parameter == point.parameter;
    });
    applySetValue(point.parameter, point.value, isLast);
    return true;
}

void RTimeline::FinishPoints(int64_t end) {
    for (Point& point : points) {
        if (point.parameter == nothing || point.to >= end) continue;
        Move(point, 1);
        point.parameter = nothing;
    }
}

int32_t RTimeline::GetFramesToNext() const noexcept {
    const int64_t nextEvent = next < events.size() ? GetBegin(events[next]) : INT64_MAX;
    return static_cast<int32_t>(std::min<int64_t>(std::min(nextMove, nextEvent) - now, INT32_MAX));
}

void RTimeline::EndBlock(int32_t frames) {
    if (now == blockBegin) FinishPoints(int64_t{frames} * factor);
    std::erase_if(points, [](const Point& point) { return point.parameter == nothing; });
    for (Point& point : points) {
        point.from -= int64_t{frames} * factor;
        point.to -= int64_t{frames} * factor;
        point.isOld = true;
    }
    for (; now == blockBegin && next < events.size() && GetFrame(events[next]) < frames; ++next)
        Deliver(events[next]);
    events.erase(events.begin(), events.begin() + static_cast<ptrdiff_t>(std::exchange(next, 0)));
    for (Event& event : events)
        SetFrame(event, GetFrame(event) - frames);
    // Events were lost, perhaps note-offs among them, so all notes end.
    if (hasLost.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
}

void RTimeline::FinishAutomation() {
    events.erase(events.begin(), events.begin() + static_cast<ptrdiff_t>(std::exchange(next, 0)));
    DropOverriddenPoints();
    FinishPoints(INT64_MAX);
    points.clear();
}

void RTimeline::Deliver(const Event& event) {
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
