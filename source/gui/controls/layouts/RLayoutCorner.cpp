#include "gui/controls/layouts/RLayoutCorner.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/controls/RControl.h"

RLayoutCorner::RLayoutCorner(RControl& layoutOwner) noexcept
    : RLayout(layoutOwner), left(layoutOwner), top(layoutOwner), right(layoutOwner), bottom(layoutOwner) {}

void RLayoutCorner::AddControl(RControl&) {
    throw RException("Invalid target for corner layout.");
}

void RLayoutCorner::SetCorner(Corner corner, RControl& control) {
    if (corners[corner]) RemoveControl(*corners[corner]);
    RLayout::AddControl(control);
    control.layoutPlacement = RAlignment::Center;
    corners[corner] = &control;
}

void RLayoutCorner::RemoveControl(RControl& control) {
    RLayout::RemoveControl(control);
    std::replace(corners.begin(), corners.end(), &control, static_cast<RControl*>(nullptr));
}

RLayoutCorner::Edges RLayoutCorner::MeasureEdges() {
    const auto measure = [](RLayout& edge) {
        RLayoutNeeds needs;
        edge.AddNeeds(needs, RLayoutSizes::Minimal);
        return needs.required;
    };
    const RSize leftSize = measure(left);
    const RSize topSize = measure(top);
    const RSize rightSize = measure(right);
    const RSize bottomSize = measure(bottom);
    const auto cornerSize = [&](Corner corner) {
        const RControl* const control = corners[corner];
        if (!control) return RSize();
        return RSize{GetExtent(*control, RAxis::Horizontal, RLayoutSizes::Minimal),
                     GetExtent(*control, RAxis::Vertical, RLayoutSizes::Minimal)};
    };
    return {std::max({leftSize.width, cornerSize(LeftTop).width, cornerSize(LeftBottom).width}),
            std::max({topSize.height, cornerSize(LeftTop).height, cornerSize(RightTop).height}),
            std::max({rightSize.width, cornerSize(RightTop).width, cornerSize(RightBottom).width}),
            std::max({bottomSize.height, cornerSize(LeftBottom).height, cornerSize(RightBottom).height}),
            {std::max(topSize.width, bottomSize.width), std::max(leftSize.height, rightSize.height)}};
}

RRect RLayoutCorner::Arrange(const RRect& area) {
    const int32_t space = GetDefaultSpace();
    const Edges edges = MeasureEdges();
    // The area between the corners.
    const RRect inner = {area.left + edges.left, area.top + edges.top, area.right - edges.right,
                         area.bottom - edges.bottom};
    RRect leftArea = {area.left, inner.top, inner.left - 1, inner.bottom};
    RRect topArea = {inner.left, area.top, inner.right, inner.top - 1};
    RRect rightArea = {inner.right + 1, inner.top, area.right, inner.bottom};
    RRect bottomArea = {inner.left, inner.bottom + 1, inner.right, area.bottom};

    if (RControl* const control = corners[LeftTop]) {
        Place(*control, {area.left, area.top, inner.left - 1, inner.top - 1});
        topArea.left += space;
        leftArea.top += space;
    }
    if (RControl* const control = corners[RightTop]) {
        Place(*control, {inner.right + 1, area.top, area.right, inner.top - 1});
        topArea.right -= space;
        rightArea.top += space;
    }
    if (RControl* const control = corners[LeftBottom]) {
        Place(*control, {area.left, inner.bottom + 1, inner.left - 1, area.bottom});
        bottomArea.left += space;
        leftArea.bottom -= space;
    }
    if (RControl* const control = corners[RightBottom]) {
        Place(*control, {inner.right + 1, inner.bottom + 1, area.right, area.bottom});
        bottomArea.right -= space;
        rightArea.bottom -= space;
    }
    left.Arrange(leftArea);
    top.Arrange(topArea);
    right.Arrange(rightArea);
    bottom.Arrange(bottomArea);

    const auto spaceAfter = [&](int32_t edge) { return edge > 0 ? space : 0; };
    return {inner.left + spaceAfter(edges.left), inner.top + spaceAfter(edges.top),
            inner.right - spaceAfter(edges.right), inner.bottom - spaceAfter(edges.bottom)};
}

void RLayoutCorner::AddNeeds(RLayoutNeeds& needs, RLayoutSizes) {
    const Edges edges = MeasureEdges();
    const auto withSpace = [&](int32_t edge) { return edge > 0 ? edge + GetDefaultSpace() : 0; };
    needs.AddStrip(RAxis::Horizontal, withSpace(edges.left) + withSpace(edges.right), 0);
    needs.AddStrip(RAxis::Vertical, withSpace(edges.top) + withSpace(edges.bottom), 0);
    needs.Require(edges.required);
}

RStretch RLayoutCorner::GetStretch() const {
    return left.GetStretch() | top.GetStretch() | right.GetStretch() | bottom.GetStretch();
}
