#include "plugin/processing/RTimeline.h"

#include <algorithm>
#include <utility>

#include "plugin/processing/RStep.h"

RTimeline::RTimeline(MoveValue valueReceiver) : moveValue(std::move(valueReceiver)) {
    events.reserve(queue.size());
    points.reserve(4096);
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
    if (points.size() == points.capacity()) ApplyPoints();  // early, but none is lost
    const bool isFirst = points.empty() || points.back().parameter != parameter;
    const int32_t from = isFirst ? -1 : points.back().to;
    const int32_t to = std::max(frame, from);
    points.push_back({jumps ? to : from, to, parameter, value});
}

void RTimeline::ApplyPoints() {
    for (const Point& point : points)
        moveValue(point.parameter, point.value, 1);
    points.clear();
}

// Inserts the event after others of the same frame. Hosts may give frames beyond the block.
void RTimeline::Insert(const Event& event, int32_t lastFrame) noexcept {
    const int32_t frame = std::min(GetFrame(event), lastFrame);
    const auto isLater = [](int32_t earlier, const Event& other) { return earlier < GetFrame(other); };
    const auto inserted =
        events.insert(std::upper_bound(events.begin(), events.end(), frame, isLater), event);
    std::visit([=](auto& each) { each.frame = frame; }, *inserted);
}

void RTimeline::BeginBlock(int32_t frames) {
    blockBegin = nextMove = now;
    if (mustEndNotes.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
    events.erase(events.begin(), events.begin() + static_cast<ptrdiff_t>(std::exchange(next, 0)));
    for (; events.size() < events.capacity(); ++takenCount) {
        QueuedEvent& oldest = queue[takenCount % queue.size()];
        if (!oldest.isReady.exchange(false)) break;
        Insert(oldest.event, frames - 1);
    }
    for (Point& point : points)
        point.to = std::min(point.to, frames - 1);
}

bool RTimeline::ApplyDueEvents() {
    const bool isMoving = nextMove <= now && MovePoints();
    const size_t first = next;
    for (; next < events.size() && blockBegin + GetFrame(events[next]) * factor <= now; ++next)
        Deliver(events[next]);
    return isMoving || next > first;
}

// Between the points, parameters move in steps, whose positions don't depend on the block length.
bool RTimeline::MovePoints() {
    const auto frame = static_cast<int32_t>((now - blockBegin) / factor);
    bool isMoving = false;
    nextMove = INT64_MAX;
    std::erase_if(points, [&](Point& point) {
        const bool isReached = point.to <= frame;
        if (isReached || (point.from < frame && IsAtStep(RStepFrames))) {
            const double fraction = isReached ? 1 : 1.0 * (frame - point.from) / (point.to - point.from);
            isMoving |= moveValue(point.parameter, point.value, fraction);
            point.from = frame;
        }
        if (isReached) return true;
        nextMove = std::min(nextMove, blockBegin + int64_t{point.to} * factor);
        if (point.from < point.to) nextMove = std::min(nextMove, now + GetFramesToStep(RStepFrames));
        return false;
    });
    return isMoving;
}

int32_t RTimeline::GetFramesToNext() const noexcept {
    const int64_t nextEvent = next < events.size() ? blockBegin + GetFrame(events[next]) * factor : INT64_MAX;
    return static_cast<int32_t>(std::min<int64_t>(std::min(nextMove, nextEvent) - now, INT32_MAX));
}

void RTimeline::EndBlock() {
    ApplyPoints();
    for (; next < events.size(); ++next)
        Deliver(events[next]);
    // Events were lost, perhaps note-offs among them, so all notes end.
    if (hasOverflowed.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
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
