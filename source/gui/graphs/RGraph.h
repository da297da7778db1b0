#pragma once

#include <optional>

#include "gui/controls/RControl.h"
#include "gui/graphs/RGraphModel.h"

class RGraphEditor;

struct ROnGraphClickParams : ROnNotifyParams {
    RGraphHandle handle;
    bool isDrag = false;  // the mouse has moved in between
};

// A graph on the grid of a graph editor. Later ones lie on top:
//
//     auto& editor = window.Add<RGraphEditor>("equalizer");
//     editor.Add<REqualizerCurve>("curve", equalizer);
//     editor.Add<REqualizerPoints>("points", equalizer);
//
// Each is painted alone, onto what lies below. So what moves all the time is a graph of its own, and paints
// only where it has changed. Who hides or deletes a graph takes along those on top of it.
//
// A derived class paints, in the pixels of the editor's axes. When there is something to take hold of it has
// a model, to which this class brings the mouse; where the model finds nothing, the mouse is for what lies
// below. This class owns the drag, too, and ends it when the button is up, when something takes the mouse
// away, or when somebody else has changed what is dragged. onChange tells of the user's changes; after those
// of others, call Actualise.
class RGraph : public RControl {
public:
    explicit RGraph(RControl& itsEditor, const RString& newName = {}, RGraphModel* newModel = nullptr);

    // After changes, call Invalidate.
    RStdColor styleColor = RStdColor::Shape;
    std::optional<RColor> ownColor;  // instead of the style's
    double opacity = 1;

    REvent<ROnGraphClickParams> onHandleClick;  // pressed, and released over it
    // What is at a place, for a menu for instance.
    RGraphHandle FindAt(RPoint point) const { return model ? model->Find(GetPoint(point)) : RGraphHandle(); }

    void Actualise() override;
    void PaintContent(RDrawer& drawer) final;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override;
    bool IsMouseTargetAt(RPoint point) const override;
    RStdCursor GetCursor(RPoint point) final;

protected:
    RGraph(RControl& newParent, const RString& newName, RGraphEditor& self, RGraphModel& view);

    virtual void PaintGraph(RDrawer& drawer) = 0;
    RColor GetInk(const RDrawer& drawer) const;
    // Repaints an area that is given in the editor's pixels, soon.
    void InvalidateInEditor(const RRect& area) { InvalidateRect(area.Moved(RPoint() - GetOffset())); }
    virtual void InvalidateChanges() { Invalidate(); }
    virtual RStdCursor GetHandleCursor(const RGraphHandle&) const { return RStdCursor::Move; }
    virtual RString GetHandleText(const RGraphHandle&) const { return {}; }  // beside the pointer
    // Whether the pointer stays where it is during such a drag, where it can: so it never gets to an edge.
    virtual bool HoldsPointer(const RGraphHandle&, uint8_t /*modifiers*/) const { return false; }
    virtual bool OnKey(const RSystemEvent&) { return false; }
    RGraphPoint GetPoint(RPoint point, uint8_t modifiers = GetKeyState(), RPointF grip = {}) const;

    RGraphEditor& editor;
    bool describesOnlyHeld = false;

private:
    RPoint GetOffset() const;  // from here to the editor
    bool OfferKey(const RSystemEvent& event);
    void Grab(uint8_t modifiers);
    void Describe(RPoint pointer);

    RGraphModel* const model;
    RGraphHandle dragged;
    bool hasMoved = false;  // since the press
    uint8_t dragButton = 0;
    uint8_t dragModifiers = 0;
    RPointF dragGrip{};  // from the pointer to what it drags
    RPoint lastPlace;    // where the pointer was
};
