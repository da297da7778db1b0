#include "editor/modulators/RModulatorRow.h"

#include <array>

#include "adapter/RBandModulation.h"
#include "adapter/RModulatorPresets.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/modulators/RModulatorWindow.h"
#include "editor/targets/RLearnerButton.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RPresetButtons.h"

namespace {

constexpr char buttonHelp[] =
    "<name>Modulator button</name> displays settings of the modulator. It also contains checkbox which you "
    "can use to enable or disable the modulator. Click on it using your right mouse button or use the "
    "<reference><img icon=pencil> button</reference> to display additional menu with learning capabilities - "
    "<reference>Learn</reference> activates the learning mode, <reference>Clear & learn</reference> also "
    "deletes all associated parameters and then activates the learning mode. After that every parameter you "
    "touch will be associated to the modulator including the range you moved. Learning mode is then stopped "
    "by clicking the modulator button.";

class ModulatorRow final : public RPanel {
public:
    ModulatorRow(RControl& newParent, const RString& newName,
                 RAudioEffectPluginToAudioPluginAdapter& modulatedPlugin)
        : RPanel(newParent, newName, false), plugin(modulatedPlugin) {
        auto& columns = AddLayout<RLayoutTop>();
        for (int32_t index = 0; index < RModulation::modulatorCount - 1; ++index)
            columns.AddControl(AddModulator(*this, index));
        auto& last = Add<RPanel>("last", false);  // together with the menu button, as wide as the others
        columns.AddControl(last);
        auto& line = last.AddLayout<RLayoutTop>();
        line.AddControl(AddModulator(last, RModulation::modulatorCount - 1));
        line.AddControl(AddMenuButton(last));

        RUpdateOnRefresh(*this, [this] { CloseLearning(); });
        modulation.changed.Connect(this, [](ModulatorRow& row) {
            row.plugin.GetParameterNotifier().ShowChanges();
            row.GetWindow().Refresh();
        });
    }

private:
    RControl& AddModulator(RControl& parent, int32_t index) {
        const auto position = static_cast<size_t>(index);
        const RString number = RString::FromInteger(index);
        RLFO& modulator = modulation.modulators[position];
        auto& button = parent.Add<RLearnerButton>(
            "lfo" + number, modulator,
            RLearnerButton::Options{
                .getName = [index] { return RModulatorWindow::GetTitle(index); },
                .open = [this, position, index] { windows[position].Show(this, plugin, index); }});
        button.minimalClientSize.width = 86;
        button.SetHelp(RTranslate(buttonHelp));

        auto& box = button.Add<RCheckBox>("enable" + number);
        box.layoutRatio = {0, 100};
        box.minimalClientSize.width = 20;
        button.AddLayout<RLayoutLeft>().AddControl(box);
        RPluginParameter& power = modulator.settings[RLFOSettings::Enabled];
        RBind(box, {[&power] { return power.value.IsOn(); },
                    [this, &modulator](double isOn) { Enable(modulator, isOn != 0); },
                    [&power] { return power.IsOn(); }})
            .Help("<name><img icon=enable> check box</name> enables or disables the modulator.");
        return button;
    }

    // If the user switches a modulator off, its targets return to their original values.
    void Enable(RLFO& modulator, bool isOn) {
        RPluginParameter& power = modulator.settings[RLFOSettings::Enabled];
        modulation.Change([&] { isOn ? power.value.Set(1) : modulator.Disable(); });
        modulation.LearnParameterChange(plugin.GetParameters().Find(power)->GetFirstIndex(), isOn);
    }

    // Closes the windows of modulators that are learning, because their targets are then chosen in the
    // editor.
    void CloseLearning() {
        for (size_t index = 0; index < windows.size(); ++index)
            if (modulation.modulators[index].IsLearning()) windows[index].Close();
    }

    // --- All modulators ----------------------------------------------------------------------------------

    RControl& AddMenuButton(RControl& parent) {
        auto& button = parent.Add<RButton>("LFOMenu", RContentDataRef({.image = RStdIcon::Process}));
        button.layoutRatio.x = 0;
        RBindPress(button, [this] { ShowMenu(); })
            .Help(
                "<name><img icon=process> button</name> displays additional menu containing features for "
                "modulator presets and randomization.");
        return button;
    }

    void ShowMenu() {
        std::vector<RMenuRow> rows{
            {.title = "Enable modulators",
             .info = "Enables or disables the modulators.",
             .choose = [this] { SwitchAll(); },
             .isChecked = modulation.areModulatorsEnabled},
            {"Randomize", "Generates random settings for the modulators using full randomization.",
             RStdIcon::Process, [this] { RRandomizeModulators(modulation); }},
            {"Randomize (only enabled)", "Generates random settings, but only for enabled modulators.",
             RStdIcon::Process, [this] { RRandomizeEnabledModulators(modulation); }},
            {"Presets", "Shows modulator presets.", RStdIcon::Load,
             [this] { RShowPresets(*this, presets); }}};
        if (const auto* const product = dynamic_cast<const RTalvoreAudioEffectPlugin*>(&plugin))
            AddBandRows(rows, product->GetBands());
        RShowMenu(*this, rows);
    }

    void AddBandRows(std::vector<RMenuRow>& rows, const RBands& bands) {
        const auto randomizeBands = [this, &bands](RBandModulation kind) {
            return [this, &bands, kind] {
                modulation.Change([&] { RModulateBands(modulation, bands.Count(), kind); });
            };
        };
        rows.push_back({});
        rows.push_back({"Randomize band limits", "Generates random band limit modulation.", RStdIcon::Process,
                        randomizeBands(RBandModulation::Limits)});
        rows.push_back(
            {"Randomize band limits (overlapping)",
             "Generates random band limit modulation without constraining their potential overlap.",
             RStdIcon::Process, randomizeBands(RBandModulation::OverlappingLimits)});
        rows.push_back({"Randomize band gains", "Generates random band gain modulation.", RStdIcon::Process,
                        randomizeBands(RBandModulation::Gains)});
        rows.push_back({"Randomize band panorama", "Generates random band panorama modulation.",
                        RStdIcon::Process, randomizeBands(RBandModulation::Panoramas)});
    }

    void SwitchAll() {
        modulation.Change([this] { modulation.areModulatorsEnabled = !modulation.areModulatorsEnabled; });
    }

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RModulation& modulation = plugin.GetModulation();
    RPresetManager presets = RMakeModulatorPresets(modulation);
    std::array<RWindowPointer<RModulatorWindow>, RModulation::modulatorCount> windows;
};

}  // namespace

void RAddModulatorRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    auto& row = parent.Add<ModulatorRow>("LFOs", plugin);
    if (parent.GetLayouts().empty()) parent.AddLayout<RLayoutTop>();
    parent.GetLayouts().back()->AddControl(row);
}
