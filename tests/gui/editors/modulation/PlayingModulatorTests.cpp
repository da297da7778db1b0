#include <thread>

#include "gui/controls/ControlTest.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "gui/editors/modulation/RADSREditor.h"
#include "gui/editors/modulation/RDynamicsProcessorAdvancedSettings.h"
#include "gui/editors/modulation/RFillSyncPanel.h"
#include "gui/editors/modulation/RMIDIResetProcessorEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditor.h"
#include "gui/forms/RTellHost.h"
#include "modulators/ModulatedPlugin.h"
#include "module/RModuleReference.h"
#include "streams/TestDisk.h"

namespace {

// Tests the editors of a modulator that moves a parameter meanwhile.
class PlayingModulatorTests : public ControlTest {
protected:
    PlayingModulatorTests() { window.AddLayout<RLayoutVertical>(); }

    template <class Editor, class... Arguments>
    Editor& Show(const RString& name, Arguments&&... arguments) {
        auto& editor = window.Add<Editor>(name, std::forward<Arguments>(arguments)...);
        window.GetLayouts().back()->AddControl(editor);
        window.ShowWindow();
        return editor;
    }
    void Set(const RControl& parent, const RString& name, double position) {
        auto* const control = dynamic_cast<RControlValue*>(Find(parent, name));
        ASSERT_TRUE(control) << name;
        control->SetRelativeValue(position);
        user.Settle();
    }
    ROnFieldEdit TellHost() {
        return [this](RControl& control, const void* field) { RTellHost(control, plugin, field); };
    }
    // Returns the values of the parameter during a whole cycle.
    std::vector<double> Play() {
        plugin.PlayNote(60, true);
        const std::vector<double> values = plugin.Play(target, Sound(4800));
        plugin.PlayNote(60, false);
        return values;
    }

    static constexpr int32_t target = ModulatedPlugin::Feedback;
    const TestDisk disk;
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    RWindow window{nullptr, "window", "Test"};
};

struct Host final : RAudioPluginAdapter {
    void SendAutomation(int32_t index, double value) override { heard.emplace_back(index, value); }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return true; }
    std::vector<std::pair<int32_t, double>> heard;
};

}  // namespace

// The next block must already use the change.
TEST_F(PlayingModulatorTests, AnEditAppliesAtOnce) {
    lfo.notes.isEnabled = true;
    lfo.hasHighSpeed = true;
    plugin.Set("LFO 1 - Frequency", 1);
    auto& editor = Show<RSignalGeneratorEditor>("shape", lfo.shape, REditorMode::Knobs, TellHost());
    Set(editor, "EnvelopeDepth", 1);
    std::vector<double> values = Play();
    EXPECT_NEAR(values[37], 1, 0.05);  // after a quarter of the cycle

    Click(*Find(editor, "EnvelopeDepthEdit"));
    const auto findWindow = [] { return RWindow::GetAll().back(); };
    auto* const graph = static_cast<REnvelopeGraph*>(Find(*findWindow(), "envelope"));
    ASSERT_TRUE(graph);
    graph->model.ChangeSettings([](REnvelope& shape) { shape.points[1].y = -1; });
    graph->Actualise();
    user.Settle();
    values = Play();
    EXPECT_NEAR(values[37], 0, 0.05);

    Click(*Find(*findWindow(), "cancelbutton"));
    values = Play();
    EXPECT_NEAR(values[37], 1, 0.05);
}

// The sound plays on while somebody edits everything, and must never wait for long.
TEST_F(PlayingModulatorTests, EditorsAndSoundRunSideBySide) {
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Envelope); });
    lfo.envelope.source = RLFOEnvelopeMode::MIDI;
    auto& shape = Show<RSignalGeneratorEditor>("shape", lfo.shape, REditorMode::Sliders, TellHost());
    auto& adsr = Show<RADSREditor>("adsr", lfo.envelope.adsr, REditorMode::Sliders, TellHost());
    std::atomic<bool> isOver = false;
    std::thread sound([&] {
        for (int32_t block = 0; !isOver; ++block) {
            plugin.PlayNote(60, block % 2 == 0);
            plugin.SetParameter(plugin.Find("LFO 1 - Shape - Step sequencer - Value 3"), block % 10 / 10.0);
            plugin.PlaySilence(256);
        }
    });
    for (int32_t round = 0; round < 40; ++round) {
        const double position = round % 7 / 6.0;
        for (const RString& name : {RString("Shape"), RString("EnvelopeDepth"), RString("StepDepth")})
            Set(shape, name, position);
        for (const RString& name : {RString("Attack"), RString("Sustain"), RString("ReleaseShape")})
            Set(adsr, name, position);
        lfo.envelope.adsr.customShape = round % 3 == 0;
        window.Refresh();
    }
    isOver = true;
    sound.join();
    for (const double value : Play())
        EXPECT_TRUE(0 <= value && value <= 1);
}

