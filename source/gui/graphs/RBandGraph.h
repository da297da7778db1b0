#pragma once

#include <optional>

#include "gui/graphs/RBandModel.h"
#include "gui/graphs/RGraph.h"

// Shows the bands, and lets the user move their limits and gains. What a click on a band or a toggle does,
// the owner decides (onHandleClick), and tells the model.
//
//     auto& bands = editor.Add<RBandGraph>("bands");
//     bands.toggles = {{"MultiBandMute"}, {"MultiBandSolo"}, {"MultiBandBypass"}};
//     bands.onChange.Connect(this, &Editor::OnBands);  // takes bands.model.changes
class RBandGraph final : public RGraph {
public:
    RBandGraph(RControl& itsEditor, const RString& newName);

    RBandModel model;
    struct Toggle {
        RString picture = {};               // in the style, with a 0 behind the name, or a 1 when it is on
        RContentDataRef off = {}, on = {};  // in place of that
    };
    std::vector<Toggle> toggles;
    int32_t selected = -1;
    bool canDeselect = false;  // by a click on the band that is selected
    // Which band is selected after a click: -1 for none. Nothing when the click is for something else.
    std::optional<int32_t> GetSelection(const ROnGraphClickParams& click) const;

    const RControlUsage* GetUsage() const override;
    void UpdateGeometry() override;

private:
    // How a band is painted. Its values may move again before that.
    struct Place {
        RRect whole;
        int32_t gainRow;
        RColor color;
        bool hasGain;
        bool hasCenter;
        bool isSelected;
        std::vector<bool> toggles;
        bool operator==(const Place&) const = default;
    };
    std::vector<Place> FindPlaces() const;
    void InvalidateChanges() override;
    void PaintGraph(RDrawer& drawer) override;
    void PaintBand(RDrawer& drawer, const Place& band, bool isFirst) const;
    void PaintToggles(RDrawer& drawer, const Place& band) const;
    void PaintNumber(RDrawer& drawer, const Place& band, RSize size, size_t number) const;
    RString GetHandleText(const RGraphHandle& handle) const override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool HoldsPointer(const RGraphHandle& handle, uint8_t modifiers) const override {
        return handle.kind == RBandModel::Center && (modifiers & RSystemEvent::Control);
    }

    std::vector<Place> places;
};
