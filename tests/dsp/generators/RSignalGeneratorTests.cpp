#include "dsp/generators/RSignalGenerator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <memory>
#include <numbers>
#include <string>
#include <thread>
#include <vector>

#include "AllocationCount.h"
#include "foundation/RException.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "streams/RMemoryStream.h"

namespace {

constexpr int32_t length = RSignalGenerator::tableLength;

double Sine(double cycles) {
    return std::sin(2 * std::numbers::pi * cycles);
}
double Triangle(double cycles) {
    return 1 - std::abs(std::fmod(4 * cycles + 1, 4.0) - 2);
}

template <class GetValue>
void ExpectTable(const RSignalGenerator& generator, GetValue getValue, double tolerance, const char* what) {
    const std::vector<float>& table = generator.GetTable();
    ASSERT_EQ(length + 1, table.size());
    EXPECT_EQ(table.front(), table.back());
    for (int32_t i = 0; i < length; ++i)
        ASSERT_NEAR(getValue(i / static_cast<double>(length)), table[i], tolerance) << what << " at " << i;
}

}  // namespace

TEST(RSignalGenerator, MixesItsLayers) {
    // The layers are a sine, the default curve of a new generator (a triangle), two steps, and a sample with
    // the constant 1.
    const auto step = [](double x) { return x < 0.5 ? 1 : -1; };
    const struct {
        const char* name;
        double envelope, steps, sample;
        double (*mix)(double sine, double triangle, double step);
    } cases[] = {
        {"shape", 0, 0, 0, [](double sine, double, double) { return sine; }},
        {"curve", 1, 0, 0, [](double, double triangle, double) { return triangle; }},
        {"steps", 0, 1, 0, [](double, double, double steps) { return steps; }},
        {"steps over all", 0.7, 1, 0, [](double, double, double steps) { return steps; }},
        {"sample", 1, 1, 1, [](double, double, double) { return 1.0; }},
        {"curve and shape", 0.5, 0, 0,
         [](double sine, double triangle, double) { return 0.5 * (sine + triangle); }},
        {"steps and curve", 1, 0.5, 0,
         [](double, double triangle, double steps) { return 0.5 * (steps + triangle); }},
        // The steps are scaled by their depth twice.
        {"steps and shape", 0, 0.5, 0,
         [](double sine, double, double steps) { return (0.5 * sine + 0.25 * steps) / 0.75; }},
        {"all", 0.5, 0.5, 0.5,
         [](double sine, double triangle, double steps) {
             return (0.5 * (0.5 * 0.5 * (sine + triangle) + 0.25 * steps) + 0.5) / 0.875;
         }},
    };
    RAudioSample constant;
    constant.SetFormat(1, 44'100, 1, true);
    constant.GetChannel(0)[0] = 0.1f;
    for (const auto& expected : cases) {
        RSignalGenerator generator;
        generator.steps.count = 2;
        generator.SetCustomSample(constant);
        generator.envelopeDepth = expected.envelope;
        generator.stepDepth = expected.steps;
        generator.customSampleDepth = expected.sample;
        generator.ComputeTable();
        ExpectTable(
            generator, [&](double x) { return expected.mix(Sine(x), Triangle(x), step(x)); }, 1e-5,
            expected.name);
    }
}

TEST(RSignalGenerator, GlidesBetweenShapes) {
    RSignalGenerator generator;
    const struct {
        double position, kept;
        int32_t shape, next;
        double fraction;
    } cases[] = {{2.25, 2.25, 2, 3, 0.25}, {-1, 0, 0, 0, 0}, {99, 15, 15, 15, 0}};
    const auto& shapes = RSignalGeneratorShapes::Get().shapes;
    for (const auto& expected : cases) {
        generator.shapePosition = expected.position;
        generator.ComputeTable();
        EXPECT_EQ(expected.kept, generator.shapePosition);
        for (int32_t i = 0; i < length; i += 7)
            ASSERT_NEAR(std::lerp(shapes[expected.shape][i], shapes[expected.next][i], expected.fraction),
                        generator.GetTable()[i], 2e-4);
    }
    EXPECT_EQ(generator.GetTable()[2], generator.GetValue(2.0 / length));
    EXPECT_NEAR((generator.GetTable()[8'191] + generator.GetTable()[0]) / 2,
                generator.GetValue(8'191.5 / length), 1e-6);
}

TEST(RSignalGenerator, ReshapesTheWaveform) {
    const double edge = 8'191.0 / 8'192;  // the warps keep the last point, not the end of the cycle
    const struct {
        const char* name;
        void (*set)(RSignalGeneratorOperations&);
        std::function<double(double)> expected;
    } cases[] = {
        {"phase", [](auto& operations) { operations.phase = 0.25; }, [](double x) { return Sine(x - 0.25); }},
        {"phase back", [](auto& operations) { operations.phase = -0.1; },
         [](double x) { return Sine(x + 0.1); }},
        {"whole phase", [](auto& operations) { operations.phase = -1; }, Sine},
        {"skew", [](auto& operations) { operations.skew = 1; },
         [=](double x) {
             const double place = x / edge;
             return Sine(edge * (4 * std::pow(place - 0.5, 3) + 0.5));
         }},
        {"full skew", [](auto& operations) { operations.fullSkew = std::log10(3); },
         [=](double x) { return Sine(edge * std::pow(x / edge, 3)); }},
        {"full skew back", [](auto& operations) { operations.fullSkew = -std::log10(3); },
         [=](double x) { return Sine(edge * (1 - std::pow(1 - x / edge, 3))); }},
        {"halve", [](auto& operations) { operations.halve = 0.5; },
         [](double x) { return Sine(x < 0.75 ? x / 1.5 : 0.5 + (x - 0.75) * 2); }},
        {"harmonics",
         [](auto& operations) {
             operations.harmonics[0] = 0.5;
             operations.harmonics[6] = -0.25;
             operations.harmonicPhases[6] = 1.1;
         },
         [](double x) { return (Sine(x) + 0.5 * Sine(2 * x) - 0.25 * Sine(8 * x + 0.1)) / 1.483113; }},
        {"curve in time",
         [](auto& operations) {
             operations.transformEnable = true;
             operations.transform.points[0].y = 0.5;
             operations.transform.points[1].y = 0;
         },
         [](double x) { return Sine(0.5 - 0.5 * x); }},
        {"curve of values",
         [](auto& operations) {
             operations.amplitudeTransformEnable = true;
             operations.amplitudeTransform.points[0].y = 0.5;
         },
         [](double x) { return 0.75 + 0.25 * Sine(x); }},
    };
    for (const auto& [name, set, expected] : cases) {
        RSignalGenerator generator;
        set(generator.operations);
        generator.ComputeTable();
        ExpectTable(generator, expected, 2e-3, name);
    }
}

TEST(RSignalGenerator, LimitsItsOperations) {
    RSignalGenerator farthest;
    farthest.operations.phase = farthest.operations.fullSkew = farthest.operations.halve = 1;
    farthest.operations.skew = -1;
    farthest.ComputeTable();
    RSignalGenerator beyond;
    beyond.operations.phase = beyond.operations.fullSkew = beyond.operations.halve = 1e300;
    beyond.operations.skew = -1e300;
    beyond.ComputeTable();
    EXPECT_EQ(farthest.GetTable(), beyond.GetTable());
}

TEST(RSignalGenerator, SmoothsEdgesAndAmplifiesQuietWaveformsTenfoldAtMost) {
    RSignalGenerator generator;
    generator.shapePosition = static_cast<double>(RSignalGeneratorShape::Rectangle);
    generator.ComputeTable();
    EXPECT_EQ(1, generator.GetTable()[30]);
    generator.smoothness = 1;
    generator.ComputeTable();
    EXPECT_NEAR(0, generator.GetTable()[0], 0.15);
    EXPECT_NEAR(0.3, generator.GetTable()[30], 0.15);
    EXPECT_NEAR(-generator.GetTable()[4'000], generator.GetTable()[4'191], 1e-3);

    generator.ResetSettings();
    generator.stepDepth = 1;
    generator.steps.values = {0.05f, -0.02f};
    generator.steps.count = 2;
    generator.ComputeTable();
    EXPECT_NEAR(0.5, generator.GetTable()[0], 1e-6);
}

TEST(RSignalGenerator, UpdatesOnceAfterARequest) {
    RSignalGenerator generator;
    EXPECT_FALSE(generator.UpdateIfPending());
    generator.shapePosition = 12;
    generator.RequestUpdate(true);
    generator.RequestUpdate();  // must not forget that the harmonics changed
    const auto magnitudes = generator.harmonics.magnitudes;
    {
        const RSynchronizerLock editing(generator.lock);
        std::thread([&] { EXPECT_FALSE(generator.UpdateIfPending()); }).join();
    }
    EXPECT_TRUE(generator.UpdateIfPending());
    EXPECT_EQ(1, generator.GetTable()[0]);
    EXPECT_NE(magnitudes, generator.harmonics.magnitudes);
    EXPECT_FALSE(generator.UpdateIfPending());
}

TEST(RSignalGenerator, UpdatesWithoutAllocating) {
    RSignalGenerator generator;
    RAudioSample sound;
    sound.SetFormat(1, 44'100, 50'000, true);
    for (int32_t i = 0; i < sound.GetLength(); ++i)
        sound.GetChannel(0)[i] = static_cast<float>(std::sin(i * 0.05));
    generator.harmonics.SwapSourceSample(sound);

    const int64_t before = allocationCount;
    for (int32_t i = 1; i <= 5; ++i) {
        generator.envelopeDepth = generator.stepDepth = generator.smoothness = 0.2 * i - 0.1;
        generator.operations.transformEnable = generator.operations.amplitudeTransformEnable = true;
        generator.envelope.points[1].y -= 0.1;
        generator.RequestUpdate();
        EXPECT_TRUE(generator.UpdateIfPending());
    }
    for (int32_t i = 0; i < 5; ++i) {
        generator.harmonics.samplePosition = 0.2 * i;
        generator.RequestUpdate(true);
        EXPECT_TRUE(generator.UpdateIfPending());
        EXPECT_EQ(generator.mode, RSignalGeneratorMode::Harmonics);
    }
    EXPECT_EQ(before, allocationCount);
}

TEST(RSignalGenerator, AnyPhaseStaysWithinTheTable) {
    RSignalGenerator generator;
    generator.shapePosition = NAN;
    generator.ComputeTable();
    EXPECT_EQ(0, generator.shapePosition);
    for (const double phase : {-1e300, -1.0, double{NAN}, 0.0, 1.0, 1e300})
        EXPECT_EQ(generator.GetTable()[0], generator.GetValue(phase)) << phase;
}

TEST(RSignalGenerator, HarmonicsMakeTheSameWaveformAsTheTable) {
    RSignalGenerator generator;
    generator.shapePosition = static_cast<double>(RSignalGeneratorShape::MoreHarmonics);
    generator.ComputeTable();
    const std::vector<float> before = generator.GetTable();
    generator.AnalyzePeriod(generator.GetTable().data());
    EXPECT_EQ(RSignalGeneratorMode::Harmonics, generator.mode);
    for (int32_t i = 0; i < length; ++i)
        ASSERT_NEAR(before[i], generator.GetTable()[i], 2e-3) << i;
}

TEST(RSignalGenerator, MakesACycleOfASample) {
    RSignalGenerator generator;
    RAudioSample sample;
    EXPECT_THROW(generator.SetCustomSample(sample), RException);
    EXPECT_TRUE(generator.customSample.empty());
    sample.SetFormat(2, 44'100, 4, true);
    const float sound[] = {0.25f, -0.5f, INFINITY, 0.125f};
    std::copy(std::begin(sound), std::end(sound), sample.GetChannel(0));
    generator.SetCustomSample(sample);
    for (const auto& [point, value] :
         {std::pair(0, 0.5f), {2'047, 0.5f}, {2'048, -1.0f}, {4'096, 0.0f}, {8'191, 0.25f}})
        EXPECT_EQ(value, generator.customSample[point]) << point;
}

namespace {

// Settings that differ from the defaults in everything that is stored.
void Change(RSignalGenerator& generator) {
    generator.shapePosition = 3.25;
    generator.smoothness = 0.5;
    generator.envelopeDepth = 0.25;
    generator.envelope.points[1].y = 0.5;
    generator.steps.count = 3;
    generator.steps.values[1] = 0.75f;
    generator.steps.types[2] = 7;
    generator.steps.baseLowest = false;
    generator.stepDepth = 0.375;
    RAudioSample sample;
    sample.SetFormat(1, 44'100, 3, true);
    sample.GetChannel(0)[1] = 1;
    generator.SetCustomSample(sample);
    generator.customSampleDepth = 0.125;
    generator.operations.phase = 0.1;
    generator.operations.skew = 0.2;
    generator.operations.fullSkew = 0.3;
    generator.operations.halve = 0.4;
    generator.operations.harmonics[5] = 0.5;
    generator.operations.harmonicPhases[5] = 0.6;
    generator.operations.transformEnable = generator.operations.amplitudeTransformEnable = true;
    generator.operations.transform.points[1].y = 0.7;
    generator.operations.amplitudeTransform.points[0].y = -0.8;
    generator.harmonics.seed = UINT64_MAX;
    generator.harmonics.count = 200;
    generator.harmonics.postProcessNoise = 0.1;
    generator.harmonics.sampleFilePath = RString::FromUTF8("C:\\S\u00f6und.wav");
    generator.AnalyzeSamplePitch();
    generator.currentPresetIndex = 5;
}

std::string Write(const RXMLItem& item) {
    RMemoryStream stream;
    item.SaveToStream(stream);
    return std::string(*stream.GetBuffer());
}

}  // namespace

TEST(RSignalGenerator, RemembersItsSettings) {
    for (const auto mode : {RSignalGeneratorMode::Normal, RSignalGeneratorMode::Harmonics}) {
        const auto original = std::make_unique<RSignalGenerator>();
        Change(*original);
        original->mode = mode;
        original->ComputeTable();
        RXMLItem item("Signal");
        original->Save(item);
        const std::string once = Write(item);
        original->Save(item);
        EXPECT_EQ(once, Write(item));

        RSignalGenerator loaded;
        loaded.Load(item);
        EXPECT_EQ(original->GetTable(), loaded.GetTable());
        RXMLItem again("Signal");
        loaded.Save(again);
        EXPECT_EQ(once, Write(again));

        RSignalGenerator copy;
        copy.Assign(*original);
        EXPECT_EQ(0, copy.currentPresetIndex);
        copy.currentPresetIndex = 5;
        copy.ComputeTable();
        EXPECT_EQ(original->GetTable(), copy.GetTable());
        RXMLItem third("Signal");
        copy.Save(third);
        EXPECT_EQ(once, Write(third));

        for (RSignalGenerator* const generator : {original.get(), &loaded}) {
            generator->mode = RSignalGeneratorMode::Harmonics;
            generator->ComputeTable();
        }
        EXPECT_EQ(original->GetTable(), loaded.GetTable()) << "harmonics are kept while they aren't in use";
    }
}

TEST(RSignalGenerator, SettingsThatAFileLacksAreResetOrKept) {
    RSignalGenerator generator;
    Change(generator);
    generator.mode = RSignalGeneratorMode::Harmonics;
    RXMLItem empty;
    generator.Load(empty);
    EXPECT_EQ(RSignalGeneratorMode::Normal, generator.mode);
    EXPECT_EQ(0, generator.envelopeDepth);
    EXPECT_TRUE(generator.customSample.empty());
    EXPECT_EQ(0, generator.operations.phase);
    EXPECT_FALSE(generator.operations.transformEnable);
    EXPECT_EQ(3.25, generator.shapePosition);
    EXPECT_EQ(0.5, generator.smoothness);
    EXPECT_EQ(0.375, generator.stepDepth);
    EXPECT_EQ(5, generator.currentPresetIndex);

    // Once removed, a sample leaves no trace in the item that it was saved in.
    RXMLItem item;
    Change(generator);
    generator.Save(item);
    EXPECT_TRUE(item.FindSubItem("CustomSample"));
    generator.ResetSettings();
    generator.Save(item);
    EXPECT_FALSE(item.FindSubItem("CustomSample"));
    EXPECT_EQ(3.25, generator.shapePosition);
    EXPECT_EQ(0.75f, generator.steps.values[1]);
    EXPECT_EQ(0, generator.stepDepth);
    EXPECT_EQ(0, generator.operations.skew);
}

TEST(RSignalGenerator, ReadsOldHarmonics) {
    RXMLItem item;
    item.SetAttribute("Mode", "harmonics");
    RXMLItem& harmonics = *item.AppendSubItem("Harmonics");
    harmonics.SetAttribute("Count", "2");
    harmonics.SetAttribute("X0", "0.5");
    harmonics.AppendSubItem("x1")->SetAttribute("value", "0.25");
    harmonics.SetAttribute("Y1", "0.75");
    RSignalGenerator generator;
    generator.Load(item);
    EXPECT_EQ(RSignalGeneratorMode::Harmonics, generator.mode);
    EXPECT_EQ(0.5f, generator.harmonics.magnitudes[0]);
    EXPECT_EQ(0.25f, generator.harmonics.magnitudes[1]);
    EXPECT_EQ(0.75f, generator.harmonics.phases[1]);
}

TEST(RSignalGenerator, LimitsWhatItReads) {
    RXMLItem item;
    item.SetAttribute("value", "1e300");
    item.SetAttribute("Smoothness", "1.7");
    item.SetAttribute("EnvelopeDepth", "-1e300");
    RXMLItem& step = *item.AppendSubItem("Step");
    step.SetAttribute("StepItemCount", "2000000000");
    step.SetAttribute("StepDepth", "1e300");
    step.SetAttribute("Item31", "1e30");
    RXMLItem& operations = *item.AppendSubItem("Operations");
    operations.SetAttribute("Halve", "1.5");
    operations.SetAttribute("Harmonic2", "1e300");
    const std::vector<float> wild(length, INFINITY);
    item.AppendSubItem("CustomSample")->SetBinaryValue(wild.data(), 4 * length, true);
    item.FindSubItem("CustomSample")->SetAttribute("Depth", "0.5");

    RSignalGenerator generator;
    generator.Load(item);
    EXPECT_EQ(15, generator.shapePosition);
    EXPECT_EQ(1, generator.smoothness);
    EXPECT_EQ(0, generator.envelopeDepth);
    EXPECT_EQ(32, generator.steps.count);
    EXPECT_EQ(1, generator.steps.values[31]);
    EXPECT_EQ(1, generator.operations.halve);
    for (const float value : generator.GetTable())
        ASSERT_LE(std::abs(value), 1);

    // If a file has more harmonics than the generator, the rest is ignored.
    item.SetAttribute("Mode", "Harmonics");
    RXMLItem& harmonics = *item.AppendSubItem("Harmonics");
    harmonics.SetAttribute("Count", "300");
    const std::vector<float> many(300, 0.5f);
    harmonics.AppendSubItem("Magnitudes")->SetBinaryValue(many.data(), 4 * 300, true);
    harmonics.AppendSubItem("Phases")->SetBinaryValue(wild.data(), 4 * 300, true);
    generator.Load(item);
    EXPECT_EQ(256, generator.harmonics.count);
    EXPECT_EQ(0.5f, generator.harmonics.magnitudes[255]);
    EXPECT_EQ(0, generator.harmonics.phases[255]);

    harmonics.FindSubItem("Phases")->SetText("12");
    EXPECT_THROW(generator.Load(item), RException);
}
