#pragma once

#include <map>
#include <memory>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/graphs/RGraphModel.h"
#include "gui/raster/RColor.h"
#include "values/RValue.h"

// Bands side by side, the limits between them, and what each band gets. All places are fractions of the range
// of their values. The values may belong to parameters, and move by themselves at any time: one takes hold of
// them where they are shown, and what one changes is what is set. The owner replaces the bands as he likes,
// and then calls the graph's Actualise.
class RBandModel : public RGraphModel {
public:
    enum Kind : int32_t {
        Limit = 1,
        Center,  // of a band between two limits: moves both
        Gain,
        Toggle,  // `part` counts them
        Band,
        Done  // nothing to take hold of any more
    };
    struct BandLook {
        std::shared_ptr<RValue> gain;  // null: the band has none now
        RColor color;                  // transparent: the one of the graph
        std::vector<bool> toggles;     // which are on
    };

    std::vector<std::shared_ptr<RValue>> limits;  // one less than there are bands
    std::vector<BandLook> bands;
    double baseline = 0.5;  // from which gains are drawn
    // Where the toggles stand in each band: those at the same side follow each other from its end on.
    std::vector<RAlignment> togglePlaces{RAlignment::LeftTop, RAlignment::LeftTop, RAlignment::LeftBottom};
    RPointF toggleSize{16, 16};  // of the largest, in pixels of a normal style
    // The limits and gains that the user has changed, until the owner takes them from here.
    std::vector<RGraphHandle> changes;

    bool HasCenter(int32_t band) const { return band > 0 && band < std::ssize(limits); }
    int32_t FindBand(double x) const;
    // Where it is shown. What the user holds he sees as he sets it, and limits that modulators let cross
    // count in the order of their places.
    double GetLeft(int32_t band) const;
    double GetRight(int32_t band) const { return GetLeft(band + 1); }
    double GetGain(int32_t band) const;  // or the baseline
    // Narrow bands have no toggles.
    bool HasToggles(double width, double pixel) const { return width >= 1.2 * toggleSize.x * pixel; }
    // The centre of one, in a band between both places.
    RPointF GetTogglePlace(double left, double right, size_t toggle, RPointF pixel) const;

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle&, bool) override { pressed = {}; }
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;
    Change Exchange() override;

private:
    bool IsHeld(Kind kind, int32_t index) const;
    double GetSetLimit(int32_t limit) const;  // beyond them, the ends
    double GetShownLimit(int32_t limit) const;
    int32_t FindLimit(int32_t place) const;  // that is shown there, counted from the left
    void Note(bool isNew, Kind kind, int32_t index);
    void SetGain(int32_t band, double position);
    void SetLimits(int32_t lower, double left, int32_t upper, double right);  // of what is held
    void MoveBand(int32_t band, const RGraphPoint& from, const RGraphPoint& to);

    RGraphHandle pressed;
    size_t pressedCount = 0;  // of bands, when a drag began
    RPointF grabbedWidths;    // from the pointer to both limits of the band that is moved

    struct Pushed {
        double home;   // where it was
        double place;  // where it is now
    };
    std::map<int32_t, Pushed> pushed;  // the limits that the drag has moved away
};
