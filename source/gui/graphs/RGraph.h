#pragma once

#include <optional>

#include "gui/controls/RControl.h"
#include "gui/graphs/RGraphModel.h"

class RGraphEditor;

struct ROnGraphClickParams : ROnNotifyParams {
    RGraphHandle handle;
};

// A graph on the grid of a graph editor. Later graphs lie on top of earlier ones:
//
//     auto& editor = window.Add<RGraphEditor>("equalizer");
//     editor.Add<REqualizerCurve>("curve", equalizer);
//     editor.Add<REqualizerPoints>("points", equalizer);
//
// Each graph is painted separately, on top of those below it. So put anything that moves all the time into a
// graph of its own, which then repaints only the areas that have changed. Each graph is the parent of the one
// on top of it: hiding or deleting a graph does the same to all graphs above.
//
// Derived classes paint in the pixel coordinates of the editor's axes. If the user can drag something in the
// graph, it needs a model. This class passes the mouse to the model; where the model finds no handle, the
// mouse is passed on to the graph below. This class also manages drags, and ends them when the button is
// released, when the mouse capture is lost, or when something else has changed the dragged object. onChange
// reports changes by the user. After any other change, call Actualise.
class RGraph : public RControl {
public:
    explicit RGraph(RControl& newParent, const RString& newName = {}, RGraphModel* newModel = nullptr);

    // After changes, call Invalidate.
    RStdColor styleColor = RStdColor::Shape;
    std::optional<RColor> ownColor;  // instead of the style's
    double opacity = 1;

    REvent<ROnGraphClickParams> onHandleClick;  // a handle was pressed, and released over it
    // Returns the handle at a position, for a context menu for instance.
    RGraphHandle FindAt(RPoint point) const { return model ? model->Find(GetPoint(point)) : RGraphHandle(); }

    void Actualise() override;
    void PaintContent(RDrawer& drawer) final;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override;
    bool IsMouseTargetAt(RPoint point) const override;
    RStdCursor GetCursor(RPoint point) final;

protected:
    RGraph(RControl& newParent, const RString& newName, RGraphEditor& newEditor, RGraphModel& newModel);

    virtual void PaintGraph(RDrawer& drawer) = 0;
    RColor GetGraphColor(const RDrawer& drawer) const;
    // Schedules a repaint of an area that is given in the pixels of the editor.
    void InvalidateInEditor(const RRect& area) { InvalidateRect(area.Moved(RPoint() - GetOffset())); }
    virtual void InvalidateChanges() { Invalidate(); }
    virtual RStdCursor GetHandleCursor(const RGraphHandle&) const { return RStdCursor::Move; }
    virtual RString GetHandleText(const RGraphHandle&) const { return {}; }  // shown beside the pointer
    // Returns true if the pointer has to stay in place while this handle is dragged, so that it never reaches
    // the edge of the screen. Not all systems can do that.
    virtual bool LocksPointer(const RGraphHandle&, uint8_t /*modifiers*/) const { return false; }
    virtual bool OnKey(const RSystemEvent&) { return false; }
    RGraphPoint GetPoint(RPoint point, uint8_t modifiers = GetKeyState()) const;

    RGraphEditor& editor;
    bool describesOnlyDragged = false;

private:
    RPoint GetOffset() const;  // position of this graph in the editor
    bool OfferKey(const RSystemEvent& event);
    void Describe(RPoint pointer);

    RGraphModel* const model;
    RGraphHandle dragged;
    uint8_t dragButton = 0;
    RPoint lastPosition;  // last position of the pointer
};
