#include "gui/editors/waveforms/RSignalGeneratorEditor.h"

#include <bit>
#include <cmath>

#include "foundation/RRandom.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/graphs/RGraphEditor.h"
#include "streams/TestDisk.h"

namespace {

class RSignalGeneratorEditorTests : public ControlTest {
protected:
    RSignalGeneratorEditorTests() {
        window.AddLayout<RLayoutVertical>().AddControl(editor);
        editor.onChange.Connect(&editor, [this](RSignalGeneratorEditor&) { ++changes; });
        window.ShowWindow();
    }
    void Press(const RControl& parent, const RString& name) {
        RControl* const control = Find(parent, name);
        ASSERT_TRUE(control) << name;
        user.Advance(1000);
        Click(*control);
    }
    void Set(const RControl& parent, const RString& name, double position) {
        auto* const control = dynamic_cast<RControlValue*>(Find(parent, name));
        ASSERT_TRUE(control) << name;
        control->SetRelativeValue(position);
        user.Settle();
    }
    static RWindow* FindWindow(const RString& name) {
        for (RWindow* const open : RWindow::GetAll())
            if (open->GetName() == name && open->IsOpen()) return open;
        return nullptr;
    }
    // Expects that the table has changed, and that a listener was told.
    void ExpectHeard() {
        EXPECT_GT(std::exchange(changes, 0), 0);
        const RSignalGenerator::Cycle played = generator.GetTable();
        EXPECT_NE(played, last);
        generator.ComputeTable();
        EXPECT_EQ(played, generator.GetTable());
        last = played;
    }

    const TestDisk disk;
    RSignalGenerator generator;
    RSignalGenerator::Cycle last = generator.GetTable();
    std::vector<const void*> told;
    int32_t changes = 0;
    RWindow window{nullptr, "window", "Test"};
    RSignalGeneratorEditor& editor =
        window.Add<RSignalGeneratorEditor>("SignalGenerator", generator, REditorMode::Sliders,
                                           [this](RControl&, const void* field) { told.push_back(field); });
};

}  // namespace

TEST_F(RSignalGeneratorEditorTests, EachLayerAppliesAtOnce) {
    Set(editor, "Shape", 1.0 / 15);
    ExpectHeard();
    EXPECT_NEAR(generator.GetValue(0.125), 0.5, 0.01);  // the value of a triangle
    Set(editor, "Shape", 2.0 / 15);
    ExpectHeard();
    Set(editor, "EnvelopeDepth", 0.5);
    ExpectHeard();
    Set(editor, "StepDepth", 0.5);
    ExpectHeard();
    Set(editor, "Smoothness", 0.5);
    ExpectHeard();
    EXPECT_EQ(told, (std::vector<const void*>{&generator.shapePosition, &generator.shapePosition,
                                              &generator.envelopeDepth, &generator.stepDepth,
                                              &generator.smoothness}));
}

TEST_F(RSignalGeneratorEditorTests, TheMouseMovesThePhase) {
    const RControl& viewer = *Find(editor, "Viewer");
    user.Move(On(viewer));
    user.Press();
    for (int32_t step = 0; step < 4; ++step) {
        user.Move(On(viewer) + RPoint{viewer.GetSize().width / 16, 0});
        user.Settle();
    }
    user.Release();
    EXPECT_NEAR(generator.operations.phase, 0.25, 0.03);
    ExpectHeard();
    user.Wheel(-1);
    EXPECT_NEAR(generator.operations.phase, 0.24, 0.03);
    user.Advance(1000);
    user.Click(On(viewer));
    user.Click(On(viewer));
    EXPECT_EQ(generator.operations.phase, 0);
}

TEST_F(RSignalGeneratorEditorTests, AShapeIsChosenByItsPicture) {
    user.Click(On(*Find(editor, "Viewer")), RSystemEvent::RightButton);
    ASSERT_TRUE(FindWindow("SignalTypeMenu"));
    user.Key(RKey::Down);
    user.Key(RKey::Down);
    user.Key(RKey::Enter);
    EXPECT_EQ(generator.shapePosition, std::floor(generator.shapePosition));
    EXPECT_NE(generator.shapePosition, 5);
    ExpectHeard();
}

