#pragma once

#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RAxis.h"

// Moves a page through a range: rows of a list, pixels of a view. Its owner says what there is to scroll, and
// listens to onChange:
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
    // No further than it has to, until a part of the range can be seen. What is longer than the page is shown
    // from its beginning. False when it was there already.
    bool RevealPart(int32_t begin, int32_t end);

    // What the user does, for code that does it in his place.
    void ScrollTo(int64_t position);
    void StepBack() { ScrollTo(int64_t{range.position} - range.step); }
    void StepForward() { ScrollTo(int64_t{range.position} + range.step); }
    void PageBack() { ScrollTo(int64_t{range.position} - range.page); }
    void PageForward() { ScrollTo(int64_t{range.position} + range.page); }
    void ScrollToMinimum() { ScrollTo(range.minimum); }
    void ScrollToMaximum() { ScrollTo(range.maximum); }

    void Paint(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override { range.grabbedAt.reset(); }
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    bool Store(int64_t position);  // true when that is another one
    void ScrollByWheel(const RSystemEvent& event);
    bool ScrollByKey(int32_t keyCode);

    RScrollRange range;
};
