#include "gui/controls/splitters/RLayoutPanes.h"

#include <algorithm>
#include <numeric>

#include "foundation/RException.h"
#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"

// --- The panes -------------------------------------------------------------------------------------------

void RLayoutPanes::SetGridSize(int32_t columnCount, int32_t rowCount) {
    const auto newColumns = static_cast<size_t>(std::max(columnCount, 1));
    const auto newRows = static_cast<size_t>(std::max(rowCount, 1));
    std::vector<RControl*> newPanes(newColumns * newRows);
    for (size_t index = 0; index < panes.size(); ++index) {
        const size_t column = index % columns.size();
        const size_t row = index / columns.size();
        if (column < newColumns && row < newRows)
            newPanes[row * newColumns + column] = panes[index];
        else if (panes[index])
            RLayout::RemoveControl(*panes[index]);
    }
    panes = std::move(newPanes);
    columns.resize(newColumns);
    rows.resize(newRows);
}

void RLayoutPanes::SetControl(RPoint pane, RControl* control) {
    if (pane.x < 0 || pane.x >= GetCount(RAxis::Horizontal) || pane.y < 0 ||
        pane.y >= GetCount(RAxis::Vertical))
        throw RException("Index out of range.");
    RControl*& slot = panes[static_cast<size_t>(pane.y) * columns.size() + static_cast<size_t>(pane.x)];
    if (slot == control) return;
    if (slot) RemoveControl(*slot);
    if (!control) return;
    RLayout::AddControl(*control);  // also removes it from another pane
    slot = control;
    for (const RAxis axis : bothAxes)
        GetTracks(axis)[static_cast<size_t>(RAlong(axis, pane))].weight =
            std::max(RAlong(axis, control->layoutRatio), 1);
}

void RLayoutPanes::RemoveControl(RControl& control) {
    std::replace(panes.begin(), panes.end(), &control, static_cast<RControl*>(nullptr));
    RLayout::RemoveControl(control);
}

void RLayoutPanes::SetWeight(RAxis axis, int32_t index, double weight) {
    constexpr double largest = 1e6;
    if (weight > 0 && weight <= largest) GetTracks(axis).at(static_cast<size_t>(index)).weight = weight;
}

// --- Sizes -----------------------------------------------------------------------------------------------

int32_t RLayoutPanes::GetDividerSize(RAxis axis) const {
    return owner.GetStyle().GetStdSpace(axis == RAxis::Horizontal ? RStdSpace::VSplitterSize
                                                                  : RStdSpace::HSplitterSize);
}

// One pixel more than the controls need, because the fraction of a size is cut off.
void RLayoutPanes::MeasureTracks(RLayoutSizes sizes) {
    for (const RAxis axis : bothAxes)
        for (Track& track : GetTracks(axis))
            track.minimum = 1;
    for (size_t index = 0; index < panes.size(); ++index) {
        if (!panes[index]) continue;
        const auto raise = [&](Track& track, RAxis axis) {
            track.minimum = std::max(track.minimum, GetExtent(*panes[index], axis, sizes) + 1);
        };
        raise(columns[index % columns.size()], RAxis::Horizontal);
        raise(rows[index / columns.size()], RAxis::Vertical);
    }
}

void RLayoutPanes::AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) {
    MeasureTracks(sizes);
    RSize size;
    for (const RAxis axis : bothAxes) {
        RAlong(axis, size) = GetDividersSize(axis);
        for (const Track& track : GetTracks(axis))
            RAlong(axis, size) += track.minimum;
    }
    needs.Require(size);
}

RStretch RLayoutPanes::GetStretch() const {
    RStretch stretch;
    for (const RControl* const control : controls)
        if (control->IsVisible())
            stretch = stretch | RStretch{control->layoutRatio.x > 0, control->layoutRatio.y > 0};
    return stretch;
}