TEST_F(PlayingModulatorTests, TheHostHearsOfParametersThatItKnows) {
    const RModuleReference module;
    Host host;
    plugin.SetHostAdapter(&host, "VST3");
    auto& shape = Show<RSignalGeneratorEditor>("shape", lfo.shape, REditorMode::Sliders, TellHost());
    auto& adsr = Show<RADSREditor>("adsr", lfo.envelope.adsr, REditorMode::Sliders, TellHost());
    Set(shape, "Smoothness", 0.25);
    Set(adsr, "AttackShape", 0.75);
    const std::vector<std::pair<int32_t, double>> expected{
        {plugin.Find("LFO 1 - Shape - Smoothness"), 0.25},
        {plugin.Find("LFO 1 - Envelope - Attack shape"), 0.75}};
    EXPECT_EQ(host.heard, expected);

    RMakeShapePresets(lfo.shape).AddCurrentAsPreset("Soft");
    Set(shape, "Smoothness", 0.5);
    host.heard.clear();
    GetCaptionButton(shape, "presetnext").Click({});
    user.Settle();
    EXPECT_EQ(std::ranges::count(host.heard, expected.front()), 1);
}

// Various windows are open, and a mouse button is down.
TEST_F(PlayingModulatorTests, TheHostMayDeleteThePlugin) {
    const RModuleReference module;
    struct Way {
        std::vector<RString> clicked;
        bool isModal = false;
    };
    const Way ways[] = {{{"Viewer"}},
                        {{"EnvelopeDepthEdit", "envelope"}},
                        {{"EnvelopeDepthEdit", "envelope", "StepSequencer"}, true},
                        {{"StepDepthEdit", "steps"}},
                        {{"Advanced", "Transform"}},
                        {{"HarmonicsButton", "Generator", "Harmonicity"}},
                        {{"HarmonicsButton", "Generator", "File"}, true}};
    const auto findShown = [](const RString& name) -> RControl* {
        const std::vector<RWindow*> all = RWindow::GetAll();
        for (auto each = all.rbegin(); each != all.rend(); ++each)
            if (RControl* const found = (*each)->IsOpen() ? Find(**each, name) : nullptr) return found;
        return nullptr;
    };
    for (const auto& [clicked, isModal] : ways) {
        SCOPED_TRACE(clicked.back());
        auto played = std::make_unique<ModulatedPlugin>();
        auto editor = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        editor->AddLayout<RLayoutVertical>().AddControl(editor->Add<RSignalGeneratorEditor>(
            "shape", played->modulation.modulators[0].shape, REditorMode::Sliders));
        editor->ShowWindow();
        const auto leave = [&] {
            editor.reset();
            played.reset();
        };
        for (const RString& name : clicked) {
            RControl* const control = findShown(name);
            ASSERT_TRUE(control) << name;
            const bool hasMenu = name == "Viewer" || name == "envelope";
            if (isModal && &name == &clicked.back()) user.Later(leave);
            user.Advance(1000);
            user.Click(On(*control), hasMenu ? RSystemEvent::RightButton : RSystemEvent::LeftButton);
        }
        EXPECT_EQ(!editor, isModal);
        user.Advance(1000);
        user.Press();
        leave();
        user.Move({100, 100});
        user.Release();
        user.Settle();
    }
}

// --- Panels ----------------------------------------------------------------------------------------------

// The drag goes on while the envelope follows it.
TEST_F(PlayingModulatorTests, AnAttackCanBeDrawn) {
    RADSR& edited = lfo.envelope.adsr;
    auto& editor = Show<RADSREditor>("adsr", edited, REditorMode::Knobs, TellHost());
    edited.customShape = true;
    window.Refresh();
    RControl& page = *Find(editor, "EditorCustom");
    ASSERT_TRUE(page.IsShown());
    auto& selector = static_cast<RIndexChoice&>(*Find(page, "Selector"));
    selector.Select(1);
    user.Settle();
    auto* const graph = dynamic_cast<REnvelopeGraph*>(Find(page, "stage"));
    ASSERT_TRUE(graph);
    const RPoint middle = On(*graph), size{graph->GetSize().width, graph->GetSize().height};
    const REnvelope before = edited.GetEnvelope();
    user.Move({middle.x, graph->GetScreenPosition().y + 5});  // at the top, half-way through the attack
    user.Press();
    user.Move(middle);
    user.Move(middle + RPoint{size.x / 4, 0});
    user.Release();
    EXPECT_NEAR(edited.envelopeAttack.points[1].x, 0.75, 0.05);
    EXPECT_NEAR(edited.envelopeAttack.points[1].y, 0.5, 0.05);
    EXPECT_NE(edited.GetEnvelope(), before);
}