TEST_F(RSignalGeneratorEditorTests, AShapeBecomesHarmonics) {
    Set(editor, "Shape", 4.0 / 15);
    ExpectHeard();
    const RSignalGenerator::Cycle shape = generator.GetTable();
    Press(editor, "ConvertButton");
    EXPECT_EQ(generator.mode, RSignalGeneratorMode::Harmonics);
    EXPECT_FALSE(Find(editor, "ConvertButton")->IsEnabled());
    EXPECT_TRUE(Find(editor, "ModeHarmonics")->IsShown());
    for (const double place : {0.1, 0.3, 0.8})
        EXPECT_NEAR(generator.GetValue(place), shape[static_cast<size_t>(place * 8192)], 0.05);

    last = generator.GetTable();
    changes = 0;
    const auto& bars = static_cast<const RGraphEditor&>(*Find(editor, "Magnitudes"));
    user.Click(bars.GetScreenPosition() + RPoint{bars.x.ToWholePixel(3.5), bars.y.ToWholePixel(0.8)});
    EXPECT_NEAR(generator.harmonics.magnitudes[3], 0.8, 0.05);
    ExpectHeard();
    Press(editor, "ShapeButton");
    EXPECT_EQ(generator.mode, RSignalGeneratorMode::Normal);
    EXPECT_EQ(generator.GetTable(), shape);
}

TEST_F(RSignalGeneratorEditorTests, TheBarsShowTheCurrentHarmonics) {
    RRandom::SetState(1);  // with other random numbers, the fundamental could keep its default
    RRandomSeed::SetState(1);
    Press(editor, "HarmonicsButton");
    const RControl& magnitudes = *Find(editor, "Magnitudes");
    const auto look = [&] {
        const RBitmap seen = user.TakeSnapshot(window);
        std::vector<uint32_t> pixels;
        const RRect area = RRect::FromCorner(magnitudes.GetWindowPosition(), magnitudes.GetSize());
        for (int32_t y = area.top; y <= area.bottom; ++y)
            for (int32_t x = area.left; x <= area.right; ++x)
                pixels.push_back(std::bit_cast<uint32_t>(*seen.At(x, y)));
        return pixels;
    };
    const auto before = look();
    Press(editor, "Random");
    const auto chosen = look();
    EXPECT_NE(chosen, before);
    Press(editor, "Generator");
    Press(*FindWindow("RSignalGeneratorHarmonicsGenerator"), "NewSeed");
    EXPECT_NE(look(), chosen);
}

TEST_F(RSignalGeneratorEditorTests, AllItsWindowsEditTheSameWaveform) {
    Press(editor, "Advanced");
    RWindow* const advanced = FindWindow("AdvancedShapeEditor");
    ASSERT_TRUE(advanced);
    EXPECT_FALSE(Find(*advanced, "Depth")->IsEnabled());  // disabled, because there is no sample
    for (const RString& name :
         {RString("Skew"), RString("FullSkew"), RString("Halve"), RString("3"), RString("3phase")}) {
        SCOPED_TRACE(name);
        Set(*advanced, name, 0.8);
        ExpectHeard();
    }
    Press(editor, "Advanced");  // brings the open window to the front
    EXPECT_EQ(FindWindow("AdvancedShapeEditor"), advanced);
    Press(*advanced, "okbutton");

    Set(editor, "StepDepth", 1);
    ExpectHeard();
    Press(editor, "StepDepthEdit");
    RWindow* const steps = FindWindow("StepSequencerEditor");
    ASSERT_TRUE(steps);
    Press(*steps, "RandomValues");
    ExpectHeard();
    Press(*steps, "cancelbutton");
    ExpectHeard();
}

// A host loads a state, or changes a parameter, while no sound plays.
TEST_F(RSignalGeneratorEditorTests, ShowsWhatOthersChange) {
    generator.shapePosition = 11.0;
    generator.RequestUpdate();
    window.Refresh();
    EXPECT_EQ(dynamic_cast<RControlValue*>(Find(editor, "Shape"))->GetValue()->GetPlain(), 11);
    EXPECT_NE(generator.GetTable(), last);
    generator.mode = RSignalGeneratorMode::Harmonics;
    window.Refresh();
    EXPECT_TRUE(Find(editor, "ModeHarmonics")->IsShown());
    EXPECT_EQ(changes, 0);
}
