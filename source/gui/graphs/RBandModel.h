#pragma once

#include <memory>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/graphs/RGraphModel.h"
#include "gui/raster/RColor.h"
#include "values/RValue.h"

// Adjacent bands, the limits between them, and the gain and toggles of each band. All positions are fractions
// of the range of their value. The values can belong to parameters, which modulators move at any time: the
// user grabs a value where it is shown, and a drag edits the set value. The owner can replace the bands at
// any time, and then calls the graph's Actualise.
class RBandModel : public RGraphModel {
public:
    enum Kind : int32_t {
        Limit = 1,
        Center,  // of a band between two limits; dragging it moves both
        Gain,
        Toggle,  // `part` is its index
        Band,
        Done  // the press is complete, nothing can be dragged
    };
    struct BandLook {
        std::shared_ptr<RValue> gain;  // null: the band has no gain now
        RColor color;                  // transparent: use the graph's colour
        std::vector<bool> toggles;     // which are on
    };

    std::vector<std::shared_ptr<RValue>> limits;  // one less than there are bands
    std::vector<BandLook> bands;
    double baseline = 0.5;  // position that gain bars start from
    // Where each toggle stands in a band. Toggles with the same alignment are stacked from the top or bottom
    // edge on.
    std::vector<RAlignment> toggleAlignments{RAlignment::LeftTop, RAlignment::LeftTop,
                                             RAlignment::LeftBottom};
    static constexpr int32_t toggleSize = 16;  // width and height, in unscaled pixels
    // Limits and gains that the user has changed. The owner handles and clears them.
    std::vector<RGraphHandle> changes;

    bool HasCenter(int32_t band) const { return band > 0 && band < std::ssize(limits); }
    int32_t FindBand(double x) const;
    // Where the band is shown, including modulation. What the user is dragging is shown at its set value
    // instead. If hosts or modulators make limits cross, the band between them has no width.
    double GetLeft(int32_t band) const;
    double GetRight(int32_t band) const { return GetLeft(band + 1); }
    double GetGain(int32_t band) const;  // the baseline if the band has no gain
    // Narrow bands have no toggles.
    bool HasToggles(double width, double pixel) const { return width >= 1.2 * toggleSize * pixel; }
    // Returns the centre of a toggle in a band that is shown between `left` and `right`.
    RPointF GetToggleCenter(double left, double right, size_t toggle, RPointF pixel) const;

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle&, bool) override { pressed = {}; }
    bool OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) override;
    Change Synchronize() override;

private:
    bool IsDragged(Kind kind, int32_t index) const;
    double GetLimitSetting(int32_t limit) const;  // 0 or 1 beyond the first and last limit
    double GetShownLimit(int32_t limit) const;
    void RecordChange(bool isNew, Kind kind, int32_t index);
    void SetGain(int32_t band, double position);
    void SetLimit(int32_t limit, double position);
    void MoveBand(int32_t band, const RGraphPoint& from, const RGraphPoint& to);

    RGraphHandle pressed;
    size_t pressedCount = 0;  // number of bands when the drag began
    RPointF grabbedWidths;    // distances from the pointer to the limits of the dragged band
};
