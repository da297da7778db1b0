#include "gui/controls/stml/RSTMLItem.h"

#include <algorithm>
#include <numeric>

#include "gui/raster/RColorFunctions.h"

int32_t RSTMLLength::GetFixed(const RDrawer& drawer, RAxis axis) const {
    if (unit == StyleSpace) return drawer.GetStdSpace(static_cast<RStdSpace>(value));
    return axis == RAxis::Horizontal ? drawer.ScaleX(value) : drawer.ScaleY(value);
}

// --- Backgrounds -----------------------------------------------------------------------------------------

bool RSTMLItem::PaintBackground(const RSTMLContext& context, RRect area, bool isInverted,
                                RSTMLBorder border) const {
    RDrawer& drawer = context.drawer;
    const RColor plain = drawer.GetColor(RStdColor::Text);
    const RColor text = isInverted ? RInvertChannels(plain) : plain;
    if (background.isInverted) {
        drawer.FillTwoTone(area, RMultiplyAlpha(text, 255));
        return !isInverted;
    }
    for (int32_t line = 0; line < border.width && !area.IsEmpty(); ++line) {
        drawer.Rectangle(area, RMultiplyAlpha(text, border.alpha), RColorOp::Alphablend);
        area = area.Shrunk({1, 1});
    }
    if (background.textColorAlpha != 0) {
        drawer.FillTwoTone(area, RMultiplyAlpha(text, background.textColorAlpha));
        return isInverted;
    }
    if (background.color.alpha == 0) return isInverted;
    drawer.FillTwoTone(area, isInverted ? RInvertBrightness(background.color) : background.color);
    return false;
}

// --- Items below each other ------------------------------------------------------------------------------

int32_t RSTMLContainer::Layout(const RSTMLContext& context, RSize available) const {
    int32_t height = 0;
    for (const auto& item : items)
        height += item->Layout(context, {available.width, std::max(available.height - height, 0)});
    return std::min(height, available.height);
}

RSize RSTMLContainer::Measure(const RSTMLContext& context, int32_t width) const {
    RSize size;
    for (const auto& item : items) {
        const RSize needed = item->Measure(context, width);
        size = {std::max(size.width, needed.width), size.height + needed.height};
    }
    return size;
}

int32_t RSTMLContainer::GetMinimalWidth(const RSTMLContext& context) const {
    int32_t width = 0;
    for (const auto& item : items)
        width = std::max(width, item->GetMinimalWidth(context));
    return width;
}

int32_t RSTMLContainer::GetMinimalHeight(const RSTMLContext& context) const {
    return std::accumulate(items.begin(), items.end(), 0, [&](int32_t height, const auto& item) {
        return height + item->GetMinimalHeight(context);
    });
}

bool RSTMLContainer::CanWrap() const {
    return std::any_of(items.begin(), items.end(), [](const auto& item) { return item->CanWrap(); });
}

int32_t RSTMLContainer::FitWidthToHeight(const RSTMLContext& context, int32_t height) const {
    int32_t tooNarrow = GetMinimalWidth(context);
    int32_t wideEnough = Measure(context, unlimited).width;
    while (wideEnough - tooNarrow > 1) {
        const int32_t middle = tooNarrow + (wideEnough - tooNarrow) / 2;
        (Measure(context, middle).height > height ? tooNarrow : wideEnough) = middle;
    }
    return wideEnough;
}

void RSTMLContainer::Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    DrawItems(context, area, PaintBackground(context, area, isInverted));
}

void RSTMLContainer::DrawItems(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    int32_t top = area.top;
    for (const auto& item : items) {
        const int32_t height = item->Layout(context, {area.Width(), std::max(area.bottom - top + 1, 0)});
        item->Draw(context, {area.left, top, area.right, top + height - 1}, isInverted);
        top += height;
    }
}
