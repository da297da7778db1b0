#pragma once

#include <optional>

#include "gui/graphs/RBandModel.h"
#include "gui/graphs/RGraph.h"

// Shows frequency bands and lets the user drag their limits and gains. A click on a band or a toggle only
// posts onHandleClick: the owner decides what it does and updates the model.
//
//     auto& bands = editor.Add<RBandGraph>("bands");
//     bands.toggles = {"MultiBandMute", "MultiBandSolo", "MultiBandBypass"};
//     bands.onChange.Connect(this, &Editor::OnBands);  // handles and clears bands.model.changes
class RBandGraph final : public RGraph {
public:
    RBandGraph(RControl& newParent, const RString& newName);

    RBandModel model;
    // Names of pictures in the style, without the 0 (off) or 1 (on) at their end.
    std::vector<RString> toggles;
    int32_t selected = -1;
    bool canDeselect = false;  // by a click on the selected band
    // Returns the band to select after a click, or -1 to select none. Returns nothing if the click was on
    // something else.
    std::optional<int32_t> GetSelection(const ROnGraphClickParams& click) const;

    const RControlUsage* GetUsage() const override;
    void UpdateGeometry() override;

private:
    // How a band is painted. This is a copy, because the values can change again before the next paint.
    struct BandView {
        RRect bounds;
        int32_t gainRow;
        RColor color;
        bool hasGain;
        bool hasCenter;
        bool isSelected;
        std::vector<bool> toggles;
        bool operator==(const BandView&) const = default;
    };
    std::vector<BandView> FindBandViews() const;
    void InvalidateChanges() override;
    void PaintGraph(RDrawer& drawer) override;
    void PaintBand(RDrawer& drawer, const BandView& band, bool isFirst) const;
    void PaintToggles(RDrawer& drawer, const BandView& band, RSize size) const;
    void PaintNumber(RDrawer& drawer, const BandView& band, RSize size, size_t number) const;
    RString GetHandleText(const RGraphHandle& handle) const override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool LocksPointer(const RGraphHandle& handle, uint8_t modifiers) const override {
        return handle.kind == RBandModel::Center && (modifiers & RSystemEvent::Control);
    }

    std::vector<BandView> bandViews;
};
