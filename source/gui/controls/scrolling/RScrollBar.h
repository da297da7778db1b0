#pragma once

#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RAxis.h"

// Scrolls a page through a range, such as the rows of a list or the pixels of a view. Its owner sets the
// range and listens to onChange:
//
//     bar.SetRange({.maximum = rowCount - 1, .page = visibleRows, .position = bar.GetPosition()});
//     bar.onChange.Connect(this, &List::OnScrollBarChange);
//
// It is disabled while everything is visible.
class RScrollBar : public RControl {
public:
    RScrollBar(RControl& newParent, const RString& newName, RAxis newOrientation);

    RAxis GetOrientation() const noexcept;
    void SetOrientation(RAxis newOrientation);

    const RScrollRange& GetRange() const noexcept { return range; }
    // Limits the page to the range, and the position so that the page stays inside.
    void SetRange(const RScrollRange& newRange);
    void Disable() { SetRange({.page = 1}); }  // there is nothing to scroll

    int32_t GetPosition() const noexcept { return range.position; }  // where the page begins
    void SetPosition(int64_t position) { Store(position); }
    // Scrolls no further than necessary to make this part of the range visible. If the part is longer than
    // the page, its beginning is shown. Returns false if nothing had to be scrolled.
    bool RevealPart(int32_t begin, int32_t end);

    // These scroll as if the user did it, and post onChange if the position changes.
    void ScrollTo(int64_t position);
    void StepBack() { ScrollTo(int64_t{range.position} - range.step); }
    void StepForward() { ScrollTo(int64_t{range.position} + range.step); }
    void PageBack() { ScrollTo(int64_t{range.position} - range.page); }
    void PageForward() { ScrollTo(int64_t{range.position} + range.page); }
    void ScrollToMinimum() { ScrollTo(range.minimum); }
    void ScrollToMaximum() { ScrollTo(range.maximum); }

    void Paint(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override { range.dragOffset.reset(); }
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    bool Store(int64_t position);  // returns true if the position changes
    void ScrollByWheel(const RSystemEvent& event);
    bool ScrollByKey(int32_t keyCode);

    RScrollRange range;
};
