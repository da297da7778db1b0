#include "plugin/parameters/RModulationParameters.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/RRandom.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/RRounding.h"
#include "values/RTypedText.h"

namespace {

using Setting = RSettingParameters::Setting;
using Table = RSettingParameters::Table;
using Prototype = RParameterValue;
using Shaping = RSignalGeneratorShaping;

// --- Limits and texts -----------------------------------------------------------------------------------

// Shown as percentages. A typed number without "%" is the fraction itself.
constexpr RUnit fractions = {RPercentToText, [](const RString& text, double& fraction) {
                                 if (!RTypedToNumber(text, "{0}%", fraction)) return false;
                                 if (text.FindChar(u'%') >= 0) fraction *= 0.01;
                                 return true;
                             }};

// The range has one more value than there are shapes, and old songs contain automation with that range. The
// extra value selects the last shape.
constexpr int32_t lastStepShape = RSignalGeneratorShapes::stepShapeCount - 1;

constexpr RUnit stepShapes = {
    [](double shape) {
        return RSignalGeneratorShapes::GetStepShapeName(
            std::min(RNarrow<int32_t>(RRoundHalfUp(shape)), lastStepShape));
    },
    [](const RString& text, double& shape) {
        for (int32_t type = 0; type <= lastStepShape; ++type) {
            if (!RIsTypedEntry(text, RSignalGeneratorShapes::GetStepShapeName(type))) continue;
            shape = type;
            return true;
        }
        return RTypedToNumber(text, "{0}", shape);
    }};

const Prototype mix = Prototype::MakeFloat(0, RLastSignalGeneratorShape, 0, &RUnit::ShapeMix);
const Prototype percents = Prototype::MakeFloat(0, 1, 0, &RUnit::Percents);
const Prototype signedPercents = Prototype::MakeFloat(-1, 1, 0, &RUnit::Percents);
const Prototype stepShape = Prototype::MakeFloat(0, lastStepShape + 1, 0, &stepShapes);
const Prototype seconds = Prototype::MakeFloat(0, 10, 0, &RUnit::Milliseconds, Prototype::FourthPower);
const Prototype fraction = Prototype::MakeFloat(0, 1, 0, &fractions);
const Prototype signedFraction = Prototype::MakeFloat(-1, 1, 0, &fractions);
const Prototype plainNumber = Prototype::MakeFloat(0, 1, 0);

// --- Tables ---------------------------------------------------------------------------------------------

RString Numbered(const char* name, size_t index) {
    return RString::FromStaticText(name) + " " + RString::FromInteger(static_cast<int64_t>(index) + 1);
}

template <class T>
void Write(RAtomicValue<T>& number, double plain) {
    if constexpr (std::is_integral_v<T>) plain = RRoundHalfUp(plain);
    number = static_cast<T>(plain);
}

// A setting that is a number in the object.
template <class T>
Setting Field(const RString& name, const Prototype& prototype, RAtomicValue<T>& number,
              const std::function<void()>& update) {
    return {name,
            prototype,
            [&number] { return static_cast<double>(number.Get()); },
            [&number](double plain) { Write(number, plain); },
            update,
            &number};
}

// A setting that modulators can move without changing the set value. `get` returns its field.
template <class Object, class Get>
Setting Field(const RString& name, const Prototype& prototype, Object& object, Get get,
              const std::function<void()>& update) {
    Setting setting = Field(name, prototype, std::invoke(get, object), update);
    setting.modulated =
        &object.modulation.Add([get](auto& target, double plain) { Write(std::invoke(get, target), plain); });
    return setting;
}

auto MakeUpdate(RSignalGenerator& generator, bool isHarmonic = false) {
    return [&generator, isHarmonic] { generator.RequestUpdate(isHarmonic); };
}

RSettingParametersPointer MakeParameters(Table table, RSynchronizer& lock, const RString& prefix,
                                         const RString& group, std::function<void()> randomize = {},
                                         bool isInterpolated = true) {
    auto settings = std::make_unique<RSettingParameters>(
        std::move(table), lock, RJoinParameterName(prefix, group), std::move(randomize));
    settings->isInterpolated = isInterpolated;
    return settings;
}

// --- A point of an envelope -----------------------------------------------------------------------------

// Points can be added and removed, so they are looked up for each access, with the lock held.
struct PointSetting {
    enum Kind { X, Y, Curvature, Smoothness };

    double Read() const {
        const RSynchronizerLock guard(lock);
        if (index >= envelope.points.size()) return std::numeric_limits<double>::quiet_NaN();
        const REnvelopePoint& point = envelope.points[index];
        switch (kind) {
            case X:
                return (point.x - envelope.minX) / (envelope.maxX - envelope.minX);
            case Y:
                return (point.y - envelope.minY) / (envelope.maxY - envelope.minY);
            case Curvature:
                return point.c;
            default:
                return point.smoothX1;
        }
    }

