#pragma once

#include "gui/controls/scrolling/RScrollBar.h"

class RButton;

// Selects the visible part of a range: a scroll bar moves it, and buttons zoom in and out. The owner of the
// view listens to onChange and shows the part from GetPosition to GetEnd.
class RZoomer : public RControl {
public:
    struct Limits {
        double minimum = 0;
        double maximum = 1;
        double smallestPage = 0.1;  // the shortest part that can fill the view
    };
    struct Buttons {
        bool zoomIn = true;
        bool zoomOut = true;
        bool zoomDefault = true;
    };
    // Everything is visible at first.
    RZoomer(RControl& newParent, const RString& newName, RAxis orientation, Limits newLimits = {0, 1, 0.1},
            Buttons buttons = {true, true, true});

    double GetPosition() const noexcept { return position; }
    double GetPage() const noexcept { return page; }
    double GetEnd() const noexcept { return position + page; }
    // Sets the visible part, as far as the limits allow. If it exceeds the range, it is moved, not shortened.
    void SetView(double newPosition, double newPage);

    // These zoom and scroll as if the user did it, and post onChange.
    void ZoomIn() { ZoomInAt(position + page / 2); }
    void ZoomOut() { ZoomOutAt(position + page / 2); }
    void ZoomInAt(double point) { ZoomAt(point, page * zoomFactor); }  // the point stays where it is
    void ZoomOutAt(double point) { ZoomAt(point, page / zoomFactor); }
    void SetZoom(double ratio);  // shows this fraction of the range
    void ShowAll() { Show(limits.minimum, limits.maximum - limits.minimum); }
    void ScrollStepBack() { scrollBar.StepBack(); }
    void ScrollStepForward() { scrollBar.StepForward(); }

    const RControlUsage* GetUsage() const override;
    RStretch GetStretch() const override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    static constexpr double zoomFactor = 0.8;

    RButton* AddButton(const RString& buttonName, RStdIcon icon, void (RZoomer::*handler)());
    void OnScroll();
    void ZoomAt(double point, double newPage);
    void Show(double newPosition, double newPage);
    double LimitPage(double requested) const;

    const Limits limits;
    double position;
    double page;
    RScrollBar scrollBar;
    RButton* zoomDefault = nullptr;
    RButton* zoomOut = nullptr;
    RButton* zoomIn = nullptr;
};
