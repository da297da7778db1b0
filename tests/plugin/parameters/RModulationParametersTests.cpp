#include "plugin/parameters/RModulationParameters.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "foundation/RRandom.h"
#include "streams/RMemoryStream.h"

namespace {

class RModulationParametersTests : public testing::Test {
protected:
    RModulationParametersTests() {
        envelope.AppendEndPoints(0, 1);
        for (const double x : {0.25, 0.5})
            envelope.points.insert(envelope.points.end() - 1, {{.x = x}});
    }

    RSignalGenerator generator;
    RADSR adsr;
    REnvelope envelope;
    RLock lock;

    // Parameters of a modulator.
    const RSettingParametersPointer shape = RMakeShapeParameters(generator, lock, "LFO 1 - Shape");
    const RSettingParametersPointer stepValues = RMakeStepValueParameters(generator, lock, "LFO 1 - Shape");
    const RSettingParametersPointer stepShapes = RMakeStepShapeParameters(generator, lock, "LFO 1 - Shape");
    const RSettingParametersPointer transformations =
        RMakeTransformationParameters(generator, lock, "LFO 1 - Shape");
    const RSettingParametersPointer notes = RMakeADSRParameters(adsr, lock, "LFO 1 - Envelope");
    // Parameters that only effects have.
    const RSettingParametersPointer shapeHarmonics = RMakeShapeHarmonicParameters(generator, lock, "Shape");
    const RSettingParametersPointer harmonics = RMakeHarmonicParameters(generator, lock, "Shape");
    const RSettingParametersPointer points = RMakeEnvelopeParameters(envelope, lock, "Curve");
};

TEST_F(RModulationParametersTests, KeepTheirMeaning) {
    const struct {
        RSettingParameters& run;
        int32_t index;
        RString id;
        double value;
        RString text;
        RString typed;  // a text that a user types, and below it the value that it means
        double read;
    } cases[] = {
        {*shape, 0, "LFO 1 - Shape - Shape", 0.5, "50% More harmonics, 50% Disharmonics", "3", 0.2},
        {*shape, 1, "LFO 1 - Shape - Custom morph", 0.25, "25.0%", "50", 0.5},
        {*shape, 2, "LFO 1 - Shape - Step sequencer", 0.25, "25.0%", "50%", 0.5},
        {*shape, 3, "LFO 1 - Shape - Smoothness", 0.001, "0.10%", "50", 0.5},
        {*stepValues, 1, "LFO 1 - Shape - Step sequencer - Value 2", 0.25, "-50.0%", "50", 0.75},
        {*stepShapes, 31, "LFO 1 - Shape - Step sequencer - Shape 32", 1, "Wobble 4 mirror", "45", 1},
        {*stepShapes, 0, "LFO 1 - Shape - Step sequencer - Shape 1", 5.0 / 37, "4th up", "-3", 0},
        {*stepShapes, 0, "LFO 1 - Shape - Step sequencer - Shape 1", 25.0 / 37, "Wobble 1", "saw", 17.0 / 37},
        {*transformations, 2, "LFO 1 - Shape - Transformations - Full skew", 0.75, "50.0%", "-100", 0},
        {*notes, 1, "LFO 1 - Envelope - Attack", 0.5, "625 ms", "1.6", 0.11246826503806982},
        {*notes, 5, "LFO 1 - Envelope - Sustain", 0.75, "75.0%", "0.5", 0.5},
        {*notes, 7, "LFO 1 - Envelope - Attack shape", 0.75, "50.0%", "0.5", 0.75},
        {*notes, 10, "LFO 1 - Envelope - Reserved", 0.25, "0.250000", "0.75", 0.75},
        {*shapeHarmonics, 2, "Shape - Shape harmonics - Level 2", 0.75, "50.0%", "0.5", 0.75},
        {*shapeHarmonics, 13, "Shape - Shape harmonics - Phase 7", 0.75, "75.0%", "0.5", 0.5},
        {*harmonics, 1, "Shape - Generator - Slope", 0.75, "50.0%", "-50", 0.25},
        {*harmonics, 136, "Shape - Harmonics - Level 64", 0.75, "75.0%", "50", 0.5},
        {*points, 4, "Curve - Point 2 X", 0.125, "12.5%", "50", 0.5},
        {*points, 6, "Curve - Point 2 curvature", 0.25, "-50.0%", "50", 0.75},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.id);
        test.run.SetParameter(test.index, test.value);
        EXPECT_EQ(test.run.GetParameterID(test.index), test.id);
        EXPECT_NEAR(test.run.GetParameter(test.index), test.value, 1e-7);
        EXPECT_EQ(test.run.GetParameterValueName(test.index), test.text);
        EXPECT_EQ(test.run.GetParameterValueNameFrom01(test.index, test.value), test.text);
        EXPECT_EQ(test.run.ParseParameterValueName(test.index, test.text), test.run.GetParameter(test.index));
        EXPECT_NEAR(test.run.ParseParameterValueName(test.index, test.typed), test.read, 1e-12);
    }
    EXPECT_EQ(generator.shapePosition, 7.5);
    EXPECT_EQ(generator.steps.types[31], 37);
    EXPECT_EQ(adsr.attack, 0.625);
}

