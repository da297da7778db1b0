#include "editor/multiparameters/RMultiparameterRow.h"

#include <array>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/midi/RMIDISettingsWindow.h"
#include "editor/multiparameters/RMultiparameterControls.h"
#include "editor/multiparameters/RMultiparameterWindow.h"
#include "editor/targets/RLearnerButton.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/values/RTracker.h"

namespace {

constexpr char buttonHelp[] =
    "<name>Multiparameter button</name> displays settings of the multiparameter. Click on it using your "
    "right mouse button or use the <reference><img icon=pencil> button</reference> to display additional "
    "menu with learning capabilities - <reference>Learn</reference> activates the learning mode, "
    "<reference>Clear & learn</reference> also deletes all associated parameters and then activates the "
    "learning mode. After that every parameter you touch will be associated to the modulator including the "
    "range you moved. Learning mode is then stopped by clicking the modulator button.";

class MultiparameterRow final : public RPanel {
public:
    MultiparameterRow(RControl& newParent, const RString& newName,
                      RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
        : RPanel(newParent, newName, false), plugin(editedPlugin) {
        auto& columns = AddLayout<RLayoutTop>();
        for (int32_t index = 0; index < RModulation::multiParameterCount; ++index)
            columns.AddControl(AddMultiparameter(index));
        RUpdateOnRefresh(*this, [this] { CloseLearning(); });
        plugin.GetModulation().changed.Connect(
            this, [](const MultiparameterRow& self) { self.GetWindow().Refresh(); });
    }

private:
    RMultiParameter& Get(int32_t index) const {
        return plugin.GetModulation().multiParameters[static_cast<size_t>(index)];
    }

    RControl& AddMultiparameter(int32_t index) {
        RMultiParameter& multiParameter = Get(index);
        auto& button = Add<RLearnerButton>(
            "multiparam" + RString::FromInteger(index), multiParameter,
            RLearnerButton::Options{
                .getName = [&multiParameter,
                            index] { return RGetMultiparameterTitle(multiParameter, index); },
                .open = [this, index] { windows[static_cast<size_t>(index)].Show(this, plugin, index); },
                .getMenuRows = [this, index] { return GetMenuRows(index); },
                .menuHelp = "<p>The menu also reorders the multiparameters. Modulators, MIDI controllers and "
                            "multiparameters that moved this one then move the one that takes its place."});
        button.SetHelp(RTranslate(buttonHelp));
        AddValue(button, multiParameter);
        return button;
    }

    // Adds a slider below the name, or a button if the multiparameter is a switch.
    static void AddValue(RControl& button, RMultiParameter& multiParameter) {
        auto& editors = button.Add<RPanel>("Editors", false);
        editors.usesParentHelp = true;
        button.AddLayout<RLayoutBottom>().AddControl(editors);
        button.MoveLastLayoutTo(0);
        auto& pages = editors.AddLayout<RLayoutSwitch>();
        auto& slider = editors.Add<RTracker>("value");
        slider.usesParentHelp = true;
        RBindMultiparameter(slider, multiParameter);
        pages.AddControl(slider);

        auto& power =
            editors.Add<RButton>("switch", RContentDataRef({.image = RStdIcon::Enable, .imageAlpha = 127}));
        power.usesParentHelp = true;
        power.SetSwitchedContent(RContentDataRef({.image = RStdIcon::Enable}));
        RBindMultiparameter(power, multiParameter);
        pages.AddControl(power);
        RUpdateOnRefresh(editors, [&multiParameter, &pages, &slider, &power] {
            RControl& page = multiParameter.IsSwitch() ? static_cast<RControl&>(power) : slider;
            if (!page.IsVisible()) pages.SelectControl(&page);
        });
    }

    std::vector<RMenuRow> GetMenuRows(int32_t index) {
        std::vector<RMenuRow> rows{{"Attach MIDI controller",
                                    "Opens MIDI settings, selects a free parameter and activates MIDI learn.",
                                    RStdIcon::Process, [this, index] { AttachController(index); }},
                                   {}};
        for (int32_t position = 0; position < RModulation::multiParameterCount; ++position)
            rows.push_back(
                {.title = RTranslate("Reorder -> Multiparameter ") + RString::FromInteger(position + 1),
                 .icon = RStdIcon::Process,
                 .choose = [this, index, position] { Move(index, position); },
                 .isEnabled = position != index});
        return rows;
    }

    void AttachController(int32_t index) {
        RModulation& modulation = plugin.GetModulation();
        const int32_t parameter = plugin.GetParameters().Find(Get(index).value)->GetFirstIndex();
        int32_t row = 0;
        modulation.Change([&] { row = modulation.midi.Attach(parameter); });
        RShowMIDISettings(*this, plugin, row);
    }

    void Move(int32_t from, int32_t to) {
        for (auto& window : windows)
            window.Close();
        plugin.GetModulation().MoveMultiParameter(from, to);
    }

    // Closes the windows of multiparameters that are learning, because their targets are then chosen in the
    // editor.
    void CloseLearning() {
        for (int32_t index = 0; index < RModulation::multiParameterCount; ++index)
            if (Get(index).IsLearning()) windows[static_cast<size_t>(index)].Close();
    }

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    std::array<RWindowPointer<RMultiparameterWindow>, RModulation::multiParameterCount> windows;
};

}  // namespace

void RAddMultiparameterRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RPlaceInLayout(parent.Add<MultiparameterRow>("multiparameters", plugin));
}
