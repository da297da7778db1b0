#include "plugin/processing/RTimeline.h"

#include <algorithm>
#include <utility>

#include "plugin/processing/RStep.h"

RTimeline::RTimeline(SetValue valueReceiver) : setValue(std::move(valueReceiver)) {
    events.reserve(2 * played.size());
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

void RTimeline::AddValue(int32_t frame, int32_t parameter, double value) {
    if (events.size() >= played.size()) ApplyValues();  // they come early then, but none is lost
    Insert(Value{frame, parameter, value});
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

int64_t RTimeline::GetBegin(const Event& event) const noexcept {
    return (blockBegin + int64_t{GetFrame(event)} * factor) / RStepFrames * RStepFrames;
}

bool RTimeline::PassOn() {
    const size_t first = next;
    for (; next < events.size() && GetBegin(events[next]) <= now; ++next)
        Hear(events[next]);
    return next > first;
}

int32_t RTimeline::GetFramesToNext() const noexcept {
    if (next == events.size()) return INT32_MAX;
    return static_cast<int32_t>(std::min<int64_t>(GetBegin(events[next]) - now, INT32_MAX));
}

void RTimeline::EndBlock() {
    for (; next < events.size(); ++next)
        Hear(events[next]);
    events.clear();
    next = 0;
    // Nobody knows which notes have ended, so all do.
    if (hasLost.exchange(false)) RMIDIProcessorBase::ProcessAllNotesOff(0, 0);
}

void RTimeline::ApplyValues() {
    events.erase(events.begin(), events.begin() + static_cast<ptrdiff_t>(std::exchange(next, 0)));
    std::erase_if(events, [&](const Event& event) {
        const Value* const value = std::get_if<Value>(&event);
        if (value) setValue(value->parameter, value->value);
        return value != nullptr;
    });
}

void RTimeline::Hear(const Event& event) {
    if (const Value* const value = std::get_if<Value>(&event)) {
        setValue(value->parameter, value->value);
    } else if (const RNoteEvent* const note = std::get_if<RNoteEvent>(&event)) {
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
