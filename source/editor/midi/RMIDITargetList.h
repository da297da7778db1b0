#pragma once

#include <vector>

#include "gui/controls/lists/RListBox.h"
#include "gui/forms/RRows.h"
#include "modulators/RModulation.h"

// A list with a row for each parameter that controllers or notes move, and the settings of the selected row:
//
//     auto& list = panel.Add<RMIDITargetList>("Controllers", modulation, modulation.midi.controllers,
//                                             &RMIDIController::controller);
//     list.AddParameterButton(panel);
//     list.AddMIDIPanel(panel, "Controller", controllers, "...");
//
// While a row is learning, it takes over each controller or note that is played, until the user switches
// learning off.
class RMIDITargetList final : public RListBox {
public:
    // `targets` are the rows. `number` is the field in which they keep the number of their controller or
    // note.
    template <class Rows, class Target>
    RMIDITargetList(RControl& newParent, const RString& newName, RModulation& newModulation, Rows& targets,
                    RAtomicValue<int32_t> Target::*number)
        : RListBox(newParent, newName), modulation(newModulation) {
        for (Target& target : targets)
            rows.push_back({&target, &(target.*number)});
        ShowRows();
    }

    RMIDITarget& GetTarget() const { return *GetRow().target; }  // of the selected row

    // --- Its settings ------------------------------------------------------------------------------------

    // Adds a button that shows the name of the parameter, and lets the user choose another one.
    void AddParameterButton(RControl& parent);
    // Adds the settings for the MIDI channel and for the controller or note, which `number` shows, and a
    // switch to learn both.
    void AddMIDIPanel(RControl& parent, const RString& name, const std::shared_ptr<RValue>& number,
                      const RString& help);
    // Adds one of the values that the parameter gets, in the units of that parameter.
    RRow AddValue(RControl& parent, const RString& name, const RString& label,
                  RPluginParameter RMIDITarget::*value);
    // Links a setting that is also a host parameter.
    RSetting Link(std::function<RPluginParameter&()> getSelected);

    // --- Learning ----------------------------------------------------------------------------------------

    void SetLearning(int32_t index, bool isOn) { rows[static_cast<size_t>(index)].isLearning = isOn; }
    void StopLearning();
    bool IsLearning() const;
    void Learn(const RMIDIControllers::ReceivedEvent& received);

private:
    struct Row {
        RMIDITarget* target;
        RAtomicValue<int32_t>* number;
        bool isLearning = false;
    };
    class RowItem;

    void ShowRows();
    RString GetName(const RMIDITarget& target) const;
    const Row& GetRow() const { return rows[static_cast<size_t>(GetSelected())]; }
    Row& GetRow() { return rows[static_cast<size_t>(GetSelected())]; }
    void ChooseParameter();

    RModulation& modulation;
    std::vector<Row> rows;
};
