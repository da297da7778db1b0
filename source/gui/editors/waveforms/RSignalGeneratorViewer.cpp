#include "gui/editors/waveforms/RSignalGeneratorViewer.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStyle.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorFunctions.h"

RSignalGeneratorViewer::RSignalGeneratorViewer(RControl& newParent, const RString& newName,
                                               RSignalGenerator& shownGenerator)
    : RControl(newParent, newName), generator(shownGenerator) {
    SetControlType(RControlType::Control);
    isTabStop = false;
    RUpdateOnRefresh(*this, [this] {
        generator.UpdateIfPending();  // in case no audio is running that does it
        ShowTable();
    });
}

void RSignalGeneratorViewer::ShowTable() {
    {
        const RSynchronizerLock guard(generator.lock);
        if (shown == generator.GetTable()) return;
        shown = generator.GetTable();
    }
    Invalidate();
}

RSize RSignalGeneratorViewer::GetMinimalContentSize() {
    return {1, GetStyle().ScaleY(92)};
}

void RSignalGeneratorViewer::PaintContent(RDrawer& drawer) {
    const RRect& client = GetClientRect();
    const int32_t border = drawer.ScaleX(5);
    const RRect plot{client.left + border, client.top + border, client.right - border,
                     client.bottom - border};
    if (client.IsEmpty()) return;
    const RColor color = drawer.GetColor(RStdColor::Shape);
    const RColor line = RMultiplyAlpha(color, 200), fill = RMultiplyAlpha(color, 100);
    const int32_t middle = (client.top + client.bottom) / 2;
    drawer.FillRectangle({client.left + border, middle, client.right - border, middle},
                         RMultiplyAlpha(color, 80), RColorOp::Alphablend);
    if (plot.Width() < 2 || plot.Height() < 2) return;

    const double height = (plot.Height() - 1) / 2.0;
    const auto getRow = [&](double column) {
        const double position = (column - plot.left) * (static_cast<double>(shown.size() - 1) / plot.Width());
        const auto point = static_cast<size_t>(position);
        return plot.bottom -
               height * (1 + std::lerp(shown[point], shown[point + 1], position - std::floor(position)));
    };
    RPaintCurve(drawer, {RGetLineWidth(GetStyle()), plot, middle, getRow}, {line, fill, fill});
}

// --- The phase -------------------------------------------------------------------------------------------

void RSignalGeneratorViewer::SetPhase(double phase) {
    generator.operations.phase = std::clamp(phase, -1.0, 1.0);
    PostChangeEvent();
}

bool RSignalGeneratorViewer::OnEvent(const RSystemEvent& event) {
    const RPoint position = ToControl(event);
    const double phase = generator.operations.phase;
    const double width = std::max(1, GetClientRect().Width());
    switch (event.type) {
        case RSystemEvent::LeftDown:
            anchor = position;
            return true;
        case RSystemEvent::LeftUp:
            return true;
        case RSystemEvent::LeftDoubleClick:
            anchor = position;
            SetPhase(0);
            return true;
        case RSystemEvent::MouseWheel:
            SetPhase(phase + 0.01 * event.GetWheelSteps());
            return true;
        case RSystemEvent::MouseMove:
            if (!IsPressed()) return RControl::OnEvent(event);
            if (position.x != anchor.x) SetPhase(phase + (position.x - anchor.x) / width);
            // If the system can't move the pointer back, the next step begins at its new position.
            if (position != anchor && !SetCursorPos(anchor)) anchor = position;
            return true;
        default:
            return RControl::OnEvent(event);
    }
}

RStdCursor RSignalGeneratorViewer::GetCursor(RPoint) {
    return IsPressed() ? RStdCursor::Hollow : RStdCursor::ArrowLeftRight;
}