TEST_F(PlayingModulatorTests, TheNotesThatRestartItAreChosenInAPanel) {
    lfo.notes.highestKey = 200;  // an invalid key from a file
    auto& editor = Show<RMIDIResetProcessorEditor>("notes", lfo.notes, REditorMode::Buttons);
    EXPECT_EQ(lfo.notes.highestKey, 200);
    EXPECT_FALSE(Find(editor, "Phase")->IsEnabled());
    lfo.notes.isEnabled = true;
    window.Refresh();
    EXPECT_TRUE(Find(editor, "Phase")->IsEnabled());
    Set(editor, "Phase", 0.5);
    Set(editor, "MaxNote", 0.5);
    Click(*Find(editor, "NoteOff"));
    EXPECT_EQ(lfo.notes.phase, 0.5);
    EXPECT_EQ(lfo.notes.highestKey, 64);
    EXPECT_TRUE(lfo.notes.onNoteOff);
}

TEST_F(PlayingModulatorTests, TheNotesCanAlsoBeChosenInAWindow) {
    RMIDIResetProcessorWindow notes(&window, lfo.notes, REditorMode::Knobs);
    notes.ShowWindow();
    EXPECT_FALSE(Find(notes, "Phase")->IsEnabled());
    notes.GetCaptionButtons().front()->Click({});
    user.Settle();
    EXPECT_TRUE(lfo.notes.isEnabled);
    EXPECT_TRUE(Find(notes, "Phase")->IsEnabled());
}

TEST_F(PlayingModulatorTests, AnEnvelopeCanHaveItsGraphBesideIt) {
    auto& editor =
        Show<RADSREditor>("adsr", std::make_unique<RADSR>(), REditorMode::Sliders,
                          RADSRLook{.isNarrow = true, .hasGraphBeside = true, .captionedControl = &window});
    Set(editor, "Sustain", 1);
    EXPECT_EQ(editor.GetADSR().sustain, 1);
    const RControl &graph = *Find(editor, "envelope"), &shape = *Find(editor, "ReleaseShape");
    EXPECT_GT(graph.GetScreenPosition().x, shape.GetScreenPosition().x + shape.GetSize().width);
    window.GetCaptionButtons().front()->Click({});
    user.Settle();
    EXPECT_TRUE(editor.GetADSR().customShape);
    EXPECT_TRUE(Find(editor, "Selector")->IsShown());
}

TEST_F(PlayingModulatorTests, TheDetectorFollowsTheWindowForItsSettings) {
    int32_t updates = 0;
    RLFOFollower& follower = lfo.follower;
    RDynamicsProcessorAdvancedSettings settings(
        &window,
        {follower.detection, follower.processor, follower.equalizer, &plugin.modulation.dataLock, [&] {
             follower.UpdateDetection();
             ++updates;
         }});
    settings.ShowWindow();
    EXPECT_FALSE(Find(settings, "AttackShape")->IsEnabled());
    auto* const mode = dynamic_cast<RControlValue*>(Find(settings, "AttackMode"));
    mode->SetRelativeValue(1);
    user.Settle();
    EXPECT_EQ(follower.detection.attackMode, RAttackReleaseMode::CustomLogarithmic);
    EXPECT_TRUE(Find(settings, "AttackShape")->IsEnabled());
    EXPECT_FALSE(Find(settings, "ReleaseShape")->IsEnabled());
    Click(*Find(settings, "ThreePhaseFiltering"));
    EXPECT_TRUE(follower.equalizer.settings.magnitudeEnabled);
    EXPECT_EQ(updates, 2);
}

TEST_F(PlayingModulatorTests, TheSyncPanelChoosesTheNoteLength) {
    const RParameterRows rows(window, plugin);
    RPanel& panel = RAddPanel(window, "Sync", "Synchronization");
    RFillSyncPanel(panel, lfo.sync, rows);
    window.ShowWindow();
    EXPECT_FALSE(Find(panel, "syncphase")->IsEnabled());
    lfo.sync.groupParameter.value.Set(1);
    window.Refresh();
    Set(panel, "syncphase", 0.5);
    EXPECT_EQ(lfo.sync.GetPhase(), 0.5);
}
