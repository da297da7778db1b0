#include "gui/graphs/RPeakMeter.h"

#include <array>

#include "gui/controls/ControlTest.h"
#include "gui/controls/buttons/RButton.h"

// A peak is shown at once, and its mark stays for two seconds. The level falls to 1/e in 0.6 seconds.
TEST(RPeakLevelTests, RisesAtOnceAndFallsSlowly) {
    for (const int32_t block : {1, 48, 4800}) {
        RPeakLevel level;
        level.Prepare(48000);
        level.Add(0.5, block);
        const auto wait = [&](double seconds) {
            for (int32_t frame = 0; frame < seconds * 48000; frame += block)
                level.Add(0, block);
        };
        EXPECT_NEAR(level.Get(), 0.5, 1e-6);
        wait(0.6);
        EXPECT_NEAR(level.Get(), 0.5 / std::exp(1), 1e-5);
        wait(1.3);
        EXPECT_EQ(level.GetHeld(), 0.5);
        wait(0.2);
        EXPECT_EQ(level.GetHeld(), 0);
        EXPECT_EQ(level.GetHighest(), 0.5);
        level.Add(HUGE_VAL, block);
        level.Add(NAN, block);
        EXPECT_EQ(level.GetHighest(), 0.5);
    }
}

namespace {

class RPeakMeterTests : public ControlTest {
protected:
    RPeakMeterTests() {
        for (Levels* const levels : {&input, &output})
            for (RPeakLevel& level : *levels)
                level.Prepare(1000);
        window.AddLayout<RLayoutVertical>().AddControl(meters);
        meters.AddMeter("In", input);
        meters.AddMeter("Out", output);
        window.ShowWindow();
        window.SetSize({200, 240});
        user.Advance(100);
    }
    RControl& Get(const char* meter, const char* part) {
        for (RControl* const child : meters.GetChildren())
            if (child->GetName() == RString::FromCText(meter))
                for (RControl* const inner : child->GetChildren())
                    if (inner->GetName() == RString::FromCText(part)) return *inner;
        throw std::out_of_range(part);
    }
    std::string GetReadout(const char* meter) {
        return dynamic_cast<RButton&>(Get(meter, "Content")).GetContent()->text->ConvertToUTF8();
    }

    using Levels = std::array<RPeakLevel, 8>;
    Levels input, output;
    RWindow window{nullptr, "window", "Test"};
    RPeakMeters& meters = window.Add<RPeakMeters>("meters", 2, true);
};

}  // namespace

TEST_F(RPeakMeterTests, PaintsOnlyTheLightsThatChange) {
    const RControl& bar = Get("Out", "Channel1");
    output[1].Add(0.25, 1);  // to half of the bar
    user.Advance(50);
    user.Settle();
    output[1].Add(0, 300);
    user.Advance(50);
    user.Settle();
    const RRect painted = user.GetPaintedArea(window).Moved(RPoint() - bar.GetWindowPosition());
    const int32_t height = bar.GetSize().height;
    constexpr int32_t light = 2;
    EXPECT_NEAR(painted.top, height * 0.5 + light, light);  // below the mark of the peak
    EXPECT_NEAR(painted.bottom, height * (1 - 0.5 * std::exp(-0.25)) - light, light);  // above the lit part

    int32_t paintings = 0;
    window.onPainted.Connect(&window, [&](RWindow&) { ++paintings; });
    user.Advance(1000);
    EXPECT_EQ(paintings, 0);  // nothing is painted while the level stays the same
}

TEST_F(RPeakMeterTests, ShowsThePeakUntilAClick) {
    output[0].Add(0.5, 1);
    input[1].Add(1, 1);
    user.Advance(50);
    EXPECT_EQ(GetReadout("Out"), "-6.02");
    EXPECT_EQ(GetReadout("In"), "0.00");
    user.Hold(RSystemEvent::Control);
    user.Click(On(Get("Out", "Content")));
    user.Hold(0);
    EXPECT_EQ(GetReadout("Out"), "silence");
    EXPECT_EQ(GetReadout("In"), "0.00");
    user.Click(On(Get("Out", "Content")));
    EXPECT_EQ(GetReadout("In"), "silence");
}

TEST_F(RPeakMeterTests, LetsTheUserChooseChannels) {
    int32_t count = 4;
    meters.countChannels = [&] { return count; };
    user.Advance(50);
    user.Move(On(Get("In", "Channel0")));
    user.Press(RSystemEvent::RightButton);
    user.Release(RSystemEvent::RightButton);
    for (const int32_t key : {RKey::Down, RKey::Down, RKey::Down, RKey::Enter})
        user.Key(key);  // "Show channels 3 & 4"
    input[2].Add(0.25, 1);
    user.Advance(50);
    user.Settle();
    EXPECT_EQ(dynamic_cast<RBarMeter&>(Get("In", "Channel0")).ranges[0].to, std::sqrt(input[2].Get()));
    count = 1;
    user.Advance(50);
    EXPECT_FALSE(Get("In", "Channel1").IsVisible());
    input[0].Add(0.81, 1);
    user.Advance(50);
    EXPECT_NEAR(dynamic_cast<RBarMeter&>(Get("In", "Channel0")).ranges[0].to, 0.9, 0.001);
}

TEST_F(RPeakMeterTests, LargeLightsAreRounded) {
    RWindow other(nullptr, "other", "Other");
    auto& bar = other.Add<RBarMeter>("bar");
    bar.pitch = 4;
    bar.ranges = {{.to = 1, .tone = {RStdColor::Shape, RColor{0, 100, 200, 255}}}};
    other.SetClientControl(&bar);
    other.ShowWindow();
    other.SetSize({20, 120});
    const RBitmap shown = user.TakeSnapshot(other);
    const RPoint bottom = bar.GetWindowPosition() + RPoint{2, bar.GetSize().height - 1};
    for (const int32_t light : {0, 3}) {
        const auto getRow = [&](int32_t row) { return *shown.At(bottom.x, bottom.y - 4 * light - row); };
        EXPECT_EQ(getRow(0), (RColor{0, 68, 136, 255}));
        EXPECT_EQ(getRow(1), (RColor{0, 100, 200, 255}));
        EXPECT_EQ(getRow(2), getRow(0));
    }
}
