#include "editor/modulators/RModulatorWindow.h"

#include <array>
#include <vector>

#include "adapter/RModulatorPresets.h"
#include "editor/settings/RPressRandom.h"
#include "editor/targets/RTargetList.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/presets/RPresetButtons.h"
#include "module/RModule.h"

namespace {

constexpr char randomHelp[] =
    "<name>Random button</name> generates random settings. Note that unlike copy & paste, presets & "
    "randomization does NOT affect the set of parameters being modified, hence it serves to optimize "
    "adjustment of modulator behaviour assuming you already specified set of parameters to control.<p>If you "
    "hold <control>Shift</control>, the plugin will undo previous randomization.";

constexpr char readHelp[] =
    "<name>R button</name> enables automation read. This way you can actually automate the modulation value. "
    "First you use <reference>W button</reference> to record the modulator value. After that you can modify "
    "it anyhow and enable automation read to override the normal modulator behaviour. Note that the results "
    "may be different when automation is used with potentially lower audio quality and slower response.";

constexpr char writeHelp[] =
    "<name>W button</name> enables automation write. This way you can actually automate the modulation "
    "value. Use the button to record the modulator value. After that you can modify it anyhow and enable "
    "automation read to override the normal modulator behaviour. Note that the results may be different when "
    "automation is used with potentially lower audio quality and slower response.";

constexpr char modeHelp[] =
    "<name>Mode</name> defines the way the modulator works. <value>Normal</value> mode uses a standard "
    "oscillator to drive the parameters. <value>Follower</value> mode uses level of input signal. "
    "<value>Envelope</value> generates an envelope using MIDI notes or following input signal level. "
    "<value>Random</value> generates randomized output which is however the same every time you render the "
    "song. <value>Pitch</value> detects and follows pitch of the input.";

struct ModePage {
    const char* name;
    void (RModulatorPages::*fill)(RPanel& page);
    const char* help;
};
// In the order of RLFOMode.
constexpr auto modePages = std::to_array<ModePage>({
    {"Normal", &RModulatorPages::FillNormal,
     "<name>Normal mode</name> makes the modulator work as a traditional low-frequency oscillator (LFO)."},
    {"Follower", &RModulatorPages::FillFollower,
     "<name>Follower mode</name> makes the modulator follow the input level."},
    {"Envelope", &RModulatorPages::FillEnvelope,
     "<name>Envelope mode</name> makes the modulator generate arbitrary envelopes from input MIDI or by "
     "analyzing audio input level."},
    {"Random", &RModulatorPages::FillRandom,
     "<name>Random mode</name> makes the modulator generate pseudorandom sequence."},
    {"Pitch", &RModulatorPages::FillPitch, "<name>Pitch mode</name> makes the modulator detect input pitch."},
});
static_assert(modePages.size() == REnumCount<RLFOMode>);

constexpr char restoreHelp[] =
    "<name>Restore when disabled button</name> makes the LFO restore the original parameter values when "
    "disabled by automation or modulation. Normally when you manually disable the LFO, the original values "
    "are restored as it is usually desired. However when you control the LFO enable state by automation or "
    "modulation, you may or may not want this to happen.";

}  // namespace

RString RModulatorWindow::GetTitle(int32_t index) {
    return RTranslate("Modulator") + " " + RString::FromInteger(index + 1);
}

RModulatorWindow::RModulatorWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& editedPlugin,
                                   int32_t index)
    : RWindow(newOwner, "ModulatorEditor" + RString::FromInteger(index + 1), GetTitle(index)),
      plugin(editedPlugin),
      modulator(modulation.modulators[static_cast<size_t>(index)]),
      rows(*this, modulation.plugin),
      pages(rows, modulation, modulator),
      presets(RMakeModulatorPresets(modulation, modulator)),
      randomizer(RMakeModulatorRandomizer(plugin, modulator)) {
    savesStateOfChildren = false;     // the controls show the modulator's own settings
    sizing.growsToPreferred = false;  // the minimal size is large enough
    RRemember(*this);
    SetHelp(RModule::LoadDocumentation("FModulator"));
    AddCaptionButtons();
    AddLayout<RLayoutHorizontal>();
    AddModes();
    AddTargets();
    RUpdateOnRefresh(*this, [this] { RefreshOwnedWindows(); });
    modulation.changed.Connect(this, &RWindow::Refresh);
}

