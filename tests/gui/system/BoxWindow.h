#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/system/RNativeWindow.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

// The simplest part of a window: a rectangle in one color, which can contain others.
class Box : public RWindowPart {
public:
    Box(RNativeWindow& boxWindow, Box* boxParent, const RRect& rect, RColor boxColor)
        : color(boxColor), window(boxWindow), parent(boxParent) {
        Place(rect);
    }

    Box& Add(const RRect& rect, RColor boxColor) {
        return *children.emplace_back(std::make_unique<Box>(window, this, rect, boxColor));
    }
    void Place(const RRect& rect) {
        size = rect.Size();
        position = rect.Corner() + (parent ? parent->position : RPoint());
        visible = RRect::FromCorner({}, size);
        if (parent) visible = visible.Intersection(parent->visible.Moved(parent->position - position));
    }
    void Invalidate() { InvalidateRect(visible); }

    RWindowPart* GetParent() const noexcept override { return parent; }
    RWindowPart* GetPart(size_t index) const noexcept override {
        return index < children.size() ? children[index].get() : nullptr;
    }
    bool IsVisible() const noexcept override { return isVisible; }
    RSize GetSize() const noexcept override { return size; }
    RPoint GetWindowPosition() const noexcept override { return position; }
    const RRect& GetVisibleRect() const noexcept override { return visible; }
    bool HasImage() const noexcept override { return hasImage; }
    void InvalidateRect(const RRect& area) override { window.InvalidatePart(*this, area); }
    void PaintImage(RBitmap& background) override {
        painted.push_back(background.ClipRect());
        if (onPaint) onPaint();
        RDrawerToRBitmap(background).FillRectangle(background.Bounds(), color, RColorOp::Alphablend);
    }
    void OnTimer() override { ++ticks; }

    std::vector<RRect> TakePainted() { return std::exchange(painted, {}); }

    RColor color;
    bool isVisible = true;
    bool hasImage = true;
    std::function<void()> onPaint;
    int32_t ticks = 0;

private:
    RNativeWindow& window;
    Box* const parent;
    std::vector<std::unique_ptr<Box>> children;
    RSize size;
    RPoint position;
    RRect visible;
    std::vector<RRect> painted;  // the areas that were painted, one for each time
};

// A window of boxes, which records its events.
class BoxWindow : public RNativeWindow {
public:
    explicit BoxWindow(const RRect& rect, RColor color = {90, 80, 70, 255})
        : root(*this, nullptr, RRect::FromCorner({}, rect.Size()), color) {
        RWindows::GetSystem().CreateNativeWindow(*this, "boxes", true, rect);
    }
    virtual ~BoxWindow() { RWindows::GetSystem().DestroyNativeWindow(*this); }

    std::vector<RSystemEvent::Type> TakeEvents() {
        std::vector<RSystemEvent::Type> types;
        for (const RSystemEvent& event : std::exchange(events, {}))
            types.push_back(event.type);
        return types;
    }

    RWindowPart& GetRootPart() noexcept override { return root; }
    bool RouteEvent(const RSystemEvent& event) override {
        events.push_back(event);
        if (event.type == RSystemEvent::WindowActivation) isActive = event.isActive;
        return onEvent && onEvent(event);
    }
    bool IsBlocked() override { return dialog; }
    bool IsActive() const noexcept override { return isActive; }
    void Activate() override { RWindows::GetSystem().ActivateWindow(dialog ? *dialog : *this); }
    bool TakesMouseWhileInactive(RPoint point) override { return takesMouse.Contains(point); }
    bool ClosesWhenDeactivated() const noexcept override { return closesWhenDeactivated; }
    const RNativeWindow* GetOpener() const noexcept override { return opener; }
    void ShowPointer() override { ++pointersShown; }
    void OnPointerLeft() override { ++pointersLeft; }
    void OnCaptureLost() override { ++capturesLost; }
    void OnNativeResized(RSize size) override {
        root.Place(RRect::FromCorner({}, size));
        if (onResize) onResize();
    }
    RSize GetMinimalWindowSize() const noexcept override { return {50, 40}; }
    RSize GetMaximalWindowSize() const noexcept override {
        return canBeResized ? RSize{500, 40} : GetMinimalWindowSize();
    }
    void OnCloseRequest() override { ++closeRequests; }
    bool AcceptsFiles() const noexcept override { return true; }
    bool OnFilesDropped(const RStringList& paths) override {
        if (onFiles) onFiles(paths);
        return true;
    }

    Box root;
    std::vector<RSystemEvent> events;
    std::function<bool(const RSystemEvent&)> onEvent;
    std::function<void()> onResize;
    std::function<void(const RStringList&)> onFiles;
    RNativeWindow* dialog = nullptr;  // an open dialog, which must be closed first
    const RNativeWindow* opener = nullptr;
    RRect takesMouse;
    bool isActive = false;
    bool closesWhenDeactivated = false;
    bool canBeResized = true;
    int32_t pointersShown = 0;
    int32_t pointersLeft = 0;
    int32_t capturesLost = 0;
    int32_t closeRequests = 0;
};
