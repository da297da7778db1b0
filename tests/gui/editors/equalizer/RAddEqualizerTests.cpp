#include "gui/editors/equalizer/RAddEqualizer.h"

#include "gui/controls/values/RControlValue.h"
#include "gui/dialogs/ChoosingFiles.h"
#include "gui/editors/equalizer/REqualizerBandWindow.h"
#include "gui/editors/equalizer/REqualizerModel.h"
#include "gui/forms/FormTest.h"
#include "gui/graphs/RGraphEditor.h"
#include "streams/ClipboardTurn.h"

namespace {

class RAddEqualizerTests : public ChoosingFiles<FormTest> {
protected:
    RAddEqualizerTests() {
        equalizer.sampleRate = 48000;
        graph.onChange.Connect(&graph, [this](RGraphEditor&) { ++changes; });
        graph.minimalClientSize = {600, 400};
        window.SetClientControl(&graph);
        window.ShowWindow();
    }
    ~RAddEqualizerTests() override { window.DeleteChildren(); }

    RPoint Find(size_t index) const {
        return graph.GetScreenPosition() +
               RPoint{graph.x.ToWholePixel(REqualizerModel::ToPosition(equalizer.bands[index].x)),
                      graph.y.ToWholePixel(equalizer.bands[index].y)};
    }
    RPoint FindEmptyPlace() const {
        return graph.GetScreenPosition() + RPoint{graph.x.ToWholePixel(0.9), graph.y.ToWholePixel(20)};
    }
    void Drag(RPoint from, RPoint to) {
        user.Move(from);
        user.Press();
        user.Move(to);
        user.Release();
    }
    void DoubleClick(RPoint place) {
        user.Click(place);
        user.Click(place);
    }

