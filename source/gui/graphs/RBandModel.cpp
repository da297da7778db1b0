#include "gui/graphs/RBandModel.h"

#include <algorithm>

bool RBandModel::IsDragged(Kind kind, int32_t index) const {
    const bool isBandLimit = kind == Limit && pressed.kind == Center &&  // holds both limits
                             (index == pressed.index || index == pressed.index - 1);
    return isBandLimit || (kind == pressed.kind && index == pressed.index);
}

double RBandModel::GetLimitSetting(int32_t limit) const {
    if (limit < 0) return 0;
    return limit >= std::ssize(limits) ? 1 : limits[static_cast<size_t>(limit)]->GetRelative();
}

double RBandModel::GetShownLimit(int32_t limit) const {
    return IsDragged(Limit, limit) ? GetLimitSetting(limit)
                                   : limits[static_cast<size_t>(limit)]->GetShownRelative();
}

double RBandModel::GetLeft(int32_t band) const {
    if (band > std::ssize(limits)) return 1;
    double left = 0;
    for (int32_t limit = 0; limit < band; ++limit)
        left = std::max(left, GetShownLimit(limit));
    return left;
}

double RBandModel::GetGain(int32_t band) const {
    const auto& gain = bands[static_cast<size_t>(band)].gain;
    if (!gain) return baseline;
    return IsDragged(Gain, band) ? gain->GetRelative() : gain->GetShownRelative();
}

RPointF RBandModel::GetToggleCenter(double left, double right, size_t toggle, RPointF pixel) const {
    constexpr double border = 3, space = 2, half = 0.5 * toggleSize;
    const double width = (right - left) / pixel.x, height = 1 / pixel.y;
    RPointF available[] = {{border, height - border},
                           {border, height - border}};  // toggles at the right have their own space
    for (size_t index = 0;; ++index) {
        const auto alignment = static_cast<uint8_t>(toggleAlignments[index]);
        auto& [top, bottom] = available[alignment & 2 ? 1 : 0];
        const double x = alignment & 1 ? border + half : alignment & 2 ? width - border - half : width / 2;
        const double y = alignment & 4 ? top + half : alignment & 8 ? bottom - half : (top + bottom) / 2;
        if (index == toggle) return {left + x * pixel.x, 1 - y * pixel.y};
        if (alignment & 4)
            top = y + half + space;
        else
            bottom = y - half - space;
    }
}

int32_t RBandModel::FindBand(double x) const {
    int32_t band = 0;
    while (band < std::ssize(bands) - 1 && GetRight(band) <= x)
        ++band;
    return band;
}

RGraphHandle RBandModel::Find(const RGraphPoint& mouse) {
    if (bands.empty()) return {};
    const int32_t band = FindBand(mouse.x);
    const BandLook& look = bands[static_cast<size_t>(band)];
    const auto getDistance = [&](int32_t limit) { return mouse.GetDistance(GetRight(limit), mouse.y); };
    const bool isLeftNearer =
        band > 0 && (band == std::ssize(limits) || getDistance(band - 1) < getDistance(band));
    const int32_t limit = isLeftNearer ? band - 1 : band;
    if (limit < std::ssize(limits) && getDistance(limit) <= 4) return {Limit, limit};

    const double left = GetLeft(band), right = GetRight(band);
    const size_t count = std::min(look.toggles.size(), toggleAlignments.size());
    for (size_t toggle = 0; toggle < count && HasToggles(right - left, mouse.pixel.x); ++toggle) {
        const RPointF center = GetToggleCenter(left, right, toggle, mouse.pixel);
        if (std::abs(mouse.x - center.x) <= 0.5 * toggleSize * mouse.pixel.x &&
            std::abs(mouse.y - center.y) <= 0.5 * toggleSize * mouse.pixel.y)
            return {Toggle, band, static_cast<int32_t>(toggle)};
    }
    if (HasCenter(band) && mouse.GetDistance((GetLeft(band) + GetRight(band)) / 2, baseline) < 4)
        return {Center, band};
    if (look.gain && mouse.GetDistance(mouse.x, GetGain(band)) < 4) return {Gain, band};
    return {Band, band};
}

