#include "gui/graphs/RGraph.h"

#include "gui/controls/RStyle.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/system/RWindows.h"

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

RGraph::RGraph(RControl& itsEditor, const RString& newName, RGraphModel* newModel)
    : RControl(FindTopmost(itsEditor), newName),
      editor(dynamic_cast<RGraph&>(itsEditor).editor),
      model(newModel) {
    SetControlType(RControlType::NoBackground);
    isTabStop = false;
    isClickThrough = usesParentHelp = true;
    GetParent()->SetClientControl(this);
}

RGraph::RGraph(RControl& newParent, const RString& newName, RGraphEditor& self, RGraphModel& view)
    : RControl(newParent, newName), editor(self), model(&view) {}

void RGraph::Actualise() {
    const RGraphModel::Change change = model ? model->Synchronize() : RGraphModel::Change::None;
    if (change == RGraphModel::Change::Foreign) dragged = {};
    InvalidateChanges();
    if (change == RGraphModel::Change::Own) PostChangeEvent();
}

// --- The mouse -------------------------------------------------------------------------------------------

RPoint RGraph::GetOffset() const {
    return GetWindowPosition() - editor.GetWindowPosition();
}

RGraphPoint RGraph::GetPoint(RPoint point, uint8_t modifiers, RPointF grip) const {
    constexpr double finger = 2.5;
    constexpr int32_t unit = 100;  // keeps style sizes like 1.5 exact
    const RGraphAxis &x = editor.x, &y = editor.y;
    const RPoint place = point + GetOffset();
    RGraphPoint at{
        .x = x.ToValue(place.x) + grip.x, .y = y.ToValue(place.y) + grip.y, .modifiers = modifiers};
    at.grid = {x.Snap(at.x), y.Snap(at.y)};
    at.pixel = {x.GetPixelSize() * GetStyle().ScaleX(unit) / unit,
                y.GetPixelSize() * GetStyle().ScaleY(unit) / unit};
    at.reach = RWindows::Get().canMovePointer ? 1 : finger;
    return at;
}

void RGraph::Grab(uint8_t modifiers) {
    const RGraphPoint pointer = GetPoint(lastPlace, modifiers);
    const RPointF place = model->Grab(dragged, pointer);
    dragGrip = {place.x - pointer.x, place.y - pointer.y};
    dragModifiers = modifiers;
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
    RGraphPoint at = GetPoint(ToControl(event), event.modifiers);
    at.isDoubleClick = event.type == RSystemEvent::LeftDoubleClick;
    const bool isPress = event.type <= RSystemEvent::MiddleDown || at.isDoubleClick;
    const bool isRelease = event.type >= RSystemEvent::LeftUp && event.type <= RSystemEvent::MiddleUp;
    const bool isWheel = event.type == RSystemEvent::MouseWheel;

    const RGraphHandle before = dragged;
    const RPoint place = ToControl(event);
    if (isPress && !before) {
        dragged = model->Press(at);
        if (!dragged) return event.type == RSystemEvent::RightDown;  // a context menu may follow
        dragButton = event.GetButton();
        hasMoved = false;
        lastPlace = place;
        Grab(event.modifiers);
    }
    if (before && event.type == RSystemEvent::MouseMove) {
        hasMoved |= place != lastPlace;
        if (event.modifiers != dragModifiers) Grab(event.modifiers);
        dragged = model->Move(before, GetPoint(lastPlace, event.modifiers, dragGrip),
                              GetPoint(place, event.modifiers, dragGrip));
    }
    if (before && isRelease && event.GetButton() == dragButton) {
        model->End(std::exchange(dragged, {}), true);
        if (model->Find(at) == before) onHandleClick.Post({{this}, before, hasMoved});
    }
    if (isWheel && !model->OnWheel(at, event.GetWheelSteps())) return false;
    const bool isHeld = before && place != lastPlace && LocksPointer(before, event.modifiers);
    if (!isHeld || !SetCursorPos(lastPlace)) lastPlace = place;
    if (before || dragged || isWheel) Actualise();
    Describe(lastPlace);
    if (isPress) editor.SetFocus();  // comes last, because the control that loses the focus may run any code
    return true;
}

RStdCursor RGraph::GetCursor(RPoint point) {
    const RGraphHandle handle = dragged ? dragged : FindAt(point);
    return handle ? GetHandleCursor(handle) : GetParent()->GetCursor(point + GetRectInParent().Corner());
}

void RGraph::Describe(RPoint pointer) {
    const bool isPointedAt = dragged || IsHovered();
    const RGraphHandle handle = dragged || describesOnlyHeld || !isPointedAt ? dragged : FindAt(pointer);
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
