#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <variant>

#include "dsp/envelopes/REnvelope.h"

// One segment of an envelope: a formula that is valid up to `end`.
//
// Formulas are functions of t, which runs from 0 to 1 between the two points of the segment. A polynomial of
// x itself would lose precision far along the x axis, for example in envelopes that count samples. Outside of
// the two points, the value is that of the nearer one, so every x gives a finite value.
class REnvelopeItem {
public:
    struct Position {
        double x;
        double y;
    };

    static constexpr double noEnd = 1.7e308;

    static REnvelopeItem MakeConstant(double end, double value) { return {end, 0, 0, Constant{value}}; }
    // Makes the curve for the type and the curvature of `from`. It throws for smooth types: these are cubics
    // whose slopes depend on the neighbouring segments.
    static REnvelopeItem MakeCurve(const REnvelopePoint& from, const REnvelopePoint& to);
    static REnvelopeItem MakeCubic(Position from, double startSlope, Position to, double endSlope);
    // Makes a quadratic Bezier curve. The x of the control point has to be between those of the ends.
    static REnvelopeItem MakeBezier(Position from, Position control, Position to);

    double GetValue(double x) const noexcept {
        return std::visit([t = GetT(x)](const auto& formula) { return formula.GetValue(t); }, curve);
    }
    // The slope just before x and just after it. They differ if the curve has a kink there.
    double GetDerivativeBefore(double x) const noexcept { return GetSlope(GetT(x) - epsilon); }
    double GetDerivativeAfter(double x) const noexcept { return GetSlope(GetT(x) + epsilon); }

    // Writes the values at x, x + step, x + 2 step ...
    template <class Sample>
    void Render(Sample* dst, double x, double step, int32_t count) const noexcept {
        std::visit(
            [=, this](const auto& formula) {
                for (int32_t index = 0; index < count; ++index)
                    dst[index] = static_cast<Sample>(formula.GetValue(GetT(x + index * step)));
            },
            curve);
    }

    bool IsConstant(double value) const noexcept {
        const Constant* const constant = std::get_if<Constant>(&curve);
        return constant && constant->value == value;
    }

    double end;

private:
    static constexpr double epsilon = 1e-9;
    // Some curves start or end vertically. Their slope is limited to this many times that of the straight
    // line between their points, so that adjoining smooth curves stay close to the points.
    static constexpr double maximalSlope = 10;

    // GetSlope of these formulas returns the slope with respect to t.
    struct Constant {
        double GetValue(double) const noexcept { return value; }
        double GetSlope(double) const noexcept { return 0; }
        double value;
    };
    struct Line {
        double GetValue(double t) const noexcept { return start + rise * t; }
        double GetSlope(double) const noexcept { return rise; }
        double start;
        double rise;
    };
    struct Polynomial {
        double GetValue(double t) const noexcept {
            return (((terms[4] * t + terms[3]) * t + terms[2]) * t + terms[1]) * t + terms[0];
        }
        double GetSlope(double t) const noexcept {
            return ((4 * terms[4] * t + 3 * terms[3]) * t + 2 * terms[2]) * t + terms[1];
        }
        std::array<double, 5> terms;  // the coefficients, starting with the constant one
    };
    // An S-shaped curve: its second half is the first one, rotated about the middle.
    struct Double {
        double GetValue(double t) const noexcept {
            return t < 0.5 ? half.GetValue(t) : sum - half.GetValue(1 - t);
        }
        double GetSlope(double t) const noexcept { return half.GetSlope(t < 0.5 ? t : 1 - t); }
        Polynomial half;
        double sum;  // of the values at both ends
    };
    // Both axes are quadratic in a parameter u: t = 2 control u + (1 - 2 control) u^2, and the value.
    struct Bezier {
        double GetRoot(double t) const noexcept {
            return std::sqrt(std::max(0.0, control * control + (1 - 2 * control) * t));
        }
        double GetU(double t) const noexcept { return t / (control + GetRoot(t) + 1e-100); }
        double GetValue(double t) const noexcept {
            const double u = GetU(t);
            return (b2 * u + b1) * u + b0;
        }
        double GetSlope(double t) const noexcept {
            return (2 * b2 * GetU(t) + b1) / std::max(2 * GetRoot(t), 1 / maximalSlope);
        }
        double control;  // position of the control point between the ends, 0 to 1
        double b0;
        double b1;
        double b2;
    };
    // A quarter of a circle for power 2, and of a rounder or more pointed shape for others.
    struct Power {
        double GetValue(double t) const noexcept {
            return start + rise * (1 - std::pow(std::max(0.0, 1 - std::pow(t, power)), 1 / power));
        }
        double GetSlope(double t) const noexcept {
            const double slope = std::pow(1 - std::pow(t, power), 1 / power - 1) * std::pow(t, power - 1);
            return rise * std::min(slope, maximalSlope);
        }
        double start;
        double rise;
        double power;
    };
    struct Stairs {
        double GetValue(double t) const noexcept { return start + height * static_cast<int32_t>(t * count); }
        double GetSlope(double) const noexcept { return 0; }
        double start;
        double height;
        double count;
    };
    struct Pulses {
        double GetValue(double t) const noexcept {
            return static_cast<int32_t>(t * halves) % 2 == 0 ? first : second;
        }
        double GetSlope(double) const noexcept { return 0; }
        double first;
        double second;
        double halves;
    };
    struct Saw {
        double GetValue(double t) const noexcept {
            const double teeth = t * count;
            return base + height * (teeth - static_cast<int32_t>(teeth));
        }
        double GetSlope(double) const noexcept { return height * count; }
        double base;
        double height;
        double count;
    };
    // Rises and falls alternately, and ends with a rise.
    struct Triangles {
        double GetValue(double t) const noexcept {
            const double edges = t * count;
            const int32_t edge = static_cast<int32_t>(edges);
            const double fraction = edges - edge;
            return base + height * (edge % 2 == 0 ? fraction : 1 - fraction);
        }
        double GetSlope(double t) const noexcept {
            return static_cast<int32_t>(t * count) % 2 == 0 ? height * count : -height * count;
        }
        double base;
        double height;
        double count;  // of the edges
    };
    struct Sines {
        double GetValue(double t) const noexcept { return base + height / 2 * (1 - std::cos(angle * t)); }
        double GetSlope(double t) const noexcept { return height / 2 * angle * std::sin(angle * t); }
        double base;
        double height;
        double angle;  // the phase at the end
    };
    using Curve = std::variant<Constant, Line, Polynomial, Double, Bezier, Power, Stairs, Pulses, Saw,
                               Triangles, Sines>;

    REnvelopeItem(double endX, double startX, double widthFactor, const Curve& itemCurve)
        : end(endX), start(startX), inverseWidth(widthFactor), curve(itemCurve) {}

    // In this order NaN becomes 0.
    double GetT(double x) const noexcept { return std::max(0.0, std::min((x - start) * inverseWidth, 1.0)); }
    double GetSlope(double t) const noexcept;

    double start;
    double inverseWidth;
    Curve curve;
};