RGraphHandle RBandModel::Press(const RGraphPoint& mouse) {
    const RGraphHandle handle = Find(mouse);
    pressedCount = bands.size();
    if (!(mouse.modifiers & RSystemEvent::LeftButton)) return {};
    if (mouse.isDoubleClick) {
        if (handle.kind != Gain) return {};  // a normal press will follow
        RecordChange(bands[static_cast<size_t>(handle.index)].gain->SetDefault(), Gain, handle.index);
        return {Done};
    }
    if (handle.kind == Center)
        grabbedWidths = {mouse.x - GetLimitSetting(handle.index - 1),
                         GetLimitSetting(handle.index) - mouse.x};
    return pressed = handle;
}

RGraphHandle RBandModel::Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) {
    if (bands.size() != pressedCount) return {};
    const bool isFine = to.modifiers & RSystemEvent::Control;
    const RPointF offset = to.GetOffsetFrom(from);
    if (handle.kind == Gain) {
        const auto& gain = bands[static_cast<size_t>(handle.index)].gain;
        if (gain) SetGain(handle.index, isFine ? gain->GetRelative() + 0.001 * offset.y : to.y);
    } else if (handle.kind == Limit) {
        SetLimit(handle.index, isFine ? GetLimitSetting(handle.index) + 2e-4 * offset.x : to.x);
    } else if (handle.kind == Center) {
        MoveBand(handle.index, from, to);
    }
    return handle;
}

bool RBandModel::OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) {
    const int32_t band = bands.empty() ? 0 : FindBand(mouse.x);
    if (bands.empty() || !bands[static_cast<size_t>(band)].gain) return false;
    SetGain(band, bands[static_cast<size_t>(band)].gain->GetRelative() + 0.01 * wheelSteps);
    return true;
}

// If the number of bands changes during a drag, the owner has replaced the bands.
RGraphModel::Change RBandModel::Synchronize() {
    const Change change = RGraphModel::Synchronize();
    if (std::exchange(pressedCount, bands.size()) == bands.size()) return change;
    pressed = {};
    return Change::External;
}

// --- Changes ---------------------------------------------------------------------------------------------

void RBandModel::RecordChange(bool isNew, Kind kind, int32_t index) {
    if (!isNew) return;
    isChanged = true;
    const RGraphHandle changed{kind, index};
    if (std::find(changes.begin(), changes.end(), changed) == changes.end()) changes.push_back(changed);
}

void RBandModel::SetGain(int32_t band, double position) {
    RValue& gain = *bands[static_cast<size_t>(band)].gain;
    RecordChange(gain.SetRelative(std::clamp(position, 0.0, 1.0)), Gain, band);
}

// Moves a limit, which pushes the others along and leaves room for them at the ends.
void RBandModel::SetLimit(int32_t limit, double position) {
    constexpr double gap = 1e-5;
    const auto last = static_cast<int32_t>(std::ssize(limits)) - 1;
    position = std::clamp(position, limit * gap, 1 - (last - limit) * gap);
    for (int32_t index = 0; index <= last; ++index) {
        const double current = GetLimitSetting(index), nearest = position + (index - limit) * gap;
        if (index == limit || (index < limit ? current > nearest : current < nearest))
            RecordChange(limits[static_cast<size_t>(index)]->SetRelative(nearest), Limit, index);
    }
}

// Dragging down makes the band narrower, but wider in fine steps (with Ctrl).
void RBandModel::MoveBand(int32_t band, const RGraphPoint& from, const RGraphPoint& to) {
    const RPointF offset = to.GetOffsetFrom(from);
    double left = GetLimitSetting(band - 1) + 2e-4 * (offset.x + offset.y);
    double right = GetLimitSetting(band) + 2e-4 * (offset.x - offset.y);
    if (!(to.modifiers & RSystemEvent::Control)) {
        grabbedWidths.x = std::max(0.0, grabbedWidths.x + offset.y * to.pixel.x);
        grabbedWidths.y = std::max(0.0, grabbedWidths.y + offset.y * to.pixel.x);
        left = to.x - grabbedWidths.x;
        right = to.x + grabbedWidths.y;
    }
    SetLimit(band - 1, left);
    SetLimit(band, right);
}