// Refreshes the windows that were opened from this one, because they show parts of the modulator, such as its
// steps or the settings of its detector.
void RModulatorWindow::RefreshOwnedWindows() {
    const std::vector<RControlPointer<RWindow>> openWindows(GetOwnedWindows().begin(),
                                                            GetOwnedWindows().end());
    for (const auto& part : openWindows)
        if (part) part->Refresh();
}

void RModulatorWindow::AddCaptionButtons() {
    RAddCaptionButton(*this, "random", "Random", {}, [this] { RPressRandom(randomizer); })
        .Help(RString(randomHelp))
        .EndGroup();
    RAddCaptionButton(*this, "ModulatorCopy", {}, RStdIcon::ClipboardCopy,
                      [this] { modulation.Copy(modulator); })
        .Help(
            "<name><img icon=clipboardcopy> button</name> copies the modulator with all its parameters into "
            "the system clipboard.");
    RAddCaptionButton(*this, "ModulatorPaste", {}, RStdIcon::ClipboardPaste,
                      [this] { modulation.Paste(modulator); })
        .Help(
            "<name><img icon=clipboardpaste> button</name> pastes a modulator with all its parameters from "
            "the system clipboard.")
        .EndGroup();
    RAddPresetButtons(*this, presets);
    RAddCaptionSwitch(*this, "AutomationR", " R ", {}, modulator.readsAutomation).Help(RString(readHelp));
    RAddCaptionSwitch(*this, "AutomationW", " W ", {}, modulator.writesAutomation).Help(RString(writeHelp));
}

void RModulatorWindow::AddModes() {
    RPanel& side = RAddPanel(*this, "CRight");
    side.sizing.setsRatio = true;
    const RPages modes = RAddPages(
        side, "Mode",
        {[this] { return static_cast<double>(modulator.GetMode()); },
         [this](double mode) {
             modulation.Change([&] { modulator.SetMode(static_cast<RLFOMode>(static_cast<int32_t>(mode))); });
         }});
    modes.tabs.SetFont(RStdFont::Large1);
    modes.tabs.SetHelp(RTranslate(modeHelp));

    for (const ModePage& page : modePages) {
        const RString name = RString::FromStaticText(page.name);
        (pages.*page.fill)(modes.Add(name, name, RString::FromStaticText(page.help)));
    }
}

void RModulatorWindow::AddTargets() {
    RPanel& panel = RAddPanel(*this, "LFOParameters", "Parameters",
                              "<name>Parameters panel</name> configures how the modulator assigns values to "
                              "the target parameters.",
                              RCaptionType::Normal);
    panel.sizing.setsRatio = true;
    RAddCaptionSwitch(panel, "RestoreWhenDisabled", "Restore when disabled", {}, modulator.restoresTargets)
        .Help(RString(restoreHelp));
    panel.AddLayout<RLayoutTop>();
    auto& list = panel.Add<RTargetList>(
        "List", modulator, rows,
        RString("<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. "
                "Alternatively you can use the learn feature available by right clicking the modulator "
                "button for example."));
    list.minimalClientSize.width = 250;
    list.minimalVisibleRows = 8;
    RPlaceInLayout(list);
    panel.AddLayout<RLayoutGrid>(2);
    list.AddParameterRow(panel).Help(
        "<name>Parameter</name> defines target parameter being modulated. The set contains all automatable "
        "parameters.");
    list.AddSettings(panel);
}
