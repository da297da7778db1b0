#include "gui/graphs/RGraphEditor.h"

#include <cmath>

#include "gui/controls/RControlUsage.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/layouts/RLayoutCorner.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/fonts/RFont.h"

RGraphEditor::RGraphEditor(RControl& newParent, const RString& newName, RStretch zoom)
    : RGraph(newParent, newName, *this, *this) {
    auto& bars = AddLayout<RLayoutCorner>();
    const auto add = [&](const RString& barName, RAxis axis, RLayout& side) {
        auto& zoomer = Add<RZoomer>(barName, axis, RZoomer::Limits{0, 1, 1e-8});
        zoomer.onChange.Connect(this, [](RGraphEditor& self) { self.Update(); });
        side.AddControl(zoomer);
        return &zoomer;
    };
    if (zoom.horizontal) zoomX = add("ZoomerX", RAxis::Horizontal, bars.bottom);
    if (zoom.vertical) zoomY = add("ZoomerY", RAxis::Vertical, bars.right);
}

const RControlUsage* RGraphEditor::GetUsage() const {
    static constexpr auto canZoom = [](const RControl& control) {
        const auto& self = dynamic_cast<const RGraphEditor&>(control);
        return self.zoomX || self.zoomY;
    };
    static constexpr auto canZoomBoth = [](const RControl& control) {
        const auto& self = dynamic_cast<const RGraphEditor&>(control);
        return self.zoomX && self.zoomY;
    };
    static constexpr RControlUsage::Action actions[] = {
        {"<control>Zoomers</control> below and on the right control zoom and position of the view.", canZoom},
        {"<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt + "
         "right button double click</control> and out using <control>Alt + left button double "
         "click</control>. You can also use keyboard <control>numbers 0 to 9</control> to quickly set zoom "
         "level.",
         canZoomBoth},
        {"<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into the "
         "selected rectangle if possible.",
         canZoomBoth},
        {"<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the view. "
         "This is not possible when zoomed all the way out.",
         canZoomBoth}};
    static constexpr RControlUsage usage{"Graph editor",
                                         "Graph editor will show and edit one or more graphs.", actions};
    return &usage;
}

// --- The grid --------------------------------------------------------------------------------------------

RRect RGraphEditor::GetMargins() const {
    RStyle& style = GetStyle();
    constexpr int32_t textSpace = 41, border = 5;
    int32_t left = style.ScaleX(y.hasTexts ? textSpace : border);
    for (const double end : {y.minimum, y.maximum}) {  // when zoomed in, texts can be longer
        const int32_t width = style.GetFont(RStdFont::Small).GetTextWidth(y.toText(end));
        if (y.hasTexts) left = std::max(left, width + style.ScaleX(border));
    }
    return {left, style.ScaleY(border), style.ScaleX(right ? textSpace : border),
            style.ScaleY(x.hasTexts ? 17 : border)};
}

RSize RGraphEditor::GetMinimalContentSize() {
    const RRect margins = GetMargins();
    return {margins.left + margins.right + GetStyle().ScaleX(60),
            margins.top + margins.bottom + GetStyle().ScaleY(30)};
}

RSize RGraphEditor::GetPreferredContentSize() {
    const RSize minimum = GetMinimalContentSize();
    return {minimum.width + GetStyle().ScaleX(96), minimum.height + GetStyle().ScaleY(96)};
}

void RGraphEditor::UpdateGeometry() {
    RGraph::UpdateGeometry();
    const RStyle& style = GetStyle();
    const RRect margins = GetMargins(), &client = GetClientRect();
    x.firstPixel = client.left + margins.left;
    x.lastPixel = std::max(x.firstPixel, client.right - margins.right);
    y.lastPixel = client.top + margins.top;
    y.firstPixel = std::max(y.lastPixel, client.bottom - margins.bottom);
    if (zoomX) x.viewStart = zoomX->GetPosition(), x.viewEnd = zoomX->GetEnd();
    if (zoomY) y.viewStart = 1 - zoomY->GetEnd(), y.viewEnd = 1 - zoomY->GetPosition();
    if (right) right->CopyView(y);
    // Graphs are slightly larger than the plot, so that nothing at its edges is cut off.
    const RRect area = GetPlot().Shrunk({-style.ScaleX(5), -style.ScaleY(5)});
    for (RControl* const child : GetChildren())
        if (dynamic_cast<RGraph*>(child)) RLayout::Place(*child, area);  // other graphs are inside this one

    RFont& font = GetStyle().GetFont(RStdFont::Small);
    const auto getHeight = [&](const RString&) { return font.GetLineHeight(); };
    x.LayOut([&](const RString& text) { return font.GetTextWidth(text); }, style.ScaleX(10),
             style.ScaleX(60));
    y.LayOut(getHeight, style.ScaleY(10), style.ScaleY(30));
    if (right) right->LayOut(getHeight, style.ScaleY(10), style.ScaleY(30));
}

