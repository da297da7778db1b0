#include "gui/forms/RParameterRows.h"

#include "FormTest.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "gui/controls/values/RControlValue.h"
#include "module/RConfiguration.h"

namespace {

// A host that records the edits of parameters.
struct Host final : RAudioPluginAdapter {
    void SendAutomation(int32_t index, double value) override {
        events += "set ";
        last = {index, value};
    }
    void BeginEdit() override { events += "begin "; }
    void EndEdit() override { events += "end "; }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return true; }

    std::string events;
    std::pair<int32_t, double> last;
};

class RParameterRowsTests : public FormTest {
protected:
    RParameterRowsTests() { plugin.SetHostAdapter(&host, "Test"); }
    ~RParameterRowsTests() override { plugin.SetHostAdapter(nullptr, {}); }

    static RString GetText(const RRow& row) {
        return *static_cast<RControlContent&>(row.control).GetContent()->text;
    }
    int32_t GetIndex(const RPluginParameter& parameter) {
        return plugin.GetParameters().Find(parameter)->GetFirstIndex();
    }

    Host host;
    RTalvoreAudioEffectPlugin plugin;
    RLFO& modulator = plugin.GetModulation().modulators[0];
    RPluginParameter& speed = modulator.settings[RLFOSettings::RandomizerSpeed];
};

TEST_F(RParameterRowsTests, RowsFollowChangesByTheHost) {
    const RParameterRows rows(window, plugin);
    const RRow row = rows.Add(window, "speed", "Speed", speed, {});
    window.ShowWindow();
    plugin.GetParameterNotifier().Start();
    const RString before = GetText(row);
    plugin.SetParameter(GetIndex(speed), 1);
    while (GetText(row) == before)
        user.Settle();
    EXPECT_EQ(GetText(row), speed.value.GetText());
    plugin.GetParameterNotifier().Stop();
}

// This must hold even if the window is closed or deleted during the drag.
TEST_F(RParameterRowsTests, ADragIsOneChangeForTheHostInAllModes) {
    enum End { Release, Close, Delete };
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons})
        for (const End end : {Release, Close, Delete}) {
            SCOPED_TRACE(testing::Message() << "mode " << int(mode) << ", end " << end);
            RConfiguration::SetEditorMode(mode);
            RWindowPointer<> dragged;
            dragged.Make(nullptr, RString("dragged"), RString("Dragged"));
            const RParameterRows rows(*dragged, plugin);
            RControl& control = rows.Add(*dragged, speed).control;
            dragged->ShowWindow();
            speed.value.Set(speed.value.minimum);
            host.events.clear();
            user.Advance(1000);  // waits, so that this is no double click
            const RPoint place = control.GetScreenPosition() + RPoint{10, control.GetSize().height / 2};
            user.Move(place);
            user.Press();
            for (int32_t step = 1; step < 4; ++step)
                user.Move(place + RPoint{8 * step, -8 * step});
            if (end == Close) dragged->CloseWindow();
            if (end == Delete) dragged.Close();
            user.Release();
            user.Settle();
            EXPECT_EQ(host.events.find("begin set "), 0u) << host.events;
            EXPECT_EQ(host.events.find("begin", 1), std::string::npos) << host.events;
            EXPECT_EQ(host.events.find("end"), host.events.size() - 4) << host.events;
            EXPECT_EQ(host.last.first, GetIndex(speed));
        }
}

// Rows change parameters in the same way as a host.
TEST_F(RParameterRowsTests, TargetsOfAMultiparameterFollowItsRow) {
    RMultiParameter& multi = plugin.GetModulation().multiParameters[0];
    RLFOParameter& first = multi[0];
    const int32_t moved = GetIndex(speed);
    plugin.GetModulation().Change([&] {
        first.isEnabled = true;
        first.target.Set(plugin, moved);
    });
    const RParameterRows rows(window, plugin);
    const RRow row = rows.Add(window, multi.value);
    window.ShowWindow();
    for (const double position : {1.0, 0.0}) {
        static_cast<RControlValue&>(row.control).SetRelativeValue(position);
        user.Settle();
        EXPECT_NEAR(plugin.GetParameter(moved), position, 1e-6);
    }
}

TEST_F(RParameterRowsTests, EachKindOfParameterHasItsControl) {
    RAudioPluginHostSync& sync = modulator.sync;
    RPanel& panel = RAddPanel(window, "panel", "Panel");
    const RParameterRows rows(window, plugin);
    const RRow choice = rows.Add(panel, sync.typeParameter);
    const RRow isOn = rows.Add(panel, sync.groupParameter);
    const RRow length = rows.Add(panel, "Length", "Length", sync.lengthParameter, "How long.");
    window.ShowWindow();
    const bool wasOn = sync.groupParameter.IsOn();
    Click(isOn.control);
    EXPECT_NE(sync.groupParameter.IsOn(), wasOn);
    const int32_t before = sync.typeParameter.GetIndex();
    static_cast<RControlValue&>(choice.control).CycleChoice(1);
    EXPECT_NE(sync.typeParameter.GetIndex(), before);
    EXPECT_EQ(length.control.GetHelp(), "How long.");
    EXPECT_EQ(length.control.GetName(), "Length");
}

}  // namespace