void RLayoutPanes::Distribute(Tracks& tracks, int32_t available) {
    const double total = std::accumulate(tracks.begin(), tracks.end(), 0.0,
                                         [](double sum, const Track& track) { return sum + track.weight; });
    // After a drag, the weights are whole pixels that fill the space, and must not be rounded again.
    const double scale = std::abs(total - available) < 1e-6 ? 1 : available / total;
    for (Track& track : tracks)
        track.size = std::max(1.0, track.weight * scale);
    RaiseToMinimum(tracks);
}

// Tracks that have more than they need give it to those that have less, if there is enough for all.
void RLayoutPanes::RaiseToMinimum(Tracks& tracks) {
    int32_t missing = 0;
    int32_t spare = 0;
    for (const Track& track : tracks) {
        const int32_t rest = static_cast<int32_t>(track.size - track.minimum);
        (rest < 0 ? missing : spare) += std::abs(rest);
    }
    if (spare < missing) return;
    for (Track& track : tracks) {
        const int32_t rest = static_cast<int32_t>(track.size - track.minimum);
        if (rest < 0) {
            track.size = track.minimum;
        } else {
            const int32_t given = std::min(rest, missing);
            track.size -= given;
            missing -= given;
        }
    }
}

// --- Places ----------------------------------------------------------------------------------------------

int32_t RLayoutPanes::GetBegin(RAxis axis, int32_t index) const {
    const Tracks& tracks = GetTracks(axis);
    return std::accumulate(tracks.begin(), tracks.begin() + index,
                           RAlong(axis, arrangedArea.Corner()) + index * GetDividerSize(axis),
                           [](int32_t sum, const Track& track) { return sum + track.GetPixels(); });
}

RRect RLayoutPanes::GetCell(size_t paneIndex) const {
    const size_t column = paneIndex % columns.size();
    const size_t row = paneIndex / columns.size();
    return RRect::FromCorner({GetBegin(RAxis::Horizontal, static_cast<int32_t>(column)),
                              GetBegin(RAxis::Vertical, static_cast<int32_t>(row))},
                             {columns[column].GetPixels(), rows[row].GetPixels()});
}

RRect RLayoutPanes::Arrange(const RRect& area) {
    arrangedArea = area;
    MeasureTracks(RLayoutSizes::Minimal);
    for (const RAxis axis : bothAxes)
        Distribute(GetTracks(axis), std::max(0, RAlong(axis, area.Size()) - GetDividersSize(axis)));
    for (size_t index = 0; index < panes.size(); ++index)
        if (panes[index]) Place(*panes[index], GetCell(index));
    return {};
}

// --- Dividers --------------------------------------------------------------------------------------------

RRect RLayoutPanes::GetDivider(RAxis axis, int32_t index) const {
    RRect divider = arrangedArea;
    REnd(axis, divider) = GetBegin(axis, index + 1) - 1;
    RBegin(axis, divider) = REnd(axis, divider) - GetDividerSize(axis) + 1;
    return divider;
}

RPoint RLayoutPanes::HitTestDivider(RPoint point) const {
    RPoint hit = {-1, -1};
    for (const RAxis axis : bothAxes)
        for (int32_t index = 0; index < GetDividerCount(axis); ++index)
            if (GetDivider(axis, index).Contains(point)) RAlong(axis, hit) = index;
    return hit;
}

void RLayoutPanes::MoveDivider(RAxis axis, int32_t index, int32_t position) {
    Tracks& tracks = GetTracks(axis);
    Track& track = tracks[static_cast<size_t>(index)];
    Track& next = tracks[static_cast<size_t>(index) + 1];
    const auto both = static_cast<int32_t>(track.size + next.size);
    const int32_t requested = std::min(position - GetBegin(axis, index), both - next.minimum);
    const int32_t length = std::min(std::max(requested, track.minimum), both - 1);
    track.size = length;
    next.size = both - length;
    for (Track& each : tracks)
        each.weight = each.size;
}