void RGraphEditor::PaintGraph(RDrawer& drawer) {
    const RRect plot = GetPlot();
    const RColor shape = drawer.GetColor(RStdColor::Shape), light = RInvertChannels(shape);
    const RColor ink = RMultiplyAlpha(shape, 150), strong = RMultiplyAlpha(light, 120),
                 thin = RMultiplyAlpha(light, 50);
    const auto fill = [&](const RRect& area, RColor color) {
        drawer.FillRectangle(area, color, RColorOp::Alphablend);
    };
    const auto write = [&](const RRect& area, const RString& text, uint8_t flags) {
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Small), area, text, flags | RTextFlags::SingleLine,
                              ink, RColorOp::Alphablend);
    };
    const int32_t distance = drawer.ScaleX(4);  // between the plot and a text
    for (const auto& [mark, pixel, textStart] : x.lines) {
        if (pixel < plot.left || pixel > plot.right) continue;
        fill({pixel, plot.top, pixel, plot.bottom}, mark.text.IsEmpty() ? thin : strong);
        if (x.hasTexts)
            write({textStart, plot.bottom + drawer.ScaleY(2), textStart, plot.bottom}, mark.text, 0);
    }
    for (const auto& [mark, pixel, textStart] : y.lines) {
        if (pixel < plot.top || pixel > plot.bottom) continue;
        fill({plot.left, pixel, plot.right, pixel}, mark.text.IsEmpty() ? thin : strong);
        if (y.hasTexts) write({0, textStart, plot.left - distance, textStart}, mark.text, RTextFlags::Right);
    }
    for (const auto& [mark, pixel, textStart] : right ? right->lines : std::vector<RGraphAxis::Line>())
        if (pixel >= plot.top && pixel <= plot.bottom)
            write({plot.right + distance, textStart, plot.right, textStart}, mark.text, 0);
    fill({plot.left, plot.bottom, plot.right, plot.bottom}, ink);
    fill({plot.left, plot.top, plot.left, plot.bottom}, ink);
    if (!isFraming) return;
    const auto [left, last] = std::minmax({x.ToWholePixel(dragStart.x), x.ToWholePixel(dragEnd.x)});
    const auto [top, bottom] = std::minmax({y.ToWholePixel(dragStart.y), y.ToWholePixel(dragEnd.y)});
    fill({left, top, last, bottom}, RMultiplyAlpha(shape, 50));
}

// Shows the text on the side of the pointer that has room for it, on top of all graphs.
void RGraphEditor::ShowReadout(RPoint pointer, RString text, bool isPointedAt) {
    const RRect plot = GetPlot();
    if (isPointedAt && text.IsEmpty() && showsPointer && plot.Contains(pointer)) {
        const RPointF position{x.ToValue(pointer.x), y.ToValue(pointer.y)};
        text = toText ? toText(position) : x.toText(position.x) + "\n" + y.toText(position.y);
    }
    if (!readout) {
        if (text.IsEmpty()) return;
        readout = &Add<RColorBox>();
        readout->alpha = 200;
        readout->isOverlay = true;
        readout->isMouseTarget = readout->savesState = false;
    }
    readout->SetVisible(!text.IsEmpty());
    if (text.IsEmpty()) return;

    RContentDataRef content = RContentDataRef::FromText(text, RTextFlags::Center | RTextFlags::Middle);
    const RColor field = GetStyle().GetColor(RStdColor::Shape, this, RPaintState::Enabled);
    content.Change().ownTextColor = RInvertChannels(field);
    readout->SetContent(std::move(content));
    const RSize size = readout->GetMinimalContentSize();
    const int32_t distance = GetStyle().ScaleX(20);
    const bool isLeft = pointer.x + distance + size.width > plot.right;
    readout->positionInParent = {
        isLeft ? pointer.x - distance - size.width : pointer.x + distance,
        std::max(plot.top, std::min(pointer.y - size.height / 2, plot.bottom - size.height))};
    readout->SetSize(size);
    readout->Update();
}

