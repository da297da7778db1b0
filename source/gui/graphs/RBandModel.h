#pragma once

#include <memory>
#include <vector>

#include "gui/graphs/RGraphModel.h"
#include "gui/raster/RColor.h"
#include "values/RValue.h"

// Bands side by side, the limits between them, and what each band gets. All places are fractions of the range
// of their values. The values may belong to parameters, and move by themselves at any time. The owner
// replaces the bands as he likes, and then calls the graph's Actualise.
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
        RColor color;
        std::vector<bool> toggles;  // the last one stands at the bottom, the others at the top
    };

    std::vector<std::shared_ptr<RValue>> limits;  // one less than there are bands
    std::vector<BandLook> bands;
    double baseline = 0.5;  // from which gains are drawn
    // The limits and gains that the user has changed, until the owner takes them from here.
    std::vector<RGraphHandle> changes;

    bool HasCenter(int32_t band) const { return band > 0 && band < std::ssize(limits); }
    double GetLeft(int32_t band) const;
    double GetRight(int32_t band) const { return GetLeft(band + 1); }
    // Toggles are squares, and `size` is theirs. Narrow bands have none. The place is the centre of one of so
    // many, in a band that begins at `left`.
    static bool HasToggles(double width, double size) { return width >= 1.2 * size; }
    static RPointF GetTogglePlace(double left, size_t toggle, size_t count, RPointF size);

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RPointF Grab(const RGraphHandle& held, const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;
    Change Exchange() override;

private:
    int32_t FindBand(double x) const;
    void Note(bool isNew, Kind kind, int32_t index);
    void SetGain(int32_t band, double position);
    void SetLimit(int32_t limit, double position);
    void MoveBand(int32_t band, const RGraphPoint& from, const RGraphPoint& to);

    size_t pressedCount = 0;  // of bands, when a drag began
    RPointF grabbedWidths;    // from the pointer to both limits of the band that is moved
};