    REqualizerProcessor equalizer;
    REqualizerBase::BandPoint& band = equalizer.bands[3];  // the only band that is on
    RGraphEditor& graph = RAddEqualizer(window, equalizer);
    int32_t changes = 0;
};

TEST_F(RAddEqualizerTests, BandsAreDraggedInFrequencyGainAndWidth) {
    const double frequency = band.x, width = band.qPosition;
    Drag(Find(3), Find(3) + RPoint{50, -40});
    EXPECT_NEAR(band.x, frequency + 3 * 50 * graph.x.GetPixelSize(), 3 * graph.x.GetPixelSize());
    EXPECT_NEAR(band.y, 40 * graph.y.GetPixelSize(), graph.y.GetPixelSize());
    EXPECT_GT(changes, 0);
    EXPECT_GT(equalizer.GetSections().stageCount, 0);

    user.Move(Find(3));
    user.Wheel(-1);
    EXPECT_NEAR(band.qPosition, width - 0.025, 1e-9);
    user.Wheel(1);
    EXPECT_NEAR(band.qPosition, width, 1e-9);
    Drag(Find(3) - RPoint{30, 0}, Find(3) - RPoint{20, 0});
    EXPECT_NEAR(band.qPosition, width - 0.05, 0.001);
    user.Click(Find(3) - RPoint{20, 0}, RSystemEvent::RightButton);
    EXPECT_EQ(band.qPosition, width) << "the width has its own default";

    Drag(Find(3), Find(3) - RPoint{5000, 5000});
    EXPECT_EQ(band.x, REqualizerBase::lowestLogFrequency);
    EXPECT_EQ(band.y, 24);
}

// The parts that aren't painted must look as if everything had been painted.
TEST_F(RAddEqualizerTests, ADragRepaintsItsPartOnly) {
    const RPoint start = Find(3);
    user.Move(start);
    user.Press();
    for (const RPoint way : {RPoint{0, -5}, {2, -90}, {-150, 60}, {220, 61}}) {
        user.Settle();
        user.Move(start + way);
        const RBitmap partly = user.TakeSnapshot(window);
        window.Invalidate();
        const RBitmap wholly = user.TakeSnapshot(window);
        for (int32_t y = 0; y < wholly.Height(); ++y)
            ASSERT_TRUE(std::equal(wholly.At(0, y), wholly.At(0, y) + wholly.Width(), partly.At(0, y)))
                << way.x << ", " << way.y << " in row " << y;
    }
    user.Settle();
    user.Move(start + RPoint{220, 62});
    user.Settle();
    EXPECT_LT(user.GetPaintedArea(window).Height(), graph.GetPlot().Height() / 2);
}

TEST_F(RAddEqualizerTests, DoubleClicksSwitchBands) {
    DoubleClick(Find(3));
    EXPECT_FALSE(band.enabled);
    DoubleClick(FindEmptyPlace());
    const auto& nearest = equalizer.bands[5];
    EXPECT_TRUE(nearest.enabled);
    EXPECT_EQ(nearest.type, RFilterType::Peak);
    EXPECT_NEAR(nearest.y, 20, 0.2);
}

TEST_F(RAddEqualizerTests, PressingAnEmptyPlaceListensToItsFrequency) {
    equalizer.autoListenEnabled = true;
    user.Move(FindEmptyPlace());
    user.Press();
    EXPECT_TRUE(equalizer.bandPassListen);
    EXPECT_NEAR(equalizer.bandPassFrequency, 10024, 100);
    user.Release();
    EXPECT_FALSE(equalizer.bandPassListen);
    user.Advance(1000);

    // If the host closes the editor meanwhile, the whole sound comes back, too.
    user.Press();
    EXPECT_TRUE(equalizer.bandPassListen);
    window.DeleteChildren();
    EXPECT_FALSE(equalizer.bandPassListen);
}

TEST_F(RAddEqualizerTests, ABandHasItsOwnWindow) {
    const ClipboardTurn turn;
    user.Move(Find(3));
    user.Click(Find(3), RSystemEvent::RightButton);
    ASSERT_EQ(window.GetOwnedWindows().size(), 1);
    RWindow& settings = *window.GetOwnedWindows().back();
    EXPECT_EQ(settings.GetCaption(), RString("Band 4 settings"));
    const auto isEnabled = [&](const char* name) {
        return ControlTest::Find(settings, RString::FromStaticText(name))->IsEnabled();
    };
    EXPECT_TRUE(isEnabled("Gain") && isEnabled("Q") && !isEnabled("Order"));
    Click(*ControlTest::Find(settings, "types5")->GetChildren().front());
    EXPECT_EQ(band.type, RFilterType::LowPass6);
    EXPECT_TRUE(!isEnabled("Gain") && !isEnabled("Q") && isEnabled("Order"));
    band.type = RFilterType::Peak;  // by a song that is loaded meanwhile
    window.Refresh();
    EXPECT_TRUE(isEnabled("Gain") && isEnabled("Q") && !isEnabled("Order"));
    band.type = RFilterType::LowPass6;

    // A band is copied to another equalizer, and limited to the range there.
    band.order = 4;
    const auto press = [&](RWindow& pressed, size_t button) {
        pressed.GetCaptionButtons()[button]->Click({});
        user.Settle();
    };
    press(settings, 0);
    REqualizerProcessor other;
    REqualizerBandWindow otherBand(&window, other, 0);
    otherBand.ShowWindow();
    press(otherBand, 1);
    EXPECT_EQ(other.bands[0].type, RFilterType::LowPass6);
    EXPECT_EQ(other.bands[0].order, 4);
    EXPECT_NEAR(other.bands[0].x, band.x, 1e-9);
}

TEST_F(RAddEqualizerTests, TheCallerChoosesItsParts) {
    REqualizerProcessor other;
    other.sampleRate = 48000;
    RWindow owner(nullptr, "owner", "Owner");
    auto& list = owner.Add<RPanel>("list", false);
    owner.AddLayout<RLayoutTop>().AddControl(list);
    RGraphEditor& shown = RAddEqualizer(owner, other,
                                        {.hasGainAbove = true,
                                         .hasGainBelow = true,
                                         .notifiesOnRelease = true,
                                         .bandList = &list,
                                         .buttons = {.copyAndPaste = false, .loadAndSave = true}});
    shown.minimalClientSize = {600, 400};
    shown.onChange.Connect(&shown, [this](RGraphEditor&) { ++changes; });
    owner.SetClientControl(&shown);
    owner.ShowWindow();

    // The handle of the dynamic gain is dragged in two steps, which are reported as one change.
    const RPoint center =
        shown.GetScreenPosition() +
        RPoint{shown.x.ToWholePixel(REqualizerModel::ToPosition(other.bands[3].x)), shown.y.ToWholePixel(0)};
    user.Move(center - RPoint{0, 25});
    user.Press();
    user.Move(center - RPoint{0, 30});
    user.Move(center - RPoint{0, 35});
    EXPECT_NEAR(other.bands[3].dynamicGain, 0.24 * (5 + 10), 0.01);  // the pointer returns after each step
    user.Settle();
    EXPECT_EQ(changes, 0);
    user.Release();
    user.Settle();
    EXPECT_EQ(changes, 1);

    // The list follows the graph, and its buttons open the windows of their bands.
    const auto& gain = dynamic_cast<RControlValue&>(*ControlTest::Find(list, "Gain4"));
    Click(*ControlTest::Find(list, "Band4"));
    EXPECT_FALSE(ControlTest::Find(list, "Gain1")->IsEnabled()) << "that band is off";
    other.bands[3].y = -3;
    other.OnBandChanged(3);
    EXPECT_EQ(gain.GetValue()->GetPlain(), -3);

    // A band is saved to a file and loaded again.
    RWindow& settings = *RWindow::GetAll().back();
    ASSERT_EQ(settings.GetCaption(), RString("Band 4 settings"));
    ASSERT_EQ(settings.GetCaptionButtons().size(), 2u);
    const auto press = [&](size_t button) {
        settings.GetCaptionButtons()[button]->Click({});
        user.Settle();
    };
    other.bands[3].y = 6;
    ChooseFile(disk / "band.reqb");
    press(1);
    other.bands[3].y = 0;
    ChooseFile(disk / "band.reqb");
    press(0);
    EXPECT_EQ(other.bands[3].y, 6);
}

}  // namespace