// --- The view --------------------------------------------------------------------------------------------

void RGraphEditor::Show(RPointF a, RPointF b) {
    const auto [left, end] = std::minmax({x.ToFraction(a.x), x.ToFraction(b.x)});
    const auto [bottom, top] = std::minmax({y.ToFraction(a.y), y.ToFraction(b.y)});
    if (zoomX) zoomX->SetView(left, end - left);
    if (zoomY) zoomY->SetView(1 - top, top - bottom);
    Update();
}

RGraphHandle RGraphEditor::Find(const RGraphPoint& mouse) {
    if (!(mouse.modifiers & RSystemEvent::Alt) || !(zoomX || zoomY)) return {};
    return {mouse.modifiers & RSystemEvent::Control ? View : Frame};
}

RGraphHandle RGraphEditor::Press(const RGraphPoint& mouse) {
    const RGraphHandle handle = RGraphModel::Press(mouse);
    isFraming = handle.kind == Frame;
    dragStart = dragEnd = {mouse.x, mouse.y};
    return handle;
}

RGraphHandle RGraphEditor::Move(const RGraphHandle& handle, const RGraphPoint&, const RGraphPoint& to) {
    dragEnd = {to.x, to.y};
    if (handle.kind == Frame) return handle;
    // Scroll so that the grabbed point stays under the pointer.
    const RPointF by{dragStart.x - to.x, dragStart.y - to.y};
    Show({x.ToValue(x.firstPixel) + by.x, y.ToValue(y.firstPixel) + by.y},
         {x.ToValue(x.lastPixel) + by.x, y.ToValue(y.lastPixel) + by.y});
    return handle;
}

void RGraphEditor::End(const RGraphHandle&, bool isReleased) {
    if (std::exchange(isFraming, false) && isReleased && dragStart.x != dragEnd.x && dragStart.y != dragEnd.y)
        Show(dragStart, dragEnd);
}

bool RGraphEditor::OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) {
    const auto zoom = wheelSteps > 0 ? &RZoomer::ZoomInAt : &RZoomer::ZoomOutAt;
    if (zoomX) (zoomX->*zoom)(x.ToFraction(mouse.x));
    if (zoomY) (zoomY->*zoom)(1 - y.ToFraction(mouse.y));
    return zoomX || zoomY;
}

bool RGraphEditor::OnEvent(const RSystemEvent& event) {
    const bool isNearer = event.type == RSystemEvent::RightDoubleClick;
    const bool isForView =
        (isNearer || event.type == RSystemEvent::LeftDoubleClick) && (event.modifiers & RSystemEvent::Alt);
    return isForView ? OnWheel(GetPoint(ToControl(event)), isNearer ? 1 : -1) : RGraph::OnEvent(event);
}

RStdCursor RGraphEditor::GetHandleCursor(const RGraphHandle& handle) const {
    return handle.kind == View ? RStdCursor::Move : RStdCursor::Cross;
}

bool RGraphEditor::OnKey(const RSystemEvent& event) {
    if (event.type == RSystemEvent::Character) {
        if (event.character < u'0' || event.character > u'9') return false;
        const double part = std::pow(0.75, (event.character - u'0' + 9) % 10);
        if (zoomX) zoomX->SetZoom(part);
        if (zoomY) zoomY->SetZoom(part);
        return zoomX || zoomY;
    }
    const bool isHorizontal = event.keyCode == RKey::Left || event.keyCode == RKey::Right;
    const bool isBackward = event.keyCode == RKey::Left || event.keyCode == RKey::Up;
    RZoomer* const zoomer = isHorizontal ? zoomX : zoomY;
    if (!zoomer || event.keyCode < RKey::Left || event.keyCode > RKey::Down) return false;
    if (event.type == RSystemEvent::KeyDown)
        isBackward ? zoomer->ScrollStepBack() : zoomer->ScrollStepForward();
    return true;
}
