#include "gui/graphs/RBandModel.h"

#include <algorithm>

bool RBandModel::IsHeld(Kind kind, int32_t index) const {
    const bool isOfBand = kind == Limit && pressed.kind == Center &&  // holds both limits
                          (index == pressed.index || index == pressed.index - 1);
    return isOfBand || (kind == pressed.kind && index == pressed.index);
}

double RBandModel::GetSetLimit(int32_t limit) const {
    if (limit < 0) return 0;
    return limit >= std::ssize(limits) ? 1 : limits[static_cast<size_t>(limit)]->GetRelative();
}

double RBandModel::GetShownLimit(int32_t limit) const {
    return IsHeld(Limit, limit) ? GetSetLimit(limit) : limits[static_cast<size_t>(limit)]->GetShownRelative();
}

int32_t RBandModel::FindLimit(int32_t place) const {
    std::vector<std::pair<double, int32_t>> shown;
    for (int32_t limit = 0; limit < std::ssize(limits); ++limit)
        shown.emplace_back(GetShownLimit(limit), limit);
    std::sort(shown.begin(), shown.end());
    return shown[static_cast<size_t>(place)].second;
}

double RBandModel::GetLeft(int32_t band) const {
    if (band <= 0) return 0;
    return band > std::ssize(limits) ? 1 : GetShownLimit(FindLimit(band - 1));
}

double RBandModel::GetGain(int32_t band) const {
    const auto& gain = bands[static_cast<size_t>(band)].gain;
    if (!gain) return baseline;
    return IsHeld(Gain, band) ? gain->GetRelative() : gain->GetShownRelative();
}

RPointF RBandModel::GetTogglePlace(double left, double right, size_t toggle, RPointF pixel) const {
    constexpr double border = 3, space = 2;
    const RPointF half{toggleSize.x / 2, toggleSize.y / 2};
    const double width = (right - left) / pixel.x, height = 1 / pixel.y;
    RPointF room[] = {{border, height - border},
                      {border, height - border}};  // toggles at the right have their own space
    for (size_t index = 0;; ++index) {
        const auto place = static_cast<uint8_t>(togglePlaces[index]);
        auto& [top, bottom] = room[place & 2 ? 1 : 0];
        const double x = place & 1 ? border + half.x : place & 2 ? width - border - half.x : width / 2;
        const double y = place & 4 ? top + half.y : place & 8 ? bottom - half.y : (top + bottom) / 2;
        if (index == toggle) return {left + x * pixel.x, 1 - y * pixel.y};
        if (place & 4)
            top = y + half.y + space;
        else
            bottom = y - half.y - space;
    }
}

int32_t RBandModel::FindBand(double x) const {
    int32_t band = 0;
    while (band < std::ssize(bands) - 1 && GetRight(band) <= x)
        ++band;
    return band;
}

RGraphHandle RBandModel::Find(const RGraphPoint& at) {
    if (bands.empty()) return {};
    const int32_t band = FindBand(at.x);
    const BandLook& look = bands[static_cast<size_t>(band)];
    // Toggles are large and close together, so touch input gets no extra tolerance here.
    const double left = GetLeft(band), right = GetRight(band);
    const size_t count = std::min(look.toggles.size(), togglePlaces.size());
    for (size_t toggle = 0; toggle < count && HasToggles(right - left, at.pixel.x); ++toggle) {
        const RPointF place = GetTogglePlace(left, right, toggle, at.pixel);
        if (std::abs(at.x - place.x) <= toggleSize.x / 2 * at.pixel.x &&
            std::abs(at.y - place.y) <= toggleSize.y / 2 * at.pixel.y)
            return {Toggle, band, static_cast<int32_t>(toggle)};
    }
    const auto getDistance = [&](int32_t limit) { return at.GetDistance(GetRight(limit), at.y); };
    const bool isLeftNearer =
        band > 0 && (band == std::ssize(limits) || getDistance(band - 1) < getDistance(band));
    const int32_t limit = isLeftNearer ? band - 1 : band;
    if (limit < std::ssize(limits) && getDistance(limit) <= 4) return {Limit, FindLimit(limit)};
    if (HasCenter(band) && at.GetDistance((GetLeft(band) + GetRight(band)) / 2, baseline) < 4)
        return {Center, band};
    if (look.gain && at.GetDistance(at.x, GetGain(band)) < 4) return {Gain, band};
    return {Band, band};
}

RGraphHandle RBandModel::Press(const RGraphPoint& at) {
    const RGraphHandle held = Find(at);
    pressedCount = bands.size();
    pushed.clear();
    if (!(at.modifiers & RSystemEvent::LeftButton)) return {};
    if (at.isDoubleClick) {
        if (held.kind != Gain) return {};  // a normal press will follow
        Note(bands[static_cast<size_t>(held.index)].gain->SetDefault(), Gain, held.index);
        return {Done};
    }
    return pressed = held;
}