    void Write(double plain) const {
        REnvelopePoint& point = envelope.points[index];
        if (point.Has(REnvelopePoint::Locked)) return;
        switch (kind) {
            case X:
                if (!point.Has(REnvelopePoint::FixedPosition))
                    point.x = LimitPosition(std::lerp(envelope.minX, envelope.maxX, plain));
                return;
            case Y:
                if (!point.Has(REnvelopePoint::FixedValue))
                    point.y = std::lerp(envelope.minY, envelope.maxY, plain);
                return;
            case Curvature:
                point.c = plain;
                return;
            default:
                point.smoothX1 = point.smoothX2 = plain;
        }
    }

    // A point that is moved stays between its neighbours.
    double LimitPosition(double x) const {
        constexpr double gap = 1e-10;
        if (index > 0) x = std::max(x, envelope.points[index - 1].x + gap);
        if (index + 1 < envelope.points.size()) x = std::min(x, envelope.points[index + 1].x - gap);
        return x;
    }

    REnvelope& envelope;
    RSynchronizer& lock;
    size_t index;
    Kind kind;
};

}  // namespace

// --- Signal generator -----------------------------------------------------------------------------------

RSettingParametersPointer RMakeShapeParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                               const RString& prefix) {
    const auto update = MakeUpdate(generator);
    const auto randomize = [&generator] {
        constexpr double last = RLastSignalGeneratorShape;
        const double position = generator.shapePosition / last + 2 * RRandom::GetUniform() - 1;
        generator.shapePosition = last * std::clamp(position, 0.0, 1.0);
        RRandom::Next();
        generator.envelopeDepth = RRandom::GetUniform();
        generator.stepDepth = std::pow(RRandom::GetUniform(), 20);  // mostly close to 0
        generator.ComputeTable();
    };
    return MakeParameters({Field("Shape", mix, generator, &Shaping::shapePosition, update),
                           Field("Custom morph", percents, generator, &Shaping::envelopeDepth, update),
                           Field("Step sequencer", percents, generator, &Shaping::stepDepth, update),
                           Field("Smoothness", percents, generator, &Shaping::smoothness, update)},
                          lock, prefix, {}, randomize);
}

RSettingParametersPointer RMakeStepValueParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                                   const RString& prefix) {
    Table table;
    for (size_t step = 0; step < generator.steps.values.size(); ++step)
        table.push_back(Field(
            Numbered("Value", step), signedPercents, generator,
            [step](Shaping& shaping) -> RAtomicValue<float>& { return shaping.steps.values[step]; },
            MakeUpdate(generator)));
    return MakeParameters(std::move(table), lock, prefix, "Step sequencer");
}

RSettingParametersPointer RMakeStepShapeParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                                   const RString& prefix) {
    Table table;
    for (size_t step = 0; step < generator.steps.types.size(); ++step)
        table.push_back(Field(
            Numbered("Shape", step), stepShape, generator,
            [step](Shaping& shaping) -> RAtomicValue<int8_t>& { return shaping.steps.types[step]; },
            MakeUpdate(generator)));
    return MakeParameters(std::move(table), lock, prefix, "Step sequencer");
}

RSettingParametersPointer RMakeTransformationParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                                        const RString& prefix) {
    const auto makeField = [&](const RString& name, RAtomicValue<double> RSignalGeneratorOperations::*field) {
        return Field(
            name, signedPercents, generator,
            [field](Shaping& shaping) -> RAtomicValue<double>& { return shaping.operations.*field; },
            MakeUpdate(generator));
    };
    return MakeParameters({makeField("Phase", &RSignalGeneratorOperations::phase),
                           makeField("Skew", &RSignalGeneratorOperations::skew),
                           makeField("Full skew", &RSignalGeneratorOperations::fullSkew),
                           makeField("Halve", &RSignalGeneratorOperations::halve)},
                          lock, prefix, "Transformations");
}

RSettingParametersPointer RMakeShapeHarmonicParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                                       const RString& prefix) {
    const auto update = MakeUpdate(generator);
    Table table;
    for (size_t i = 0; i < generator.operations.harmonics.size(); ++i) {
        table.push_back(Field(
            Numbered("Level", i), signedFraction, generator,
            [i](Shaping& shaping) -> RAtomicValue<double>& { return shaping.operations.harmonics[i]; },
            update));
        table.push_back(Field(
            Numbered("Phase", i), fraction, generator,
            [i](Shaping& shaping) -> RAtomicValue<double>& { return shaping.operations.harmonicPhases[i]; },
            update));
    }
    return MakeParameters(std::move(table), lock, prefix, "Shape harmonics");
}

