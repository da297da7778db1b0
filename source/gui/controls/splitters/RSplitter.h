#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/splitters/RLayoutPanes.h"

// A panel with controls in columns and rows that the user can resize:
//
//     auto& splitter = window.Add<RSplitter>("browser");
//     splitter.SetGridSize(2, 1);
//     splitter.SetPaneControl({0, 0}, &splitter.Add<RListBox>("folders"));
//     splitter.SetPaneControl({1, 0}, &splitter.Add<RListBox>("files"));
class RSplitter : public RPanel {
public:
    explicit RSplitter(RControl& newParent, const RString& newName = {}, bool hasFrame = false);

    // Controls of removed panes remain children of the splitter.
    void SetGridSize(int32_t columnCount, int32_t rowCount);
    void SetPaneControl(RPoint pane, RControl* control);  // by column and row; null empties it

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override { return Measure(RLayoutSizes::Minimal); }
    RSize GetPreferredContentSize() override { return Measure(RLayoutSizes::Current); }
    RStretch GetStretch() const override { return panes.GetStretch(); }
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override;
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    RSize Measure(RLayoutSizes sizes);
    bool IsDragging() const noexcept { return dragged != noDivider; }
    void BeginDrag(RPoint point);
    void ContinueDrag(RPoint point);

    RLayoutPanes panes{*this};
    // Dragged dividers: x between columns, y between rows. Where two cross, both can be dragged at once.
    static constexpr RPoint noDivider{-1, -1};
    RPoint dragged = noDivider;
    RPoint dragOffset;  // position of the pointer relative to the divider's corner
};
