#pragma once

#include "dsp/filters/REqualizerBase.h"
#include "foundation/texts/RFormatter.h"
#include "values/RTypedText.h"
#include "values/RValueNumber.h"

// The Q of a band for a control, which edits its position (see RGetQAtPosition) but shows the Q.
class RValueQ : public RValueNumber<double> {
public:
    explicit RValueQ(RValueLink<double> position = defaultPosition) : RValueNumber(position, 0, 1) {
        SetIncrements(0.001, 0.01);
        defaultNumber = defaultPosition;
    }

    inline static const double defaultPosition = REqualizerBase::BandPoint().qPosition;

protected:
    RString ToText(double position) const override { return RFormat("{0;.2}", RGetQAtPosition(position)); }
    bool FromText(const RString& text, double& position) const override {
        double q = 0;
        if (!RTypedToNumber(text, "{0}", q)) return false;
        position = RGetPositionOfQ(q);
        return true;
    }
};