RSettingParametersPointer RMakeHarmonicParameters(RSignalGenerator& generator, RSynchronizer& lock,
                                                  const RString& prefix) {
    RSignalGeneratorHarmonicsSettings& harmonics = generator.harmonics;
    const auto generate = MakeUpdate(generator, true);
    Table table = {
        Field("Generator - Harmonicity", signedPercents, harmonics.harmonicity, generate),
        Field("Generator - Slope", signedPercents, harmonics.slope, generate),
        Field("Generator - Fullness", percents, harmonics.fullness, generate),
        Field("Generator - Fundamental minimum", percents, harmonics.fundamentalMinimum, generate),
        Field("Generator - Sample ratio", percents, harmonics.sampleRatio, generate),
        Field("Post-processor - Sharpen", signedPercents, harmonics.postProcessSharpen, generate),
        Field("Post-processor - Noise", percents, harmonics.postProcessNoise, generate),
        Field("Post-processor - Clean", percents, harmonics.postProcessClean, generate),
        Field("Post-processor - Compress", percents, harmonics.postProcessCompress, generate),
        Field("Post-processor - Harmonize", percents, harmonics.postProcessHarmonize, generate),
    };
    constexpr size_t automatableCount = 64;
    const auto update = MakeUpdate(generator);
    for (size_t i = 0; i < automatableCount; ++i) {
        table.push_back(Field(Numbered("Harmonics - Level", i), percents, harmonics.magnitudes[i], update));
        table.push_back(Field(Numbered("Harmonics - Phase", i), percents, harmonics.phases[i], update));
    }
    return MakeParameters(std::move(table), lock, prefix, {}, [&generator] {
        generator.harmonics.RandomizeHarmonicsGenerator(1);
        generator.AnalyzeSamplePitch();
        generator.ComputeTable();
    });
}

// --- Envelopes ------------------------------------------------------------------------------------------

RSettingParametersPointer RMakeADSRParameters(RADSR& adsr, RSynchronizer& lock, const RString& prefix) {
    const auto randomize = [&adsr] {
        const auto draw = [] { return std::pow(RRandom::GetUniform(), 2); };
        adsr.attack = 0.1 * draw();
        adsr.hold = 0.01 * draw();
        adsr.decay = 0.1 * draw();
        adsr.release = 10 * draw();
        adsr.sustain = RRandom::GetUniform();
        adsr.smoothing = draw();
        for (RAtomicValue<double>* const shape : {&adsr.attackShape, &adsr.decayShape, &adsr.releaseShape}) {
            const double size = draw();
            *shape = RRandom::FlipCoin() ? -size : size;
        }
        adsr.RequestUpdate();
    };
    const auto update = [&adsr] { adsr.RequestUpdate(); };
    return MakeParameters({Field("Delay", seconds, adsr, &RADSRSettings::delay, update),
                           Field("Attack", seconds, adsr, &RADSRSettings::attack, update),
                           Field("Hold", seconds, adsr, &RADSRSettings::hold, update),
                           Field("Decay", seconds, adsr, &RADSRSettings::decay, update),
                           Field("Release", seconds, adsr, &RADSRSettings::release, update),
                           Field("Sustain", fraction, adsr, &RADSRSettings::sustain, update),
                           Field("Smoothing", fraction, adsr, &RADSRSettings::smoothing, update),
                           Field("Attack shape", signedFraction, adsr, &RADSRSettings::attackShape, update),
                           Field("Decay shape", signedFraction, adsr, &RADSRSettings::decayShape, update),
                           Field("Release shape", signedFraction, adsr, &RADSRSettings::releaseShape, update),
                           Field("Reserved", plainNumber, adsr, &RADSRSettings::reserved, {})},
                          lock, prefix, {}, randomize, false);
}

RSettingParametersPointer RMakeEnvelopeParameters(REnvelope& envelope, RSynchronizer& lock,
                                                  const RString& prefix) {
    constexpr size_t automatableCount = 5;
    const struct {
        const char* name;
        const Prototype& prototype;
        PointSetting::Kind kind;
    } kinds[] = {
        {"Point {0} X", percents, PointSetting::X},
        {"Point {0} Y", percents, PointSetting::Y},
        {"Point {0} curvature", signedPercents, PointSetting::Curvature},
        {"Point {0} smoothness", percents, PointSetting::Smoothness},
    };
    Table table;
    for (size_t index = 0; index < automatableCount; ++index) {
        for (const auto& [name, prototype, kind] : kinds) {
            const PointSetting point{envelope, lock, index, kind};
            table.push_back({RFormat(RString::FromStaticText(name), static_cast<int32_t>(index + 1)),
                             prototype, [point] { return point.Read(); },
                             [point](double plain) { point.Write(plain); },
                             [&envelope] { envelope.ValidatePoints(); }});
        }
    }
    return MakeParameters(std::move(table), lock, prefix, {});
}
