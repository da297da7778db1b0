#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/scrolling/RScrollBar.h"

// Shows a part of a panel that may be larger, with scroll bars to move it.
//
//     auto& scroller = window.Add<RScroller>("modules");
//     for (Module& module : modules)
//         scroller.contents.Add<ModulePanel>(module.name, module);
//     scroller.Actualise();
//
// Along an axis without a scroll bar, the scroller is as large as the panel needs to be.
class RScroller : public RControl {
public:
    RScroller(RControl& newParent, const RString& newName, RStretch bars = {false, true},
              RControlType type = RControlType::Panel);

    RPanel contents{*this, "container", false};
    RScrollBar horizontalBar{*this, "hscrollbar", RAxis::Horizontal};
    RScrollBar verticalBar{*this, "vscrollbar", RAxis::Vertical};

    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {true, true}; }
    void UpdateGeometry() override;
    void Reveal(const RControl& inner) override;
    bool IsScrolledByWheel() const override { return verticalBar.IsShown() && verticalBar.IsEnabled(); }
    void Actualise() override;  // call it when the contents have changed
    bool OnEvent(const RSystemEvent& event) override;
    bool PreviewEvent(const RSystemEvent& event) override;

private:
    void OnScroll() { Update(); }
    // Updates a scroll bar for a view of this length. Returns the length of the panel.
    int32_t ScrollAlong(RAxis axis, int32_t view);
};
