#pragma once

#include "gui/controls/menus/RWindowMenu.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "gui/forms/RRows.h"

// The context menu of an envelope graph, with everything that users can do to points besides drawing. Changes
// take effect immediately, and most of them leave the menu open, so that users can try several. The menu
// closes if the envelope is changed elsewhere.
class REnvelopeGraphMenu final : public RWindowMenu {
public:
    REnvelopeGraphMenu(REnvelopeGraph& menuOwner, const RGraphPoint& menuPosition);

private:
    void AddEnvelopeRows();
    void AddPointRows();
    void AddCurvatureRows();
    void AddSmoothingRows();
    RCheckBox& AddOption(RControl& parent, const RString& rowName, const RString& title, const RString& info,
                         const RSetting& setting);
    RRow AddCommand(RControl& parent, const RString& rowName, const RString& title, const RString& info,
                    RStdIcon icon, std::function<void()> command);
    void AddUnitsButton(RCheckBox& snap, int32_t REnvelope::*units);

    // The setting changes the flag of all points in `indices`, and shows that of the first one.
    using Flag = REnvelopePoint::Flags;
    RSetting MakeFlagSetting(Flag flag);
    RSetting MakeSwitch(bool REnvelope::*option);

    bool IsOutdated() const {
        return model.GetExternalChangeCount() != externalChangeCount || model.IsOutdated();
    }
    void Do(const std::function<void()>& command);
    void ChangePoints(const std::function<void(REnvelopePoint&)>& change);
    const REnvelopePoint& GetFirstPoint() const { return model.GetEnvelope().points[indices.front()]; }
    void EditSteps();

    REnvelopeGraph& graph;
    REnvelopeModel& model = graph.model;
    const RGraphPoint position;
    REnvelopeModel::Indices indices;
    const int32_t externalChangeCount = model.GetExternalChangeCount();
};