TEST_F(RModulationParametersTests, KeepEachValueAndReadItsText) {
    std::set<std::string> identifiers;
    int32_t ofModulator = 0;
    const auto check = [&](RSettingParameters& run) {
        for (int32_t index = 0; index < run.GetParameterCount(); ++index) {
            SCOPED_TRACE(run.GetParameterID(index));
            EXPECT_TRUE(identifiers.insert(run.GetParameterID(index).ConvertToUTF8()).second);
            for (const double value : {0.0, 0.25, 0.5, 1.0}) {
                run.SetParameter(index, value);
                const double kept = run.GetParameter(index);
                EXPECT_NEAR(kept, value, 0.5 / 37 + 1e-9);  // step shapes are whole numbers
                const RString text = run.GetParameterValueName(index);
                run.SetParameter(index, 0.75);
                EXPECT_FALSE(text.IsEmpty());
                const double read = run.ParseParameterValueName(index, text);
                const bool isNamesake =
                    run.GetParameterValueNameFrom01(index, read) == text;  // some shapes share a name
                EXPECT_TRUE(isNamesake || std::abs(read - kept) < 0.001) << text;
            }
        }
        return run.GetParameterCount();
    };
    for (RSettingParameters* const run :
         {shape.get(), stepValues.get(), stepShapes.get(), transformations.get(), notes.get()})
        ofModulator += check(*run);
    EXPECT_EQ(ofModulator, 83);
    EXPECT_EQ(check(*shapeHarmonics), 14);
    EXPECT_EQ(check(*harmonics), 138);
}

TEST_F(RModulationParametersTests, AreHeardWhenTheSoundGoesOn) {
    int32_t told = 0;
    for (RSettingParameters* const run : {shape.get(), notes.get(), points.get()})
        run->onSet = [&] { ++told; };
    generator.UpdateIfPending();
    shape->SetParameter(0, 0);
    const float before = generator.GetValue(0.1);
    EXPECT_TRUE(generator.UpdateIfPending());
    EXPECT_NE(generator.GetValue(0.1), before);

    notes->SetParameter(4, 1);
    adsr.UpdateIfPending();
    EXPECT_GE(adsr.GetEnvelope().maxX, 10 * adsr.sampleRate);
    EXPECT_EQ(told, 2);
    notes->SetParameter(10, 1);
    EXPECT_EQ(told, 2) << "nobody uses it";
}

TEST_F(RModulationParametersTests, KeepWhatIsSetWhileModulatorsMoveThem) {
    const auto save = [&] {
        RXMLItem settings("settings");
        generator.Save(settings);
        adsr.Store(RStoreContext::Save(settings));
        RMemoryStream stream;
        settings.SaveToStream(stream);
        return *stream.GetBuffer();
    };
    const auto listen = [&] {
        generator.UpdateIfPending();
        adsr.UpdateIfPending();
        return std::pair(generator.GetTable(), adsr.GetEnvelope());
    };
    const struct {
        RSettingParameters& run;
        int32_t index;
    } cases[] = {{*shape, 0}, {*stepValues, 1}, {*stepShapes, 2}, {*transformations, 3}, {*notes, 1}};
    shape->SetParameter(2, 0.5);
    for (const auto& [run, index] : cases) {
        SCOPED_TRACE(run.GetParameterID(index));
        run.SetParameter(index, 0.25);
        const double set = run.GetParameter(index);
        const auto before = listen();
        const std::string saved = save();

        run.SetCurrent(index, 0.75);
        EXPECT_FALSE(listen() == before);
        EXPECT_EQ(run.GetParameter(index), set);
        EXPECT_NEAR(run.GetCurrent(index), 0.75, 1e-9);
        generator.ComputeTable();  // as if the user had changed something else
        adsr.ComputeEnvelope();
        EXPECT_FALSE(listen() == before);
        EXPECT_EQ(save(), saved);

        run.ResetCurrent(index);
        EXPECT_TRUE(listen() == before);
        EXPECT_EQ(run.GetCurrent(index), set);
    }
}

TEST_F(RModulationParametersTests, PointsStayInOrder) {
    EXPECT_EQ(points->GetParameterCount(), 20);
    points->SetParameter(8, 0);  // before the point to its left
    EXPECT_EQ(envelope.points[2].x, 0.25 + 1e-10);
    points->SetParameter(0, 0.5);
    EXPECT_EQ(envelope.points[0].x, 0) << "it is fixed";
    envelope.points[1].flags |= REnvelopePoint::Locked;
    for (int32_t index = 4; index < 8; ++index)
        points->SetParameter(index, 1);
    EXPECT_EQ(envelope.points[1].x, 0.25);
    EXPECT_EQ(envelope.points[1].smoothX2, 0);

    points->SetParameter(16, 0.5);  // there is no fifth point
    EXPECT_EQ(envelope.points.size(), 4u);
    EXPECT_EQ(points->GetParameter(16), 0);
    EXPECT_TRUE(points->GetParameterValueName(16).IsEmpty());
}

TEST_F(RModulationParametersTests, AreRandomized) {
    RRandom::SetState(1);
    adsr.delay = 1;
    for (const double amount : {1.0, 0.1}) {
        for (int32_t round = 0; round < 100; ++round) {
            for (RSettingParameters* const run : {shape.get(), harmonics.get(), notes.get(), points.get()}) {
                run->Randomize(amount);
                for (int32_t index = 0; index < run->GetParameterCount(); ++index) {
                    EXPECT_GE(run->GetParameter(index), 0) << run->GetParameterID(index);
                    EXPECT_LE(run->GetParameter(index), 1) << run->GetParameterID(index);
                }
            }
        }
    }
    EXPECT_EQ(adsr.delay, 1);
    EXPECT_NE(adsr.release, 0.05);
    EXPECT_NE(generator.shapePosition, 5);
}

}  // namespace
