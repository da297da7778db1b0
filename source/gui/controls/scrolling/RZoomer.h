#pragma once

#include "gui/controls/scrolling/RScrollBar.h"

class RButton;

// Which part of a range one sees: a scroll bar moves it, and buttons make it smaller and larger. The owner of
// the view listens to onChange and shows what lies between GetPosition and GetEnd.
class RZoomer : public RControl {
public:
    struct Limits {
        double minimum = 0;
        double maximum = 1;
        double smallestPage = 0.1;  // that can be seen alone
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
    // As near as the limits let it. The zoom comes first: the page stays inside the range as it is.
    void SetView(double newPosition, double newPage);

    // What the user does, for code that does it in his place.
    void ZoomIn() { ZoomInAt(position + page / 2); }
    void ZoomOut() { ZoomOutAt(position + page / 2); }
    void ZoomInAt(double point) { ZoomAt(point, page * zoomFactor); }  // the point stays where it is
    void ZoomOutAt(double point) { ZoomAt(point, page / zoomFactor); }
    void SetZoom(double ratio);  // a page that is so much of the range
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
    double LimitPage(double wanted) const;

    const Limits limits;
    double position;
    double page;
    RScrollBar scrollBar;
    RButton* zoomDefault = nullptr;
    RButton* zoomOut = nullptr;
    RButton* zoomIn = nullptr;
};
