#include "gui/graphs/RGraph.h"

#include "gui/controls/RStyle.h"
#include "gui/graphs/RGraphEditor.h"

namespace {

RGraph* FindNext(const RControl& graph) {
    for (RControl* const child : graph.GetChildren())
        if (auto* const next = dynamic_cast<RGraph*>(child)) return next;
    return nullptr;
}

// Controls are painted on top of their parent, so each graph is a child of the graph below it.
RControl& FindTopmost(RControl& editor) {
    RControl* topmost = &editor;
    while (RGraph* const next = FindNext(*topmost))
        topmost = next;
    return *topmost;
}

}  // namespace

RGraph::RGraph(RControl& newParent, const RString& newName, RGraphModel* newModel)
    : RControl(FindTopmost(newParent), newName),
      editor(dynamic_cast<RGraph&>(newParent).editor),
      model(newModel) {
    SetControlType(RControlType::NoBackground);
    isTabStop = false;
    isClickThrough = usesParentHelp = true;
    GetParent()->SetClientControl(this);
}

RGraph::RGraph(RControl& newParent, const RString& newName, RGraphEditor& newEditor, RGraphModel& newModel)
    : RControl(newParent, newName), editor(newEditor), model(&newModel) {}

void RGraph::Actualise() {
    const RGraphModel::Change change = model ? model->Synchronize() : RGraphModel::Change::None;
    if (change == RGraphModel::Change::External) dragged = {};
    InvalidateChanges();
    if (change == RGraphModel::Change::Own) PostChangeEvent();
}

// --- The mouse -------------------------------------------------------------------------------------------

RPoint RGraph::GetOffset() const {
    return GetWindowPosition() - editor.GetWindowPosition();
}

RGraphPoint RGraph::GetPoint(RPoint point, uint8_t modifiers) const {
    constexpr int32_t unit = 100;  // keeps style sizes like 1.5 exact
    const RGraphAxis &x = editor.x, &y = editor.y;
    const RPoint position = point + GetOffset();
    RGraphPoint mouse{.x = x.ToValue(position.x), .y = y.ToValue(position.y), .modifiers = modifiers};
    mouse.grid = {x.Snap(mouse.x), y.Snap(mouse.y)};
    mouse.pixel = {x.GetPixelSize() * GetStyle().ScaleX(unit) / unit,
                   y.GetPixelSize() * GetStyle().ScaleY(unit) / unit};
    return mouse;
}

void RGraph::OnPressCancelled() {
    if (dragged) model->End(std::exchange(dragged, {}), false);
    Actualise();
}

// The editor has the keyboard focus and offers each key to its graphs, the topmost first. Keys are ignored
// during a drag.
bool RGraph::OfferKey(const RSystemEvent& event) {
    std::vector<RGraph*> graphs;
    for (RGraph* graph = this; graph; graph = FindNext(*graph))
        graphs.push_back(graph);
    return std::any_of(graphs.begin(), graphs.end(), [](const RGraph* graph) { return graph->dragged; }) ||
           std::any_of(graphs.rbegin(), graphs.rend(),
                       [&](RGraph* graph) { return graph->isMouseTarget && graph->OnKey(event); });
}

// While Alt is down, the mouse controls the editor's view. Otherwise a graph also accepts the mouse where a
// graph on top of it does, because that one is its child.
bool RGraph::IsMouseTargetAt(RPoint point) const {
    if (this == &editor || dragged) return isMouseTarget;
    const bool isForView = GetKeyState() & RSystemEvent::Alt;
    return !isForView && ((isMouseTarget && FindAt(point)) || ChildAt(point + GetWindowPosition()));
}

bool RGraph::OnEvent(const RSystemEvent& event) {
    if (event.IsKeyboard() && OfferKey(event)) return true;
    if (!model || !isMouseTarget || !event.IsMouse()) return RControl::OnEvent(event);
    if (event.type == RSystemEvent::RightDoubleClick || event.type == RSystemEvent::MiddleDoubleClick)
        return false;  // a normal press will follow
    RGraphPoint mouse = GetPoint(ToControl(event), event.modifiers);
    mouse.isDoubleClick = event.type == RSystemEvent::LeftDoubleClick;
    const bool isPress = event.type <= RSystemEvent::MiddleDown || mouse.isDoubleClick;
    const bool isRelease = event.type >= RSystemEvent::LeftUp && event.type <= RSystemEvent::MiddleUp;
    const bool isWheel = event.type == RSystemEvent::MouseWheel;

    const RGraphHandle before = dragged;
    const RPoint position = ToControl(event);
    if (isPress && !before) {
        dragged = model->Press(mouse);
        if (!dragged) return event.type == RSystemEvent::RightDown;  // a context menu may follow
        dragButton = event.GetButton();
        lastPosition = position;
    }
    if (before && event.type == RSystemEvent::MouseMove && position != lastPosition)
        dragged = model->Move(before, GetPoint(lastPosition, event.modifiers), mouse);
    if (before && isRelease && event.GetButton() == dragButton) {
        model->End(std::exchange(dragged, {}), true);
        if (model->Find(mouse) == before) onHandleClick.Post({{this}, before});
    }
    if (isWheel && !model->OnWheel(mouse, event.GetWheelSteps())) return false;
    const bool isPointerLocked = before && position != lastPosition && LocksPointer(before, event.modifiers);
    if (!isPointerLocked || !SetCursorPos(lastPosition)) lastPosition = position;
    if (before || dragged || isWheel) Actualise();
    Describe(lastPosition);
    if (isPress) editor.SetFocus();  // comes last, because the control that loses the focus may run any code
    return true;
}

RStdCursor RGraph::GetCursor(RPoint point) {
    const RGraphHandle handle = dragged ? dragged : FindAt(point);
    return handle ? GetHandleCursor(handle) : GetParent()->GetCursor(point + GetRectInParent().Corner());
}

void RGraph::Describe(RPoint pointer) {
    const bool isPointedAt = dragged || IsHovered();
    const RGraphHandle handle = dragged || describesOnlyDragged || !isPointedAt ? dragged : FindAt(pointer);
    editor.ShowReadout(pointer + GetOffset(), handle ? GetHandleText(handle) : RString(), isPointedAt);
}

// --- Painting --------------------------------------------------------------------------------------------

RColor RGraph::GetGraphColor(const RDrawer& drawer) const {
    RColor ink = ownColor.value_or(drawer.GetColor(styleColor));
    ink.alpha = static_cast<uint8_t>(std::clamp(ink.alpha * opacity, 1.0, 255.0));
    return ink;
}

void RGraph::PaintContent(RDrawer& drawer) {
    RDrawer view(drawer, RPoint() - GetOffset());
    PaintGraph(view);
}