RPointF RBandModel::Grab(const RGraphHandle& held, const RGraphPoint& at) {
    if (bands.size() != pressedCount) return {at.x, at.y};
    const int32_t index = held.index;
    if (held.kind == Center) grabbedWidths = {at.x - GetSetLimit(index - 1), GetSetLimit(index) - at.x};
    if (held.kind == Limit) return {GetSetLimit(index), at.y};
    const RValue* const gain = held.kind == Gain ? bands[static_cast<size_t>(index)].gain.get() : nullptr;
    return {at.x, gain ? gain->GetRelative() : at.y};
}

RGraphHandle RBandModel::Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) {
    if (bands.size() != pressedCount) return {};
    const bool isFine = to.modifiers & RSystemEvent::Control;
    const RPointF way = to.GetOffsetFrom(from);
    if (held.kind == Gain) {
        const auto& gain = bands[static_cast<size_t>(held.index)].gain;
        if (gain) SetGain(held.index, isFine ? gain->GetRelative() + 0.001 * way.y : to.y);
    } else if (held.kind == Limit) {
        const double place = isFine ? GetSetLimit(held.index) + 2e-4 * way.x : to.x;
        SetLimits(held.index, place, held.index, place);
    } else if (held.kind == Center) {
        MoveBand(held.index, from, to);
    }
    return held;
}

bool RBandModel::OnWheel(const RGraphPoint& at, int32_t wheelSteps) {
    const int32_t band = bands.empty() ? 0 : FindBand(at.x);
    if (bands.empty() || !bands[static_cast<size_t>(band)].gain) return false;
    SetGain(band, bands[static_cast<size_t>(band)].gain->GetRelative() + 0.01 * wheelSteps);
    return true;
}

// If the number of bands changes during a drag, the owner has replaced the bands.
RGraphModel::Change RBandModel::Synchronize() {
    const Change change = RGraphModel::Synchronize();
    if (std::exchange(pressedCount, bands.size()) == bands.size()) return change;
    pressed = {};
    return Change::Foreign;
}

// --- Changes ---------------------------------------------------------------------------------------------

void RBandModel::Note(bool isNew, Kind kind, int32_t index) {
    if (!isNew) return;
    isChanged = true;
    const RGraphHandle changed{kind, index};
    if (std::find(changes.begin(), changes.end(), changed) == changes.end()) changes.push_back(changed);
}

void RBandModel::SetGain(int32_t band, double position) {
    RValue& gain = *bands[static_cast<size_t>(band)].gain;
    Note(gain.SetRelative(std::clamp(position, 0.0, 1.0)), Gain, band);
}

// Moves the dragged limits: a single one, or the two of a band. They push the other limits along and leave
// room for them at the ends. When the user drags back, pushed limits return to where they were, unless they
// have been moved elsewhere in the meantime.
void RBandModel::SetLimits(int32_t lower, double left, int32_t upper, double right) {
    constexpr double gap = 1e-5;
    const auto last = static_cast<int32_t>(std::ssize(limits)) - 1;
    const auto leaveRoom = [&](int32_t limit, double place) {
        return std::clamp(place, limit * gap, 1 - (last - limit) * gap);
    };
    left = leaveRoom(lower, left);
    right = std::max(leaveRoom(upper, right), left + (upper - lower) * gap);
    for (int32_t index = 0; index <= last; ++index) {
        const double present = GetSetLimit(index);
        const auto before = pushed.find(index);
        const bool isHeld = index == lower || index == upper;
        const bool isPushed = before != pushed.end() && before->second.place == present;
        const double nearest = index <= lower ? left + (index - lower) * gap : right + (index - upper) * gap;
        const double home = isHeld ? nearest : isPushed ? before->second.home : present;
        const double place = index < lower ? std::min(home, nearest) : std::max(home, nearest);
        if (place != present) Note(limits[static_cast<size_t>(index)]->SetRelative(place), Limit, index);
        if (place == home)
            pushed.erase(index);
        else
            pushed[index] = {home, GetSetLimit(index)};
    }
}

// Dragging down makes the band narrower, but wider in fine steps (with Ctrl).
void RBandModel::MoveBand(int32_t band, const RGraphPoint& from, const RGraphPoint& to) {
    const RPointF way = to.GetOffsetFrom(from);
    double left = GetSetLimit(band - 1) + 2e-4 * (way.x + way.y);
    double right = GetSetLimit(band) + 2e-4 * (way.x - way.y);
    if (!(to.modifiers & RSystemEvent::Control)) {
        grabbedWidths.x = std::max(0.0, grabbedWidths.x + way.y * to.pixel.x);
        grabbedWidths.y = std::max(0.0, grabbedWidths.y + way.y * to.pixel.x);
        left = to.x - grabbedWidths.x;
        right = to.x + grabbedWidths.y;
    }
    SetLimits(band - 1, left, band, right);
}
