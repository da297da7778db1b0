#include "dsp/envelopes/REnvelopeItem.h"

#include <numbers>

#include "foundation/RException.h"

namespace {

using Terms = std::array<double, 5>;

// Returns a polynomial from 0 to 1 that rises late for a positive curvature. For a negative one it rises
// early, as the mirror image.
Terms GetQuartic(double curvature) {
    if (curvature > 0) return {0, 1 - curvature, 0, 0, curvature};
    return {0, 1 - 3 * curvature, 6 * curvature, -4 * curvature, curvature};
}

// Converts the coefficients of a polynomial of t to those of the same polynomial of `factor` t.
Terms Squeeze(Terms terms, double factor) {
    double power = 1;
    for (double& term : terms) {
        term *= power;
        power *= factor;
    }
    return terms;
}

// Scales a polynomial that runs from 0 to 1, so that it runs from `start` to `start` + `rise`.
Terms Stretch(Terms terms, double start, double rise) {
    for (double& term : terms)
        term *= rise;
    terms[0] += start;
    return terms;
}

}  // namespace

REnvelopeItem REnvelopeItem::MakeCurve(const REnvelopePoint& from, const REnvelopePoint& to) {
    const double rise = to.y - from.y;
    const double c = std::clamp(from.c, -1.0, 1.0);
    const double cx = std::clamp(from.cx, -1.0, 1.0);
    const auto make = [&](const Curve& curve) {
        return REnvelopeItem(to.x, from.x, 1 / (to.x - from.x), curve);
    };
    const auto bend = [&](const Curve& curve) {
        return make(c == 0 && cx == 0 ? Line{from.y, rise} : curve);
    };

    // Saws, triangles and sines start at the value of `from`, or at that of `to` if the curvature is
    // negative. Pulses do the opposite.
    const double count = RGetEnvelopeRepeats(c);
    const double base = c >= 0 ? from.y : to.y;
    const double height = c >= 0 ? rise : -rise;

    switch (from.type) {
        case REnvelopeCurveType::Mode1:
            return bend(Polynomial{{from.y, (1 - c) * rise, c * rise, 0, 0}});
        case REnvelopeCurveType::Mode2:
            return bend(Polynomial{Stretch(GetQuartic(c), from.y, rise)});
        case REnvelopeCurveType::Mode3:
            return bend(Power{from.y, rise, std::exp(3 * c)});
        case REnvelopeCurveType::Free1:
            return MakeBezier({from.x, from.y},
                              {from.x + (to.x - from.x) * (cx + 1) / 2, from.y + rise * (c + 1) / 2},
                              {to.x, to.y});
        case REnvelopeCurveType::Double1:
            return bend(Double{{Stretch(Squeeze(GetQuartic(c), 2), from.y, rise / 2)}, from.y + to.y});
        case REnvelopeCurveType::Stairs:
            return make(Stairs{from.y, rise / count, count});
        case REnvelopeCurveType::Pulses:
            return make(c > 0 ? Pulses{to.y, from.y, 2 * count} : Pulses{from.y, to.y, 2 * count});
        case REnvelopeCurveType::Saw:
            return make(Saw{base, height, count});
        case REnvelopeCurveType::Triangles:
            return make(Triangles{base, height, 2 * count - 1});
        case REnvelopeCurveType::Sines:
            return make(Sines{base, height, (2 * count - 1) * std::numbers::pi});
        default:
            throw RException("Invalid control point type.");
    }
}

REnvelopeItem REnvelopeItem::MakeCubic(Position from, double startSlope, Position to, double endSlope) {
    const double width = to.x - from.x;
    const double rise = to.y - from.y;
    const double startRise = startSlope * width;
    const double endRise = endSlope * width;
    return {to.x, from.x, 1 / width,
            Polynomial{
                {from.y, startRise, 3 * rise - 2 * startRise - endRise, startRise + endRise - 2 * rise, 0}}};
}

REnvelopeItem REnvelopeItem::MakeBezier(Position from, Position control, Position to) {
    const double width = to.x - from.x;
    const double middle = (control.x - from.x) / width;
    const double b1 = 2 * (control.y - from.y);
    const double b2 = to.y - from.y - b1;
    if (std::abs(middle - 0.5) < 1e-10) return {to.x, from.x, 1 / width, Polynomial{{from.y, b1, b2, 0, 0}}};
    return {to.x, from.x, 1 / width, Bezier{middle, from.y, b1, b2}};
}

double REnvelopeItem::GetSlope(double t) const noexcept {
    return inverseWidth *
           std::visit([t = std::clamp(t, 0.0, 1.0)](const auto& formula) { return formula.GetSlope(t); },
                      curve);
}
