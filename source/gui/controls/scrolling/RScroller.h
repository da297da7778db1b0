#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/scrolling/RScrollBar.h"

// Shows a part of a panel that may be larger, and moves it by scroll bars.
//
//     auto& scroller = window.Add<RScroller>("modules");
//     for (Module& module : modules)
//         scroller.contents.Add<ModulePanel>(module.name, module);
//     scroller.Actualise();
//
// Where there is no bar, the scroller is as large as the panel needs it.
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
    void Actualise() override;  // there is more or less in the panel
    bool OnEvent(const RSystemEvent& event) override;
    bool PreviewEvent(const RSystemEvent& event) override;

private:
    void OnScroll() { Update(); }
    // Gives the length of the panel in a view of so many pixels.
    int32_t ScrollAlong(RAxis axis, int32_t view);
};
