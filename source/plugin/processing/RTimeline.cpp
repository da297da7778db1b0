#include "plugin/processing/RTimeline.h"

#include <algorithm>
#include <utility>

#include "plugin/processing/RStep.h"

RTimeline::RTimeline(MoveValue valueReceiver, IsOverridden overriddenParameters)
    : moveValue(std::move(valueReceiver)), isOverridden(std::move(overriddenParameters)) {
    events.reserve(queue.size());
    constexpr size_t maximalCount = 8192;  // 64 parameters that move in each of the 128 steps in 4,096 frames
    points.reserve(maximalCount);
}

void RTimeline::Add(const Event& event) noexcept {
    uint32_t index = queuedCount;
    do {
        if (index - takenCount == queue.size()) {
            hasOverflowed = true;
            return;
        }
    } while (!queuedCount.compare_exchange_weak(index, index + 1));
    QueuedEvent& entry = queue[index % queue.size()];
    entry.event = event;
    entry.isReady = true;
}

void RTimeline::AddPoint(int32_t frame, int32_t parameter, double value, bool jumps) {
    if (points.size() == points.capacity()) FinishAutomation();  // early, but none is lost
    const bool isSameParameter = !points.empty() && points.back().parameter == parameter;
    const int64_t frameBeforeBlock = -factor;
    const int64_t from = isSameParameter ? std::max(points.back().to, frameBeforeBlock) : frameBeforeBlock;
    const int64_t to = std::max(from, int64_t{std::max(frame, 0)} * factor);
    // Points at consecutive frames form a line, not a series of jumps.
    const bool isPartOfLine =
        isSameParameter && points.back().to == from && from - points.back().from == factor && to > from;
    points.push_back({from, to, value, parameter, jumps || (to - from <= factor && !isPartOfLine)});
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
        QueuedEvent& oldest = queue[takenCount % queue.size()];
        if (!oldest.isReady.exchange(false)) break;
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
        const bool isPending = point.parameter != noParameter && point.isOld && point.to < 0;
        if (isPending && isOverridden(point.parameter)) point.parameter = noParameter;
    }
}

int64_t RTimeline::GetDueFrame(const Event& event) const noexcept {
    return blockBegin + int64_t{GetFrame(event)} * factor;
}

bool RTimeline::ApplyDueEvents() {
    const bool isMoving = nextMove <= now && MoveParameters();
    const size_t first = next;
    for (; next < events.size() && GetDueFrame(events[next]) <= now; ++next)
        Deliver(events[next]);
    return isMoving || next > first;
}

// Returns false if nothing moves.
bool RTimeline::MoveParameters() {
    const int64_t position = now - blockBegin;  // of the current sound within the block
    bool isAnyMoving = false;
    nextMove = INT64_MAX;
    for (Point& point : points)
        if (point.parameter != noParameter)
            isAnyMoving |= point.jumps ? Jump(point, position) : FollowLine(point, position);
    return isAnyMoving;
}

bool RTimeline::Jump(Point& point, int64_t position) {
    if (point.to > position) {
        nextMove = std::min(nextMove, now - position + point.to);
        return false;
    }
    // The jump also ends an earlier line of this parameter. (At the start of a step, FollowLine has done so.)
    for (Point* earlier = points.data(); !IsAtStep(RStepFrames) && earlier < &point; ++earlier)
        if (earlier->parameter == point.parameter) earlier->parameter = noParameter;
    const bool isMoving = !isOverridden(point.parameter) && moveValue(point.parameter, point.value, 1);
    point.parameter = noParameter;
    return isMoving;
}

// On a line, parameters move only where steps begin, so the positions don't depend on the block length.
bool RTimeline::FollowLine(Point& point, int64_t position) {
    const bool isReached = point.to <= position;
    bool isMoving = false;
    if (IsAtStep(RStepFrames) && (isReached || point.from < position)) {
        const double fraction = isReached ? 1
                                          : static_cast<double>(position - point.from) /
                                                static_cast<double>(point.to - point.from);
        isMoving = !isOverridden(point.parameter) && moveValue(point.parameter, point.value, fraction);
        if (isReached) {
            point.parameter = noParameter;
            return isMoving;
        }
        point.from = position;
    }
    const int64_t earliest = now - position + std::max(point.from, position) + 1;
    nextMove = std::min(nextMove, (earliest + RStepFrames - 1) / RStepFrames * RStepFrames);
    return isMoving;
}

void RTimeline::FinishPoints(int64_t end) {
    for (Point& point : points) {
        if (point.parameter == noParameter || point.to >= end) continue;
        moveValue(point.parameter, point.value, 1);
        point.parameter = noParameter;
    }
}

int32_t RTimeline::GetFramesToNext() const noexcept {
    const int64_t nextEvent = next < events.size() ? GetDueFrame(events[next]) : INT64_MAX;
    return static_cast<int32_t>(std::min<int64_t>(std::min(nextMove, nextEvent) - now, INT32_MAX));
}

void RTimeline::EndBlock(int32_t frames) {
    if (now == blockBegin) FinishPoints(int64_t{frames} * factor);
    std::erase_if(points, [](const Point& point) { return point.parameter == noParameter; });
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
    if (hasOverflowed.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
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
