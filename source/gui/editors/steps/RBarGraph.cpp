#include "gui/editors/steps/RBarGraph.h"

#include <algorithm>
#include <cmath>

#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RRounding.h"

namespace {

enum Kind : int32_t { Pen = 1, Eraser };

}  // namespace

int32_t RBarModel::GetCount() const noexcept {
    return std::clamp(count.Get(), 0, static_cast<int32_t>(numbers.size()));
}

double RBarModel::Get(int32_t index) const noexcept {
    return numbers[static_cast<size_t>(index)];
}

RGraphHandle RBarModel::Find(const RGraphPoint& mouse) {
    const auto index = RNarrow<int32_t>(std::floor(mouse.x));
    return index >= 0 && index < GetCount() ? RGraphHandle{Pen, index} : RGraphHandle();
}

RGraphHandle RBarModel::Press(const RGraphPoint& mouse) {
    const bool isErasing = mouse.modifiers & RSystemEvent::RightButton;
    if (mouse.modifiers & RSystemEvent::MiddleButton || !Find(mouse)) return {};
    return Move({isErasing ? Eraser : Pen}, mouse, mouse);
}

// Draws all numbers between both points, because a fast mouse skips some.
RGraphHandle RBarModel::Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) {
    const auto [first, last] = std::minmax({std::floor(from.x), std::floor(to.x)});
    const int32_t end = std::min(RNarrow<int32_t>(last) + 1, GetCount());
    for (int32_t index = std::max(RNarrow<int32_t>(first), 0); index < end; ++index) {
        const double fraction =
            first == last ? 1 : std::clamp((index + 0.5 - from.x) / (to.x - from.x), 0.0, 1.0);
        const bool isLast = index == RNarrow<int32_t>(std::floor(to.x));
        const double drawn = isLast ? to.y : std::lerp(from.y, to.y, fraction);
        const double number = handle.kind == Eraser ? range.base : drawn;
        numbers[static_cast<size_t>(index)] =
            static_cast<float>(std::clamp(number, range.minimum, range.maximum));
        if (onSet) onSet(index);
        isChanged = true;
    }
    return {handle.kind, std::clamp(RNarrow<int32_t>(std::floor(to.x)), 0, std::max(0, GetCount() - 1))};
}

// --- The graph -------------------------------------------------------------------------------------------

RBarGraph::RBarGraph(RControl& newParent, const RString& newName, std::span<RAtomicValue<float>> numbers,
                     const RAtomicValue<int32_t>& count, RBarModel::Range range)
    : RGraph(newParent, newName, &model), model(numbers, count, range) {
    RUpdateOnRefresh(*this, [this] { ShowChanges(); });
}

void RBarGraph::ShowChanges() {
    std::vector<double> current;
    for (int32_t index = 0; index < model.GetCount(); ++index)
        current.push_back(model.Get(index));
    if (current.size() != shown.size() || editor.x.maximum != model.GetCount()) {
        editor.x.maximum = std::max(1, model.GetCount());
        editor.x.marks.clear();
        editor.x.AddMarks(1, "{0}");
        editor.Update();
    }
    if (shown == current) return;
    shown = std::move(current);
    Invalidate();
}

RString RBarGraph::GetHandleText(const RGraphHandle& handle) const {
    return handle.index < model.GetCount() ? editor.y.toText(model.Get(handle.index)) : RString();
}

void RBarGraph::PaintGraph(RDrawer& drawer) {
    const RDrawerClipSaver inside(drawer, editor.GetPlot());
    const RColor ink = GetGraphColor(drawer);
    const RColor fills[] = {RMultiplyAlpha(ink, 100), RMultiplyAlpha(ink, 80)};
    const int32_t baseline = editor.y.ToWholePixel(model.range.base);
    for (int32_t index = 0; index < model.GetCount(); ++index) {
        constexpr int32_t minimalWidth = 3;  // narrower bars have no frame
        const int32_t left = editor.x.ToWholePixel(index), right = editor.x.ToWholePixel(index + 1) - 1;
        const int32_t top = editor.y.ToWholePixel(model.Get(index));
        const RRect bar{left, std::min(top, baseline), std::max(left, right), std::max(top, baseline)};
        drawer.FillRectangle(bar, fills[index % 2], RColorOp::Alphablend);
        if (IsEnabled() && bar.Width() >= minimalWidth) drawer.Rectangle(bar, ink, RColorOp::Alphablend);
    }
}
