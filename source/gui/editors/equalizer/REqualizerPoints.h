#pragma once

#include "dsp/filters/REqualizerProcessor.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/equalizer/REqualizerModel.h"
#include "gui/graphs/RGraph.h"
#include "gui/raster/RBitmap.h"

// Shows the bands of an equalizer as numbered points, which the user can drag. The length of the line beside
// a point shows the width of the band. When a band changes, all controls of the window that show it are
// refreshed.
class REqualizerPoints final : public RGraph, REqualizerListener {
public:
    REqualizerPoints(RControl& newParent, const RString& newName, REqualizerProcessor& newEqualizer,
                     REqualizerOptions options);
    ~REqualizerPoints() override;

    REqualizerModel model;

    void UpdateGeometry() override;
    const RControlUsage* GetUsage() const override;
    void OpenBand(int32_t band);

private:
    struct Point {
        double logFrequency;
        double gain;
        double width;
        double dynamicGain;
        RFilterType type;
        bool isOn;
        bool operator==(const Point&) const = default;
    };
    std::vector<Point> FindPoints() const;
    RPoint FindCenter(const Point& point) const;
    void InvalidateChanges() override;
    void PaintGraph(RDrawer& drawer) override;
    void PaintArms(RDrawer& drawer, const Point& point, RPoint center, int32_t radius, RColor color) const;
    RString GetHandleText(const RGraphHandle& handle) const override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool LocksPointer(const RGraphHandle& handle, uint8_t) const override {
        return handle.kind == REqualizerModel::Width || handle.kind == REqualizerModel::DynamicGain;
    }
    void OnRightClick(const ROnClickParams& click);
    void RefreshBand(int32_t band) override;
    void RepaintCurve() override;

    REqualizerProcessor& equalizer;
    std::vector<Point> points;
    std::vector<RBitmap> pictures;
    RWindowPointer<> bandSettings;
};
